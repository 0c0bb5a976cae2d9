#pragma once

#include "epsg/database/epsg_db.h"
#include "epsg/epsg_paths.h"
#include "epsg/import/reference_import.h"
#include "epsg/projections/projection.h"
#include "epsg/transformations/custom_concatenated_operation.h"
#include "tests/support/temp_folder.h"
#include "tools/convert/convert_coords_process.h"

// The reference database that is made of the system's proj.db, and choices from it as the picker makes them.
class Conversions {
  public:
    Conversions() {
        Domain::EPSG::ReferenceImport(folder.Path()).RunToEnd();
        database_ = Domain::EPSG::EPSG_DB::NewReferenceDB(Domain::EPSG::ReferenceDbPath(folder.Path()), folder.Path());
    }

    // By EPSG codes; the transformation is 0 for none.
    Domain::ConvertCoordsProcessParms Parms(int from, int to, int transformation) const {
        using namespace Domain::EPSG;
        Domain::ConvertCoordsProcessParms parms;
        parms.ReaderParms.DatabasesFolder = folder.Path();
        parms.OutputFilenameModifier = "out";
        parms.IncludeCrsInFilename = false;
        parms.CrsFromCode = from;
        Domain::MultiCRSSelectionEPSGParms &choice = parms.EPSGSelection;
        auto &crss = database_->DAO<CoordRefSys>();
        choice.InputCRS = crss.GetByCode(from);
        choice.OutputCRS = crss.GetByCode(to);
        choice.InputGeogCRS = choice.InputCRS->baseCRS;
        choice.OutputGeogCRS = choice.OutputCRS->baseCRS;
        choice.InputWGS84CRS = choice.OutputWGS84CRS = crss.GetByCode(4326);
        if (transformation != 0) {
            choice.Operations = {database_->DAO<CoordOp>().GetByCode(transformation)};
            choice.InputWGS84Op = choice.OutputGeogCRS->IsWGS84() ? choice.Operations[0] : nullptr;
            choice.OutputWGS84Op = choice.InputGeogCRS->IsWGS84() ? choice.Operations[0] : nullptr;
        }
        std::string error;
        choice.InputProjection = CreateProjection(choice.InputCRS, error);
        choice.OutputProjection = CreateProjection(choice.OutputCRS, error);
        choice.ConcatenatedOp = std::make_shared<CustomConcatenatedOperation>(choice.Operations, choice.InputCRS,
                                                                              choice.OutputCRS, folder.Path());
        choice.OutputUnitFactor = choice.OutputCRS->GetLinearUnitFactor();
        choice.ReferenceDBVersion = database_->GetDBVersion();
        parms.BuildComments();
        return parms;
    }

    TempFolder folder;

  private:
    std::unique_ptr<Domain::EPSG::EPSG_DB> database_;
};
