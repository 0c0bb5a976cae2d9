#pragma once

#include "p1/columns.h"
#include "p1/p190/p190_lines.h"
#include "tools/tide/tide_processor.h"

#include <set>

namespace Domain {

/// Corrects the depths in the lines of the chosen letters, converts those of all lines to a new unit, and rewrites
/// datum and unit wherever a header states them.
class TideP190Processor final : public TideProcessor {
  public:
    explicit TideP190Processor(const TideFile &file);
    void WriteHeader(const std::vector<P1HeaderRecord> &header) override;

  private:
    void CorrectLine(P1LineKind kind, std::string_view line) override;
    std::string SearchedPlaces() const override;

    HeightUnit ReadUnit(std::string_view line) const;
    std::string HeaderLine(std::string_view line);
    std::string DatumLine(std::string_view line);
    std::string UnitLine(std::string_view line) const;

    bool IsChosen(char letter) const;
    App::DateTime ReadTime(std::string_view line);
    void CorrectPositionLine(P1LineKind kind, std::string_view line);
    void CorrectReceiverLine(std::string_view line);
    /// Appends the line up to the end of the columns, if they change; `copied` bytes of it have been appended.
    void CorrectColumns(std::string_view line, Columns columns, bool isChosen, std::size_t &copied);
    void AddDepth(double depth, int width, int decimals);

    const bool receiversChosen_;
    HeightUnit unit_; ///< of the input
    std::set<std::string> oldDatums_;
    FileYears years_;
    int lastYear_; ///< of the line before, at first the header's
    bool goesBack_ = false;
    App::DateTime shotTime_;
    ShotOfReceivers shotOfReceivers_{DataFormat::P190};
    P190LineParser parser_;
};

} // namespace Domain
