#pragma once

#include "gui/file_list/p1_file_scan.h"
#include "gui/file_list/p1_list_frame_parms.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include <QElapsedTimer>
#include <QWidget>

class QProgressBar;
class QPushButton;

namespace Gui {

/// Reads the files that a user adds to a list, in the background, and shows how far it is and a button to stop; hidden
/// otherwise. Asks about files that aren't recognised, and names the rejected ones when all is done.
class P1FileAdder : public QWidget {
    Q_OBJECT

  public:
    explicit P1FileAdder(const P1ListFrameParms &parms, QWidget *parent = nullptr);

    /// Takes one file into the list. Returns why not, if so.
    std::function<std::string(const Domain::P1FileDetails &)> Put;
    /// Hears of the change, unless it is stopped before.
    std::function<void(const P1FileAddedAgain &)> Compared;

    /// They are queued behind those that are still being read.
    void Add(const std::vector<std::string> &paths);
    /// Within `Put`, instead of taking the file. New ones go first: the comparison may read all of it.
    void Compare(const Domain::P1FileDetails &row, const Domain::P1FileDetails &present);
    bool IsAdding() const { return adding_; }
    /// Files already read stay listed.
    void Stop();
    /// Stops without a message.
    void Discard();

  signals:
    /// Again and again, after some calls of `Put`.
    void FilesPut();
    void Finished();

  private:
    void Take(const std::vector<P1ScanResult> &results);
    void ShowProgress();
    void AskForFormats();
    void AskForFormat(P1ScanRequest request);
    void Finish();
    void Reject(const P1ScanRequest &request, const std::string &reason);

    const P1ListFrameParms parms_;
    P1ScanQueue scans_;
    bool adding_ = false;
    bool asking_ = false;
    std::vector<P1ScanRequest> unrecognised_;
    std::vector<std::string> rejected_;   ///< lines of the message at the end
    std::vector<std::string> unreadable_; ///< the same for files that are listed, but without a readable position
    std::optional<Domain::DataFormat> formatForAll_;
    QElapsedTimer time_;
    QProgressBar *bar_;
    QPushButton *stopButton_;
};

} // namespace Gui
