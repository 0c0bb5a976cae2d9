/*
 * Lays a grey label over a list and toggles it as the model reports rows coming and going.
 */
#include "gui/controls/empty_hint.h"

#include "gui/base/named.h"

#include <QAbstractItemView>
#include <QLabel>
#include <QVBoxLayout>

namespace Gui {

QLabel *MakeEmptyHint(const char *text) {
    auto *hint = Named<QLabel>("EmptyHint", text);
    hint->setForegroundRole(QPalette::PlaceholderText);
    hint->setAlignment(Qt::AlignCenter);
    // Clicks, also those for a context menu, go through to the list below.
    hint->setAttribute(Qt::WA_TransparentForMouseEvents);
    return hint;
}

void HintWhileEmpty(QAbstractItemView *list, const char *text) {
    QLabel *hint = MakeEmptyHint(text);
    hint->setWordWrap(true);
    (new QVBoxLayout(list->viewport()))->addWidget(hint);
    // This model is the one that is watched; a model that the list gets later isn't.
    const QAbstractItemModel *rows = list->model();
    const auto update = [hint, rows] { hint->setVisible(rows->rowCount() == 0); };
    // With the label as the receiver, the connections end when it is destroyed with the list.
    QObject::connect(rows, &QAbstractItemModel::modelReset, hint, update);
    QObject::connect(rows, &QAbstractItemModel::rowsInserted, hint, update);
    QObject::connect(rows, &QAbstractItemModel::rowsRemoved, hint, update);
    update();
}

} // namespace Gui
