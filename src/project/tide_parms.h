#pragma once

#include "project/db_version.h"
#include "project/exdat_parms.h"

#include <string>
#include <string_view>
#include <vector>

namespace Domain::EPSG {
class Entity;
}

namespace Domain {

enum class TideOperation {
    SubtractFromDepth = 0,
    AddToDepth = 1,
    ReplaceDepth = 2,
    ReplaceTideByReduction = 3,
    ReplaceTideByCorrection = 4
};
inline constexpr int TideOperationCount = 5;

/// "Replace recorded depth"; empty for an unknown number.
std::string_view TideOperationText(TideOperation operation);

/// What the depths of a file refer to.
enum class VerticalReference { LowestAstronomicalTide = 0, MeanSeaLevel = 1, SeaLevel = 2, Echosounder = 3 };
inline constexpr int VerticalReferenceCount = 4;

/// "MSL", "Mean sea level" or, with the abbreviation added, "Mean sea level  (MSL)".
std::string VerticalReferenceName(VerticalReference reference, bool longForm, bool withAbbreviation = false);

/// The parameters of the tide tool, which corrects depths.
struct TideParms {
    int InputFormat = -1; ///< of the first input file: 0 P1/90, 4 P1/11, -1 none yet
    std::string output_filename_modifier = "reduced";
    bool apply_tidal_reduction = false;
    ExdatParms DataFileParms; ///< the tide table; section "TIDE_EXDAT"
    std::vector<ExdatData> TideData;
    bool DataByTime = false; ///< else by shot point
    int ReferenceYear = 0;   ///< for tide records without a year; 0 means this year
    TideOperation tide_operation = TideOperation::SubtractFromDepth;
    bool apply_datum_correction = false;
    double datum_correction = 0;
    bool apply_scale_correction = false;
    double scale_correction = 1;
    double draft = 0;
    std::string operation_records; ///< letters of the P1/90 records whose depths change
    VerticalReference vertical_datum = VerticalReference::LowestAstronomicalTide; ///< for P1/90 headers
    bool edit_height_units = false;
    double height_unit_scale = 1; ///< the new unit in metres
    std::string height_units = "METRES";
    // The CRS manager owns the entities: they are set for a run, and only their codes stay.
    const EPSG::Entity *ExistingVerticalCrs = nullptr;
    int existing_vertical_crs_code = 0;
    bool replace_crs = false;
    const EPSG::Entity *NewVerticalCrs = nullptr;
    int new_vertical_crs_code = 0;
    DBVersion EpsgVersion;

    bool IsP190Input() const { return InputFormat == 0; }
    bool IsP111Input() const { return InputFormat == 4; }
    bool OperationChangesDepth() const;
    bool OperationReplacesTide() const;
    bool operator==(const TideParms &) const = default;

    /// Without those of `DataFileParms`.
    void Fields(auto &f) {
        f("output_filename_modifier", output_filename_modifier);
        f("apply_tidal_reduction", apply_tidal_reduction);
        f("tide_operation", tide_operation);
        f("apply_datum_correction", apply_datum_correction);
        f("datum_correction", datum_correction);
        f("apply_scale_correction", apply_scale_correction);
        f("scale_correction", scale_correction);
        f("draft", draft);
        f("operation_records", operation_records);
        f("vertical_datum", vertical_datum);
        f("edit_height_units", edit_height_units);
        f("height_unit_scale", height_unit_scale);
        f("height_units", height_units);
        f("existing_vertical_crs_code", existing_vertical_crs_code);
        f("replace_crs", replace_crs);
        f("new_vertical_crs_code", new_vertical_crs_code);
    }
};

} // namespace Domain
