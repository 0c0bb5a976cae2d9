#pragma once

#include "foundation/text/column_line.h"
#include "p1/edit/p111_line.h"
#include "p1/lines/p1_line.h"
#include "p1/p111/crs_summary.h"
#include "tools/convert/convert_coords_processor.h"
#include "tools/convert/header_crs_editing.h"

namespace Domain {

/// Gives a P1/11 file a header with CRS B in the place of CRS A, and new text in the fields of their coordinates.
class ConvertCoordsP111Processor final : public ConvertCoordsProcessor {
  public:
    using ConvertCoordsProcessor::ConvertCoordsProcessor;
    std::unique_ptr<ConvertCoordsProcessor> Clone() const override;

    std::string WriteHeader(const P1FileDetails &details, IP1Reader &reader, const std::vector<P1HeaderRecord> &header,
                            App::StreamWriter &output) override;
    void Follow(std::string_view line) override;
    void ConvertLine(std::string_view line, int lineNumber) override;

  private:
    /// The first fields of a point's two pairs; 0 where it has no latitude and longitude.
    struct PointFields {
        int grid;
        int geographic = 0;
    };
    /// How a header has its coordinates written.
    struct Notation {
        CRSSummary grid;
        CRSSummary geographic;
    };

    /// Of a data line in `line_`. False when it can't be read, or nobody knows whose receivers it has.
    bool FollowShot();
    /// A line of the header or behind it.
    void ConvertFields(std::string_view line, int lineNumber);
    /// Fills `fields_`. False for a line that can't be read.
    bool FindPoints(int lineNumber);
    /// False when there is nothing to convert.
    bool ReadPoint(PointFields fields, int lineNumber);
    /// False when the point has failed.
    bool WritePoint(PointFields fields, std::size_t index);

    ConvertedTypes types_;
    std::map<int, bool> preplotLines_; ///< by their reference numbers, as the types
    std::map<int, bool> p2PreplotLines_;
    Notation input_;
    Notation output_;
    double toUnitOfCRS_ = 1; ///< from the header's grid unit to that of the chosen CRS A
    ShotOfReceivers shotOfReceivers_{DataFormat::P111};
    bool hasPositionLines_ = false; ///< so receiver lines needn't be asked for their shots
    int moreDecimals_ = 0;          ///< where CRS B's unit is much longer: a chain, say
    P111Line line_;
    std::vector<PointFields> fields_;
    Utils::ColumnLine number_;
};

} // namespace Domain
