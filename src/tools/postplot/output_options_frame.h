#pragma once

#include "tools/postplot/postplot_parms.h"

#include <functional>

#include <QWidget>

class QCheckBox;
class QGroupBox;
class QLineEdit;

namespace Gui {

class NodePlotListFrame;
class StringGrid;

/// A page of the postplot window whose controls are tied to members of `PostPlotParms`, and named like them.
class PostplotOptionsFrame : public QWidget {
  public:
    using Parms = Domain::PostPlotParms;

    void Load(const Parms &parms);
    void Store(Parms &parms) const;

  protected:
    QCheckBox *Box(const char *name, const char *caption, bool Parms::*member);
    /// What is no number is stored as 0.
    QLineEdit *Edit(const char *name, int Parms::*member);
    QLineEdit *Edit(const char *name, double Parms::*member, double least, double most);
    /// Two radio buttons, NAME0 and NAME1; the member has the value `first` while the first is chosen.
    template <class Value>
    QGroupBox *Choice(const char *name, const char *caption, Value Parms::*member, const char *firstText, Value first,
                      const char *secondText, Value second);
    QGroupBox *Grouping(const char *name, const char *caption, bool Parms::*separate);
    void Tie(std::function<void(const Parms &)> load, std::function<void(Parms &)> store);

  private:
    std::vector<std::function<void(const Parms &)>> loads_;
    std::vector<std::function<void(Parms &)>> stores_;
};

class DXFOptionsFrame : public PostplotOptionsFrame {
  public:
    DXFOptionsFrame();

    NodePlotListFrame *NodesList;

  private:
    QGroupBox *MakeAnnotation();
    QGroupBox *MakeMargins();
    QGroupBox *MakeMapOutput();
    template <class Row, class... Texts>
    StringGrid *MakeTable(const char *name, std::vector<Row> Parms::*rows, std::initializer_list<const char *> headings,
                          Texts Row::*...columns);

    std::vector<QWidget *> postplotOnly_;
};

/// One of the two kinds is always ticked.
class ShapeOptionsFrame : public PostplotOptionsFrame {
  public:
    ShapeOptionsFrame();
};

class KMLOptionsFrame : public PostplotOptionsFrame {
  public:
    KMLOptionsFrame();
};

} // namespace Gui
