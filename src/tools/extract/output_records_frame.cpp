/*
 * Lets the user choose and order the records of delimited output by moving entries between two
 * lists, with arrow buttons, double clicks or dragging. The lists themselves hold the state: an
 * entry carries its record code as a tag, Load fills both lists from the parameters and Save reads
 * the output list back in its order. Moves between the lists end in MoveSelected, which also
 * brings the buttons and the depth option up to date. A drop is first judged by the list that
 * receives it and then carried out by the frame.
 */
#include "tools/extract/output_records_frame.h"

#include "foundation/text/string_utils.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/controls/tag_list.h"
#include "qc_gui/nodes/config_editor_controls.h"

#include <algorithm>
#include <functional>
#include <utility>

#include <QCheckBox>
#include <QDropEvent>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QSignalBlocker>
#include <QToolButton>

using Domain::OutputRecord;

namespace Gui {

namespace {

/// Takes entries that are dragged from the other list. Only the output has an order that the user can change.
class RecordList : public TagList {
  public:
    RecordList(const char *name, bool hasOrder) : hasOrder_(hasOrder) {
        setObjectName(name);
        setToolTip("Double click or drag");
        setDragDropMode(DragDrop);
    }

    // Has to be set before a drop can arrive, as dropEvent calls it without a test. The row is -1
    // where the drop hits no entry.
    std::function<void(RecordList *from, int row)> Dropped;

    QSize sizeHint() const override { return SizeFor(9); }
    QSize minimumSizeHint() const override { return SizeFor(5); }

  protected:
    void dragEnterEvent(QDragEnterEvent *event) override { Answer(event); }
    void dragMoveEvent(QDragMoveEvent *event) override { Answer(event); }
    // The base class isn't called, so Qt inserts nothing itself and the frame alone moves the
    // entries.
    void dropEvent(QDropEvent *event) override {
        Answer(event);
        if (event->isAccepted()) {
            Dropped(dynamic_cast<RecordList *>(event->source()), indexAt(event->position().toPoint()).row());
        }
    }
    // An empty list shows its tool tip as a hint, drawn over what the base class has painted.
    void paintEvent(QPaintEvent *event) override {
        TagList::paintEvent(event);
        if (count() > 0) {
            return;
        }
        QPainter painter(viewport());
        painter.setPen(palette().color(QPalette::PlaceholderText));
        painter.drawText(viewport()->rect().adjusted(6, 6, -6, -6), Qt::AlignCenter | Qt::TextWordWrap, toolTip());
    }

  private:
    QSize SizeFor(int rows) const {
        return {fontMetrics().horizontalAdvance("Latitude, Longitude") + 16, rows * (fontMetrics().height() + 2) + 4};
    }
    void Answer(QDropEvent *event) const {
        const auto *from = dynamic_cast<RecordList *>(event->source());
        event->setDropAction(Qt::CopyAction); // after a move Qt would remove the entries itself
        // The cast gives null for drags from other widgets or programs, and a list of another
        // parent is turned away too. Within one list exactly one entry has to be selected, which
        // Drop relies on when it takes the first.
        event->setAccepted(from && from->parent() == parent() &&
                           (from != this || (hasOrder_ && GetSelectedIndexes().size() == 1)));
    }

