#pragma once

#include "px11/checks/finding_list.h"
#include "px11/values/field_kinds.h"
#include "px11/values/variant.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Domain {

/// Data types by the number of what they belong to. Definition records set them, and the last one wins. A question
/// without an answer gives `None` and a finding.
class DataTypeTable {
  public:
    DataTypeTable(FindingList &findings, std::string_view what) : findings_(findings), what_(what) {}
    void Set(std::int32_t number, Px11::VariantDataType type) { types_[number] = type; }
    Px11::VariantDataType Get(std::int32_t number) const;

  private:
    FindingList &findings_;
    std::string_view what_;
    std::map<std::int32_t, Px11::VariantDataType> types_;
};

/// A data type of which a file has one.
class DataTypeSaver {
  public:
    DataTypeSaver(FindingList &findings, std::string_view name) : findings_(findings), name_(name) {}
    void Set(Px11::VariantDataType type) { type_ = type; }
    Px11::VariantDataType Get() const;
    /// Without a finding.
    Px11::VariantDataType GetIfSet() const { return type_; }

  private:
    FindingList &findings_;
    std::string_view name_;
    Px11::VariantDataType type_ = Px11::VariantDataType::None;
};

/// Leads from one number to another, as from a record type to its CRS. Tables of CRSs have a position beside the key: 1
/// for CRS A, 2 for B, 3 for C. A question without an answer gives 0 and a finding.
class ReferenceTable {
  public:
    ReferenceTable(FindingList &findings, std::string_view what, std::string_view keyName)
        : findings_(findings), what_(what), keyName_(keyName) {}
    void Set(std::int32_t key, std::int32_t number) { Set(key, 0, number); }
    void Set(std::int32_t key, int position, std::int32_t number) { numbers_[{key, position}] = number; }
    /// Like `Set`, but a blank number doesn't replace one that was given.
    void SetKeepingGiven(std::int32_t key, std::int32_t number);
    std::int32_t Get(std::int32_t key, int position = 0) const;

  private:
    FindingList &findings_;
    std::string_view what_;
    std::string_view keyName_;
    std::map<std::pair<std::int32_t, int>, std::int32_t> numbers_;
};

/// What one file's header tells about the fields that the format leaves untyped: their data types, and the links that
/// lead there, from record type to CRS, from CRS to its axes, from axis to unit. Made before the first line of a file.
class PxRecordsVariantData {
    FindingList findings_; // first: the tables refer to it

  public:
    PxRecordsVariantData() = default;
    PxRecordsVariantData(const PxRecordsVariantData &) = delete;
    PxRecordsVariantData &operator=(const PxRecordsVariantData &) = delete;

    DataTypeTable UnitDataType{findings_, "UNITREF"};
    DataTypeTable TRSDataType{findings_, "TRSREF"};
    DataTypeTable AuxChannelDataType{findings_, "auxiliary channel ref"};
    DataTypeTable ObservationDataType{findings_, "obsid"};
    DataTypeTable GunVolumeDataType{findings_, "gun volume for gun location"};
    DataTypeTable PositionRecordPointNumberType{findings_, "position record point number type"};
    DataTypeTable ReceiverRecordPointNumberType{findings_, "receiver record point number type"};
    DataTypeTable ReceiverRecordGroupNumberType{findings_, "receiver record group number type"};
    DataTypeTable PreplotRecordPointNumberType{findings_, "preplot record point number type"};
    DataTypeTable PreplotRecordPointDistanceType{findings_, "preplot record point distance type"};
    DataTypeTable PreplotRecordAngularType{findings_, "preplot record angular type"};
    DataTypeTable AttributeRecordPointNumberType{findings_, "attribute record type point number type"};

    DataTypeSaver PreplotPointNumberType{findings_, "preplot point number"};
    DataTypeSaver MagneticVariationType{findings_, "magnetic variation"};
    DataTypeSaver GeneralEventDataTimeType{findings_, "general event data time"};
    DataTypeSaver ReceiverGroupNumberType{findings_, "receiver group number"};
    DataTypeSaver StreamerSteeringAngularOffsetType{findings_, "streamer steering angular offset"};
    DataTypeSaver SourceSteeringAngularOffsetType{findings_, "source steering angular offset"};

