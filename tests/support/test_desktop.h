#pragma once

#include "foundation/ui_services.h"
#include "gui/base/qt_ui_services.h"
#include "gui/base/text.h"
#include "gui/reports/printer_setup.h"

#include <deque>
#include <filesystem>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QApplication>
#include <QDialog>
#include <QFileDialog>
#include <QLineEdit>
#include <QMessageBox>
#include <QPixmap>
#include <QTest>
#include <QTimer>
#include <gtest/gtest.h>

// The desktop while one lives, with a person who answers every modal dialog that opens, in the prepared order:
//     TestDesktop desktop;
//     desktop.ChooseFile(folder.Path("line.p190"));
//     desktop.Answer(App::MessageResult::Yes);
//     QTest::mouseClick(form.OpenButton, Qt::LeftButton);
// Messages with an OK button alone need no answer. Any other dialog without one fails the test and is cancelled; so
// does an answer that nobody asked for.
class TestDesktop : public QObject {
  public:
    struct Message {
        std::string title;
        std::string text;
    };

    std::vector<Message> messages; // all that have been shown

    TestDesktop() {
        Gui::ChoosePrinter(Gui::PdfFilePrinter);
        qApp->installEventFilter(this);
    }
    ~TestDesktop() override {
        qApp->removeEventFilter(this);
        EXPECT_TRUE(answers_.empty()) << answers_.size() << " answers were prepared for dialogs that never opened";
    }

    // Presses a button of the next message box.
    void Answer(App::MessageResult answer) {
        Use<QMessageBox>("a message box", [answer](QMessageBox &box) {
            const std::pair<App::MessageResult, QMessageBox::StandardButton> buttons[] = {
                {App::MessageResult::Ok, QMessageBox::Ok},
                {App::MessageResult::Cancel, QMessageBox::Cancel},
                {App::MessageResult::Retry, QMessageBox::Retry},
                {App::MessageResult::Yes, QMessageBox::Yes},
                {App::MessageResult::No, QMessageBox::No}};
            for (const auto &[result, button] : buttons) {
                if (result == answer && box.button(button)) {
                    return box.button(button)->click();
                }
            }
            ADD_FAILURE() << "the message has no such button: " << s(box.text());
            box.reject();
        });
    }

    // Types paths into the next file dialog, for opening, saving or choosing a folder, and presses its button.
    void ChooseFile(const std::string &path) { ChooseFiles({path}); }
    void ChooseFiles(const std::vector<std::string> &paths) {
        Use<QFileDialog>("a file dialog", [paths](QFileDialog &dialog) {
            QString text = q(paths.front());
            if (paths.size() > 1) {
                text.clear();
                for (const std::string &path : paths) {
                    text += '"' + q(path) + "\" ";
                }
            }
            // A selected file, such as the one proposed, would win over the text; typing deselects it.
            dialog.findChild<QAbstractItemView *>("listView")->clearSelection();
            dialog.findChild<QLineEdit *>("fileNameEdit")->setText(text.trimmed());
            static_cast<QDialog &>(dialog).accept();
        });
    }
    void CancelFileDialog() {
        Use<QFileDialog>("a file dialog", [](QFileDialog &dialog) { dialog.reject(); });
    }

    // Hands the next dialog to the test, which has to close it: desktop.Use<TDialog>("a prompt", [](TDialog &d) {...});
    template <typename Dialog> void Use(const std::string &what, std::function<void(Dialog &)> use) {
        answers_.push_back([what, use = std::move(use)](QDialog &dialog) {
            if (auto *expected = dynamic_cast<Dialog *>(&dialog)) {
                return use(*expected);
            }
            const auto *box = dynamic_cast<QMessageBox *>(&dialog);
            ADD_FAILURE() << "expected " << what << ", but this opened: " << s(dialog.windowTitle()) << " "
                          << (box ? s(box->text()) : "");
            dialog.reject();
        });
    }

    // Writes a picture of the window into pictures/ of the build folder, for looking at. QT_SCALE_FACTOR=2 before the
    // test program shows it as on a screen of twice the scale.
    static void SavePicture(QWidget &window, const std::string &name) {
        const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "pictures";
        std::filesystem::create_directories(folder);
        const QPixmap picture = window.grab();
        const std::string scale = picture.devicePixelRatio() == 1 ? "" : "@2x";
        EXPECT_TRUE(picture.save(q((folder / (name + scale + ".png")).string())));
    }

  protected:
    bool eventFilter(QObject *watched, QEvent *event) override {
        auto *dialog = dynamic_cast<QDialog *>(watched);
        // Once the dialog's own event loop runs, as for a person. The dialog of a slow worker goes by itself.
        if (event->type() == QEvent::Show && dialog && dialog->isModal() && dialog->objectName() != "WaitDialog") {
            QTimer::singleShot(0, dialog, [this, dialog] { AnswerDialog(*dialog); });
        }
        return false;
    }

  private:
    void AnswerDialog(QDialog &dialog) {
        EXPECT_TRUE(QTest::qWaitForWindowActive(&dialog)); // so that its controls have the focus
        auto *box = dynamic_cast<QMessageBox *>(&dialog);
        if (box) {
            messages.push_back(
                {s(box->windowTitle()), s(box->detailedText().isEmpty() ? box->text() : box->detailedText())});
        }
        if (box && box->standardButtons() == QMessageBox::Ok) {
            return box->button(QMessageBox::Ok)->click();
        }
        if (answers_.empty()) {
            ADD_FAILURE() << "no answer prepared for: " << s(dialog.windowTitle()) << " "
                          << (box ? messages.back().text : "");
            return dialog.reject();
        }
        const auto answer = std::move(answers_.front());
        answers_.pop_front();
        answer(dialog);
        if (testing::Test::HasFatalFailure() && dialog.isVisible()) {
            dialog.reject(); // an ASSERT left the answer before its end
        }
    }

    Gui::QtUiServices services_;
    std::deque<std::function<void(QDialog &)>> answers_;
};
