/*
 * Tells the QC window which modules there are and fills each page with the controls that belong to
 * one module alone. QCModules() hands out the table, and each row points to the function here that
 * builds its controls on a QCModulePage. Plain values are tied to a control by reference, values
 * that need code of their own go through Bind(), and what depends on the state of another control
 * is a rule for AddRule(). The lambdas outlive the call that makes them, so they copy the control
 * pointers and hold references just to the page and the parameters.
 */
#include "qc_gui/window/qc_modules.h"

#include "gui/base/control_values.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/named.h"
#include "qc_gui/window/qc_module_page.h"
#include "qc_gui/window/waypoint_selection_frame.h"

#include <algorithm>

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

using Domain::QCParms;
using Domain::QCType;

namespace Gui {

namespace {

void AddIntegrity(QCModulePage &page, QCParms &all) {
    Domain::QCIntegrityParms &parms = all.integrity;
    // The limits count characters, so these fields take at most 9 vessels, 99 streamers, 9999
    // receivers and, below, a shot increment of 999. A wider range needs a longer limit here.
    page.AddEdit("NVessels", "No. Vessels:", parms.vessels)->setMaxLength(1);
    QLineEdit *streamers = page.AddEdit("NStreamers", "No. Streamers:", parms.streamers);
    streamers->setMaxLength(2);
    QLineEdit *receivers = page.AddEdit("NReceivers", "No. Receivers/Streamer:", parms.receiversPerStreamer);
    receivers->setMaxLength(4);
    // The edits already load both numbers, so the load is empty. The store needs the fresh values
    // of both, so keep it behind their edits: with 0 streamers, 240 receivers become 0; with 2
    // streamers they stay 240.
    page.Bind([] {}, [&parms] { parms.receiversPerStreamer = parms.streamers > 0 ? parms.receiversPerStreamer : 0; });
    page.AddEdit("SPInterval", "Shot No. Increment:", parms.shotIncrement)->setMaxLength(3);
    page.NextColumn();
    page.AddEdit("SourceSequence", "Source sequence (separated with comma):", parms.sourceSequence);
    page.AddCombo("SourceSeqMode", "Source sequence mode:", {"Use Integer Id", "Use Node Short Name"},
                  parms.sourceSequenceMode);
    // The index of an item is cast to the value, so "Header" is 1 and "Full" is 3. Inserting or
    // moving an item changes what the stored numbers mean.
    page.AddCombo("FormatChecking", "Format Checking:", {"None", "Header", "Header & First Shot", "Full"},
                  parms.formatCheck.level);
    page.AddCheck("CheckEPSG", "Check Geodesy:", parms.checkGeodesy);
    page.NextColumn();
    QCheckBox *headers = page.AddCheck("HeaderComparison", "Header Comparison:", parms.compareHeaders);
    QCheckBox *comments =
        page.AddCheck("HeaderComparisonIncludeComments", "Include Comment Records:", parms.compareComments);
    page.AddCheck("FormatCheckStrict", "Strict Format Check (P1/90):", parms.formatCheck.strict);
    page.AddCheck("FormatCheckAllowHires", "Allow Hires Timestamp (P190):", parms.formatCheck.allowHighResolution);
    // Goes by what the controls show at the moment, not by parms, which take the input when the
    // page stores it.
    page.AddRule([=, &page] {
        page.EnableRow(receivers, ControlTextToIntDef(streamers, 0) > 0);
        page.EnableRow(comments, headers->isChecked());
    });
}

void AddOffsets(QCModulePage &page, QCParms &all) {
    Domain::QCOffsetsParms &parms = all.offsets;
    page.AddConfigs("Config:", parms.configName);
    const auto choices =
        page.AddChoice("Azimuth", {"AzimuthShotToShot", "Shot to shot"}, {"AzimuthWaypoints", "Waypoints"});
    // The flag picks the button: true gives choices[0], "Shot to shot", and false gives
    // choices[1]. Capturing the local reference parms by reference binds to the member it stands
    // for, so it stays valid after this function returns.
    page.Bind([=, &parms] { choices[parms.azimuthFromShots ? 0 : 1]->setChecked(true); },
              [=, &parms] { parms.azimuthFromShots = choices[0]->isChecked(); });
    page.AddWaypoints(parms.waypoints);
    // Reads page.Waypoints when the rule runs, so the frame must exist by then; AddWaypoints()
    // therefore comes first.
    page.AddRule([=, &page] { page.Waypoints->setVisible(choices[1]->isChecked()); });
}

void AddNodes(QCModulePage &page, QCParms &all) {
    page.AddConfigs("Config File:", all.nodes.configName);
    page.AddWaypoints(all.nodes.waypoints);
}

void AddStreamerDepths(QCModulePage &page, QCParms &all) {
    using Domain::SdpMode;
    Domain::QCStreamerDepthParms &parms = all.streamerDepths;
    QLineEdit *depth = page.AddEdit("CNGDepth", "Nominal CNG depth:", parms.nominalDepth);
    page.AddEdit("Tolerance", "Tolerance:", parms.tolerance);
    page.AddEdit("Spec", "Spec:", parms.spec, "% SPs outside tolerance");
    page.NextColumn();
    QCheckBox *useSdp = page.AddCheck("UseSDP", "Use SDP", parms.useSdp);
    QLineEdit *file = page.AddFile("SDPFile", "SDP File:", parms.sdpFile, "Streamer Depth Profile (SDP) file",
                                   "Streamer Depth Profile files|*.sdp|Text Files|*.txt");
    file->setToolTip("SDP format or single column of depths");
    const auto modes = page.AddChoice("SDP values:", {"SDPModeRelAbove", "Heights"}, {"SDPModeRelBelow", "Depths"});
    // Both buttons are set from the mode on loading. On storing, just the first is asked, so
    // anything other than "Heights" becomes Depths.
    page.Bind(
        [=, &parms] {
            modes[0]->setChecked(parms.sdpMode == SdpMode::Heights);
            modes[1]->setChecked(parms.sdpMode == SdpMode::Depths);
        },
        [=, &parms] { parms.sdpMode = modes[0]->isChecked() ? SdpMode::Heights : SdpMode::Depths; });
    page.AddRule([=, &page] {
        page.EnableRow(file, useSdp->isChecked());
        // One button of the pair is enough to name the row that both stand in.
        page.EnableRow(modes[0], useSdp->isChecked());
        // The same nominalDepth serves with and without a profile; just its caption changes.
        page.LabelOf(depth)->setText(useSdp->isChecked() ? "Reference depth:" : "Nominal CNG depth:");
    });
}

void AddReceiverInterval(QCModulePage &page, QCParms &all) {
    page.AddEdit("Nominal", "Nominal Interval:", all.rxInterval.nominalInterval);
    page.AddEdit("Tolerance", "Tolerance:", all.rxInterval.tolerance);
}

void AddFeather(QCModulePage &page, QCParms &all) {
    page.AddEdit("Tolerance", "Tolerance:", all.feather.tolerance);
    page.AddWaypoints(all.feather.waypoints);
}

void AddAttributes(QCModulePage &page, QCParms &all) {
    auto *heading = new QLabel("<b>Attribute Data Collection</b>");
    heading->setTextFormat(Qt::RichText);
    page.AddRow({}, {heading});
    page.AddEdit("ShotInterval", "Shot Interval:", all.attributes.shotInterval);
    page.AddCheck("UseModulusInterval", "Use modulus interval", all.attributes.useModulusInterval);
    // The button holds no value, so it is placed as a bare row, with nothing to load or store.
    page.AddRow({}, {Named<QPushButton>("AttributesClearDataButton", "Clear Attribute Data")});
}

} // namespace

std::span<const QCModule> QCModules() {
    using enum QCType;
    // Built on the first call and kept until the program ends, so the span and references to its
    // rows stay valid. Rows that stop early, Integrity and Attributes, have no summary type and no
    // plots. The summary type can differ from the module's own: StreamerDepth shows that of
    // ReceiverDepth and has a plot for each of the two.
    static const QCModule modules[] = {
        {Integrity, "Integrity", "RunQCIntegrity", AddIntegrity},
        {Offsets, "Offsets", "RunQCOffsets", AddOffsets, Offsets, {{"PlotButton", "Plot", Offsets}}},
        {Nodes, "Nodes", "RunQCNodes", AddNodes, Nodes, {{"PlotButton", "Plot", Nodes}}},
        {StreamerDepth,
         "StreamerDepths",
         "RunQCStreamerDepths",
         AddStreamerDepths,
         ReceiverDepth,
         {{"PlotStreamersButton", "Plot Streamers", StreamerDepth},
          {"PlotReceiversButton", "Plot Receivers", ReceiverDepth}}},
        {ReceiverInterval,
         "ReceiverInterval",
         "RunQCRxInterval",
         AddReceiverInterval,
         ReceiverInterval,
         {{"PlotButton", "Plot", ReceiverInterval}}},
        {Feather, "Feather", "RunQCFeather", AddFeather, Feather, {{"PlotButton", "Plot", Feather}}},
        {Attributes, "Attributes", "RunQCAttributes", AddAttributes},
    };
    return modules;
}

// Works on a copy, because Options() wants parameters that it may change; callers can so pass
// constant ones. Stops at the first module whose run flag is set.
bool IsAnyModuleOn(QCParms parms) {
    return std::ranges::any_of(QCModules(), [&parms](const QCModule &module) { return *module.Options(parms).run; });
}

} // namespace Gui
