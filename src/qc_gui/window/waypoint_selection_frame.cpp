/*
 * Offers three sources of waypoints and lists the points of the chosen one. Points from the file
 * and points of the user are kept apart, so changing the source loses neither. Refresh() writes
 * the list from whichever applies, and typing goes the other way, from the list into
 * userWaypoints_. The refreshing_ flag keeps these two directions from feeding each other.
 */
#include "qc_gui/window/waypoint_selection_frame.h"

#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"

#include <QButtonGroup>
#include <QFontDatabase>
#include <QGridLayout>
#include <QPlainTextEdit>
#include <QRadioButton>

using Domain::WaypointSource;

namespace Gui {

TQCWaypointSelectionFrame::TQCWaypointSelectionFrame(std::string name)
    : QGroupBox("Waypoints"), WaypointSourceSelection(new QButtonGroup(this)),
      WaypointList(Named<QPlainTextEdit>("WaypointList")), name_(std::move(name)) {
    setObjectName("TQCWaypointSelectionFrame_" + q(name_));
    auto *layout = new QGridLayout(this);
    int id = 0;
    // The ids 0, 1 and 2 are cast to WaypointSource, so the captions must keep the order of its
    // values.
    for (const char *caption : {"From first and last records", "From preplot", "User defined (E, N)"}) {
        auto *button = new QRadioButton(caption);
        WaypointSourceSelection->addButton(button, id);
        layout->addWidget(button, id++, 0);
    }
    // By now id is 3, the number of buttons, so the list spans all their rows.
    layout->addWidget(WaypointList, 0, 1, id, 1);
    WaypointSourceSelection->button(0)->setChecked(true);
    WaypointList->setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    WaypointList->setLineWrapMode(QPlainTextEdit::NoWrap);
    WaypointList->setTabChangesFocus(true);
    AcceptPositions(WaypointList);
    // A line of Refresh() takes 9 + 2 + 9 = 20 characters, which fits into 25. The font must be
    // set before it is measured.
    WaypointList->setFixedSize(WaypointList->fontMetrics().horizontalAdvance('0') * 25, 72);

    // Comes with a click but not with setChecked(), so a source set by code brings up no warning
    // and needs its own Refresh().
    connect(WaypointSourceSelection, &QButtonGroup::idClicked, this, [this] {
        Refresh();
        if (const std::string message = ShownWaypoints().message; !message.empty()) {
            ShowWarningBox(name_ + ": " + message);
        }
    });
    connect(WaypointList, &QPlainTextEdit::textChanged, this, [this] {
        // Without the flag, the empty list shown for two selected files would wipe the user's
        // points, and the rounding to one decimal would creep into them.
        if (!refreshing_ && Source() == WaypointSource::UserDefined) {
            userWaypoints_ = GetWaypointParms().waypoints;
        }
    });
    Refresh();
}

void TQCWaypointSelectionFrame::SetFileWaypoints(const Domain::P1AllWaypoints &waypoints) {
    fileWaypoints_ = waypoints;
    if (Source() != WaypointSource::UserDefined) { // they come late, and the user may be typing
        Refresh();
    }
}

void TQCWaypointSelectionFrame::SetWaypointParms(const Domain::WaypointParms &parms) {
    userWaypoints_ = parms.waypoints;
    // There is no button for an unknown source, such as 7; Preplot then takes its place.
    QAbstractButton *button = WaypointSourceSelection->button(static_cast<int>(parms.source));
    (button ? button : WaypointSourceSelection->button(static_cast<int>(WaypointSource::Preplot)))->setChecked(true);
    Refresh();
}

void TQCWaypointSelectionFrame::SetSelectedFileCount(int count) {
    // Rewrites the list just when the count differs, which spares text that is being typed.
    if (std::exchange(selectedFileCount_, count) != count) {
        Refresh();
    }
}

Domain::WaypointParms TQCWaypointSelectionFrame::GetWaypointParms() const {
    Domain::WaypointParms parms{Source(), {}};
    if (parms.source != WaypointSource::UserDefined) {
        return parms;
    }
    // Lines that can't be read as a position are left out without a message; the others keep their
    // order.
    for (const QString &line : WaypointList->toPlainText().split('\n')) {
        double easting = 0;
        double northing = 0;
        if (ReadPosition(s(line), easting, northing)) {
            parms.waypoints.emplace_back(easting, northing);
        }
    }
    return parms;
}

WaypointSource TQCWaypointSelectionFrame::Source() const {
    return static_cast<WaypointSource>(WaypointSourceSelection->checkedId());
}

Domain::P1Waypoints TQCWaypointSelectionFrame::ShownWaypoints() const {
    // The points belong to a single file, so with none or several the list is empty, and there is
    // no message either.
    if (selectedFileCount_ != 1) {
        return {};
    }
    if (Source() == WaypointSource::UserDefined) {
        return {Source(), userWaypoints_, {}};
    }
    return Source() == WaypointSource::Preplot ? fileWaypoints_.fromPreplot : fileWaypoints_.fromRecords;
}

void TQCWaypointSelectionFrame::Refresh() {
    QStringList lines;
    for (const Domain::P1Waypoint &point : ShownWaypoints().waypoints) {
        lines << QString::asprintf("%9.1f, %9.1f", point.easting, point.northing);
    }
    refreshing_ = true;
    WaypointList->setReadOnly(Source() != WaypointSource::UserDefined);
    WaypointList->setPlainText(lines.join('\n'));
    refreshing_ = false;
}

} // namespace Gui
