/*
 * Builds a row of text panels inside a status bar, in which only the last panel stretches. The row
 * is a single widget that takes the bar's whole width, and the vector holds its panels in the
 * order of the layout. Each panel keeps its full text, and shortens it only while painting, so a
 * wider window shows more of it again.
 */
#include "gui/controls/status_panels.h"

#include "gui/base/text.h"

#include <QHBoxLayout>
#include <QPainter>

namespace Gui {

namespace {

constexpr int LeastWidth = 50; ///< in a narrow window

} // namespace

class StatusPanels::Panel : public QWidget {
  public:
    explicit Panel(QWidget *parent) : QWidget(parent) {}

    void SetText(const QString &text) {
        text_ = text;
        setAccessibleName(text);
        // Whether the text fits depends on text and width, so a new text and a resize both lead
        // here.
        ShowWholeText();
        update();
    }
    const QString &Text() const { return text_; }

    void SetWidth(int width) {
        width_ = width;
        updateGeometry();
    }

    QSize sizeHint() const override { return {width_, fontMetrics().height() + 4}; }
    // Lets the layout squeeze a panel of 200 down to 50, while one of 30 keeps its 30. A long text
    // therefore doesn't hold the window wide.
    QSize minimumSizeHint() const override { return {qMin(width_, LeastWidth), sizeHint().height()}; }

  protected:
    void resizeEvent(QResizeEvent *) override { ShowWholeText(); }
    void paintEvent(QPaintEvent *) override {
        QPainter painter(this);
        painter.drawText(TextRect(), Qt::AlignVCenter | Qt::AlignLeft,
                         fontMetrics().elidedText(text_, Qt::ElideRight, TextRect().width()));
    }

  private:
    QRect TextRect() const { return rect().adjusted(4, 0, -4, 0); }
    void ShowWholeText() {
        // An empty tool tip shows nothing, so only a text that is cut gets one.
        setToolTip(fontMetrics().horizontalAdvance(text_) > TextRect().width() ? text_ : QString());
    }

    QString text_;
    int width_ = LeastWidth;
};

StatusPanels::StatusPanels(int panelCount, QWidget *parent) : QStatusBar(parent) {
    setSizeGripEnabled(false);
    auto *row = new QWidget;
    layout_ = new QHBoxLayout(row);
    layout_->setContentsMargins(0, 0, 0, 0);
    layout_->setSpacing(0);
    addWidget(row, 1);
    EnsurePanels(panelCount);
}

void StatusPanels::SetPanelCount(int count) {
    for (Panel *panel : panels_) {
        // A deleted widget leaves its layout by itself; the vector has to be cleared by hand.
        delete panel;
    }
    panels_.clear();
    EnsurePanels(count);
}

void StatusPanels::EnsurePanels(int count) {
    while (GetPanelCount() < count) {
        if (!panels_.empty()) {
            // The panel that was last gives up its stretch to the new one, or the two would share
            // the rest of the width.
            layout_->setStretchFactor(panels_.back(), 0);
        }
        panels_.push_back(new Panel(this));
        layout_->addWidget(panels_.back(), 1);
    }
}

void StatusPanels::SetPanelWidth(int index, int width) {
    // The range is checked before the cast, which would turn a negative index into a huge one.
    if (index >= 0 && index < GetPanelCount()) {
        panels_[static_cast<std::size_t>(index)]->SetWidth(width);
    }
}

void StatusPanels::SetPanelText(int index, std::string_view text) {
    if (index >= 0 && index < GetPanelCount()) {
        panels_[static_cast<std::size_t>(index)]->SetText(q(text));
    }
}

std::string StatusPanels::GetPanelText(int index) const {
    return index >= 0 && index < GetPanelCount() ? s(panels_[static_cast<std::size_t>(index)]->Text()) : std::string();
}

} // namespace Gui
