/*
 * Declares the check functions for the P2/11 header entities as two overload sets, in which the
 * entity type picks the function. Check looks at a record's own codes, defines the numbers it
 * introduces and stores data types under them, while Register holds work that may need something
 * from further down the header, such as objects and positioning systems. The functions return
 * nothing: references and types pass from record to record through the CheckContext, and some
 * functions also set data types in the entity itself. A record whose overload reads a stored type
 * therefore has to come after the one that stores it.
 */
#pragma once

#include "px11/checks/check_context.h"
#include "px11/entities/entities_p2.h"

#include <vector>

/// The checks of the records in the header of P2/11 files. They stand in files that are named like those of the
/// entities.
namespace Domain::Px11 {

inline void Check(P2_P2SpecificHeaderComment &, CheckContext &) {}
inline void Check(P2_AcquisitionLinePrefix &, CheckContext &) {}
void Check(P2_AcquisitionLineDetails &e, CheckContext &c);
// Defines the preplot type that the attribute, line and extension records refer to, so it has to
// run before their checks.
void Check(P2_PreplotRecordTypeDefinition &e, CheckContext &c);
void Register(P2_PreplotRecordTypeDefinition &e, CheckContext &c);
void Check(P2_PreplotRecordTypeAttributes &e, CheckContext &c);
void Check(P2_PreplotAdditionalDataFieldsDefinition &e, CheckContext &c);
void Check(P2_PreplotLineDetails &e, CheckContext &c);
void Check(P2_PreplotLine_SinglePositionRecord &e, CheckContext &c);
// Coordinates take their types from the CRS of the preplot type, which is found through the line
// number, so the line's Check must have run.
void Register(P2_PreplotLine_SinglePositionRecord &e, CheckContext &c);
void Check(P2_PreplotLine_LineSegmentRecord &e, CheckContext &c);
void Register(P2_PreplotLine_LineSegmentRecord &e, CheckContext &c);
void Check(P2_PreplotLine_ArcSegmentRecord &e, CheckContext &c);
void Register(P2_PreplotLine_ArcSegmentRecord &e, CheckContext &c);
void Check(P2_PreplotLine_SpiralSegmentRecord &e, CheckContext &c);
void Register(P2_PreplotLine_SpiralSegmentRecord &e, CheckContext &c);
void Check(std::vector<P2_Receiver_StreamermountedPreplotLine_PointPositionRecord> &receivers, CheckContext &c);
void Register(std::vector<P2_Receiver_StreamermountedPreplotLine_PointPositionRecord> &receivers, CheckContext &c);

inline void Check(P2_MagneticVariationDescription &, CheckContext &) {}
void Check(P2_MagneticVariationGeneralInformation &e, CheckContext &c);
// Empty because the work for this entity is done in Register.
inline void Check(P2_MagneticVariationData &, CheckContext &) {}
void Register(P2_MagneticVariationData &e, CheckContext &c);
void Check(P2_ObservedSpeedofSoundDefinitions &e, CheckContext &c);
void Register(P2_ObservedSpeedofSoundDefinitions &e, CheckContext &c);
void Check(P2_ObservedSpeedofSoundProfile &e, CheckContext &c);
void Check(P2_TidalCorrectionPortDefinition &e, CheckContext &c);
void Register(P2_TidalCorrectionPortDefinition &e, CheckContext &c);
void Check(P2_TidalCorrectionHarmonicData &e, CheckContext &c);
void Check(P2_TidalCorrectionCorrectionData &e, CheckContext &c);

// This point and the three below carry references to objects, which Register looks up, so nothing
// is left for Check.
inline void Check(P2_VesselReferencePointDefinition &, CheckContext &) {}
void Register(P2_VesselReferencePointDefinition &e, CheckContext &c);
inline void Check(P2_SteeredPointDefinition &, CheckContext &) {}
void Register(P2_SteeredPointDefinition &e, CheckContext &c);
inline void Check(P2_PivotPointDefinition &, CheckContext &) {}
void Register(P2_PivotPointDefinition &e, CheckContext &c);
inline void Check(P2_ShotReferencePointDefinition &, CheckContext &) {}
void Register(P2_ShotReferencePointDefinition &e, CheckContext &c);
void Check(P2_StreamerSteeringDefinition &e, CheckContext &c);
void Register(P2_StreamerSteeringDefinition &e, CheckContext &c);
// Unlike streamer steering this has no Register, so the vessel and source numbers are already
// looked up as objects in Check.
void Check(P2_SourceArraySteeringDefinition &e, CheckContext &c);
void Check(P2_USBLSystemDefinition &e, CheckContext &c);
void Register(P2_USBLSystemDefinition &e, CheckContext &c);
void Check(P2_VesselTimeSystemDefinition &e, CheckContext &c);
void Register(P2_VesselTimeSystemDefinition &e, CheckContext &c);
void Check(P2_DefinitionofGeneralEventData &e, CheckContext &c);
// Reads the first element without a test, so the vector must hold at least one component.
void Check(std::vector<P2_StreamerComponentTypeDefinitions> &loads, CheckContext &c);
void Check(P2_ReceiverRecordTypeDefinition &e, CheckContext &c);
void Check(P2_StreamerLayoutDefinition &e, CheckContext &c);
void Register(P2_StreamerLayoutDefinition &e, CheckContext &c);
void Check(P2_SeismicReceiverGroupDefinitions &e, CheckContext &c);
void Register(P2_SeismicReceiverGroupDefinitions &e, CheckContext &c);
void Check(P2_GunArrayDefinition &e, CheckContext &c);
void Register(P2_GunArrayDefinition &e, CheckContext &c);
// Needs the volume type stored by the check of the gun array to which the gun belongs.
void Check(P2_IndividualGunDefinition &e, CheckContext &c);
void Register(P2_IndividualGunDefinition &e, CheckContext &c);

void Check(P2_ObservationTypeDefinition &e, CheckContext &c);
void Check(P2_PositioningSystemDefinition &e, CheckContext &c);
void Check(P2_NodeDefinition_fixedlocations &e, CheckContext &c);
void Register(P2_NodeDefinition_fixedlocations &e, CheckContext &c);
// Depends on the objects known so far: a number already in use as an object becomes a node, and an
// unknown one becomes both object and node.
void Check(P2_NodeDefinition_nonfixedlocations &e, CheckContext &c);
void Check(P2_ObservationDefinition &e, CheckContext &c);
void Register(P2_ObservationDefinition &e, CheckContext &c);
void Check(P2_ObservationDefinitionAdditionalDefinition &e, CheckContext &c);
void Check(P2_DifferentialObservationfollowuprecord &e, CheckContext &c);
void Check(P2_CompositeRangefollowuprecord &e, CheckContext &c);
void Register(P2_CompositeRangefollowuprecord &e, CheckContext &c);
void Check(P2_InstrumentCorrection &e, CheckContext &c);
void Register(P2_InstrumentCorrection &e, CheckContext &c);
void Check(P2_PositionObservationDefinition &e, CheckContext &c);
void Register(P2_PositionObservationDefinition &e, CheckContext &c);
void Check(P2_GNSSSystemDescription &e, CheckContext &c);
void Check(P2_DefinitionofDifferentialReferenceStations &e, CheckContext &c);
void Register(P2_DefinitionofDifferentialReferenceStations &e, CheckContext &c);
void Check(P2_GNSSReceiverDefinition &e, CheckContext &c);
void Register(P2_GNSSReceiverDefinition &e, CheckContext &c);
void Check(P2_GNSSReceiverRawDataRecordingDefinition &e, CheckContext &c);
void Check(P2_GNSSReceiverRawDataHeader &e, CheckContext &c);
void Check(P2_CorrectionSourceDefinition &e, CheckContext &c);
void Register(P2_CorrectionSourceDefinition &e, CheckContext &c);
void Check(P2_CorrectionSourceRawDataRecordingDefinition &e, CheckContext &c);
void Check(P2_CorrectionSourceRawDataHeader &e, CheckContext &c);

} // namespace Domain::Px11
