#pragma once

#include "project/exdat_parms.h"

#include <string>

#include <QDialog>

class TExternalDataFrame;

/// The dialog in which the user names a tide table or a polygon, and says how the file is read. OK closes it only with
/// a format that suits the type of data.
///
///     Gui::RunDialog(new TExternalDataForm(this, Project->GetProjectFolder(), parms, "Polygon Data"),
///                    [&](TExternalDataForm &dialog) { parms = dialog.GetExdatParms(); });
class TExternalDataForm : public QDialog {
  public:
    /// The folder is where Browse opens while no file is named.
    TExternalDataForm(QWidget *owner, const std::string &defaultFolder, const Domain::ExdatParms &parms,
                      const std::string &caption);

    Domain::ExdatParms GetExdatParms() const;
    void accept() override;

    TExternalDataFrame *Frame;

  protected:
    void moveEvent(QMoveEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
};
