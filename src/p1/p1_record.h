#pragma once

#include "foundation/date_time.h"
#include "foundation/shared_text.h"
#include "p1/p1_types.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Domain {

/// The values that few records carry. Kept apart, since a line has millions of records.
struct P1RecordExtras {
    std::string name; ///< set by hand or by the file; otherwise names follow from the numbers
    std::string shortName;
    std::string preplotLineName;
    double preplotPointNumber = -1;
    int indexNumber = -1;
    std::vector<std::string> messages; ///< problems found in the record's line
    int positionIndex = 0;             ///< of this position within its P1/11 record
    int objectReference = 0;
    double projectedHeight = 0;
    double geographicHeight = 0;
    bool pointDepthSet = false;
    double pointDepthValue = 0;
    int pointDepthCode = 0;
    bool waterDepthSet = false;
    double waterDepthValue = 0;
    int waterDepthCode = 0;
    bool tideSet = false;
    double tideValue = 0;
    ErrorEllipse errorEllipse;
};

/// The position of one node at one shot, decoded from one line, or from a part of one. A plain value.
class P1Record {
  public:
    P1Record() = default;
    P1Record(const P1Record &other);
    P1Record(P1Record &&) noexcept = default;
    P1Record &operator=(const P1Record &other);
    P1Record &operator=(P1Record &&) noexcept = default;

    double sp = NoValue;
    double easting = -1; ///< in the file's grid unit
    double northing = -1;
    double latitude = -1; ///< radians, north positive
    double longitude = -1;
    double depth = -1;
    App::DateTime time; ///< below 1 when the file gives no date
    P1NodeNumbers numbers;
    std::int64_t streamPosition = -1;
    int lineNumber = -1;
    int microseconds = 0;
    int depthCode = 0;     ///< goes with a depth that comes from a record extension
    std::int16_t day = -1; ///< of the year
    NodeType nodeType = NodeType::Unknown;
    bool hasMicroseconds = false;
    bool hasGeographic = false; ///< the line carried latitude and longitude
    DataFormat formatCode = DataFormat::None;
    App::SharedText lineName;
    App::SharedText recordText; ///< the source line, byte for byte

    std::string GetLineName() const { return lineName.ToString(); }
    std::string_view GetRecordIdText() const { return recordText.View(); }
    void SetRecordIdText(std::string_view line) { recordText = App::SharedText(line); }

    /// Defaults when the record has none.
    const P1RecordExtras &Extras() const;
    P1RecordExtras &ChangeExtras();
    bool HasExtras() const { return extras_ != nullptr; }

    /// Negative numbers change nothing.
    void SetVesselNumber(int number);
    void SetSourceNumber(int number);
    void SetStreamerNumber(int number);
    void SetNodeNumber(int number);
    void SetReceiverNumber(int number);
    void SetNodeAttributes(const P1NodeAttributes &attributes);
    void SetNodeName(std::string name) { ChangeExtras().name = std::move(name); }
    void SetShortName(std::string name) { ChangeExtras().shortName = std::move(name); }
    std::string GetNodeName() const;
    std::string GetShortName() const;
    P1NodeAttributes GetNodeAttributes() const;
    int GetIdNumber() const;
    /// Forgets names that were set, so that they follow from type and numbers again.
    void BuildNodeText(bool overwrite);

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
    std::string GetLongitudeText() const;
    std::string GetTimeText() const;

  private:
    std::unique_ptr<P1RecordExtras> extras_;
};

} // namespace Domain
