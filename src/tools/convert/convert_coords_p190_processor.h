#pragma once

#include "foundation/text/column_line.h"
#include "p1/p190/p190_lines.h"
#include "tools/convert/convert_coords_processor.h"

namespace Domain {

/// Gives a P1/90 file the geodetic records of CRS B, and new text in the columns of its positions.
class ConvertCoordsP190Processor final : public ConvertCoordsProcessor {
  public:
    explicit ConvertCoordsP190Processor(const ConvertCoordsProcessParms &parms);
    std::unique_ptr<ConvertCoordsProcessor> Clone() const override;

    std::string WriteHeader(const P1FileDetails &details, IP1Reader &reader, const std::vector<P1HeaderRecord> &header,
                            App::StreamWriter &output) override;
    void Follow(std::string_view line) override;
    void ConvertLine(std::string_view line, int lineNumber) override;
    void Finish() override;

  private:
    enum class PointKind { Position, Receiver, Waypoint };
    /// Where a point goes once it is converted.
    struct Place {
        PointKind kind;
        std::size_t offset; ///< in the text
        int lineNumber;
    };

    /// False when it can't be read.
    bool FollowPosition(std::string_view line, P1Record &record);
    void AddHeaderLine(std::string_view line, int lineNumber);
    void AddPositionLine(std::string_view line, int lineNumber);
    void AddReceiverLine(std::string_view line, int lineNumber);
    /// Into `columns_`; false when the point has failed or has no room.
    bool FormatPoint(std::size_t index, PointKind kind);

    const double inputMeridian_;  ///< radians from Greenwich
    const double outputMeridian_; ///< radians from Greenwich
    const int northingMode_;
    P190LineParser parser_;
    ShotOfReceivers shotOfReceivers_{DataFormat::P190};
    std::vector<Place> places_; ///< one for each of the points
    Utils::ColumnLine columns_;
};

} // namespace Domain
