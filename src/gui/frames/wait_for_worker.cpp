#include "gui/frames/wait_for_worker.h"

#include "gui/base/text.h"
#include "gui/base/wait_cursor.h"
#include "gui/frames/background_queue.h"

#include <exception>
#include <vector>

#include <QApplication>
#include <QDialog>
#include <QDialogButtonBox>
#include <QEventLoop>
#include <QLabel>
#include <QPointer>
#include <QProgressBar>
#include <QVBoxLayout>

namespace Gui {

namespace {

using Work = std::function<void()>;
using Queue = BackgroundQueue<Work, std::exception_ptr>;

/// Milliseconds. Most work is done by then, and a dialog would only flash.
constexpr int TimeWithoutDialog = 400;

void DoWork(const Work &work, Queue::Worker &worker) {
    try {
        work();
        worker.Send(nullptr);
    } catch (...) {
        worker.Send(std::current_exception());
    }
}

QDialog *MakeDialog(QWidget *window, const std::string &text) {
    auto *dialog = new QDialog(window);
    dialog->setObjectName("WaitDialog");
    dialog->setWindowTitle("Please Wait");
    dialog->setModal(true);
    auto *label = new QLabel(q(text));
    label->setWordWrap(true);
    auto *busy = new QProgressBar;
    busy->setRange(0, 0);
    busy->setMinimumWidth(380);
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Cancel);
    QObject::connect(buttons, &QDialogButtonBox::rejected, dialog, &QDialog::reject);
    auto *column = new QVBoxLayout(dialog);
    column->addWidget(label);
    column->addWidget(busy);
    column->addWidget(buttons);
    return dialog;
}

/// A window that is closed while it waits would be deleted by the very loop that waits, under the feet of those who
/// called. It goes when they have returned, and so does what it stands in.
class DeletionGuard : public QObject {
  public:
    explicit DeletionGuard(QWidget *window) {
        for (QWidget *widget = window; widget; widget = widget->parentWidget()) {
            widget->installEventFilter(this);
        }
    }
    ~DeletionGuard() override {
        for (const QPointer<QObject> &object : heldBack_) {
            if (object) {
                object->deleteLater();
            }
        }
    }

    bool eventFilter(QObject *object, QEvent *event) override {
        if (event->type() != QEvent::DeferredDelete) {
            return false;
        }
        heldBack_.emplace_back(object);
        return true;
    }

  private:
    std::vector<QPointer<QObject>> heldBack_;
};

} // namespace

bool WaitForWorker(QWidget *window, const std::string &text, Work work) {
    const DeletionGuard guard(window);
    if (!window->isVisible() && window->parentWidget()) {
        window = window->parentWidget()->window(); // of one that is about to open
    }
    const QPointer<QWidget> owner = window;
    const bool wasVisible = window->isVisible();
    const auto isClosed = [&] { return !owner || (wasVisible && !owner->isVisible()); };

    QEventLoop loop;
    std::vector<std::exception_ptr> outcome; // one entry when the work is done
    Queue queue(DoWork, [&](std::vector<std::exception_ptr> &results) {
        outcome.insert(outcome.end(), results.begin(), results.end());
        if (!outcome.empty() || isClosed()) {
            loop.quit();
        }
    });
    queue.Add({std::move(work)});

    QTimer patience;
    patience.setSingleShot(true);
    QObject::connect(&patience, &QTimer::timeout, &loop, &QEventLoop::quit);
    patience.start(TimeWithoutDialog);
    loop.exec(QEventLoop::ExcludeUserInputEvents);
    patience.stop();

    if (outcome.empty() && !isClosed()) {
        const DialogCursor arrow;
        const QPointer<QDialog> dialog = MakeDialog(window, text); // goes with the window, if that goes first
        QObject::connect(dialog, &QDialog::rejected, &loop, [&] {
            queue.Clear();
            outcome.clear();
            loop.quit();
        });
        const QPointer<QWidget> active = QApplication::activeWindow();
        dialog->show();
        loop.exec();
        const bool hasKeyboard = dialog && dialog->isActiveWindow();
        delete dialog;
        if (hasKeyboard && active) {
            active->activateWindow(); // by itself the keyboard would go to `window`
        }
    }
    if (outcome.empty() || isClosed()) {
        return false;
    }
    if (outcome.front()) {
        std::rethrow_exception(outcome.front());
    }
    return true;
}

} // namespace Gui
