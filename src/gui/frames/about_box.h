#pragma once

#include "foundation/app_constants.h"
#include "foundation/text/date_time.h"

#include <string>

#include <QDialog>

class QLabel;
class QPushButton;

namespace App {

/// What the about box can't know itself. Rows without a value are hidden.
struct AboutInfo {
    std::string title;
    DateTime buildDate;
    std::string webHost = MakerWebHost; ///< shown for the address
    std::string webSite = MakerWebSite;
    std::string supportEmail = MakerSupportEmail;
};

} // namespace App

namespace Gui {

class TAboutBox : public QDialog {
  public:
    TAboutBox(QWidget *owner, const App::AboutInfo &info, const std::string &caption);

    QLabel *Title;
    QLabel *ApplicationIcon;
    QLabel *Version;
    QLabel *BuildDate;
    QLabel *WebLink;
    QLabel *EmailLink;
    QLabel *Copyright;
    QPushButton *OKButton;
};

void ShowAboutBox(QWidget *owner, const std::string &caption, const App::AboutInfo &info);

} // namespace Gui