    ReferenceTable AuxChannelTRS{findings_, "AUXREF", "auxiliary channel TRS"};
    ReferenceTable GNSSTRS{findings_, "TRSREF", "GNSSREF"};
    ReferenceTable CorrectionSourceTRS{findings_, "TRSREF", "correction source"};
    ReferenceTable ObservationTRS{findings_, "TRSREF", "obsid"};
    ReferenceTable PositionObservationTRS{findings_, "TRSREF", "position obsid"};
    ReferenceTable PositionRecordTRS{findings_, "TRSREF", "position record type"};
    ReferenceTable ReceiverRecordTRS{findings_, "TRSREF", "receiver record type"};
    ReferenceTable AttributeRecordTRS{findings_, "TRSREF", "attribute record type"};
    ReferenceTable CurrentPredictionTRS{findings_, "TRSREF", "current prediction record type"};
    ReferenceTable TidalPortTRS{findings_, "TRSREF", "tidal port"};

    ReferenceTable CRSDimension{findings_, "dimensions", "CRSREF"};
    ReferenceTable PositionObservationCRS{findings_, "CRSREF", "position obsid"};
    ReferenceTable CurrentPredictionCRS{findings_, "CRSREF", "current prediction record type"};
    ReferenceTable PositionRecordCRS{findings_, "CRSREF", "position record type"}; ///< by position
    ReferenceTable ReceiverRecordCRS{findings_, "CRSREF", "receiver record type"}; ///< by position
    ReferenceTable PreplotRecordCRS{findings_, "CRSREF", "preplot record type"};   ///< by position
    ReferenceTable SurveyPerimeterCRS{findings_, "CRSREF", "survey perimeter"};    ///< by position

    ReferenceTable PositionQualityLinearUnit{findings_, "linear unit ref", "position record quality"};
    ReferenceTable PositionQualityAngleUnit{findings_, "angle unit ref", "position record quality"};
    ReferenceTable ReceiverQualityLinearUnit{findings_, "linear unit ref", "receiver record quality"};
    ReferenceTable ReceiverQualityAngleUnit{findings_, "angle unit ref", "receiver record quality"};

    ReferenceTable GunArray{findings_, "gun array or string ref", "gun location"};
    ReferenceTable StreamerVessel{findings_, "vessel ref", "streamer"}; ///< or steered source
    ReferenceTable PreplotLineType{findings_, "line ref", "preplot line type"};
    ReferenceTable RelationSourceRecordType{findings_, "source record type", "relation record type"};
    ReferenceTable RelationReceiverRecordType{findings_, "receiver record type", "relation record type"};

    /// Preplot points are numbered and spaced by numbers: another type is a finding.
    void ExpectNumericType(Px11::VariantDataType type, std::string_view what);
    /// Is stored in any case; a text counts as decimal number.
    void SetPreplotPointNumberType(Px11::VariantDataType type);
    /// Coordinates 1 to 3 of a CRS; that of a vertical CRS is the third. The third one of a 2D CRS has no type, without
    /// a finding.
    void SetCRSCoordinateDataType(std::int32_t crs, std::int32_t order, Px11::VariantDataType type);
    Px11::VariantDataType GetCRSCoordinateDataType(std::int32_t crs, std::int32_t order);

    void SetMagneticVariationCRS(std::int32_t crs) { magneticVariationCRS_ = crs; }
    std::int32_t GetMagneticVariationCRS();
    void SetVesselTRS(std::int32_t vessel, std::int32_t trs);
    std::int32_t GetVesselTRS(std::int32_t vessel) const { return vesselTRS_.Get(vessel); }
    /// Of the first vessel that was given one; 0 for none, without a finding.
    std::int32_t GetDefaultVesselTRS() const { return defaultVesselTRS_.value_or(0); }

    /// Moves the findings to the end of the list.
    void TakeFindings(std::vector<std::string> &list) { findings_.MoveTo(list); }

  private:
    std::map<std::pair<std::int32_t, std::int32_t>, Px11::VariantDataType> coordinateTypes_; ///< by CRS and order
    std::optional<std::int32_t> magneticVariationCRS_;
    ReferenceTable vesselTRS_{findings_, "TRSREF", "vessel"};
    std::optional<std::int32_t> defaultVesselTRS_;
};

} // namespace Domain
