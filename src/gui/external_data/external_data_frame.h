#pragma once

#include "gui/log/log_view.h"
#include "project/exdat_parms.h"

#include <string>

#include <QWidget>

class QCheckBox;
class QGroupBox;
class QLineEdit;
class QPushButton;
class QRadioButton;

namespace Gui {
class DataPreviewEdit;
}

/// The controls of `TExternalDataForm`: the file, its first lines, and below them the picture of a record. The field
/// that the picture's caret stands in is highlighted in the first record.
class TExternalDataFrame : public QWidget, private TLogViewObserver {
  public:
    /// The form owns the window with the description.
    TExternalDataFrame(QWidget *form, std::string defaultFolder, const Domain::ExdatParms &parms);

    Domain::ExdatParms GetExdatParms() const;
    /// False, and the user has been told why, when the picture doesn't suit the type of data.
    bool Validate() const;
    /// To the right of the form, and as high.
    void PlaceDescriptionWindow();

    QLineEdit *DataFile;
    QPushButton *BrowseButton;
    QGroupBox *ShapefileOptionsGroupBox;
    QLineEdit *DBFieldNameForLineName;
    QLineEdit *DBFieldNameForFSP;
    QLineEdit *DBFieldNameForLSP;
    QLineEdit *DBFieldNameForSP;
    QCheckBox *PolylineEndpointsOnly;
    QWidget *OptionsPanel; ///< all that follows; drawings need none of it
    Gui::DataPreviewEdit *DataPreview;
    QLineEdit *Format;
    QRadioButton *FormatTypeFixedWidth;
    QRadioButton *FormatTypeDelimited;
    QLineEdit *Delimiter;
    QCheckBox *ColonAsDelimiter;
    QLineEdit *StartRecord;
    QPushButton *FormatDescriptionButton;
    TLogView *DescriptionWindow;

  protected:
    void showEvent(QShowEvent *event) override;

  private:
    void ArrangeShapefileOptions();
    void ArrangeTextOptions();
    void Arrange();
    void SetUpDescription();
    void ShowParms();
    void Connect();
    void Browse();
    void ShowFile();
    void EnableDelimiter();
    void HighlightField();
    void ShowStartRecord();
    void ShowDescription(bool show);
    void OnLogViewClosed() override;

    QWidget *const form_;
    const std::string defaultFolder_;
    const Domain::ExdatParms given_;
};
