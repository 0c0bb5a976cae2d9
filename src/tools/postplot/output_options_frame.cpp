/*
 * Builds the option pages for DXF, shapefile and KML output and moves values between their
 * controls and a parameter set. The helpers that create a control also register a pair of
 * functions through Tie, one that fills the control and one that reads it back. Load and Store
 * then just run these functions in the order of registration, so a page describes its controls
 * once, in its constructor. The functions hold pointers to controls and members but no parameter
 * set, which is handed in at each call.
 */
#include "tools/postplot/output_options_frame.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "gui/base/control_values.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/controls/string_grid.h"
#include "gui/controls/tag_combo.h"
#include "tools/postplot/node_list_frame.h"
#include "tools/postplot/postplot_parms_file.h"

#include <algorithm>
#include <limits>

#include <QCheckBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>

namespace Gui {

namespace {

constexpr double WidestMargin = 1'000'000;

QLineEdit *NumberEdit(const char *name) {
    auto *edit = Named<QLineEdit>(name);
    edit->setFixedWidth(70);
    AcceptNumbers(edit);
    return edit;
}

/// Groups side by side at the top of a page.
void ArrangeInRow(QWidget *page, std::initializer_list<QWidget *> groups) {
    auto *row = new QHBoxLayout;
    // Installing the layout on the page makes the page the parent of the groups that are added
    // below, so it also deletes them. The two stretches take up the spare room and keep the groups
    // in the top left corner at their natural size.
    auto *layout = new QVBoxLayout(page);
    layout->addLayout(row);
    for (QWidget *group : groups) {
        row->addWidget(group);
    }
    row->addStretch();
    layout->addStretch(1);
}

} // namespace

void PostplotOptionsFrame::Load(const Parms &parms) {
    // The order matters: a function that was tied later may look at controls that earlier ones
    // have just set, as the last one of the shapefile page does.
    for (const auto &load : loads_) {
        load(parms);
    }
}

void PostplotOptionsFrame::Store(Parms &parms) const {
    // Members that no control is tied to keep the values they had in `parms`.
    for (const auto &store : stores_) {
        store(parms);
    }
}

void PostplotOptionsFrame::Tie(std::function<void(const Parms &)> load, std::function<void(Parms &)> store) {
    // Both lists grow together, so a control that is only loaded still needs an empty store
    // function.
    loads_.push_back(std::move(load));
    stores_.push_back(std::move(store));
}

QCheckBox *PostplotOptionsFrame::Box(const char *name, const char *caption, bool Parms::*member) {
    auto *box = Named<QCheckBox>(name, caption);
    // The lambdas copy the pointers `box` and `member`. Capturing by reference would leave them
    // pointing at locals that are gone when Load runs.
    Tie([=](const Parms &parms) { box->setChecked(parms.*member); },
        [=](Parms &parms) { parms.*member = box->isChecked(); });
    return box;
}

QLineEdit *PostplotOptionsFrame::Edit(const char *name, int Parms::*member) {
    QLineEdit *edit = NumberEdit(name);
    AcceptIntegers(edit);
    Tie([=](const Parms &parms) { SetControlTextInt(edit, parms.*member); },
        [=](Parms &parms) { parms.*member = ControlTextToIntDef(edit, parms.*member); });
    return edit;
}

QLineEdit *PostplotOptionsFrame::Edit(const char *name, double Parms::*member, double least, double most) {
    QLineEdit *edit = NumberEdit(name);
    // The limits apply on storing only. A margin of -5 from a parameter set is shown as it is, but
    // is stored as 0 with a `least` of 0. `least` must not exceed `most`, as std::clamp requires.
    Tie([=](const Parms &parms) { SetControlTextFloat(edit, parms.*member); },
        [=](Parms &parms) { parms.*member = std::clamp(ControlTextToFloatDef(edit, parms.*member), least, most); });
    return edit;
}

template <class Value>
QGroupBox *PostplotOptionsFrame::Choice(const char *name, const char *caption, Value Parms::*member,
                                        const char *firstText, Value first, const char *secondText, Value second) {
    auto *group = Named<QGroupBox>(name, caption);
    auto *column = new QVBoxLayout(group);
    const auto add = [&](const char *text) {
        auto *button = new QRadioButton(text);
        // The number of items already in the column serves as the suffix, 0 for the first button
        // and 1 for the second. The stretch may therefore be added only after both; the DXF page
        // looks up "DataType0" by this name.
        button->setObjectName(name + QString::number(column->count()));
        column->addWidget(button);
        return button;
    };
    QRadioButton *firstButton = add(firstText);
    QRadioButton *secondButton = add(secondText);
    column->addStretch();
    // Buttons with the same parent exclude each other, so checking one unchecks the other. A
    // member that has neither of the two values selects the second button, and the next Store then
    // writes `second`.
    Tie([=](const Parms &parms) { (parms.*member == first ? firstButton : secondButton)->setChecked(true); },
        [=](Parms &parms) { parms.*member = firstButton->isChecked() ? first : second; });
    return group;
}

QGroupBox *PostplotOptionsFrame::Grouping(const char *name, const char *caption, bool Parms::*separate) {
    // The first button stands for true, so the member tells whether the files are separate.
    return Choice(name, caption, separate, "Output to separate files", true, "Output to same file", false);
}

DXFOptionsFrame::DXFOptionsFrame() : NodesList(new NodePlotListFrame) {
    using enum Domain::PostplotDataType;
    auto *layout = new QVBoxLayout(this);
    auto *options = new QHBoxLayout;
    layout->addLayout(options);
    QGroupBox *dataType = Choice("DataType", "Data Type", &Parms::DataType, "Preplot", Preplot, "Postplot", Postplot);
    // The list is evaluated from left to right, and MakeAnnotation enters its controls in
    // `postplotOnly_` on the way. Groups that aren't in that list stay visible for both data
    // types.
    for (QGroupBox *group : {dataType, MakeAnnotation(), MakeMapOutput(), MakeMargins()}) {
        options->addWidget(group);
    }
    options->addStretch();

    auto *tables = new QGridLayout;
    layout->addLayout(tables, 2);
    tables->addWidget(new QLabel("General Information:"), 0, 0);
    StringGrid *info = MakeTable("GeneralInfoGrid", &Parms::MapInfo, {"Name", "Value"}, &App::GeneralInfo::label,
                                 &App::GeneralInfo::value);
    info->setToolTip("A name such as \"Client\" and its value, for the information block");
    tables->addWidget(info, 1, 0);
    tables->addWidget(new QLabel("Revisions:"), 0, 1);
    StringGrid *revisions =
        MakeTable("RevisionsGrid", &Parms::Revisions, {"Date", "Modification", "Author"}, &App::RevisionInfo::Date,
                  &App::RevisionInfo::Modification, &App::RevisionInfo::Author);
    revisions->setToolTip("Date, modification and author: kept with the parameter set, not drawn on the map");
    tables->addWidget(revisions, 1, 1);
    // `emplace_back` returns the new element, so one expression both registers the widget for
    // hiding and places it.
    layout->addWidget(postplotOnly_.emplace_back(new QLabel("Nodes:")));
    // The node list is only placed here. Nothing ties it to a member, so Load and Store of this
    // page pass it by and its owner has to fill and read it through `NodesList`.
    layout->addWidget(postplotOnly_.emplace_back(NodesList), 3);
    NodesList->setToolTip("Double-click a node to change how it is drawn");

    // The first button alone is enough, since it toggles whenever the choice changes. It starts
    // unchecked and the controls start visible, which agrees with a postplot that is loaded first.
    // The name has to match the one that Choice makes up; otherwise findChild returns null and
    // nothing is connected.
    connect(dataType->findChild<QRadioButton *>("DataType0"), &QRadioButton::toggled, this, [this](bool isPreplot) {
        for (QWidget *control : postplotOnly_) {
            control->setVisible(!isPreplot);
        }
    });
}

QGroupBox *DXFOptionsFrame::MakeAnnotation() {
    auto *group = new QGroupBox("Annotation");
    auto *grid = new QGridLayout(group);
    QLineEdit *direction = Edit("PointLabelDir", &Parms::PointLabelDir);
    QCheckBox *automatic = Box("AutoPointLabelDir", "Automatic", &Parms::AutoPointLabelDir);
    // The signal comes with changes made by Load as well, so the direction is greyed out as soon
    // as a parameter set with the automatic choice is shown.
    connect(automatic, &QCheckBox::toggled, direction, &QWidget::setDisabled);
    QLineEdit *scale = NumberEdit("AnnotatedPointScale");
    // Tied by hand because the lower limit holds in both directions here, while Edit limits on
    // storing only: a scale of 0.4 is shown as 1, and a typed 0.4 is stored as 1.
    Tie([=](const Parms &parms) { SetControlTextFloat(scale, std::max(1.0, parms.AnnotatedPointScale)); },
        [=](Parms &parms) {
            parms.AnnotatedPointScale = std::max(1.0, ControlTextToFloatDef(scale, parms.AnnotatedPointScale));
        });

    grid->addWidget(new QLabel("Line label size:"), 0, 0);
    grid->addWidget(Edit("LineLabelSize", &Parms::LineLabelSize), 0, 1);
    const auto add = [&](QWidget *control, int row, int column) {
        grid->addWidget(postplotOnly_.emplace_back(control), row, column);
    };
    add(new QLabel("Point size scale:"), 1, 0);
    add(scale, 1, 1);
    add(new QLabel("Point label direction (°)"), 2, 0);
    add(direction, 2, 1);
    add(automatic, 2, 2);
    add(Box("OutputSPNumber", "SP Number", &Parms::OutputSPNumber), 3, 0);
    add(Box("OutputWD", "Water Depth", &Parms::OutputWD), 4, 0);
    // Placed without `add` because it spans two columns, but registered in the same way.
    grid->addWidget(
        postplotOnly_.emplace_back(Box("UseModulusInterval", "Modulus Interval", &Parms::UseModulusInterval)), 3, 1, 1,
        2);
    grid->setRowStretch(5, 1);
    return group;
}

QGroupBox *DXFOptionsFrame::MakeMapOutput() {
    auto *position = Named<TagCombo>("InfoPos");
    position->SetItems({"Automatic", "Side", "Bottom"});
    // The index in the list is the stored value. One from outside is brought to the nearest entry:
    // 7 shows "Bottom" and -1 shows "Automatic". New entries need a higher limit here.
    Tie([=](const Parms &parms) { position->SetItemIndex(std::clamp(parms.InfoPos, 0, 2)); },
        [=](Parms &parms) { parms.InfoPos = position->GetItemIndex(); });
    // With these limits the clamp in Edit lets every finite number through, negative ones
    // included.
    constexpr double Any = std::numeric_limits<double>::max();

    auto *group = new QGroupBox("Map Output");
    auto *form = new QFormLayout(group);
    form->addRow(Box("OutputGeographicGraticule", "Geographic Graticule", &Parms::OutputGeographicGraticule),
                 Box("OutputBorder", "Border", &Parms::OutputBorder));
    form->addRow(Box("OutputGridGraticule", "Grid Graticule", &Parms::OutputGridGraticule),
                 Box("OutputInfoBar", "Map Info", &Parms::OutputInfoBar));
    QLineEdit *spacing = Edit("GridSpacing", &Parms::GridSpacing, -Any, Any);
    spacing->setToolTip("With 1000 or less the spacing follows the size of the map");
    form->addRow("Graticule Spacing (grid units):", spacing);
    form->addRow("Info bar position:", position);
    return group;
}

QGroupBox *DXFOptionsFrame::MakeMargins() {
    auto *group = new QGroupBox("Margins (grid units)");
    auto *form = new QFormLayout(group);
    form->addRow("Top:", Edit("TMargin", &Parms::TMargin, 0, WidestMargin));
    form->addRow("Left:", Edit("LMargin", &Parms::LMargin, 0, WidestMargin));
    form->addRow("Right:", Edit("RMargin", &Parms::RMargin, 0, WidestMargin));
    form->addRow("Bottom:", Edit("BMargin", &Parms::BMargin, 0, WidestMargin));
    return group;
}

template <class Row, class... Texts>
StringGrid *DXFOptionsFrame::MakeTable(const char *name, std::vector<Row> Parms::*rows,
                                       std::initializer_list<const char *> headings, Texts Row::*...columns) {
    // The grid has a fixed number of rows for data, and row 0 holds the headings. Entry `index` of
    // the vector therefore stands in grid row 1 + `index`.
    constexpr int RowCount = Domain::PostPlotParmsFile::TableRows;
    auto *grid = Named<StringGrid>(name, static_cast<int>(sizeof...(columns)));
    for (const char *heading : headings) {
        grid->AddColumn(heading, 100);
    }
    grid->SetStretchColumn(1);
    grid->SetRowCount(1 + RowCount);
    // Tab now leaves the table for the next control instead of moving from cell to cell.
    grid->setTabKeyNavigation(false);
    Tie(
        [=](const Parms &parms) {
            // Every row is written, those behind the end of the vector with an empty Row, so that
            // no text of a parameter set loaded earlier remains. Entries beyond RowCount aren't
            // shown, and the next Store drops them.
            for (int index = 0; index < RowCount; ++index) {
                const Row row = index < std::ssize(parms.*rows) ? (parms.*rows)[index] : Row();
                grid->SetRowTexts(1 + index, row.*columns...);
            }
        },
        [=](Parms &parms) {
            (parms.*rows).assign(RowCount, {});
            for (int index = 0; index < RowCount; ++index) {
                // The comma fold runs from left to right, so `column` counts along with the
                // members. Their order in the call of MakeTable must be that of the headings.
                int column = 0;
                (((parms.*rows)[index].*columns = Utils::Trim(grid->GetCell(column++, 1 + index))), ...);
            }
            // Empty rows go only after all have been read, which closes gaps: with text in the
            // first and third rows, the vector gets two entries, and the next Load shows them in
            // rows one and two.
            std::erase(parms.*rows, Row());
        });
    return grid;
}

ShapeOptionsFrame::ShapeOptionsFrame() {
    auto *kinds = new QGroupBox("Output Files");
    auto *grid = new QGridLayout(kinds);
    const auto add = [grid](int row, QCheckBox *kind, QLineEdit *spInterval, QLineEdit *labelInterval) {
        labelInterval->setToolTip("Every so many points carry their SP as the measure M");
        int column = 0;
        for (QWidget *control : std::initializer_list<QWidget *>{kind, new QLabel("SP Interval:"), spInterval,
                                                                 new QLabel("Label Interval:"), labelInterval}) {
            grid->addWidget(control, row, column++);
        }
    };
    QCheckBox *polyline = Box("OutputShapeFilePolylineM", "Polyline", &Parms::OutputShapeFilePolylineM);
    QCheckBox *point = Box("OutputShapeFilePointZ", "Point", &Parms::OutputShapeFilePointZ);
    add(0, polyline, Edit("ShapefilePolylineSPInterval", &Parms::ShapefilePolylineSPInterval),
        Edit("ShapefilePolylineLabelInterval", &Parms::ShapefilePolylineLabelInterval));
    add(1, point, Edit("ShapefilePointSPInterval", &Parms::ShapefilePointSPInterval),
        Edit("ShapefilePointLabelInterval", &Parms::ShapefilePointLabelInterval));
    // `clicked` comes from the user only, not from setChecked, so neither Load nor the handler
    // itself sets off the other handler. If only Point is ticked and the user unticks it, Polyline
    // gets ticked; ticking a box leaves the other as it was.
    for (const auto &[box, other] : {std::pair(point, polyline), std::pair(polyline, point)}) {
        connect(box, &QCheckBox::clicked, other,
                [other = other](bool isTicked) { other->setChecked(other->isChecked() || !isTicked); });
    }
    // Has to be tied after both boxes, because it looks at what their own functions have just
    // loaded. A parameter set with neither kind shows both ticked, and the next Store writes them
    // so. Storing needs nothing here, as the boxes do it themselves.
    Tie(
        [=](const Parms &) {
            if (!point->isChecked() && !polyline->isChecked()) {
                point->setChecked(true);
                polyline->setChecked(true);
            }
        },
        [](Parms &) {});
    ArrangeInRow(this,
                 {kinds, Grouping("ShapeRecordsInSeparateFiles", "Multiple Nodes", &Parms::ShapeRecordsInSeparateFiles),
                  Grouping("ShapeLinesInSeparateFiles", "Multiple Input Files", &Parms::ShapeLinesInSeparateFiles)});
}

KMLOptionsFrame::KMLOptionsFrame() {
    auto *placemarks = new QGroupBox("Placemarks");
    auto *form = new QFormLayout(placemarks);
    form->addRow(Box("KmlLabelShowSp", "Show SP", &Parms::KmlLabelShowSp),
                 Box("KmlLabelShowId", "Show Id", &Parms::KmlLabelShowId));
    QLineEdit *interval = Edit("KMLShotPointInterval", &Parms::KMLShotPointInterval);
    interval->setToolTip("With 0 only the first and the last shot of a file get placemarks");
    form->addRow("Interval (SPs):", interval);
    form->addRow(Box("KmlUseModulusInterval", "Modulus Interval", &Parms::KmlUseModulusInterval));
    // "KML" comes first and stands for false, so here, unlike in Grouping, the second button sets
    // the member.
    ArrangeInRow(this,
                 {Choice("KMLZipped", "Output file type", &Parms::KMLZipped, "KML", false, "KMZ", true), placemarks,
                  Grouping("KMLRecordsInSeparateFiles", "Multiple Nodes", &Parms::KMLRecordsInSeparateFiles),
                  Grouping("KMLLinesInSeparateFiles", "Multiple Input Files", &Parms::KMLLinesInSeparateFiles)});
}

} // namespace Gui
