#pragma once

#include "p1/p1_record.h"

#include <map>
#include <string>
#include <vector>

namespace Domain {

/// One streamer: its offsets as the header gives them, and the receivers that the first shots show of it. The members
/// are named like the columns of the streamer configurations that projects store.
struct P1Streamer {
    int id = 0;
    int idx = 0;
    std::string name;       ///< "Streamer 1"
    std::string short_name; ///< "S01"
    double across_offset = 0;
    double along_offset = 0;
    double above_offset = 0;
    int num_rcvrs = 0;
    int first_rcvr_num = 0; ///< in record order
    int mid_rcvr_num = 0;
    int last_rcvr_num = 0;
    int num = 0;

    int GetStreamerNumber() const { return num; }
    void SetStreamerNumber(int number) { num = number; }
    /// Fills the names that are empty.
    void SetDefaultNames();
    /// "S03 R00001"
    std::string GetFirstReceiverLabel() const;
};

/// The larger offset comes first.
bool CompareStreamerAcrossOffset(const P1Streamer &a, const P1Streamer &b);

/// A streamer list in numbers, by streamer number.
struct P1StreamersInfo {
    std::vector<std::string> names;
    std::vector<int> nums;
    int first_streamer_rcvrs = 0;
    int total_rcvrs = 0;
    int max_rcvrs = 0;
    std::map<int, int> rcvr_counts;
    std::map<int, int> first_rcvr_nums;
    std::map<int, int> mid_rcvr_nums;
    std::map<int, int> last_rcvr_nums;
};

/// The streamers of a file, in the order in which they were found.
class P1Streamers {
  public:
    std::vector<P1Streamer> &GetStreamers() { return streamers_; }
    const std::vector<P1Streamer> &GetStreamers() const { return streamers_; }
    int Count() const { return static_cast<int>(streamers_.size()); }
    bool HasStreamers() const { return !streamers_.empty(); }
    bool HasStreamer(int number) const { return IsValidIndex(IndexOf(number)); }
    bool IsValidIndex(int index) const { return index >= 0 && index < Count(); }
    bool GetStreamerAt(int index, P1Streamer &streamer) const;
    bool GetStreamer(int number, P1Streamer &streamer) const;
    int GetFirstStreamerNumber() const;
    void AddStreamer(std::string shortName, int number);
    void SetStreamerDetails(int number, double across, double along, double above);
    /// Adds and completes streamers from their receivers, in the order of the file.
    void BuildFromReceiverRecords(const std::vector<P1Record> &records);
    /// The same with nothing left of other receivers: streamers that have lost theirs go.
    void ReplaceReceivers(const std::vector<P1Record> &records);
    void SortByAcrossOffset();
    void Clear() { streamers_.clear(); }
    P1StreamersInfo BuildStreamersInfo() const;
    /// Same names and receivers at every position.
    bool operator==(const P1Streamers &other) const;

  private:
    /// Of the first one with that number, `Count` without any.
    int IndexOf(int number) const;
    std::vector<P1Streamer> streamers_;
};

/// Counts the receivers of one shot per streamer.
class P1StreamerInfo {
  public:
    void AddRecord(const P1Record &record);
    int GetStreamerCount() const { return static_cast<int>(streamers_.size()); }
    std::vector<int> GetStreamerNumbers() const;
    /// -1 for a streamer that the shot hasn't.
    int GetReceiverCount(int streamer) const;
    /// Short name of its first receiver.
    std::string GetStreamerName(int streamer) const;

  private:
    struct Info {
        int num_rcvrs = 0;
        std::string name;
    };
    std::map<int, Info> streamers_;
};

} // namespace Domain
