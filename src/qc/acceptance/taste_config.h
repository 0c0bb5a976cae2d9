#pragma once

#include "p1/p1_streamers.h"
#include "qc/store/qc_parms_access.h"

#include <string>
#include <vector>

namespace Domain {

/// The stored configurations of trend plots, of which each QC type has a current one, and the reference streamers that
/// a QC run compares each file with. An item of a configuration is a `TrendItemName`. A save happens whole or not at
/// all; reading makes no file.
class TasteConfig : public QCParmsAccess {
  public:
    explicit TasteConfig(std::string qcParmsDbPath) : QCParmsAccess(std::move(qcParmsDbPath)) {}

    /// Replaces the set of that name.
    [[nodiscard]] bool SaveTrendConfigSet(QCType type, const std::string &name, const std::vector<std::string> &items);
    [[nodiscard]] bool DeleteTrendConfigSet(QCType type, const std::string &name);
    bool TrendConfigSetExists(QCType type, const std::string &name);
    /// The list stays as it is when there is no database to read.
    bool ReadTrendConfigItems(QCType type, const std::string &name, std::vector<std::string> &items);
    std::vector<std::string> ReadTrendConfigSetNames(QCType type);
    [[nodiscard]] bool SetCurrentTrendConfigSet(QCType type, const std::string &name);
    std::string ReadCurrentTrendConfigSetName(QCType type);

    bool HasStreamerConfig();
    /// Sets each streamer's `idx` to its position.
    [[nodiscard]] bool SaveStreamerConfig(P1Streamers &streamers);
    /// False, with an empty list, when none is stored.
    bool ReadStreamerConfig(P1Streamers &streamers);
    /// In names and receivers; offsets don't count.
    bool MatchesStreamerConfig(const P1Streamers &streamers);
};

} // namespace Domain
