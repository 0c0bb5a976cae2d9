#pragma once

#include <string>
#include <string_view>
#include <vector>

#include <QDialog>

class QListWidget;

/// Lets the user pick one text of a list, or several:
///     TListDialog dialog(this, "Select Series", names);
///     if (dialog.exec() == QDialog::Accepted) Show(dialog.SelectedIndex);
/// OK without a selection counts as Cancel.
class TListDialog : public QDialog {
    Q_OBJECT

  public:
    enum class Choice { One, Several };

    TListDialog(QWidget *owner, std::string_view caption, const std::vector<std::string> &items, int selectedIndex = -1,
                Choice choice = Choice::One);

    int SelectedIndex = -1; ///< the first one chosen; -1 after Cancel
    std::vector<int> SelectedIndices;

    QListWidget *ListBox; ///< for callers that change how it looks

    void accept() override;
    void reject() override;
};
