#pragma once

#include "foundation/process/threadable_process.h"
#include "project/qc_preplot_import_parms.h"
#include "qc/store/qc_line_records.h"

#include <memory>
#include <string>
#include <vector>

namespace Domain {

class IP1Reader;

/// What becomes of the lines of a preplot file that the project has already.
enum class KnownPreplotLines { Ask, Replace, Keep };

/// Appends the sail lines of a P1/90 or P1/11 preplot to those of the project: all of them, or after an error or a
/// cancel none. A line begins wherever the name changes. What is left out of the file is told by warnings.
/// With `Ask` nothing is saved when the project has some of them already: the user decides, and it runs again.
class QCPreplotImportProcess : public App::ThreadableProcess {
  public:
    QCPreplotImportProcess(QCPreplotImportParms parms, std::string databaseFolder,
                           KnownPreplotLines known = KnownPreplotLines::Ask);
    ~QCPreplotImportProcess() override;

    /// To be asked about: the names of the project's lines that those of the file would replace.
    const std::vector<std::string> &GetKnownLines() const { return knownLines_; }
    int GetSavedCount() const { return savedCount_; }

    void Begin() override;
    void Step() override;
    void End() override {}

  private:
    /// False when there are no more.
    bool ReadShot();
    void AddPoint(std::string_view lineName, double sp, double easting, double northing);
    void SaveLines();

    QCPreplotImportParms parms_;
    const std::string databaseFolder_;
    const KnownPreplotLines known_;
    std::unique_ptr<IP1Reader> reader_;
    std::vector<QCPreplotLine> lines_;
    bool readsShots_ = false;
    int shotCount_ = 0;
    int blankPoints_ = 0;
    std::vector<std::string> knownLines_;
    int savedCount_ = 0;
};

} // namespace Domain
