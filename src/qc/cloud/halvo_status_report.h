#pragma once

#include "p1/files/p1_file_details.h"

#include <functional>
#include <string>
#include <vector>

namespace Domain {

/// The mail that tells what QC has processed on one day, as HTML and as text. It goes out through the account of the
/// Options dialog, which waits for the network and so belongs on a worker, or is opened in the user's mail program,
/// from the UI thread.
class HalvoStatusReport {
  public:
    enum class Way { Smtp, MailProgram };
    using Lines = std::vector<P1FileDetails>;

    /// Recipients are separated by ";" or ",". The report tells how full the folder's disk is.
    HalvoStatusReport(std::string projectTitle, std::string projectName, std::string recipients,
                      std::string projectFolder, int lineCount);

    /// Sending asks this many times a second, on its own thread, and fails when it is true.
    void SetStopTest(std::function<bool()> isStopped) { isStopped_ = std::move(isStopped); }

    /// The error text may tell of some recipients after success, too.
    bool SendReport(const std::string &dateText, const Lines &lines, Way way, std::string &errorText) const;
    /// With three made-up lines.
    bool SendTestReport(Way way, std::string &errorText) const;
    void BuildBodies(const std::string &dateText, const Lines &lines, std::string &html, std::string &text) const;

    /// In the user's short form, for `SendReport`.
    static std::string DateText(App::DateTime date);

  private:
    bool Send(const std::string &subject, const std::string &dateText, const Lines &lines, Way way,
              std::string &errorText) const;
    std::string DiskSpaceText() const;

    std::string projectTitle_;
    std::string projectName_;
    std::string recipients_;
    std::string projectFolder_;
    int lineCount_;
    std::function<bool()> isStopped_;
};

} // namespace Domain
