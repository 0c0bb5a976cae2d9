#pragma once

#include "p1/p1_header_record.h"

#include <string>
#include <string_view>
#include <vector>

/// What the header of a P1/90 file tells about its nodes and its date. Geodetics have a reader of their own.
namespace Domain {

/// A description of a vessel, source, streamer or other object ("H0102" to "H0105"). -1 means "not given".
struct P190NodeDetails {
    enum class Kind { None = 0, Vessel = 1, Source = 2, Streamer = 3, Other = 4 };

    std::string description;
    Kind kind = Kind::None;
    int firstNumber = -1; ///< of a streamer: its vessel
    int secondNumber = -1;
    int id = -1;       ///< of a streamer: its number in data lines
    int secondId = -1; ///< of a streamer: its tail buoy
    int extraId = -1;
};

/// The nominal place of a node ("H0900" and on).
struct P190NodeOffset {
    std::string name;
    int number = 0; ///< that ends the name; letters count on from 10
    int nodeId = 0;
    int kind = 0; ///< 2 when both offsets are given
    double offset1 = 0;
    double offset2 = 0;
};

/// True for "H" lines and for comments beginning with "O", which is also the letter of a data record.
bool IsP190HeaderLine(std::string_view line);
/// Lines that begin with the key.
std::vector<std::string_view> FindHeaderTexts(std::string_view key, const std::vector<P1HeaderRecord> &header);
std::vector<P190NodeDetails> ParseNodeDescriptions(const std::vector<P1HeaderRecord> &header, bool allowShortLines);
std::vector<P190NodeOffset> ParseNodeOffsets(const std::vector<P1HeaderRecord> &header);
/// From the survey date, however it is written; 0 without a year between 1981 and today.
int FindSurveyYear(const std::vector<P1HeaderRecord> &header);

} // namespace Domain
