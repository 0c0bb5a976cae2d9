/*
 * Shows a survey layer in a plot frame and writes what the frame reports into a label below it.
 * The widget is the frame's observer: button clicks arrive as numbers and switch the layer's flags
 * or the background, mouse positions and rectangles arrive as coordinates and become text. The
 * nested factory supplies the hover handler that draws a ring at the mouse.
 */
#pragma once

#include "foundation/text/number_text.h"
#include "gui/base/text.h"
#include "gui/plot/plot_image_frame.h"
#include "tests/gui/plot/survey_layer.h"

#include <QLabel>
#include <QMenu>
#include <QVBoxLayout>

// A map of a million points with all buttons and strips, and a line that shows what its observer is told.
class DemoMap : public QWidget, Gui::PlotImageFrameObserver {
  public:
    DemoMap() {
        setWindowTitle("Map");
        resize(1000, 640);
        auto *column = new QVBoxLayout(this);
        column->setContentsMargins({});
        column->setSpacing(0);
        auto *bar = new QWidget;
        column->addWidget(bar);
        // Options runs before frame_ is set. That works because its menu actions read frame_ when
        // they are triggered, not when they are created.
        frame_ = new Gui::TPlotImageFrame(this, bar, Options(), std::make_unique<Factory>(), this);
        column->addWidget(status_);
        // The layer remains a member of this widget; the frame gets its address.
        frame_->AddPlotter(&layer_);
        frame_->CreateHoverHandler();
        layer_.FitExtentsPass();
    }

  private:
    // A ring that follows the mouse.
    class Ring : public Gui::PlotImageMouseHandler {
        // Forgets the ring without drawing, so the next OnDrag does not try to erase one.
        void OnCancel() override { isShown_ = false; }
        void OnDrag() override {
            // With Xor, drawing the same circle a second time restores the pixels below it. The
            // clear brush limits this to the outline.
            canvas_->SetPenMode(Gui::PenMode::Xor);
            canvas_->SetBrushStyle(Gui::BrushStyle::Clear);
            // Erases the previous ring, which needs the old at_, so this comes before at_ is
            // updated. The first time there is nothing to erase.
            if (std::exchange(isShown_, true)) {
                DrawCircle(at_.x, at_.y, 5);
            }
            at_ = setup_->PixelToWorld(current_.x, current_.y);
            DrawCircle(at_.x, at_.y, 5);
        }

        bool isShown_ = false;
        App::Coord2D at_;
    };

    class Factory : public Gui::DefaultPlotImageMouseHandlerFactory {
        std::unique_ptr<Gui::PlotImageMouseHandler> CreateHoverHandler() override { return std::make_unique<Ring>(); }
    };

    Gui::PlotImageFrameOptions Options() {
        auto *menu = new QMenu(this);
        menu->addAction("Show Scales", this, [this] { frame_->ShowScales(true); });
        menu->addAction("Hide Scales", this, [this] { frame_->ShowScales(false); });
        // The order of the extra buttons sets the numbers that OnExtraButtonClick receives,
        // counted from 1.
        return {.title = "Postplot of the survey",
                .subHeader = "250 lines of 4,000 shots",
                .extraButtons = {{{true, "Colours", "Colour by the distance from the plan"},
                                  {true, "Shots", "Mark the shots"},
                                  {true, "Blue", "Blue background"}}},
                .showScales = true,
                .popupMenu = menu};
    }

    void OnExtraButtonClick(int number, bool down) override {
        if (number == 3) {
            frame_->SetBackgroundColour(down ? 0x6E5014 : App::Colours::Black);
        } else {
            (number == 1 ? layer_.coloured : layer_.marked) = down;
        }
    }
    // While a button is down the label is left alone, so the distance from OnRectangle stays
    // readable.
    void OnMouseMove(Gui::PixelPoint, App::Coord2D world, bool buttonDown, bool) override {
        if (!buttonDown) {
            status_->setText(q(Utils::StrFormat(" E %.1f   N %.1f", world.x, world.y)));
        }
    }
    void OnRectangle(double startX, double currentX, double startY, double currentY) override {
        status_->setText(q(Utils::StrFormat(" Distance %.1f", std::hypot(currentX - startX, currentY - startY))));
    }
    void OnMouseLeave() override { status_->clear(); }

    SurveyLayer layer_;
    Gui::TPlotImageFrame *frame_ = nullptr;
    // Created before the constructor body runs; adding it to the layout gives it this widget as
    // parent.
    QLabel *status_ = new QLabel;
};
