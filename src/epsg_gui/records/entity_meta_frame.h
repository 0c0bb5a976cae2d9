#pragma once

#include "epsg_gui/model/epsg_names.h"

#include <QWidget>

class QDateEdit;
class QFormLayout;
class QLineEdit;
class QPlainTextEdit;
class QToolButton;

namespace Gui {

/// A text of several lines that takes no more typing beyond so many characters. A longer one that the program sets
/// stays whole.
QPlainTextEdit *MakeMemo(const char *name, int maxLength);
/// The same rule for a single line.
void SetLimitedText(QLineEdit *edit, const std::string &text, int maxLength);

/// Remarks, sources, revision date and change ID of a record, folded away behind "Record Metadata" until wanted.
class TEntityMetaFrame : public QWidget {
    Q_OBJECT

  public:
    static constexpr int DataSourceLength = 40;
    static constexpr int ChangeIdLength = 50;

    explicit TEntityMetaFrame(QWidget *parent = nullptr);

    void Refresh(const EPSG::EntityMetaData &metaData, bool editable);
    /// Shows the metadata of a new record.
    void Clear() { Refresh({}, true); }
    /// The five fields as the controls hold them.
    void WriteTo(EPSG::EntityMetaData &metaData) const;
    void SetRevisionDate(App::DateTime revisionDate);
    App::DateTime GetRevisionDate() const;
    void HideChangeId();

    QToolButton *MetaDataDropDown;
    QWidget *EntityMetaPanel;
    QPlainTextEdit *Remarks;
    QPlainTextEdit *InformationSource;
    QLineEdit *DataSource;
    QDateEdit *RevisionDate; ///< blank for no date
    QLineEdit *ChangeId;

  private:
    QFormLayout *form_;
};

} // namespace Gui