    const bool hasOrder_;
};

void AddRecord(TagList *list, OutputRecord record) {
    list->AddItem(Domain::OutputRecordName(record), static_cast<int>(record));
}

/// In the list's order.
std::vector<OutputRecord> RecordsOf(const TagList *list) {
    // The tag holds the code that AddRecord stored, so the cast back gives the same record.
    std::vector<OutputRecord> records;
    for (int row = 0; row < list->count(); ++row) {
        records.push_back(static_cast<OutputRecord>(list->GetTag(row)));
    }
    return records;
}

} // namespace

OutputRecordsFrame::OutputRecordsFrame()
    : QGroupBox("Delimited Output Records"), OutputRecordsDelimiter(Named<QLineEdit>("OutputRecordsDelimiter")),
      OutputRecordsNegateDepth(Named<QCheckBox>("OutputRecordsNegateDepth", "Negate Depth")) {
    setObjectName("DelimitedOutputOptions");
    auto *available = new RecordList("OutputRecordsAvailableList", false);
    auto *output = new RecordList("OutputRecordsOutputList", true);
    OutputRecordsAvailableList = available;
    OutputRecordsOutputList = output;
    for (RecordList *list : {available, output}) {
        // Both lists share these handlers; the captured list is the one dropped on or clicked, and
        // a double click sends its selection to the other.
        list->Dropped = [this, list](RecordList *from, int row) { Drop(from, list, row); };
        connect(list, &QListWidget::itemDoubleClicked, this, [this, list] { MoveSelected(list); });
        connect(list, &QListWidget::itemSelectionChanged, this, [this] { UpdateControls(); });
    }

    auto *arrows = new ArrowButtons;
    MoveRightButton = arrows->Add("MoveRightButton", "Include", "next", [this, available] { MoveSelected(available); });
    MoveLeftButton = arrows->Add("MoveLeftButton", "Remove", "previous", [this, output] { MoveSelected(output); });
    // Up and down act on the output list alone, since the order of the available records has no
    // meaning.
    MoveUpButton = arrows->Add("MoveUpButton", "Move Up", "up", [this] { MoveUpOrDown(-1); });
    MoveDownButton = arrows->Add("MoveDownButton", "Move Down", "down", [this] { MoveUpOrDown(1); });

    auto *delimiterLabel = Named<QLabel>("OutputRecordsDelimiterLabel", "Field Delimiter:");
    delimiterLabel->setBuddy(OutputRecordsDelimiter);
    OutputRecordsDelimiter->setMaxLength(255);
    OutputRecordsDelimiter->setToolTip("^t = tab");
    OutputRecordsDelimiter->setFixedWidth(fontMetrics().horizontalAdvance("00000000"));

    auto *format = new QHBoxLayout;
    format->addWidget(delimiterLabel);
    format->addWidget(OutputRecordsDelimiter);
    format->addSpacing(12);
    format->addWidget(OutputRecordsNegateDepth);
    format->addStretch();
    auto *grid = new QGridLayout(this);
    grid->addLayout(format, 0, 0, 1, 3);
    grid->addWidget(Named<QLabel>("OutputRecordsAvailableLabel", "Available"), 1, 0);
    grid->addWidget(Named<QLabel>("OutputRecordsOutputLabel", "Output"), 1, 2);
    grid->addWidget(available, 2, 0);
    grid->addLayout(arrows, 2, 1);
    grid->addWidget(output, 2, 2);
    // The two lists share the spare width, while the column of arrows between them keeps its own
    // size.
    grid->setColumnStretch(0, 1);
    grid->setColumnStretch(2, 1);
    grid->setRowStretch(2, 1);
}

void OutputRecordsFrame::Load(const Domain::ExtractParms &parms) {
    OutputRecordsAvailableList->clear();
    OutputRecordsOutputList->clear();
    for (const OutputRecord record : parms.OutputRecords) {
        AddRecord(OutputRecordsOutputList, record);
    }
    // Codes count up from 1 and the first without a name ends the loop, so a new record needs a
    // name and the next free code to be offered here.
    for (int code = 1; !Domain::OutputRecordName(static_cast<OutputRecord>(code)).empty(); ++code) {
        const auto record = static_cast<OutputRecord>(code);
        if (std::ranges::find(parms.OutputRecords, record) == parms.OutputRecords.end()) {
            AddRecord(OutputRecordsAvailableList, record);
        }
    }
    OutputRecordsNegateDepth->setChecked(parms.negate_depth);
    OutputRecordsDelimiter->setText(q(parms.delimiter));
    UpdateControls();
}

void OutputRecordsFrame::Save(Domain::ExtractParms &parms) const {
    parms.OutputRecords = RecordsOf(OutputRecordsOutputList);
    parms.negate_depth = OutputRecordsNegateDepth->isChecked();
    // An empty field leaves the delimiter in the parameters as it was. Otherwise each ^t becomes a
    // tab, also within a longer text.
    if (const QString delimiter = OutputRecordsDelimiter->text(); !delimiter.isEmpty()) {
        parms.delimiter = s(QString(delimiter).replace("^t", "\t"));
    }
}

void OutputRecordsFrame::MoveSelected(TagList *from) {
    TagList *to = from == OutputRecordsOutputList ? OutputRecordsAvailableList : OutputRecordsOutputList;
    int taken = 0;
    for (const int row : from->GetSelectedIndexes()) {
        // Each entry taken moves the later ones up by one. With rows 1 and 3 selected, row 1 goes
        // first and the other is then found at 3 - 1 = 2. This needs the rows in rising order. An
        // entry that is taken belongs to no list until it is added to the other one.
        to->addItem(from->takeItem(row - taken++));
    }
    from->ClearSelection();
    UpdateControls();
}

void OutputRecordsFrame::MoveUpOrDown(int step) {
    TagList *list = OutputRecordsOutputList;
    std::vector<int> rows = list->GetSelectedIndexes();
    if (step > 0) {
        // The entry nearest the edge has to move first, or the selected ones would pass each
        // other. Moving rows 1 and 2 down puts 2 at 3 and then 1 at 2.
        std::ranges::reverse(rows);
    }
    // The front row is the one that would leave the list first; if there is no entry beyond it,
    // the whole group stays where it is.
    if (rows.empty() || !list->item(rows.front() + step)) {
        return;
    }
    const QSignalBlocker quiet(list); // the same entries stay selected
    list->ClearSelection();
    for (const int row : rows) {
        QListWidgetItem *item = list->takeItem(row);
        list->insertItem(row + step, item);
        item->setSelected(true);
    }
}

void OutputRecordsFrame::Drop(TagList *from, TagList *to, int row) {
    // Between the lists the place of the drop doesn't count: the whole selection is added at the
    // end.
    if (from != to) {
        MoveSelected(from);
        return;
    }
    QListWidgetItem *item = to->takeItem(to->GetSelectedIndexes().front());
    // The row was found before the entry was taken out. In A, B, C, D, dropping A on C at row 2
    // gives B, C, A, D, while dropping D on B at row 1 gives A, D, B, C. A drop below the entries
    // puts it last.
    to->insertItem(row < 0 ? to->count() : row, item);
    to->setCurrentItem(item);
}

void OutputRecordsFrame::UpdateControls() {
    const bool hasSelection = !OutputRecordsOutputList->GetSelectedIndexes().empty();
    ArrowButtons::SetEnabled(MoveRightButton, !OutputRecordsAvailableList->GetSelectedIndexes().empty(),
                             OutputRecordsAvailableList);
    for (QToolButton *button : {MoveLeftButton, MoveUpButton, MoveDownButton}) {
        ArrowButtons::SetEnabled(button, hasSelection, OutputRecordsOutputList);
    }
    const std::vector<OutputRecord> records = RecordsOf(OutputRecordsOutputList);
    // Negating the depth matters only if depth is among the output records. Disabling the box
    // leaves its tick, so the choice is still saved.
    OutputRecordsNegateDepth->setEnabled(std::ranges::find(records, OutputRecord::Depth) != records.end());
}

} // namespace Gui
