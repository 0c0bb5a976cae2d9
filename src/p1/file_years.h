#pragma once

#include "foundation/text/date_time.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace Domain {

/// The year in which a day of the year is nearest to the date.
int YearNear(App::DateTime date, int day);

/// Gives the days of a P1/90 file, which counts them from 1 January, their years. Where the header's survey date names
/// two years in a row, as in "MAY 2023 - FEB 2024", each day is the one nearest to the middle of the survey, unless it
/// goes on from the line before. Else only the line before tells a line's year, since a file may hold lines of several
/// seasons: where lines are read in another order than the file's, those that haven't been read yet may change an
/// answer.
class FileYears {
  public:
    /// The first line is of this year, the header's or the user's. Only where the header's survey date names one day, a
    /// year next to it counts that brings the line within two months of that day.
    explicit FileYears(int year = 0, std::string_view surveyDate = {});

    /// Of a line that begins there; any number that grows through the file will do. What is no day of a year tells
    /// nothing of the lines behind it.
    int YearOf(int day, std::int64_t position);
    /// 0 before any.
    int FirstDay() const { return days_.empty() ? 0 : days_.front().day; }

  private:
    struct Day {
        std::int64_t position; ///< of its first line
        int day;
        int year;
    };

    int FirstYear(int day) const;
    int YearAt(std::vector<Day>::const_iterator place) const;

    int year_;
    App::DateTime middle_;       ///< of the survey, or its only date; none where the text may mean another
    bool isOverNewYear_ = false; ///< the text names two years
    std::vector<Day> days_;      ///< in the order of the file
};

} // namespace Domain
