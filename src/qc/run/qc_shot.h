#pragma once

#include "foundation/app_types.h"
#include "p1/p1_shot.h"

#include <cstdint>
#include <set>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

namespace Domain {

inline App::Coord2D PositionOf(const P1Record &record) { return {record.easting, record.northing}; }
/// `NoValue` where the file leaves the depth blank.
inline double DepthOf(const P1Record &record) { return record.hasBlankDepth ? NoValue : record.depth; }
/// The same from the field that a node's configuration names; only P1/11 files have a choice.
double DepthOf(const P1Record &record, DataFormat format, DepthSource source);

/// The receivers of a line, as its first shots list them. Their places in that list are their slots.
class QCReceiverLayout {
  public:
    QCReceiverLayout() = default;
    /// See `IP1Reader::GetFirstReceivers`.
    explicit QCReceiverLayout(std::vector<P1Record> receivers);

    /// Each as the first shot that has it, by slot.
    const std::vector<P1Record> &Receivers() const { return receivers_; }
    int Count() const { return static_cast<int>(receivers_.size()); }
    /// -1 for a receiver that the line hasn't; of several with the same numbers the first.
    int FindSlot(int streamer, int receiver) const;
    /// The next slot with the same numbers, -1 for none.
    int NextTwin(int slot) const { return nextTwins_[static_cast<std::size_t>(slot)]; }

  private:
    friend class QCShot;
    std::vector<P1Record> receivers_;
    std::vector<std::int64_t> keys_; ///< streamer and receiver number in one
    std::vector<int> nextTwins_;
    std::unordered_map<std::int64_t, int> firstSlots_;
};

/// A shot as the checks see it, sorted out in one pass that they all share. The records that only stand for unreadable
/// lines (`NodeType::Unknown`) are in none of its lists. The lists do hold records with blank coordinates: ask
/// `HasGrid` before taking a position. All is good until the next `Take`.
class QCShot {
  public:
    /// The layout must outlive this object.
    explicit QCShot(const QCReceiverLayout &layout) : layout_(layout) {}
    void Take(P1ShotPtr shot);

    /// With all records in the order of the file, unreadable ones too.
    const P1Shot &Whole() const { return *shot_; }
    double GetSP() const { return shot_->GetSP(); }
    int GetSPNumber() const { return shot_->GetSPNumber(); }
    /// Of the first record that is no receiver, where there is one: those of P1/90 have no time.
    ShotTime GetShotTime(const ShotTime *previous) const;

    /// What is no receiver, in the order of the file.
    std::span<const P1Record *const> Others() const { return others_; }
    /// The first one, null where it has no position. Where shots have several vessels, `leader` keeps to one of them
    /// from shot to shot; it begins empty.
    const P1Record *FindVessel(std::string &leader) const;

    /// In the order of the file.
    std::span<const P1Record *const> Receivers() const { return receivers_; }
    /// The slot of each of them, -1 for one that the layout hasn't. Receivers go by streamer and receiver number, and
    /// by their order where numbers repeat.
    std::span<const int> SlotsOfReceivers() const { return slotsOfReceivers_; }
    /// One for each slot of the layout, null where this shot lacks the receiver.
    std::span<const P1Record *const> ReceiversBySlot() const { return bySlot_; }
    /// The shot has receivers that the layout hasn't.
    bool HasStrangers() const { return !strangers_.empty(); }
    std::span<const P1Record *const> Strangers() const { return strangers_; }
    /// With a position, else null; of several with these numbers the last. Finds strangers too.
    const P1Record *FindReceiver(int streamer, int receiver) const;

  private:
    int FindFreeSlot(const P1Record &receiver) const;

    const QCReceiverLayout &layout_;
    P1ShotPtr shot_;
    std::vector<const P1Record *> others_;
    std::vector<const P1Record *> receivers_;
    std::vector<int> slotsOfReceivers_;
    std::vector<const P1Record *> bySlot_;
    std::vector<const P1Record *> strangers_;
};

/// The receivers of a line that its layout hasn't, and that the checks of receivers can't measure therefore.
class QCLateReceivers {
  public:
    void Add(const QCShot &shot, const QCReceiverLayout &layout);
    /// For log and reports; empty without any.
    std::string Text() const;

  private:
    std::set<std::int64_t> keys_;
    std::string first_;
};

} // namespace Domain
