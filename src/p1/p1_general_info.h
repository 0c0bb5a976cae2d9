#pragma once

#include "foundation/text/date_time.h"
#include "p1/p1_streamers.h"
#include "px11/values/px11_revision.h"

#include <cstdint>
#include <optional>
#include <string>

namespace Domain {

/// What a reader knows of the line as a whole. Filled once the data start is known.
struct P1GeneralInfo {
    DataFormat dataFormat = DataFormat::None;
    Px11Revision revision = Px11Revision::Version11;
    std::string lineName;
    double firstSP = NoValue;
    double lastSP = NoValue;
    bool hasSeveralLines = false;        ///< shots with another line name follow; known with the last SP
    int spDirection = -1;                ///< +1 when shot points rise along the file
    std::int64_t dataStartPosition = -1; ///< of the first data line
    bool surveyYearKnown = false;
    int surveyYear = 0;             ///< as the header gives it
    std::string surveyDate;         ///< as a P1/90 header writes it, with one date or two
    App::DateTime firstTime;        ///< of the first shot; below 1 when the file gives no date
    int firstDay = 0;               ///< day of the year of the first time in the file
    double gridUnitFactor = 1.0;    ///< metres per unit of eastings and northings
    bool restoresNorthings = false; ///< from which P1/90 has dropped 10,000,000
    P1Streamers streamers;

    /// When the positions were measured, as a decimal year: the date of the first shot, else the middle of the header's
    /// year. Datums that move with their continent need it.
    std::optional<double> GetCoordinateEpoch() const;
    bool IsFilled() const { return dataStartPosition >= 0; }
};

} // namespace Domain
