/*
 * Carries out with Qt what the core asks of a user interface: message boxes, calls brought to the
 * UI thread, and the opening of files and links. The object registers itself with the core when
 * made and withdraws when destroyed. Meanwhile the event filter and the focus signal keep `form_`
 * and `isFormOpening_` up to date, from which `OwnerOfMessage` picks the parent of a message box.
 * Work from other threads goes through `Post`, which queues it for `receiver_` in the thread that
 * made the object.
 */
#include "gui/base/qt_ui_services.h"

#include "foundation/files/paths.h"
#include "gui/base/text.h"
#include "gui/base/wait_cursor.h"

#include <array>
#include <exception>
#include <utility>

#include <QApplication>
#include <QDesktopServices>
#include <QMessageBox>
#include <QProcess>
#include <QScreen>
#include <QThread>
#include <QTimer>
#include <QUrl>

namespace Gui {

using App::MessageButtons;
using App::MessageKind;
using App::MessageResult;

namespace {

/// More rows than this would push the buttons off a small screen.
constexpr int MaxMessageRows = 25;
constexpr int CharactersInRow = 70; ///< where a message box breaks long lines, such as paths, on that screen

// `YesNo` and `NoYes` have the same buttons; they differ in the default button, which
// `ShowMessage` sets.
QMessageBox::StandardButtons QtButtons(MessageButtons buttons) {
    switch (buttons) {
    case MessageButtons::OkCancel:
        return QMessageBox::Ok | QMessageBox::Cancel;
    case MessageButtons::YesNoCancel:
        return QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel;
    case MessageButtons::YesNo:
    case MessageButtons::NoYes:
        return QMessageBox::Yes | QMessageBox::No;
    case MessageButtons::RetryCancel:
        return QMessageBox::Retry | QMessageBox::Cancel;
    case MessageButtons::Ok:
        break;
    }
    return QMessageBox::Ok;
}

// Escape counts as Cancel, or as No in a box with only Yes and No, so closing a box also ends in
// one of these cases.
MessageResult ResultOf(int button) {
    switch (button) {
    case QMessageBox::Cancel:
        return MessageResult::Cancel;
    case QMessageBox::Retry:
        return MessageResult::Retry;
    case QMessageBox::Yes:
        return MessageResult::Yes;
    case QMessageBox::No:
        return MessageResult::No;
    default:
        return MessageResult::Ok;
    }
}

// Climbs from a dialog to the window it belongs to, through several levels if dialogs are stacked,
// because a dialog may soon close and would be a poor owner for later messages. One without a
// parent is returned itself.
QWidget *FormOf(QWidget *control) {
    QWidget *window = control->window();
    while (dynamic_cast<QDialog *>(window) && window->parentWidget()) {
        window = window->parentWidget()->window();
    }
    return window;
}

void SetMessageText(QMessageBox &box, const QString &text) {
    const QStringList lines = text.split('\n');
    qsizetype rows = 0;
    qsizetype shown = 0; // so many lines leave room for the last one
    for (qsizetype i = 0; i < lines.size(); ++i) {
        // A line of 150 characters counts as 1 + 150 / 70 = 3 rows, an empty one as 1.
        rows += 1 + lines[i].size() / CharactersInRow;
        shown = i == 0 || rows <= MaxMessageRows - 2 ? i + 1 : shown;
    }
    // The second condition is for a single very long line: there is nothing to leave out.
    if (rows <= MaxMessageRows || shown == lines.size()) {
        box.setText(text);
        return;
    }
    box.setText(lines.first(shown).join('\n') +
                QString("\n\n... and %1 more lines under \"Show Details\"").arg(lines.size() - shown));
    box.setDetailedText(text);
}

/// Opening a link succeeds as soon as the desktop's helper has started, whatever that finds.
bool HasMailProgram() {
    QProcess query;
    query.start("xdg-mime", {"query", "default", "x-scheme-handler/mailto"});
    // The tool prints nothing when no program is set for mail. A failed start or five seconds
    // without an end also count as none; the calling thread waits meanwhile.
    return query.waitForFinished(5000) && !query.readAllStandardOutput().trimmed().isEmpty();
}

} // namespace

QtUiServices::QtUiServices() {
    App::SetUiServices(this);
    // `now` is null when the focus leaves the application; the last form is then kept. A focused
    // control shows that its window has become active, which ends the opening phase.
    QObject::connect(qApp, &QApplication::focusChanged, &receiver_, [this](QWidget *, QWidget *now) {
        if (now) {
            form_ = FormOf(now);
            isFormOpening_ = false;
        }
    });
    qApp->installEventFilter(&watch_);
}

QtUiServices::~QtUiServices() { App::SetUiServices(nullptr); }

bool QtUiServices::FormWatch::eventFilter(QObject *watched, QEvent *event) {
    if (event->type() == QEvent::Show && watched->isWidgetType()) {
        // Dialogs, menus and tooltips have other window types and don't count as forms.
        if (auto *widget = static_cast<QWidget *>(watched); widget->windowType() == Qt::Window) {
            services.form_ = widget;
            services.isFormOpening_ = true;
        }
    }
    return false;
}

QWidget *QtUiServices::OwnerOfMessage() const {
    if (QWidget *dialog = QApplication::activeModalWidget()) {
        return dialog;
    }
    // No window is active right after a dialog has closed.
    QWidget *active = QApplication::activeWindow();
    // While a form opens, the active window is still the previous one, so the new form takes
    // precedence. If it has been destroyed meanwhile, `form_` is null and the active window
    // serves, if there is one.
    return active && !(isFormOpening_ && form_) ? active : form_.data();
}

MessageResult QtUiServices::ShowMessage(MessageKind kind, const std::string &text, MessageButtons buttons) {
    struct Look {
        const char *title;
        QMessageBox::Icon icon;
    };
    static constexpr std::array<Look, 4> Looks = {{{"Information", QMessageBox::Information},
                                                   {"Question", QMessageBox::Question},
                                                   {"Warning", QMessageBox::Warning},
                                                   {"Error", QMessageBox::Critical}}};
    // `kind` is the index, so the rows above have to follow the order of `MessageKind`, and a new
    // kind needs a row.
    const Look look = Looks[static_cast<std::size_t>(kind)];
    const DialogCursor cursor;
    QMessageBox box(look.icon, look.title, {}, QtButtons(buttons), OwnerOfMessage());
    box.setTextFormat(Qt::PlainText); // file names may look like HTML
    box.setTextInteractionFlags(Qt::TextSelectableByMouse);
    if (buttons == MessageButtons::NoYes) {
        box.setDefaultButton(QMessageBox::No);
    }
    SetMessageText(box, q(text));
    return ResultOf(box.exec());
}

bool QtUiServices::IsUiThread() const { return QThread::currentThread() == receiver_.thread(); }

// Queued even when called on the UI thread: `call` runs later from the event loop, never inside
// `Post`. Calls still waiting when `receiver_` is destroyed are dropped.
void QtUiServices::Post(std::function<void()> call) {
    QMetaObject::invokeMethod(
        &receiver_,
        [this, call = std::move(call)] {
            // Qt doesn't support exceptions that leave an event handler, so they end here as a
            // message.
            try {
                call();
            } catch (const std::exception &error) {
                ShowMessage(MessageKind::Error, error.what(), MessageButtons::Ok);
            }
        },
        Qt::QueuedConnection);
}

void QtUiServices::PostDelayed(int milliseconds, std::function<void()> call) {
    // The timer has to be made on the UI thread: a worker may have no event loop.
    Post([this, milliseconds, call = std::move(call)] {
        // The timer posts the call instead of running it, so that its exceptions are caught as
        // well.
        QTimer::singleShot(milliseconds, &receiver_, [this, call] { Post(call); });
    });
}

bool QtUiServices::OpenExternally(const std::string &pathOrAddress) {
    const QString text = q(pathOrAddress);
    if (text.startsWith("mailto:") && !HasMailProgram()) {
        return false;
    }
    // Anything else is taken for a path, which has to exist as a file or folder.
    if (text.contains("://") || text.startsWith("mailto:")) {
        return QDesktopServices::openUrl(QUrl(text));
    }
    return Utils::FileExists(pathOrAddress) || Utils::FolderExists(pathOrAddress)
               ? QDesktopServices::openUrl(QUrl::fromLocalFile(q(Utils::ExistingPath(pathOrAddress).string())))
               : false;
}

void QtUiServices::ScreenSize(int &width, int &height) {
    // In Qt's scaled units and with the desktop's panels included: 3840 pixels at a scale of 2
    // give 1920.
    const QSize size = QGuiApplication::primaryScreen()->size();
    width = size.width();
    height = size.height();
}

} // namespace Gui
