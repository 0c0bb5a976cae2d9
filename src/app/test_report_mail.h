#pragma once

#include "qc/cloud/halvo_status_report.h"

class QWidget;

namespace Gui {

/// Sends the test report behind a dialog with Cancel, or opens it in the mail program, and tells the user the outcome.
void MailTestReport(QWidget *owner, const Domain::HalvoStatusReport &report, Domain::HalvoStatusReport::Way way);

} // namespace Gui
