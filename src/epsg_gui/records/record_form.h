#pragma once

#include "epsg_gui/model/database_watcher.h"
#include "epsg_gui/model/record_changes.h"

#include <deque>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include <QWidget>

class QBoxLayout;
class QFormLayout;
class QLabel;

namespace Gui {

class EntityCombo;

/// Where a field's value stands in a record: `&DatumRow::originDescription`, or two functions. An enum counts as `int`.
template <class Value> struct Member {
    using Getter = std::function<Value(const EPSG::Entity &)>;
    using Setter = std::function<void(RecordDraft &, const Value &)>;

    /// Without a setter the field is read-only.
    Member(Getter getter, Setter setter) : get(std::move(getter)), set(std::move(setter)) {}
    template <class Row, class Stored>
    Member(Stored Row::*member)
        : get([member](const EPSG::Entity &entity) { return Value(dynamic_cast<const Row &>(entity).*member); }),
          set([member](RecordDraft &draft, const Value &value) { draft.As<Row>().*member = Stored(value); }) {}

    Getter get;
    Setter set;
};

/// A read-only `Member` from a function of the kind's entity.
template <class Kind, class Function> auto Shown(Function function) {
    using Value = decltype(function(std::declval<const Kind &>()));
    return Member<Value>([function](const EPSG::Entity &entity) { return function(static_cast<const Kind &>(entity)); },
                         nullptr);
}

/// One value of a record with its control. It is changed when it holds something else than it was last shown with.
struct RecordField {
    using Condition = std::function<bool()>;

    QWidget *control = nullptr;
    QLabel *label = nullptr;
    QBoxLayout *row = nullptr; ///< takes what stands right of the control

    std::function<void(const EPSG::Entity &)> show = {};
    /// Empty for a read-only field. Gives the name of what can't be read, else an empty text.
    std::function<std::string(RecordDraft &)> write = {};
    /// For controls other than edits, memos, dates and combos.
    std::function<QString()> content = {};
    /// Reads a list's entries anew, and keeps the choice.
    std::function<void(const DatabaseWatcher::Change &)> refill = {};

    /// These are asked again after every input. A hidden field isn't compared, checked or written.
    Condition isShown = [] { return true; };
    Condition isLocked = [] { return false; };
    Condition isRequired = [] { return false; };

    RecordField &Required() {
        isRequired = [] { return true; };
        return *this;
    }
    /// Of a list its code or index; empty for a blank field.
    QString GetContent() const;
    bool IsChanged() const { return write && isShown() && GetContent() != shownContent; }

    QString shownContent = {};
};

/// The fields of one record. A kind's description (record_descriptions.h) adds them, from the top; the form then shows,
/// compares, checks and writes them. Only what the user has changed is written, so all else keeps every stored digit.
class RecordForm : public QWidget {
  public:
    RecordForm(EPSG_DB &database, EntityType type, int code, bool embedded);

    /// Null once the database has closed.
    EPSG_DB *GetDatabase() const { return database_.Get(); }
    /// Null once the database has closed, or the record is gone.
    EPSG::Entity *GetEntity() const;
    template <class Kind> Kind *Get() const { return static_cast<Kind *>(GetEntity()); }
    bool IsEditable() const;
    /// Read-only in every database.
    void MakeViewer() { isViewer_ = true; }
    /// In an inspector; it opens no other records then.
    bool IsEmbedded() const { return embedded_; }

    /// Code, integrity status and, if the kind has a name of its own, that and the mark of deprecation.
    enum class NameBox { None, Line, Memo };
    void AddIdentification(NameBox nameBox = NameBox::Line);
    void AddMetaData();
    RecordField &AddText(const char *name, const char *label, Member<std::string> member, int maxLength = 80);
    RecordField &AddMemo(const char *name, const char *label, Member<std::string> member);
    enum class Zero { Shown, Blank };
    /// A blank is stored as 0.
    RecordField &AddNumber(const char *name, const char *label, Member<double> member, Zero zero = Zero::Shown);
    /// The value is the item's index.
    RecordField &AddChoice(const char *name, const char *label, Member<int> member,
                           std::span<const std::string_view> items);
    /// A list of other records with its "..." button. It always holds the record's own entry.
    RecordField &AddLookup(const char *name, const char *label, Member<int> member, EntityType type,
                           std::function<CannedFilter()> filter = {});
    void AddCRSSearch(RecordField &lookup, const char *name, const std::string &caption,
                      std::function<EPSG::CRSSearchKind()> kind);
    /// Any other control; without a label it takes the whole width.
    RecordField &AddRow(const char *label, QWidget *control);
    /// Right of the fields; below them in an inspector.
    void AddSidePanel(QWidget *panel);
    /// Without a hint, that is made of the label.
    void AddDetailsButton(RecordField &field, EntityCombo *list, const char *hint = nullptr);
    void ShowDetails(EntityType type, int code);

    /// The window's title: this and the record's name, or else what `Caption` gives.
    void SetCaption(std::string prefix);
    std::function<std::string(const EPSG::Entity &)> Caption;
    /// Each may be empty. After every input and every showing:
    std::function<void()> OnUpdate;
    /// After the changed fields were written, for what follows from them:
    std::function<void(RecordDraft &)> OnWritten;
    /// Why the record mustn't be saved like this; empty for nothing:
    std::function<std::string(const EPSG::Entity &)> CheckDraft;
    /// What is wrong with a record that has been saved; empty for nothing:
    std::function<std::string()> CheckSaved;

    /// Shows what is stored, and forgets all changes.
    void ShowRecord();
    /// Changed fields keep their content.
    void FollowChange(const DatabaseWatcher::Change &change);
    void Update();
    bool IsUnchanged() const;
    /// Given another form of the record that shows what is stored now: a field that was changed here, and meanwhile
    /// elsewhere. Null for none.
    const RecordField *FindConflict(const RecordForm &stored) const;
    /// False when a required field is blank; the first gets the focus.
    bool IsValid();
    /// The stored record with the changes. False when a field can't be read: it gets the focus, and is named.
    bool ReadDraft(RecordDraft &draft, std::string &unreadable);

  private:
    RecordField &AddField(QWidget *control);
    void BindText(RecordField &field, Member<std::string> member, int maxLength);
    void BindChoice(RecordField &field, Member<int> member);
    void Refresh(const DatabaseWatcher::Change &change, bool keepChanges);
    int LabelWidth() const;

    DatabaseWatcher database_;
    EntityType type_;
    int code_;
    bool embedded_;
    bool isViewer_ = false;
    bool isShowing_ = false;
    QBoxLayout *columns_;
    QFormLayout *rows_;
    std::deque<RecordField> fields_; ///< descriptions keep references
};

} // namespace Gui
