/*
 * Repairs the headers of NTv2 grid files, checks grids against their parents, and lists headers
 * and nodes as text, all appended to a string of the caller. The name and parent checks hand a
 * code along: each takes the code so far and returns it, changed by a reported repair or a
 * finding. While that code is still Ok, the next finding writes the file's path first, so results
 * must be passed on from call to call or the path is repeated. The listings only read the grid
 * file and print most numbers through FormatNTv2Number.
 */
#include "epsg/transformations/ntv2_checks.h"

#include "epsg/transformations/ntv2_records.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cmath>

namespace Domain::EPSG {

namespace {

using Utils::StrFormat;

/// Control characters as "^" and a letter.
std::string ShowControls(std::string_view text) {
    std::string shown;
    for (const char character : text) {
        if (character >= 0 && character < ' ') {
            shown += '^';
            shown += static_cast<char>(character + 64);
        } else {
            shown += character;
        }
    }
    return shown;
}

NTv2Code RepairNames(const std::array<NTv2RecordType, 11> &types, NTv2Header &header, const std::string &path,
                     const std::string &label, std::string *report, NTv2Code code) {
    // The lambda changes the function's own copy of `code`. A second wrong name in the same header
    // therefore doesn't write the path again, and the changed copy is what the function returns.
    const auto repair = [&](std::string &text, std::string_view right) {
        if (text == right) {
            return;
        }
        if (report) {
            *report += code == NTv2Code::Ok ? path + ":\n" : "";
            *report += "  " + label + ": \"" + ShowControls(text) + "\" should be \"" + std::string(right) + "\"\n";
            code = code == NTv2Code::Ok ? NTv2Code::NamesNeedFixing : code;
        }
        // The text is put right even without a report; `code` then stays as it was and doesn't
        // tell of the change.
        text = right;
    };
    for (std::size_t i = 0; i < types.size(); ++i) {
        repair(header[i].name, types[i].name);
        // Only text records have a value to normalise. Of the numeric ones just the name is
        // compared, and their numbers stay untouched.
        if (types[i].kind == NTv2RecordKind::Text) {
            repair(header[i].text, NormaliseNTv2Name(header[i].text, false));
        }
    }
    return code;
}

/// The findings about one grid and its parent.
class ParentCheck {
  public:
    // Of the two grids only the indexes are kept, for the report lines; the values to compare come
    // with each call.
    ParentCheck(const std::string &fileName, const NTv2SubFile &parent, const NTv2SubFile &child, std::string *report,
                NTv2Code code)
        : fileName_(fileName), parent_(parent.index), child_(child.index), report_(report), code_(code) {}

    NTv2Code GetCode() const { return code_; }

    /// `axis` is "LAT" or "LON".
    void CheckSpacing(const std::string &axis, double parent, double child, NTv2Code code) {
        // The nearest whole number of child cells must fill one parent cell. A parent spacing of
        // 0.5 and a child spacing of 0.2 give 2.5, rounded to 3, and 3 * 0.2 = 0.6 is not 0.5. A
        // child spacing more than twice the parent's rounds to 0 cells and is reported too.
        const double cells = std::round(parent / child);
        if (NTv2Equal(cells * child, parent)) {
            return;
        }
        const std::string item = Utils::LowerCase(axis) + "_inc";
        Add(code, "subfile " + axis + "_INC not a multiple of parent " + axis + "_INC",
            {{"sub " + item, child}, {"par " + item, parent}, {"num cells", cells}, {"should be", cells * child}});
    }

    /// An edge of the grid must not lie outside its parent (`direction` is 1 for the southern and western one, else
    /// -1), and must lie on one of its grid lines.
    void CheckEdge(const std::string &axis, const std::string &edge, double parent, double child, double spacing,
                   int direction, NTv2Code code) {
        const std::string name = axis + "_" + edge;
        const std::string item = Utils::LowerCase(name);
        // Multiplying by the direction mirrors the northern and eastern edges, so that one
        // comparison serves all four. A difference within rounding is no finding.
        if (NTv2Less(direction * child, direction * parent)) {
            Add(code, "subfile " + name + (direction > 0 ? " < " : " > ") + "parent " + name,
                {{"sub " + item, child}, {"par " + item, parent}});
        }
        // Cells are counted inwards from the parent's edge. With a southern edge at 40, a spacing
        // of 0.25 and a child at 40.3, 1.2 cells round to 1, and the line at 40.25 misses the
        // child. An edge outside the parent gives a negative count and is still tested, so one
        // edge can have two findings.
        const double cells = std::round((child - parent) * direction / spacing);
        const double line = parent + direction * cells * spacing;
        if (!NTv2Equal(line, child)) {
            Add(code, "subfile " + name + " not on parent grid line",
                {{"par " + name, parent},
                 {"par " + axis + "_INC", spacing},
                 {"num cells", cells},
                 {"sub " + name, child},
                 {"should be", line}});
        }
    }

