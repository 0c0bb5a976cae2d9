#pragma once

#include "tests/survey/survey_line.h"

#include <string>
#include <vector>

// The truth about the survey that goes through all tools, and its files in either format: "p190" or "p111".
namespace Journey {

// The four lines of the example survey with their faults, a reshoot of the third, and a tie line across the first.
enum LineIndex { Plain, DeepReceiver, MissedShot, Southwards, Reshoot, Tie };
std::vector<Survey::Line> Lines();

// With its planned line in the header.
std::string LineText(const Survey::Line &line, const std::string &format);
// P1/90 has a file for the preplot of all lines; in P1/11 each line's own file serves.
std::string PreplotText(const std::vector<Survey::Line> &lines);

// It rises by 1.3 m within a line, so that the tide of a neighbouring shot would be off.
inline constexpr char TidePicture[] = "yyyy MM dd hh mm xxx";
std::string TideTable();
double TideAt(const Survey::Shot &shot);
void SubtractTide(Survey::Line &line);

// From WGS 84 to ED50, both in UTM zone 31N, by PROJ.
inline constexpr int WGS84 = 32631;
inline constexpr int ED50 = 23031;
inline constexpr int ED50ToWGS84 = 1133;
void MoveToED50(Survey::Line &line);

// Fails the test unless the file has these shots and no others, each node in its place and at its depth.
void ExpectShots(const std::string &path, const std::vector<Survey::Shot> &truth, double metres);

} // namespace Journey
