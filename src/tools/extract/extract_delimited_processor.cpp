/*
 * Writes the records of a shot that match a configured node as lines of delimited text, with the
 * fields in the order of the chosen output records. ProcessShot gathers the lines in one buffer
 * and AddField appends the text of one output record for one position. The helpers put delimiters
 * only between values, so an output record takes the same number of columns whether or not the
 * position has the values.
 */
#include "tools/extract/extract_delimited_processor.h"

#include "foundation/app_constants.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/text_encoding.h"

#include <cmath>

namespace Domain {

// Parameters, registry and output are held by reference and must outlive the processor.
ExtractDelimitedProcessor::ExtractDelimitedProcessor(const ExtractProcessParms &parms, const P1NodeRegistry &registry,
                                                     App::StreamWriter &output)
    : parms_(parms.extract), registry_(registry), output_(output), delimiter_(Utils::ToAnsi(parms.extract.delimiter)) {
    // ProcessShot uses the registry's node index as a position in this list, so both must follow
    // the same order.
    for (const P1Node &node : parms.nodes) {
        nodeNames_.push_back(Utils::ToAnsi(node.GetName()));
    }
}

/// All lines of a shot go out at once: a call for each would take a tenth of the run.
int ExtractDelimitedProcessor::ProcessShot(const P1Shot &shot) {
    int count = 0;
    lines_.Clear();
    shotPoint_ = std::to_string(shot.GetSPNumber());
    for (const P1Record &record : shot.GetRecords()) {
        const int node = registry_.GetNodeIndex(record);
        if (node < 0) {
            continue;
        }
        // The break goes before each line but the first, so two records give "a\r\nb" and
        // WriteLine gets no trailing break.
        if (count++ > 0) {
            lines_.Add('\r');
            lines_.Add('\n');
        }
        for (const OutputRecord &kind : parms_.OutputRecords) {
            // Compares addresses, not values: a kind that is chosen twice still gets its
            // delimiter.
            if (&kind != &parms_.OutputRecords.front()) {
                lines_.Add(delimiter_);
            }
            AddField(kind, record, nodeNames_[static_cast<std::size_t>(node)]);
        }
    }
    if (count > 0) {
        output_.WriteLine(lines_.Text());
    }
    return count;
}

/// Values that the record's line doesn't carry stay empty: a receiver of a P1/90 file has neither latitude nor time.
void ExtractDelimitedProcessor::AddField(OutputRecord kind, const P1Record &record, const std::string &nodeName) {
    switch (kind) {
    case OutputRecord::None:
        break;
    case OutputRecord::RecordIdentifier:
        lines_.Add(nodeName);
        break;
    case OutputRecord::LineName:
        lines_.Add(record.GetLineName());
        break;
    case OutputRecord::ShotpointNumber:
        lines_.Add(shotPoint_);
        break;
    case OutputRecord::LatitudeLongitude:
        if (record.hasGeographic) {
            AddNumbers({record.latitude * App::RadToDeg, record.longitude * App::RadToDeg}, 6);
        } else {
            AddEmptyFields(2);
        }
        break;
    case OutputRecord::EastingNorthing:
        if (record.HasGrid()) {
            AddNumbers({record.easting, record.northing}, 1);
        } else {
            AddEmptyFields(2);
        }
        break;
    case OutputRecord::Depth:
        // A blank depth leaves the column empty, whereas a depth of -1 comes out as 0.
        if (!record.hasBlankDepth) {
            AddNumbers({DepthToWrite(record.depth)}, 3);
        }
        break;
    case OutputRecord::TidalReductions:
        // Unlike the other values, a missing tide is written as 0 and not left empty.
        AddNumbers({record.Extras().tideSet ? record.Extras().tideValue : 0}, 3);
        break;
    case OutputRecord::DayTime:
        if (record.day >= 0) {
            lines_.AddFixed(record.day, 0);
            lines_.Add(delimiter_);
            lines_.Add(record.GetTimeText());
        } else {
            AddEmptyFields(2);
        }
        break;
    case OutputRecord::ErrorEllipses:
        // An ellipse equal to a default-made one counts as absent.
        if (const ErrorEllipse ellipse = record.GetErrorEllipse(); ellipse != ErrorEllipse()) {
            AddNumbers({ellipse.semiMajorAxis, ellipse.semiMinorAxis, ellipse.azimuth, ellipse.vertical}, 1);
        } else {
            AddEmptyFields(4);
        }
        break;
    }
}

void ExtractDelimitedProcessor::AddNumbers(std::initializer_list<double> numbers, int decimals) {
    for (const double &number : numbers) {
        if (&number != numbers.begin()) {
            lines_.Add(delimiter_);
        }
        lines_.AddFixed(number, decimals);
    }
}

void ExtractDelimitedProcessor::AddEmptyFields(int count) {
    // Starts at 1 because n empty fields need n - 1 delimiters: 4 fields give 3.
    for (int i = 1; i < count; ++i) {
        lines_.Add(delimiter_);
    }
}

double ExtractDelimitedProcessor::DepthToWrite(double depth) const {
    // Must come before the change of sign, which would turn the mark for "none" into a depth of 1.
    if (depth == -1) { // the record has none
        return 0;
    }
    return Utils::RoundToDecimals(parms_.negate_depth ? -depth : depth, 3);
}

} // namespace Domain
