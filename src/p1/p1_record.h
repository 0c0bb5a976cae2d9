#pragma once

#include "foundation/text/date_time.h"
#include "p1/p1_types.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

/// The values that few records carry, or that all positions of one line share.
struct P1RecordExtras {
    std::string name; ///< from the file or set by hand; otherwise names follow from type and numbers
    std::string shortName;
    std::string preplotLineName;
    double preplotPointNumber = -1;
    int indexNumber = -1;
    std::vector<std::string> messages; ///< problems found in the record's line
    bool pointDepthSet = false;
    double pointDepthValue = 0;
    int pointDepthCode = 0;
    bool waterDepthSet = false;
    double waterDepthValue = 0;
    int waterDepthCode = 0;
    bool tideSet = false;
    double tideValue = 0;
    /// Of all positions of the line, by `positionIndex`; null when none has one.
    std::shared_ptr<const std::vector<ErrorEllipse>> errorEllipses;
};

/// The position of one node at one shot, decoded from one line or from a part of one. A plain value that keeps the text
/// of its shot alive. A line has millions of them: readers fill them through `P1ShotFiller`, and what a record can work
/// out, such as its names, it doesn't store.
class P1Record {
  public:
    // Not "= default": the compiler would clear each record before it sets the members.
    P1Record() {}

    double sp = NoValue;
    double easting = -1; ///< in the file's grid unit
    double northing = -1;
    double latitude = -1; ///< radians, north positive
    double longitude = -1;
    double depth = -1;
    double projectedHeight = 0;  ///< third coordinate of the projected CRS (P1/11)
    double geographicHeight = 0; ///< of the geographic CRS
    App::DateTime time;          ///< below 1 when the file gives no date
    std::int64_t streamPosition = -1;
    P1NodeNumbers numbers;
    int lineNumber = -1;
    int microseconds = 0;
    int depthCode = 0;       ///< goes with a depth that comes from a record extension
    int positionIndex = 0;   ///< of this position within its P1/11 record
    int objectReference = 0; ///< P1/11 object reference number
    NodeType nodeType = NodeType::Unknown;
    DataFormat formatCode = DataFormat::None;
    std::int16_t day = -1; ///< of the year
    bool hasMicroseconds = false;
    bool hasGeographic = false;  ///< the line carried latitude and longitude
    bool hasBlankDepth = false;  ///< the line gives none; `depth` is 0, or `NoValue` for a receiver of P1/11
    bool hasBlankHeight = false; ///< the same for `projectedHeight`, which is 0

    std::string_view GetLineName() const { return TextAt(lineNameOffset_, lineNameLength_); }
    void SetLineName(std::string_view name);
    /// The line carried easting and northing; P1/90 has zeros where they are missing.
    bool HasGrid() const { return easting != NoValue && northing != NoValue && (easting != 0 || northing != 0); }
    /// The source line, byte for byte.
    std::string_view GetRecordIdText() const { return TextAt(lineOffset_, lineLength_); }
    void SetRecordIdText(std::string_view line);
    /// Lets go of the text of the whole shot. For records that are kept while a file is read on.
    void DetachText() { SetTexts(GetRecordIdText(), GetLineName()); }

    /// Defaults when the record has none.
    const P1RecordExtras &Extras() const;
    /// Records of one line may share them.
    void SetExtras(std::shared_ptr<const P1RecordExtras> extras) { extras_ = std::move(extras); }
    void ShareExtras(const P1Record &other) { extras_ = other.extras_; }
    /// All zeros unless the reader was told to `SetReadErrorEllipses`.
    ErrorEllipse GetErrorEllipse() const;

    /// Negative numbers change nothing.
    void SetVesselNumber(int number) { StoreNodeNumber(numbers.vesselNumber, number); }
    void SetSourceNumber(int number) { StoreNodeNumber(numbers.sourceNumber, number); }
    void SetStreamerNumber(int number) { StoreNodeNumber(numbers.streamerNumber, number); }
    void SetNodeNumber(int number) { StoreNodeNumber(numbers.nodeNumber, number); }
    void SetReceiverNumber(int number) { StoreNodeNumber(numbers.receiverNumber, number); }
    /// Everything as given, negative numbers too.
    void SetNodeAttributes(const P1NodeAttributes &attributes);
    void SetNodeName(std::string name) { SetNames(std::move(name), Extras().shortName); }
    void SetShortName(std::string name) { SetNames(Extras().name, std::move(name)); }
    /// Names the record after its type and numbers, whatever names it was given.
    void BuildNodeText() { SetNames({}, {}); }
    std::string GetNodeName() const;
    std::string GetShortName() const;
    P1NodeAttributes GetNodeAttributes() const;
    int GetVesselNumber() const { return numbers.vesselNumber; }
    int GetSourceNumber() const { return numbers.sourceNumber; }
    int GetStreamerNumber() const { return numbers.streamerNumber; }
    int GetReceiverNumber() const { return numbers.receiverNumber; }
    int GetIdNumber() const { return NodeIdNumber(nodeType, numbers); }

    bool IsSameNode(const P1Record &other) const { return nodeType == other.nodeType && numbers == other.numbers; }
    bool Is(NodeType type) const { return nodeType == type; }
    bool IsVessel() const { return nodeType == NodeType::Vessel; }
    bool IsFiringSource() const { return nodeType == NodeType::FiringSource; }
    bool IsReceiver() const { return nodeType == NodeType::Receiver; }
    bool IsGunOtherOrNFH() const;
    char GetTypeLetter() const { return NodeTypeLetter(nodeType); }
    std::string GetKeyText() const;

    /// "60 16 03.74N"
    std::string GetLatitudeText() const;
    /// "003 05 42.83E"
    std::string GetLongitudeText() const;
    /// "hh:mm:ss"
    std::string GetTimeText() const;

  private:
    friend class P1ShotFiller;
    std::string_view TextAt(std::uint32_t offset, std::uint32_t length) const {
        return text_ ? std::string_view(text_->data() + offset, length) : std::string_view();
    }
    void Reset() {
        std::shared_ptr<const std::string> text = std::move(text_);
        *this = P1Record();
        text_ = std::move(text);
    }
    void SetTexts(std::string_view line, std::string_view lineName);
    void SetNames(std::string name, std::string shortName);

    std::uint32_t lineOffset_ = 0;
    std::uint32_t lineLength_ = 0;
    std::uint32_t lineNameOffset_ = 0;
    std::uint32_t lineNameLength_ = 0;
    std::shared_ptr<const std::string> text_; ///< all lines of the shot
    std::shared_ptr<const P1RecordExtras> extras_;
};

} // namespace Domain
