#pragma once

#include "project/qc_type.h"

#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace Domain {

enum class LineAttributeType {
    VesselSPInterval = 0,
    VesselDistanceOffline = 1,
    VesselSpeed = 2,
    VesselCMG = 3,
    VesselShotTimeInterval = 4,
    FiringSourceSPInterval = 5,
    FiringSourceDepth = 6,
    FiringSourceShotTimeInterval = 7,
    WaterDepth = 8,
    VesselToSource = 9,
    SourceSeparation = 10,
    StreamerNearSeparation = 11,
    StreamerMidSeparation = 12,
    StreamerFarSeparation = 13,
    NearReceiverDepth = 14,
    Feather = 15,
    Count
};

/// An attribute by its kind and the numbers of its nodes; only separations have a second one.
struct LineAttributeKey {
    LineAttributeType type = LineAttributeType::VesselSPInterval;
    int index = 0;
    int subIndex = 0;
};

/// The number by which the database sorts attributes; 0 for an unknown kind.
int LineAttributeNumber(const LineAttributeKey &key);
/// The check whose figures have that number; `None` for a number below all.
QCType CheckOfLineAttribute(int number);

/// Where the checks leave figures for the map. They register their attributes when a file begins and offer values at
/// every shot; the line-attributes processor opens a window now and then, in which the first value of each is kept.
class LineAttributeCapture {
  public:
    struct Attribute {
        int number = 0;
        std::string name;
    };

    /// Whatever the line has stored of this check's attributes is out of date, also when it registers none now.
    void BeginCheck(QCType check) { checks_.insert(check); }
    const std::set<QCType> &GetChecks() const { return checks_; }
    void AddLineAttribute(const LineAttributeKey &key, std::string name);
    /// Drops "no value", and values of attributes that nobody has registered.
    void AddLineAttributeValue(const LineAttributeKey &key, double value) {
        if (open_) {
            Keep(LineAttributeNumber(key), value);
        }
    }

    /// In the order of their registration.
    const std::vector<Attribute> &GetLineAttributes() const { return attributes_; }
    void OpenWindow();
    void CloseWindow() { open_ = false; }
    bool IsOpen() const { return open_; }
    /// Every attribute has had its value in this window.
    bool IsComplete() const { return received_.size() == registered_.size(); }
    bool HasValues() const { return !values_.empty(); }
    /// Those kept since the last call, by attribute number.
    std::multimap<int, double> TakeValues() { return std::exchange(values_, {}); }

  private:
    void Keep(int number, double value);

    std::set<QCType> checks_;
    std::vector<Attribute> attributes_;
    std::set<int> registered_;
    std::set<int> received_;
    std::multimap<int, double> values_;
    bool open_ = false;
};

} // namespace Domain
