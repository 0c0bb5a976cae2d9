#include "epsg/definition_check.h"

#include "epsg/epsg_module_data.h"
#include "foundation/text/number_text.h"

#include <algorithm>

namespace Domain::EPSG {

namespace {

struct Mismatches {
    std::vector<std::string> lines;

    void Add(const std::string &what, const std::string &expected, const std::string &found) {
        lines.push_back("WARNING: EPSG Parameter mismatch: " + what + ", expected " + expected + " but found " + found);
    }

    void CompareEntityNames(const std::string &label, const Entity *expected, const Entity *found) {
        if (expected && found && expected->GetName() != found->GetName()) {
            Add(label, expected->GetName(), found->GetName());
        }
    }

    void CompareValues(const std::string &label, const ParmDetail &expected, const ParmDetail &found) {
        if (expected.value != found.value) {
            Add(label + " parameter value for " + expected.name, Utils::FormatGeneral(expected.value),
                Utils::FormatGeneral(found.value));
        }
        CompareEntityNames(label + " parameter UOM", expected.unit, found.unit);
    }

    void CheckParameters(const std::string &label, const std::vector<ParmDetail> &expected,
                         const std::vector<ParmDetail> &found) {
        if (expected.size() != found.size()) {
            Add(label + " number of parameters", std::to_string(expected.size()), std::to_string(found.size()));
            // P1/90 gives every shift seven parameters: what counts then is whether the three are the same.
            for (const ParmDetail &parameter : expected) {
                if (const auto same = std::ranges::find(found, parameter.name, &ParmDetail::name);
                    same != found.end()) {
                    CompareValues(label, parameter, *same);
                }
            }
            return;
        }
        for (std::size_t i = 0; i < expected.size(); ++i) {
            if (expected[i].name != found[i].name) {
                Add(label + " parameter name", expected[i].name, found[i].name);
            }
            CompareValues(label, expected[i], found[i]);
        }
    }
};

} // namespace

std::vector<std::string> CheckEPSGDefinitions(EPSG_DB *file, const std::string &databasesFolder, int code,
                                              const CoordRefSys &chosen, const CoordOp *chosenShift) {
    if (!file) {
        return {"WARNING: EPSG: The file's header defines no projected CRS."};
    }
    EPSG_ModuleData module(0, databasesFolder);
    module.OpenWorkingDb(file);
    if (std::string error; !module.SetProjectedCRS(code, error)) {
        return {"WARNING: EPSG: " + (error.empty() ? "The file's header doesn't define " + chosen.name + "." : error)};
    }
    module.LoadCoordinateObjects();
    const CoordRefSys *const found = module.GetProjectedCRS();
    Mismatches mismatches;
    mismatches.CompareEntityNames("Projected CRS", &chosen, found);
    if (chosen.projection && found && found->projection) {
        mismatches.CompareEntityNames("Projection method", chosen.projection->method, found->projection->method);
        mismatches.CheckParameters("Projected CRS", chosen.projection->GetParmDetails(),
                                   found->projection->GetParmDetails());
    }
    if (const CoordOp *const shift = module.FindTransformationToWGS84(); shift && chosenShift) {
        mismatches.CompareEntityNames("Transformation to WGS84", chosenShift, shift);
        mismatches.CompareEntityNames("Transformation to WGS84 method", chosenShift->method, shift->method);
        mismatches.CheckParameters("Transformation to WGS84", chosenShift->GetParmDetails(), shift->GetParmDetails());
    }
    return mismatches.lines;
}

std::vector<std::string> ListSeveralProjectedCRSs(EPSG_DB *file) {
    std::vector<CoordRefSys *> projected;
    if (file) {
        file->DAO<CoordRefSys>().Select(projected, SimpleFilter(CannedFilter::ProjectedCRS));
    }
    if (projected.size() < 2) {
        return {};
    }
    std::vector<std::string> lines = {"WARNING: The current file contains the following projected CRSs:"};
    for (const CoordRefSys *crs : projected) {
        lines.push_back("    " + crs->GetNameWithCode(" "));
    }
    return lines;
}

} // namespace Domain::EPSG
