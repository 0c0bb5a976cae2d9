#pragma once

#include "p1/files/p1_file_details.h"
#include "p1/reader/p1_waypoints_manager.h"
#include "qc/store/qc_line_records.h"

#include <functional>
#include <set>
#include <span>
#include <string>
#include <vector>

namespace Domain {

/// The planned lines of a project, in "qc_preplot.db". Each call opens the file and closes it again. After a false,
/// `LastError` has the reason as a sentence; it is empty when there merely is no preplot, or no such line.
class QCPreplotManager : public IPreplotLines {
  public:
    explicit QCPreplotManager(const std::string &databaseFolder);

    const std::string &LastError() const { return lastError_; }

    /// Appends all lines or none, and gives them their ids. `replacing` takes away the stored lines that they replace;
    /// see `PreplotLineIndex`.
    [[nodiscard]] bool SaveLines(std::vector<QCPreplotLine> &lines, bool replacing = false);
    [[nodiscard]] bool DeleteAllLines();
    /// In the order in which they were saved. True also for an emptied preplot.
    bool ReadAllLines(std::vector<QCPreplotLine> &lines);
    bool ReadLinesWithoutPoints(std::vector<QCPreplotLine> &lines);
    /// The first of that number.
    bool ReadLineByNumber(const std::string &lineNumber, QCPreplotLine &line);
    bool FindLine(const std::string &lineNumber, std::vector<App::Coord2D> &points) override;
    /// `PreplotAzimuth` with the stored lines.
    double GetPreplotAzimuth(const P1FileDetails &file);

  private:
    bool Try(const char *action, const std::function<void()> &work);
    bool ReadLines(std::vector<QCPreplotLine> &lines, bool withPoints);

    std::string path_;
    std::string lastError_;
};

/// Tells whether a preplot has a line already: by its name, or by its number, of which only the first line is used.
class PreplotLineIndex {
  public:
    explicit PreplotLineIndex(std::span<const QCPreplotLine> lines);
    bool Has(const QCPreplotLine &line) const;

  private:
    std::set<std::string> names_;
    std::set<std::string> numbers_;
};

/// The azimuth of the line with the file's number, or its reverse, whichever is nearer to the file's own; without such
/// a line the nearest of all. Whole degrees from 0 to 360; 0 without lines.
double PreplotAzimuth(std::span<const QCPreplotLine> lines, const P1FileDetails &file);

} // namespace Domain
