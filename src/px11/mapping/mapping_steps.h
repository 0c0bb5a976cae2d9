#pragma once

#include "epsg/database/epsg_db.h"
#include "epsg/manager/crs_summaries.h"
#include "px11/mapping/record_comparisons.h"

#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>

namespace Domain::Px11 {

/// The inside of `Px11ToEPSGMapper`: a step for each kind of entity, each building on those before it. The steps for
/// the parts of a CRS are in crs_steps.cpp, those for operations in operation_steps.cpp.
class MappingSteps {
  public:
    MappingSteps(EPSG::EPSG_DB &working, const Px11Header &header, EPSG::EPSG_DB *reference, FieldTests &tests);

    void Run();
    const MappedEntities &Mapped() const { return mapped_; }

  private:
    void BuildCRSSummaries();
    void MapUOMs();
    void MapPrimeMeridians();
    void MapEllipsoids();
    void MapDatums();
    void MapCoordinateSystems();
    void MapAxes();
    void MapMethods();
    void MapParameters();
    void MapProjections();
    void MapCRSs();
    void MapTransformations();
    void MapParameterValues();

    EPSG::UOM *AddUOM(const HC_UnitsofMeasureDefinition &record, int code);
    /// Entities compute with factors that lead to the metre or the radian, while a header may name any unit as the base
    /// of another. `added` are the numbers of the units that were made of their records.
    void RebaseUOMs(const std::set<int> &added);
    void MapGeodeticDatums();
    /// For a CRS of revision 1.x without HC,1,4,5.
    void ImplyPrimeMeridian(int crsNumber);
    template <class Record> void MapNamedDatums(EPSG::DatumType type, std::string_view kind);
    EPSG::CoordRefSys *AddCRS(const HC_CoordinateReferenceSystemImplicitIdentification &record, int code);
    void LinkCRSs();
    void CompareBaseCRSs();
    template <class... Parameter, class Record>
    EPSG::CoordOpMethod *MapMethod(const Record &record, int code, std::string_view kind, bool reversible);
    template <class Record> void MapParametersOf(std::string_view kind);

    /// The values that a header gives one operation.
    struct ValueList {
        std::size_t recordCount = 0; ///< with those that gave no value
        std::vector<EPSG::CoordOpParmVal> values;
    };
    template <class Record> void CollectValues(std::map<int, ValueList> &lists);
    /// The one that the record's CRS has in the working database, which another CRS number may have given it.
    const EPSG::CoordOp *ProjectionOf(int crsNumber) const;
    /// Gives the CRS a copy of the projection that another one with other values has under the same code.
    const EPSG::CoordOp *SeparateProjection(int crsNumber, const EPSG::CoordOp &shared);

    /// The pattern of every step. Returns the working entity of the code, or else what `add` gives for the code, which
    /// may be null; compares the record with the reference database's entity, or else with that one. `kind` names the
    /// entity when the reference database lacks it, and is empty where that is no finding.
    template <class T, class Record>
    T *MapRecord(const Record &record, int codeField, std::string_view kind, auto add) {
        const int code = CodeOfHeaderValue(codeField);
        T *entity = working_.DAO<T>().GetByCode(code);
        entity = entity ? entity : add(code);
        if (T *compared = FindCompared(record, code, kind, entity)) {
            comparisons_.Compare(*compared, record);
        }
        return entity;
    }

    template <class T> T *FindCompared(const Px11Entity &record, int code, std::string_view kind, T *working) {
        if (!reference_ || !EPSG::IsEpsgCode(code)) {
            return working;
        }
        T *known = reference_->DAO<T>().GetByCode(code);
        if (!known && !kind.empty()) {
            tests_.ReportNotFound(record, kind, code);
        }
        return known ? known : working;
    }

    /// Stores a row as coming from the header; null when the database refuses. Code 0 becomes a user code.
    template <class T> T *Add(typename T::Row row, const std::string &dataSource) {
        auto entity = std::make_unique<T>();
        entity->GetRow() = std::move(row);
        entity->code = entity->code != 0 ? entity->code : NextUserCode(working_.DAO<T>());
        MarkFromHeader(*entity, dataSource);
        return working_.DAO<T>().Add(std::move(entity));
    }
    /// One that no record of the header claims for itself.
    int NextUserCode(EPSG::EPSG_DAO &table) const;
    static void MarkFromHeader(EPSG::Entity &entity, std::string_view dataSource);
    /// "EPSG 9.8": where the header has the record's CRS or transformation from.
    template <class Record> const std::string &SourceOf(const Record &record) {
        constexpr bool IsOfTransformation = requires { record.CoordinateTransformationNumber; };
        return (IsOfTransformation ? transformationDataSources_ : crsDataSources_)[NumberOf(record)];
    }

    EPSG::EPSG_DB &working_;
    const Px11Header &header_;
    EPSG::EPSG_DB *reference_;
    FieldTests &tests_;
    MappedEntities mapped_;
    RecordComparisons comparisons_;
    std::map<int, std::string> crsDataSources_;
    std::map<int, std::string> transformationDataSources_;
    std::map<int, EPSG::CRS_Summary> crsSummaries_; ///< of CRSs without a code that their name and ellipsoid give away
    std::set<int> statedCodes_;
};

} // namespace Domain::Px11
