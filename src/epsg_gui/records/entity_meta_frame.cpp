/*
 * Edits the metadata of a record in a panel that folds away, and supplies text controls with a
 * length limit. Refresh moves an EntityMetaData into the controls and WriteTo moves it back. A
 * missing date travels as the date control's minimum, which SetRevisionDate and GetRevisionDate
 * translate in both directions.
 */
#include "epsg_gui/records/entity_meta_frame.h"

#include "gui/base/named.h"
#include "gui/base/text.h"

#include <algorithm>

#include <QDateEdit>
#include <QFormLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QToolButton>

namespace Gui {

namespace {

// Limits typing and pasting only. Text set by the program bypasses both overrides, so a longer
// stored text is shown whole and isn't cut when it is saved.
class Memo : public QPlainTextEdit {
  public:
    explicit Memo(int maxLength) : maxLength_(maxLength) {
        setTabChangesFocus(true);
        setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
        setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        setFixedHeight(3 * fontMetrics().lineSpacing() + 12);
    }

  protected:
    void keyPressEvent(QKeyEvent *event) override {
        const QString text = event->text();
        // Enter arrives as '\r' and counts as a character. Backspace, arrows and shortcuts such as
        // Ctrl+C carry no printable text and must pass even when the memo is full.
        const bool types = !text.isEmpty() && (text.front().isPrint() || text.front() == '\r');
        if (!types || Room() > 0) {
            QPlainTextEdit::keyPressEvent(event);
        }
    }
    void insertFromMimeData(const QMimeData *source) override { insertPlainText(source->text().left(Room())); }

  private:
    // Selected text counts as free, because typing or pasting replaces it. With a limit of 254,
    // 250 characters and 10 of them selected, there is room for 14. A text already over the limit
    // gives 0 rather than a negative number, which left() would take as the whole string.
    qsizetype Room() const {
        return std::max<qsizetype>(0, maxLength_ - toPlainText().size() + textCursor().selectedText().size());
    }

    int maxLength_;
};

} // namespace

QPlainTextEdit *MakeMemo(const char *name, int maxLength) { return Named<Memo>(name, maxLength); }

void SetLimitedText(QLineEdit *edit, const std::string &text, int maxLength) {
    // The limit is raised before the text is set, as QLineEdit would cut it otherwise: a text of
    // 46 with a limit of 40 gets 46. A later short text brings the limit back to 40.
    edit->setMaxLength(std::max(maxLength, static_cast<int>(q(text).size())));
    edit->setText(q(text));
    edit->setCursorPosition(0);
}

TEntityMetaFrame::TEntityMetaFrame(QWidget *parent)
    : QWidget(parent), MetaDataDropDown(Named<QToolButton>("MetaDataDropDown")),
      EntityMetaPanel(Named<QWidget>("EntityMetaPanel")), Remarks(MakeMemo("Remarks", 254)),
      InformationSource(MakeMemo("InformationSource", 254)), DataSource(Named<QLineEdit>("DataSource")),
      RevisionDate(Named<QDateEdit>("RevisionDate")), ChangeId(Named<QLineEdit>("ChangeId")),
      form_(new QFormLayout(EntityMetaPanel)) {
    MetaDataDropDown->setText("Record Metadata");
    MetaDataDropDown->setCheckable(true);
    MetaDataDropDown->setAutoRaise(true);
    MetaDataDropDown->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    RevisionDate->setDisplayFormat("yyyy-MM-dd");
    RevisionDate->setCalendarPopup(true);
    // A space, not an empty string, since Qt takes an empty one as no special text.
    RevisionDate->setSpecialValueText(" "); // stands for the earliest date

    form_->setContentsMargins({});
    form_->addRow("Remarks:", Remarks);
    form_->addRow("Information Source:", InformationSource);
    form_->addRow("Data Source:", DataSource);
    form_->addRow("Revision Date:", RevisionDate);
    form_->addRow("Change ID:", ChangeId);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(MetaDataDropDown);
    layout->addWidget(EntityMetaPanel);

    const auto unfold = [this](bool unfolded) {
        MetaDataDropDown->setArrowType(unfolded ? Qt::DownArrow : Qt::RightArrow);
        EntityMetaPanel->setVisible(unfolded);
    };
    connect(MetaDataDropDown, &QToolButton::toggled, this, unfold);
    // The button starts unchecked and sends no signal for that, so the folded state is set by
    // hand.
    unfold(false);
    Clear();
}

void TEntityMetaFrame::Refresh(const EPSG::EntityMetaData &metaData, bool editable) {
    Remarks->setPlainText(q(metaData.remarks));
    InformationSource->setPlainText(q(metaData.informationSource));
    SetLimitedText(DataSource, metaData.dataSource, DataSourceLength);
    SetLimitedText(ChangeId, metaData.changeId, ChangeIdLength);
    SetRevisionDate(metaData.revisionDate);
    Remarks->setReadOnly(!editable);
    InformationSource->setReadOnly(!editable);
    DataSource->setReadOnly(!editable);
    RevisionDate->setReadOnly(!editable);
    ChangeId->setReadOnly(!editable);
}

void TEntityMetaFrame::WriteTo(EPSG::EntityMetaData &metaData) const {
    metaData.remarks = s(Remarks->toPlainText());
    metaData.informationSource = s(InformationSource->toPlainText());
    metaData.dataSource = s(DataSource->text());
    metaData.changeId = s(ChangeId->text());
    metaData.revisionDate = GetRevisionDate();
}

void TEntityMetaFrame::SetRevisionDate(App::DateTime revisionDate) {
    const QDate date = QDate::fromString(q(EPSG::FormatEpsgDate(revisionDate)), Qt::ISODate);
    // A date that doesn't parse, as for a record without one, becomes the minimum and is shown
    // blank.
    RevisionDate->setDate(date.isValid() ? date : RevisionDate->minimumDate());
}

App::DateTime TEntityMetaFrame::GetRevisionDate() const {
    const QDate date = RevisionDate->date();
    // The reverse of SetRevisionDate: the minimum gives an empty DateTime, so that one day can't
    // be entered as a real date.
    return date == RevisionDate->minimumDate() ? App::DateTime()
                                               : App::DateTime::Encode(date.year(), date.month(), date.day());
}

// Hides the label along with the field. The control keeps its text, and WriteTo still copies it.
void TEntityMetaFrame::HideChangeId() { form_->setRowVisible(ChangeId, false); }

} // namespace Gui
