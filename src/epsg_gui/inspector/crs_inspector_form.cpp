#include "epsg_gui/inspector/crs_inspector_form.h"

#include "epsg/database/epsg_db.h"
#include "epsg_gui/inspector/crs_inspector_frame.h"
#include "epsg_gui/lists/database_selector.h"
#include "epsg_gui/lists/detail_buttons.h"
#include "epsg_gui/lists/entity_lists.h"
#include "epsg_gui/lists/entity_search_dialog.h"
#include "epsg_gui/lists/release_window.h"
#include "gui/base/control_values.h"
#include "gui/base/forms.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QCloseEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QToolButton>

using Domain::EPSG::CoordRefSys;

namespace Gui {

TCRSInspectorForm::TCRSInspectorForm(QWidget *owner, EPSG_DB &database, const std::string &subtitle, int initialCode)
    : QWidget(owner, Qt::Window), CRSList(Named<EntityCombo>("CRSList", ListLayout::Integrity)),
      QuickCode(Named<QLineEdit>("QuickCode")), ShowDeprecated(Named<QCheckBox>("ShowDeprecated", "Show Deprecated")),
      Inspector(new TCRSInspectorFrame(database)), database_(&database) {
    setObjectName("CRSInspectorForm");
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle(q(subtitle.empty() ? "CRS Inspector" : "CRS Inspector - " + subtitle));
    auto *picture = Named<QLabel>("DBImage");
    picture->setPixmap(DatabaseIcon(database.GetKind()).pixmap(48));
    QToolButton *search = MakeSearchButton("SearchCRSButton");
    auto *go = Named<QPushButton>("QuickCodeGoButton", "Go");
    CRSList->setMaxVisibleItems(20);
    AcceptIntegers(QuickCode);
    QuickCode->setFixedWidth(fontMetrics().horizontalAdvance("0000000000"));
    auto *layout = new QVBoxLayout(this);
    auto *controls = new QHBoxLayout;
    layout->addLayout(controls);
    for (QWidget *control :
         std::initializer_list<QWidget *>{picture, new QLabel("Select CRS:"), CRSList, search,
                                          new QLabel("Enter Code:"), QuickCode, go, ShowDeprecated}) {
        controls->addWidget(control);
    }
    layout->addWidget(Inspector, 1);
    resize(1000, 800);
    if (owner) {
        PlaceFormRelativeTo(this, owner->window(), 20, 20);
    } else {
        CentreFormOnScreen(this);
    }

    connect(CRSList, &EntityCombo::SelectionChanged, this, &TCRSInspectorForm::FollowList);
    connect(search, &QToolButton::clicked, this, [this] {
        if (const int code = SearchCRS(this, "Select Coordinate Reference System", EPSG::CRSSearchKind::Any,
                                       database_.Get(), ShowDeprecated->isChecked())) {
            SelectCRS(code);
        }
    });
    connect(QuickCode, &QLineEdit::returnPressed, this, &TCRSInspectorForm::GoToCode);
    connect(go, &QPushButton::clicked, this, &TCRSInspectorForm::GoToCode);
    const auto reload = [this] {
        LoadCRSList();
        FollowList();
    };
    connect(ShowDeprecated, &QCheckBox::toggled, this, reload);
    database_.OnChanged = [reload](const DatabaseWatcher::Change &) { reload(); }; // a part changes a status too
    database_.OnClosed = [this] { ReleaseWindow(this); };

    LoadCRSList();
    SelectCRS(CRSList->IndexOfCode(initialCode) >= 0 ? initialCode : CRSList->GetCode(0));
}

void TCRSInspectorForm::LoadCRSList() {
    if (!database_) {
        return;
    }
    auto &dao = database_->DAO<CoordRefSys>();
    EntitySummaries rows;
    dao.GetSummaryList(
        rows, EPSG::SimpleFilter(ShowDeprecated->isChecked() ? CannedFilter::None : CannedFilter::NotDeprecated));
    for (EPSG::EntitySummary &row : rows) {
        if (const CoordRefSys *crs = dao.FindCached(row.code)) { // one that hasn't been read hasn't been checked
            row.integrityStatus = crs->GetIntegrityStatus();
        }
    }
    CRSList->LoadSummaries(database_.Get(), EntityType::CoordRefSys, std::move(rows));
}

void TCRSInspectorForm::SelectCRS(int code) {
    CRSList->SelectCode(code);
    FollowList();
}

void TCRSInspectorForm::FollowList() {
    if (CRSList->GetSelectedCode() != Inspector->GetCRSCode()) {
        Inspector->ShowCRS(CRSList->GetSelectedCode(), true);
    }
}

void TCRSInspectorForm::GoToCode() {
    if (QuickCode->text().isEmpty() || !database_ || !HasAllNumbers(QuickCode->parentWidget())) {
        return;
    }
    const int code = ControlTextToIntDef(QuickCode, 0);
    const CoordRefSys *crs = database_->DAO<CoordRefSys>().GetByCode(code);
    if (!crs) {
        ShowWarningBox("Unable to find CRS with code " + std::to_string(code));
    } else if (crs->metaData.deprecated && !ShowDeprecated->isChecked()) {
        ShowWarningBox("CRS with code " + std::to_string(code) + " is deprecated.");
    } else {
        SelectCRS(code);
    }
}

void TCRSInspectorForm::closeEvent(QCloseEvent *event) {
    event->setAccepted(Inspector->CanClose() && CloseOwnedForms(this));
}

} // namespace Gui
