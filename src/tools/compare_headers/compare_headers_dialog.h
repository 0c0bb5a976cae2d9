#pragma once

#include <string>
#include <vector>

#include <QDialog>

class QCheckBox;
class QLineEdit;
class QPushButton;

namespace App {
class ApplicationData;
}

namespace Gui {

/// Asks for a file, and for the files whose headers are held against its own.
class TCompareHeadersDialog : public QDialog {
  public:
    TCompareHeadersDialog(QWidget *owner, const std::string &initialFolder);

    std::string File1Name;
    std::vector<std::string> File2Names;

    QLineEdit *File1;
    QPushButton *Browse1;
    QLineEdit *File2;
    QPushButton *Browse2;
    QCheckBox *IgnoreCommentRecords;
};

/// The two menu entries. They ask for the files and return a window with the text; null when there is nothing to show.
QWidget *ViewHeader(QWidget *owner, App::ApplicationData *data);
QWidget *CompareHeaders(QWidget *owner, App::ApplicationData *data);

} // namespace Gui
