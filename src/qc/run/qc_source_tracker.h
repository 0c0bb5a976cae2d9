#pragma once

#include "foundation/log/module_error_handler.h"

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Domain {

struct QCSourceTrackerParms {
    std::string messagePrefix; ///< "Source out of sequence at SP"
};

/// Checks that the sources of one line fire in their turn: `SetSequence`, `CheckShot` for each shot, `FinishLine`. Its
/// findings are its errors. Shots out of turn are reported once a whole round has been fired in order again.
class QCSourceTracker : public App::ModuleErrorHandler {
  public:
    explicit QCSourceTracker(QCSourceTrackerParms parms) : parms_(std::move(parms)) {}

    /// The setting lists ids, "1,2,1,3". Those that aren't among the file's are reported and left out.
    void SetSequence(std::string_view setting, const std::vector<std::string> &fileSourceIds);
    void CheckShot(int sp, const std::string &sourceId);
    void FinishLine();

  private:
    struct FiringSource {
        int sp = 0;
        std::string id;
    };

    bool EndsWithWholeRound() const;
    void ReportBreak();
    /// The first so many held shots, against the sequence from a place on.
    void ReportDifferences(std::size_t count, std::size_t firstPlace);
    void ReportOutOfSequence(const FiringSource &shot, std::size_t place);

    QCSourceTrackerParms parms_;
    std::vector<std::string> sequence_;
    std::vector<FiringSource> heldShots_; ///< since the line began or the sequence broke
    bool inSync_ = false;
    std::size_t position_ = 0;              ///< of the source that is expected next
    std::optional<std::size_t> breakPlace_; ///< at which the first held shot was expected
};

} // namespace Domain
