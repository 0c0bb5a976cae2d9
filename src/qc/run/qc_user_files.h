#pragma once

#include "foundation/files/output_check.h"
#include "project/qc_compare_parms.h"
#include "project/qc_parms.h"

#include <string>
#include <string_view>
#include <vector>

namespace Domain {

/// The files that a run writes where the user has chosen, besides those in the project's folders: copies of the CSV
/// files and reports of each check whose Auto-Name is off. The window asks about them before it starts the run, and the
/// run writes to these names and no others.
class QCUserFiles {
  public:
    QCUserFiles() = default;
    /// The line's file comes first among the inputs, since relative names count from its folder. Empty ones don't
    /// count.
    QCUserFiles(QCParms parms, const std::vector<std::string> &inputs);
    QCUserFiles(const QCCompareParms &parms, const std::vector<std::string> &inputs);

    struct File {
        QCType check;
        std::string extension; ///< of what is copied there
        std::string path;
        std::string problem; ///< why nothing may be written there; mostly empty
    };
    /// Null for none.
    const File *Find(QCType check, std::string_view extension) const;
    /// For the question before the run.
    const App::OutputCheck &GetCheck() const { return check_; }

  private:
    void CheckFiles(std::vector<std::string> inputs);

    std::vector<File> files_;
    App::OutputCheck check_;
};

} // namespace Domain
