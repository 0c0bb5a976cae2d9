#pragma once

#include <string>
#include <vector>

#include <QDialog>

class QCheckBox;
class QComboBox;
class QLabel;
class QLineEdit;
class QPushButton;
class QToolButton;

namespace Gui {

/// What a prompt asks for.
enum class PromptLayout {
    OneEdit,
    OneEditBrowse,
    CheckBoxOnly, ///< with the first prompt above
    OneEditCheckBox,
    TwoEditsBrowse, ///< for the second edit
    TwoEdits,
    TwoEditsCheckBox,
    ComboOnly
};

/// What the first edit takes.
enum class PromptText { Any, Integer, Number };

struct DialogParms {
    std::string Caption;
    std::string Prompt1;
    std::string Text1;
    PromptText Kind1 = PromptText::Any;
    std::string Prompt2;
    std::string Text2;
    std::string CheckBoxCaption;
    bool CheckBoxChecked = false;
    bool HideCancel = false;
    bool YesNoButtons = false; ///< whatever the captions below say
    std::string ComboPrompt;
    std::vector<std::string> ComboItems;
    int ComboItemIndex = 0; ///< negative selects none; one too high the first item
    bool ComboEditable = false;
    bool CheckBoxDisablesEdits = false; ///< once the user clicks it
    bool BrowseForFolder = false;
    bool Text2FollowsText1 = false; ///< folder `Text2` and the first text, until the user edits the second
    std::string OkCaption;
    std::string CancelCaption;
};

/// Filled also when the user has cancelled.
struct DialogResult {
    bool Ok = false;
    std::string Text1; ///< trimmed, like the second
    std::string Text2;
    bool IsChecked = false;
    int ComboItemIndex = -1; ///< -1 for a typed text that isn't in the list
    std::string ComboText;
};

/// Asks for a text or two, a tick or a choice. Checks only that a number is one: the caller decides what an empty text
/// means.
DialogResult ShowPromptDialog(QWidget *owner, PromptLayout layout, const DialogParms &parms);
DialogResult ShowTextInputDialog(QWidget *owner, const std::string &caption, const std::string &prompt,
                                 const std::string &text = {}, PromptText kind = PromptText::Any);
DialogResult ShowTextAndCheckBoxDialog(QWidget *owner, const std::string &caption, const std::string &prompt,
                                       const std::string &text, const std::string &checkBoxCaption, bool checked);
DialogResult ShowComboSelectionDialog(QWidget *owner, const std::string &caption, const std::string &prompt,
                                      const std::vector<std::string> &items, int itemIndex = 0, bool editable = false);

} // namespace Gui

/// The window behind `ShowPromptDialog`; made directly only by tests.
class TDialog : public QDialog {
    Q_OBJECT

  public:
    TDialog(QWidget *owner, Gui::PromptLayout layout, const Gui::DialogParms &parms);

    Gui::DialogResult Result() const;

    QLabel *Label1;
    QLineEdit *Edit1;
    QToolButton *OpenFileButton1;
    QLabel *Label2;
    QLineEdit *Edit2;
    QToolButton *OpenFileButton2;
    QLabel *ComboLabel;
    QComboBox *ComboBox;
    QCheckBox *CheckBox;
    QPushButton *OkButton;
    QPushButton *CancelButton;

  private:
    void FillCombo();
    void Arrange(Gui::PromptLayout layout);
    void Connect();
    void Browse(QLineEdit *edit);

    Gui::DialogParms parms_;
    bool text2Edited_ = false;
};