  private:
    struct Item {
        std::string name;
        double value;
    };

    // The code is set even without a report, so a caller who only wants the verdict can pass null.
    // A later finding replaces an earlier one.
    void Add(NTv2Code code, const std::string &message, const std::vector<Item> &items) {
        if (report_) {
            *report_ += code_ == NTv2Code::Ok ? fileName_ + ":\n" : "";
            *report_ += StrFormat("  record %3d: parent %3d: %s\n", child_, parent_, message.c_str());
            for (const auto &[name, value] : items) {
                // The count travels as a double like the other values but is printed whole: 3,
                // where FormatNTv2Number would give 3.0.
                const std::string text =
                    name == "num cells" ? std::to_string(std::lround(value)) : FormatNTv2Number(value);
                *report_ += StrFormat("    %-11s = %s\n", name.c_str(), text.c_str());
            }
        }
        code_ = code;
    }

    // A reference, so the name must outlive the check, as it does in CheckAgainstParent.
    const std::string &fileName_;
    int parent_;
    int child_;
    std::string *report_;
    NTv2Code code_;
};

// Record i of the header is read by the kind in `types[i]`, so both must have the same order. A
// `degreesPerUnit` of 0 lists the numbers without a conversion.
void ListRecords(const std::array<NTv2RecordType, 11> &types, const NTv2Header &header, double degreesPerUnit,
                 std::string &list) {
    for (std::size_t i = 0; i < types.size(); ++i) {
        const NTv2Record &record = header[i];
        std::string value;
        if (types[i].kind == NTv2RecordKind::Text) {
            value = record.text;
        } else if (types[i].kind == NTv2RecordKind::Integer) {
            value = std::to_string(static_cast<int>(record.number));
        } else if (degreesPerUnit == 0) {
            value = FormatNTv2Number(record.number);
        } else {
            // The file's own value comes first and the degrees follow in brackets: 3600.0 in
            // arc-seconds is followed by 1.0.
            value = StrFormat("%-14s [ %13s ]", FormatNTv2Number(record.number).c_str(),
                              FormatNTv2Number(record.number * degreesPerUnit).c_str());
        }
        list += StrFormat("%-8s %s\n", record.name.c_str(), value.c_str());
    }
    list += '\n';
}

/// The first line of several has the label.
void ListSubFileNames(const char *label, const std::vector<NTv2SubFile *> &subFiles, std::string &list) {
    for (const NTv2SubFile *const subFile : subFiles) {
        list += StrFormat("%-11s %4d [ %s ]\n", label, subFile->index, subFile->name.c_str());
        // The format pads the empty label to the same width, which keeps the indexes and names in
        // their columns.
        label = "";
    }
}

} // namespace

NTv2Code CheckOverviewNames(NTv2GridFile &file, std::string *report, NTv2Code code) {
    return RepairNames(NTv2OverviewRecords, file.GetOverview(), file.GetPath(), "overview record", report, code);
}

// `at` throws for an index that the file doesn't have, here and in the listings below.
NTv2Code CheckSubFileNames(NTv2GridFile &file, std::string *report, int subFile, NTv2Code code) {
    return RepairNames(NTv2SubFileRecords, file.GetSubFiles().at(subFile).header, file.GetPath(),
                       StrFormat("subfile rec %3d", subFile), report, code);
}

NTv2Code CheckAgainstParent(const std::string &fileName, const NTv2SubFile &parent, const NTv2SubFile &child,
                            std::string *report, NTv2Code code) {
    const NTv2Region &outer = parent.region;
    const NTv2Region &inner = child.region;
    // One object carries the code through all six tests, so the path is written at most once and
    // the last finding decides what is returned.
    ParentCheck check(fileName, parent, child, report, code);
    check.CheckSpacing("LAT", parent.latitudeSpacing, child.latitudeSpacing, NTv2Code::InvalidLatInc);
    check.CheckEdge("LAT", "MIN", outer.south, inner.south, parent.latitudeSpacing, 1, NTv2Code::InvalidLatMin);
    check.CheckEdge("LAT", "MAX", outer.north, inner.north, parent.latitudeSpacing, -1, NTv2Code::InvalidLatMax);
    check.CheckSpacing("LON", parent.longitudeSpacing, child.longitudeSpacing, NTv2Code::InvalidLonInc);
    check.CheckEdge("LON", "MIN", outer.west, inner.west, parent.longitudeSpacing, 1, NTv2Code::InvalidLonMin);
    check.CheckEdge("LON", "MAX", outer.east, inner.east, parent.longitudeSpacing, -1, NTv2Code::InvalidLonMax);
    return check.GetCode();
}

// Two regions overlap when each begins before the other ends, in latitude and in longitude.
// NTv2Less wants more than a rounding difference, so neighbours that share an edge don't count:
// for 10 to 20 and 20 to 30, 20 < 20 fails.
bool SubFilesOverlap(const NTv2SubFile &a, const NTv2SubFile &b) {
    return NTv2Less(a.region.south, b.region.north) && NTv2Less(b.region.south, a.region.north) &&
           NTv2Less(a.region.west, b.region.east) && NTv2Less(b.region.west, a.region.east);
}

void ListOverviewRecords(const NTv2GridFile &file, std::string &list) {
    list += "filename " + file.GetPath() + "\n========  hdr ===================================\n";
    ListRecords(NTv2OverviewRecords, file.GetOverview(), 0, list);
}

void ListSubFileRecords(const NTv2GridFile &file, std::string &list, int subFile) {
    const NTv2SubFile &listed = file.GetSubFiles().at(subFile);
    // An inactive grid adds nothing to the list, not even its heading.
    if (listed.active) {
        list += StrFormat("======== %4d ===================================\n", subFile);
        ListRecords(NTv2SubFileRecords, listed.header, file.GetDegreesPerUnit(), list);
    }
}

void ListOverview(const NTv2GridFile &file, std::string &list, bool withHeading) {
    if (withHeading) {
        list += "filename    " + file.GetPath() + "\n========  overview ==============\n";
    }
    // This counts all grids including inactive ones, while the next line counts only the active
    // ones without a parent.
    list += StrFormat("num-recs    %6zu\n", file.GetSubFiles().size());
    list += StrFormat("num-parents %6zu\n", file.GetTopLevelSubFiles().size());
    ListSubFileNames("parents  ", file.GetTopLevelSubFiles(), list);
    list += "conversion  " + FormatNTv2Number(file.GetDegreesPerUnit()) + "  [ " +
            file.GetOverview()[OverviewRecord::GSType].text + " ]\n\n";
}

void ListSubFile(const NTv2GridFile &file, std::string &list, int subFile, bool withHeading) {
    const NTv2SubFile &listed = file.GetSubFiles().at(subFile);
    if (!listed.active) {
        return;
    }
    if (withHeading) {
        list += StrFormat("======== sub-file %d ==============\n", subFile);
    }
    // The index in brackets comes from the linked parent; a top-level grid has none and shows only
    // the parent name.
    list += "name        " + listed.name + "\nparent      " + listed.parentName +
            (listed.parent ? StrFormat("  [ %d ]", listed.parent->index) : "") + '\n';
    list += StrFormat("num subs    %zu\n", listed.children.size());
    ListSubFileNames("sub files", listed.children, list);
    list += StrFormat("num recs    %d\nnum cols    %d\nnum rows    %d\n", listed.rows * listed.columns, listed.columns,
                      listed.rows);
    const auto &[west, south, east, north] = listed.region;
    list += "lat min     " + FormatNTv2Number(south) + "\nlat max     " + FormatNTv2Number(north) + "\nlat inc     " +
            FormatNTv2Number(listed.latitudeSpacing) + "\nlon min     " + FormatNTv2Number(west) + "\nlon max     " +
            FormatNTv2Number(east) + "\nlon inc     " + FormatNTv2Number(listed.longitudeSpacing) + "\n\n";
}

int ListNodes(const NTv2GridFile &file, std::string &list, int subFile, bool withAccuracies) {
    const NTv2SubFile &listed = file.GetSubFiles().at(subFile);
    // Nodes are listed from memory only. Without loaded shifts nothing is appended and 0 rows are
    // returned.
    if (listed.shifts.empty()) {
        return 0;
    }
    for (int row = 0; row < listed.rows; ++row) {
        list += withAccuracies ? "   row     col       lat-shift       lon-shift    lat-accuracy    lon-accuracy\n"
                               : "   row     col        latitude       longitude       lat-shift       lon-shift\n";
        list += "------  ------  --------------  --------------  --------------  --------------\n";
        for (int column = 0; column < listed.columns; ++column) {
            // Nodes are stored row by row: with 10 columns, row 2 and column 3 make node 23. The
            // cast comes before the product so that a large grid can't overflow an int.
            const std::size_t node = static_cast<std::size_t>(row) * listed.columns + column;
            const NTv2Shift shift = listed.shifts[node];
            const NTv2Shift accuracy = listed.accuracies.empty() ? NTv2Shift{} : listed.accuracies[node];
            const double latitude = listed.region.south + row * listed.latitudeSpacing;
            // Columns run from east to west, unlike the rows, which run northwards. From an
            // eastern edge at 10 with a spacing of 0.25, column 3 lies at 9.25.
            const double longitude = listed.region.east - column * listed.longitudeSpacing;
            const std::array<double, 4> values =
                withAccuracies
                    ? std::array<double, 4>{shift.latitude, shift.longitude, accuracy.latitude, accuracy.longitude}
                    : std::array<double, 4>{latitude, longitude, shift.latitude, shift.longitude};
            // Shifts appear as stored, in the file's unit and with longitudes positive west; only
            // the positions are in degrees.
            list += StrFormat("%6d  %6d  %14.8f  %14.8f  %14.8f  %14.8f\n", row, column, values[0], values[1],
                              values[2], values[3]);
        }
        list += '\n';
    }
    return listed.rows;
}

// Picks 15 or 16 significant digits, writes them without an exponent and drops the trailing zeros.
// For 123.456 the exponent is 2 and 15 digits are enough, which leaves 12 decimals, and
// 123.456000000000 becomes 123.456.
std::string FormatNTv2Number(double value) {
    if (!std::isfinite(value)) {
        return StrFormat("%g", value);
    }
    // "1.234567890123456e+02": the exponent, and whether the digits end in noise.
    const std::string scientific = StrFormat("%.15e", std::abs(value));
    const int exponent = std::stoi(scientific.substr(scientific.find('e') + 1));
    // These are the 14th and 15th significant digits; taking the absolute value above keeps a
    // minus sign from moving them. 00 or 99 here means that the 16th digit is likely noise:
    // 49.99999999999999 is cut to 15 digits and comes out as 50.0.
    const std::string lastDigits = scientific.substr(14, 2);
    const int digits = exponent <= 11 && (lastDigits == "00" || lastDigits == "99") ? 15 : 16;
    const std::string general = StrFormat("%.*g", digits, value);
    const int decimals = digits - exponent - 1;
    // Very small numbers, and those with more whole digits than are kept, stay in the general
    // form, since a negative count of decimals can't be printed.
    if (exponent < -9 || decimals < 0) {
        return general;
    }
    std::string text = StrFormat("%.*f", decimals, value);
    // Without this condition a whole number printed without a point would lose its own zeros, 1200
    // becoming 12.
    if (decimals > 0) {
        text.erase(text.find_last_not_of('0') + 1);
    }
    if (text.find('.') == std::string::npos) {
        text += '.';
    }
    text += text.back() == '.' ? "0" : "";
    // Small numbers can pass the exponent test and still grow too long: an exponent of -9 with 16
    // digits needs 24 decimals, 26 characters in all.
    return text.size() > 24 ? general : text;
}

} // namespace Domain::EPSG
