/*
 * A click builds a fresh popup with the common colours, "Other..." and, when one is set, the
 * default colour. Whatever is picked there closes the popup and then reaches Select, which stores
 * the colour, repaints the button and emits the signal; SetColour alone stays silent. The popup
 * deletes itself on closing, so the present colour, the optional default and the replaceable
 * function for other colours are all that lasts between clicks. Button and swatches share one
 * drawing function.
 */
#include "gui/controls/colour_button.h"

#include "gui/base/drawing.h"

#include <array>

#include <QButtonGroup>
#include <QColorDialog>
#include <QGridLayout>
#include <QKeyEvent>
#include <QPainter>
#include <QPushButton>
#include <QScreen>
#include <QStyleOptionToolButton>

namespace Gui {

namespace {

constexpr int Columns = 8;

/// A row of greys, then each hue from dark to light.
std::array<QColor, 40> CommonColours() {
    constexpr int Hues[Columns] = {0, 30, 60, 120, 180, 210, 240, 300};
    constexpr struct {
        int saturation;
        int value;
    } Shades[] = {{255, 140}, {255, 255}, {130, 255}, {60, 255}};
    // The size is that of the two steps below: 8 greys and 4 shades of 8 hues make 40. Nothing
    // checks `next`, so a change to the columns or shades has to change the size as well.
    std::array<QColor, 40> colours;
    std::size_t next = 0;
    for (int column = 0; column < Columns; ++column) {
        // Multiplied before it is divided, so that both ends are exact: column 0 gives 0, column 1
        // gives 255 / 7 = 36 and column 7 gives 255.
        const int grey = 255 * column / (Columns - 1);
        colours[next++] = QColor(grey, grey, grey);
    }
    for (const auto &shade : Shades) {
        for (const int hue : Hues) {
            colours[next++] = QColor::fromHsv(hue, shade.saturation, shade.value);
        }
    }
    return colours;
}

void DrawSwatch(QPainter &painter, const QRect &rect, const QPalette &palette, bool enabled, const QColor &colour) {
    painter.setPen(palette.color(enabled ? QPalette::Active : QPalette::Disabled, QPalette::Text));
    // A disabled button keeps its colour, but as a dotted pattern.
    painter.setBrush(enabled ? QBrush(colour) : QBrush(colour, Qt::Dense4Pattern));
    // An outline one pixel wide reaches one pixel beyond the width and height of its rectangle;
    // without the adjustment the right and bottom edges would fall outside.
    painter.drawRect(rect.adjusted(0, 0, -1, -1));
}

class Swatch : public QToolButton {
  public:
    explicit Swatch(const QColor &colour) : colour_(colour) {
        setAutoRaise(true);
        setFocusPolicy(Qt::StrongFocus);
        setToolTip(colour.name());
        setAccessibleName(colour.name());
        setFixedSize(24, 24);
    }

  protected:
    void paintEvent(QPaintEvent *event) override {
        // The tool button comes first, so that its raised look under the mouse lies behind the
        // colour.
        QToolButton::paintEvent(event);
        QPainter painter(this);
        DrawSwatch(painter, rect().adjusted(4, 4, -4, -4), palette(), true, colour_);
        if (!hasFocus()) {
            return;
        }
        // The focus has a frame of its own here, since the arrows move it and the user has to see
        // which colour Enter would choose.
        painter.setPen(QPen(palette().color(QPalette::Highlight), 2));
        painter.setBrush(Qt::NoBrush);
        painter.drawRect(rect().adjusted(1, 1, -1, -1));
    }

  private:
    QColor colour_;
};

/// Closes itself once the user has clicked anywhere. Arrows move between the colours, Enter and blank choose.
class ColourPalette : public QFrame {
  public:
    explicit ColourPalette(QWidget *owner) : QFrame(owner, Qt::Popup) {
        setAttribute(Qt::WA_DeleteOnClose);
        setFrameStyle(QFrame::StyledPanel);
        layout_->setContentsMargins(4, 4, 4, 4);
        layout_->setSpacing(0);
        group_->setExclusive(false); // it lets the arrows go in all four directions
    }

    template <class Chosen> void AddButton(const char *name, const QString &text, Chosen chosen) {
        auto *button = new QPushButton(text);
        button->setObjectName(name);
        button->setAutoDefault(false);
        layout_->addWidget(button, layout_->rowCount(), 0, 1, Columns);
        Add(button, chosen);
    }

