#pragma once

#include "epsg_gui/model/database_watcher.h"
#include "epsg_gui/records/record_descriptions.h"

#include <QWidget>

class QPushButton;
class QScrollArea;

namespace Gui {

/// The editor of a record of any kind: its `RecordForm`, the buttons, and the questions around saving. In a database
/// that can't be written it is a viewer. It deletes itself when it is closed, and unasked when its record or database
/// goes. `DBFormFactory` makes it.
class DBForm : public QWidget {
    Q_OBJECT

  public:
    /// An embedded one is a control of its owner, without buttons.
    DBForm(const RecordDescription &description, QWidget *owner, int code, EPSG_DB &database, bool embedded);

    EntityType GetEntityType() const { return description_.type; }
    int GetEntityCode() const { return code_; }
    /// Null when it is gone.
    const EPSG::Entity *GetEntity() const;
    bool IsEditable() const;
    bool IsUnchanged() const;

    /// False, and the user knows why, when nothing was saved; the controls stay as typed.
    bool ValidateAndSave();
    /// Asks when there are changes, and saves or drops them. True when the caller may go on.
    bool QuerySaveChanges();

  signals:
    /// Changes have been written.
    void Saved();

  protected:
    void closeEvent(QCloseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

  private:
    QLayout *MakeButtonBar();
    void ShowEntity(int code);
    void UpdateWindow();
    /// Asks when what was changed here has changed elsewhere, too. False when the caller may not save.
    bool ConfirmOverwriting();
    void FollowChange(const DatabaseWatcher::Change &change);
    void Step(bool forward);
    void OpenAdded(const RecordResult &result);
    void Delete();
    void Release();

    const RecordDescription &description_;
    DatabaseWatcher database_;
    int code_ = 0;
    QScrollArea *scrollArea_;
    RecordForm *form_ = nullptr;
    QPushButton *previousButton_ = nullptr;
    QPushButton *nextButton_ = nullptr;
};

} // namespace Gui
