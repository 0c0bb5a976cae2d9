#pragma once

#include "graphics/colours.h"
#include "gui/plot/plotter.h"

#include <cmath>
#include <random>
#include <vector>

// A map layer with the tracks of a made-up survey: lines of 50 km that wander about their plan, 200 m apart.
class SurveyLayer : public Gui::Plotter {
  public:
    struct Shot {
        double x;
        double y;
        App::Colour colour;
    };

    std::vector<std::vector<Shot>> lines;
    bool coloured = false; // a new colour for each segment
    bool marked = false;   // a circle at each shot

    explicit SurveyLayer(int lineCount = 250, int shotCount = 4000) : lines(lineCount) {
        std::mt19937 random(1);
        std::normal_distribution<double> noise;
        for (int line = 0; line < lineCount; ++line) {
            for (int shot = 0; shot < shotCount; ++shot) {
                const double along = 50'000.0 * shot / shotCount;
                const double off = 40 * std::sin(along / 1500 + line) + noise(random);
                const auto colour = Gui::InterpolateColour(0x00FF00, 0x0000FF, static_cast<float>(std::abs(off) / 45));
                lines[line].push_back({430'000 + along, 6'700'000 + 200 * line + 0.1 * along + off, colour});
            }
        }
    }

  private:
    void ApplyExtents() override {
        setup_->SetExtent(lines.front().front().x, lines.back().back().x, lines.front().front().y,
                          lines.back().back().y);
    }

    void DrawLayer() override {
        for (const std::vector<Shot> &line : lines) {
            MoveTo(line.front().x, line.front().y);
            for (const Shot &shot : line) {
                if (coloured) {
                    canvas_->SetPenColour(shot.colour);
                }
                LineTo(shot.x, shot.y);
                if (marked) {
                    Circle(shot.x, shot.y, 2);
                }
            }
        }
    }
};