    template <class Chosen> void AddColour(int position, const QColor &colour, bool current, Chosen chosen) {
        auto *swatch = new Swatch(colour);
        swatch->setObjectName(colour.name());
        layout_->addWidget(swatch, position / Columns + 1, position % Columns);
        Add(swatch, chosen);
        if (current) {
            // This works before the popup is visible: the window remembers the widget, and
            // ShowBelow finds it with focusWidget().
            swatch->setFocus();
        }
    }

    void ShowBelow(const QWidget *button) {
        // Gives the popup its final size before it is shown; the placing below calculates with it.
        adjustSize();
        const QRect screen = button->screen()->availableGeometry();
        QRect place(button->mapToGlobal(QPoint(0, button->height())), size());
        // Without room below, the popup goes above the button. With a button from y = 1000 to
        // 1023, a popup 150 high would end at 1173; on a screen that ends at 1079 it ends at 999
        // instead.
        if (place.bottom() > screen.bottom()) {
            place.moveBottom(button->mapToGlobal(QPoint(0, 0)).y() - 1);
        }
        // The left edge of the screen is applied last, so it wins when the popup is wider than the
        // screen.
        place.moveLeft(qMax(screen.left(), qMin(place.left(), screen.right() - place.width())));
        move(place.topLeft());
        show();
        // The present colour needn't be among the common ones. Some button must have the focus all
        // the same, or arrows and Enter would have nothing to act on.
        if (!focusWidget()) {
            focusNextChild();
        }
    }

  protected:
    void keyPressEvent(QKeyEvent *event) override {
        auto *button = qobject_cast<QAbstractButton *>(focusWidget());
        if (button && (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)) {
            button->click();
        } else {
            // Leaves Escape to Qt, which closes a popup on it.
            QFrame::keyPressEvent(event);
        }
    }

  private:
    template <class Chosen> void Add(QAbstractButton *button, Chosen chosen) {
        group_->addButton(button);
        connect(button, &QAbstractButton::clicked, this, [this, chosen] {
            // Closed before the choice is carried out, as a popup holds mouse and keyboard and
            // "Other..." may open a dialog. Qt defers the deletion, so `chosen` still exists for
            // the call.
            close();
            chosen();
        });
    }

    QGridLayout *layout_ = new QGridLayout(this);
    QButtonGroup *group_ = new QButtonGroup(this);
};

} // namespace

ColourButton::ColourButton(App::Colour colour, QWidget *parent) : QToolButton(parent), colour_(colour) {
    setFocusPolicy(Qt::StrongFocus);
    setToolTip("Click to change colour");
    // Changes `chosen` only when the dialog is accepted; a cancelled one returns an invalid
    // colour.
    ChooseOtherColour = [this](App::Colour &chosen) {
        const QColor answer = QColorDialog::getColor(ToQColor(chosen), this);
        if (answer.isValid()) {
            chosen = FromQColor(answer);
        }
        return answer.isValid();
    };
    connect(this, &QToolButton::clicked, this, &ColourButton::OpenPalette);
}

void ColourButton::SetColour(App::Colour colour) {
    colour_ = colour;
    update();
}

void ColourButton::Select(App::Colour colour) {
    SetColour(colour);
    emit ColourSelected(colour);
}

void ColourButton::OpenPalette() {
    auto *palette = new ColourPalette(this);
    if (defaultColour_) {
        // Reads the default on the click; it can't be empty then, as nothing resets it once set.
        palette->AddButton("DefaultColour", "Default", [this] { Select(*defaultColour_); });
    }
    int position = 0;
    for (const QColor &colour : CommonColours()) {
        // Compared as App::Colour, the form in which the button keeps its own. The handler copies
        // `colour`, because the array is gone by the time of the click.
        palette->AddColour(position++, colour, FromQColor(colour) == colour_,
                           [this, colour] { Select(FromQColor(colour)); });
    }
    palette->AddButton("OtherColour", "Other...", [this] {
        // The dialog works on a copy, so that cancelling leaves the button as it was.
        App::Colour colour = colour_;
        if (ChooseOtherColour(colour)) {
            Select(colour);
        }
    });
    palette->ShowBelow(this);
}

QSize ColourButton::sizeHint() const { return {48, QToolButton::sizeHint().height()}; }

void ColourButton::paintEvent(QPaintEvent *event) {
    QToolButton::paintEvent(event);
    QPainter painter(this);
    DrawSwatch(painter, rect().adjusted(5, 5, -5, -5), palette(), isEnabled(), ToQColor(colour_));
}

} // namespace Gui
