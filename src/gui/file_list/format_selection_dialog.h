#pragma once

#include "p1/p1_types.h"

#include <string>

#include <QDialog>

class QButtonGroup;
class QCheckBox;

/// Asks for the format of a file that isn't recognised. Read the answer after `exec` has returned `Accepted`.
class TFormatSelectionDialog : public QDialog {
    Q_OBJECT

  public:
    TFormatSelectionDialog(QWidget *owner, const std::string &file);

    Domain::DataFormat GetSelectedFormat() const;
    /// The answer also holds for all later files of the same list.
    bool GetUseForAll() const;

    QButtonGroup *FileFormatSelection; ///< its ids are the formats
    QCheckBox *UseForAll;
};
