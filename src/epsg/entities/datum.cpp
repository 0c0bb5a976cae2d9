/*
 * Keeps a datum's epoch in one of two forms and converts between text, number and date. A dynamic
 * geodetic datum has a decimal year in frameReferenceEpoch, where 0 means none; other types have
 * text in publicationDate, with realizationEpoch standing in when that is empty. Getters and
 * setters choose the form by the datum's type, so the type has to be set before an epoch is
 * stored. The prime meridian and the ensemble members, which a datum is described with, are dumped
 * here as well.
 */
#include "epsg/entities/entity_dump.h"
#include "epsg/entities/epsg_entities.h"
#include "foundation/text/date_time.h"
#include "foundation/text/string_utils.h"

#include <cmath>

namespace Domain::EPSG {

namespace {

/// 2010.5 is 2 July 2010.
App::DateTime DateOfDecimalYear(double decimalYear) {
    const int year = Utils::SaturatedToInt(decimalYear);
    const App::DateTime firstDay = EncodeEpsgDate(year, 1, 1);
    // For 2010.5 this is floor(0.5 * 365) = 182 days after 1 January. Rounding down keeps the date
    // within the year, even for a fraction just below 1.
    return App::DateTime(firstDay.Days() + std::floor((decimalYear - year) * Utils::DaysInYear(year)));
}

/// Of "2010.5", "2015", "2015-06" or "2015-06-30".
App::DateTime DateOfText(const std::string &text) {
    double decimalYear = 0;
    // Tried first, so a bare year such as "2015" is a decimal year with fraction 0 and gives 1
    // January. Text with hyphens goes on to the split below, where a missing or unreadable month
    // or day becomes 1.
    if (Utils::ParseDouble(text, decimalYear)) {
        return DateOfDecimalYear(decimalYear);
    }
    const std::vector<std::string> fields = Utils::SplitString(text, '-', true);
    int year = 0;
    if (fields.empty() || !Utils::ParseInt(fields[0], year)) {
        return {};
    }
    const int month = fields.size() > 1 ? Utils::TextToIntDef(fields[1], 1) : 1;
    const int day = fields.size() > 2 ? Utils::TextToIntDef(fields[2], 1) : 1;
    return EncodeEpsgDate(year, month, day);
}

} // namespace

std::string Datum::GetEpochText(bool complete) const {
    if (type == DatumType::DynamicGeodetic) {
        return frameReferenceEpoch == 0 ? std::string() : Utils::FormatGeneral(frameReferenceEpoch);
    }
    // Only here does `complete` matter: it pads by length, so "2015" becomes "2015-01-01" and
    // "2015-06" becomes "2015-06-01".
    std::string text = publicationDate.empty() ? realizationEpoch : publicationDate;
    if (complete && text.size() == 4) {
        text += "-01-01";
    } else if (complete && text.size() == 7) {
        text += "-01";
    }
    return text;
}

// Needs no completed text, since DateOfText fills in month and day itself.
App::DateTime Datum::GetEpochDate() const { return DateOfText(GetEpochText(false)); }

// Passes over frameReferenceEpoch, so for a dynamic datum this can differ from GetEpochDate.
App::DateTime Datum::GetPublicationDate() const {
    return DateOfText(publicationDate.empty() ? realizationEpoch : publicationDate);
}

void Datum::SetEpochText(std::string_view text) {
    if (type == DatumType::DynamicGeodetic) {
        // Text that is no number is stored as 0, which GetEpochText gives back as empty.
        frameReferenceEpoch = Utils::TextToFloatDef(text, 0);
    } else {
        publicationDate = text;
    }
}

void Datum::SetEpoch(double value) {
    if (type == DatumType::DynamicGeodetic) {
        frameReferenceEpoch = value;
    } else {
        publicationDate = Utils::FormatGeneral(value);
    }
}

void Datum::DumpText(std::vector<std::string> &lines, int level) const {
    EntityDump dump(lines, level, "Datum");
    dump.Add("code", code);
    dump.Add("name", name);
    dump.Add("type", DatumTypeName(type));
    DumpReferences({areaOfUse, extent, ellipsoid, primeMeridian}, lines, level + 1);
}

void Datum::Validate() {
    if (IsGeodetic()) {
        RequirePart(ellipsoid, "ellipsoid is missing");
        RequirePart(primeMeridian, "prime meridian is missing");
    }
}

std::vector<const Entity *> Datum::GetReferences() const { return {areaOfUse, extent, ellipsoid, primeMeridian}; }

void DatumEnsembleMember::DumpText(std::vector<std::string> &lines, int level) const {
    EntityDump dump(lines, level, "Datum Ensemble Member");
    dump.Add("datum ensemble code", ensembleCode);
    dump.Add("datum code", code);
    dump.Add("datum sequence", sequence);
}

void PrimeMeridian::DumpText(std::vector<std::string> &lines, int level) const {
    EntityDump dump(lines, level, "Prime Meridian");
    dump.Add("code", code);
    dump.Add("name", name);
    dump.Add("longitude", greenwichLongitude);
    if (uom) {
        dump.Add("UOM", uom->GetCodeAndName(","));
    }
}

void PrimeMeridian::Validate() { RequirePart(uom, "UOM is missing"); }

std::vector<const Entity *> PrimeMeridian::GetReferences() const { return {uom}; }

} // namespace Domain::EPSG
