#include "external_data/external_data_format.h"

#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"

#include <algorithm>

namespace Domain {

namespace {

using Kind = ExdatFieldKind;

struct Letter {
    char letter;
    Kind kind;
    Kind coordinateKind; ///< in a file of points or lines
};

constexpr Letter Letters[] = {{'y', Kind::Year, Kind::Northing},
                              {'Y', Kind::Northing, Kind::Northing},
                              {'M', Kind::Month, Kind::LatMinutes},
                              {'d', Kind::DayOfYear, Kind::LonDegrees},
                              {'h', Kind::Hour, Kind::LonHemisphere},
                              {'m', Kind::Minute, Kind::LonMinutes},
                              {'s', Kind::Second, Kind::LonSeconds},
                              {'x', Kind::Value, Kind::Easting},
                              {'X', Kind::Easting, Kind::Easting},
                              {'Z', Kind::Depth, Kind::Depth},
                              {'t', Kind::Value, Kind::Value},
                              {'n', Kind::LineName, Kind::LineName},
                              {'p', Kind::SP, Kind::SP},
                              {'D', Kind::LatDegrees, Kind::LatDegrees},
                              {'S', Kind::LatSeconds, Kind::LatSeconds},
                              {'H', Kind::LatHemisphere, Kind::LatHemisphere}};

std::vector<std::string_view> SplitDelimited(std::string_view rest, std::string_view delimiter, bool colonToo) {
    std::vector<std::string_view> texts;
    while (!rest.empty()) {
        const std::size_t delimiterAt = delimiter.empty() ? rest.npos : rest.find(delimiter);
        const std::size_t end = std::min(delimiterAt, colonToo ? rest.find(':') : rest.npos);
        texts.push_back(rest.substr(0, end));
        if (end == rest.npos) {
            break;
        }
        rest.remove_prefix(end + (end == delimiterAt ? delimiter.size() : 1));
    }
    return texts;
}

} // namespace

bool IsExdatGraphicsFile(std::string_view path) {
    const std::string extension = Utils::UpperCase(Utils::ExtractFileExtNoDot(path));
    return extension == "SHP" || extension == "DXF";
}

ExternalDataFormat::ExternalDataFormat(const ExdatParms &parms) : Parms(parms) {
    if (Parms.Delimited) {
        Parms.Delimiter = Utils::ReplaceText(Parms.Delimiter, "^t", "\t");
    }
    Parse(Parms.Format);
    Validate();
}

ExdatFieldKind ExternalDataFormat::FieldKindOfLetter(char letter, bool monthMode) const {
    const auto found = std::ranges::find(Letters, letter, &Letter::letter);
    if (found == std::end(Letters)) {
        return Kind::None;
    }
    const Kind kind = Parms.IsCoordinateType() ? found->coordinateKind : found->kind;
    if (kind == Kind::DayOfYear && monthMode) {
        return Kind::DayOfMonth;
    }
    return kind == Kind::SP && Parms.PointNumbersAllowed ? Kind::PointNumber : kind;
}

bool ExternalDataFormat::Has(Kind first, Kind last) const {
    return std::ranges::any_of(Fields,
                               [&](const ExdatField &field) { return field.Kind >= first && field.Kind <= last; });
}

std::vector<std::string_view> ExternalDataFormat::SplitRecord(std::string_view line) const {
    if (Parms.Delimited) {
        return SplitDelimited(line, Parms.Delimiter, Parms.ColonAsDelimiter);
    }
    std::vector<std::string_view> texts;
    for (auto field = Fields.begin(); field != Fields.end() && !line.empty(); ++field) {
        texts.push_back(Utils::SubText(line, 0, field->Width));
        line.remove_prefix(texts.back().size());
    }
    return texts;
}

void ExternalDataFormat::Parse(std::string_view picture) {
    const bool monthMode = picture.find('M') != picture.npos;
    std::string_view previous;
    for (int column = 0; !picture.empty(); ++column) {
        const std::string_view character = Utils::SubText(picture, 0, 1);
        if (character != previous) {
            Fields.push_back({.Start = column, .Kind = FieldKindOfLetter(character.front(), monthMode)});
        }
        ++Fields.back().Width;
        previous = character;
        picture.remove_prefix(character.size());
    }
}

void ExternalDataFormat::Validate() {
    if (IsExdatGraphicsFile(Parms.DataFilePath)) {
        return;
    }
    if (const std::string_view text = MissingFieldsText(); !text.empty()) {
        AddError(std::string(text));
    }
    HasShotPoint = Has(Kind::SP);
}

std::string_view ExternalDataFormat::MissingFieldsText() const {
    if (Fields.empty()) {
        return "No recognised format fields found.";
    }
    const bool time = Has(Kind::Year, Kind::Second);
    const bool easting = Has(Kind::Easting);
    const bool northing = Has(Kind::Northing);
    const bool latitude = Has(Kind::LatDegrees, Kind::LatHemisphere);
    const bool longitude = Has(Kind::LonDegrees, Kind::LonHemisphere);

    switch (Parms.Type) {
    case ExdatType::TimeOrSP:
        if (!Has(Kind::Value)) {
            return "Format must contain data value <x>.";
        }
        return time == Has(Kind::SP) ? "Format must contain either SP <p> or Time <yMdhms>." : "";
    case ExdatType::Points:
    case ExdatType::Lines:
        if (easting != northing || latitude != longitude || easting == latitude) {
            return "Format must contain either EN <xy> or lat/lon <DMSHdmsh> coordinates.";
        }
        return Parms.Type == ExdatType::Lines && !Has(Kind::LineName) ? "Format must contain line name <n>." : "";
    case ExdatType::Reduced:
        if (!easting || !northing || !Has(Kind::Depth)) {
            return "Format must contain all three of <XYZ>.";
        }
        return Has(Kind::Value) && !time ? "Format must contain Time <yMdhms> if tidal reduction<t> is given." : "";
    }
    return {};
}

} // namespace Domain
