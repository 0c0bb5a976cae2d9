#pragma once

#include "p1/p1_general_info.h"
#include "project/qc_parms.h"
#include "qc/run/line_attribute_capture.h"
#include "qc/run/qc_outputs.h"
#include "qc/run/qc_shot.h"

#include <memory>
#include <string>

namespace Domain {

class IP1Reader;
namespace EPSG {
class CoordRefSys;
class Projection;
} // namespace EPSG

/// What all processors of a run share: its parameters, which never change, and the state of the file at hand.
class QCProcessData {
  public:
    explicit QCProcessData(QCParms runParms);
    ~QCProcessData();

    const QCParms parms;
    /// These two are there before the first processor begins the file.
    P1GeneralInfo generalInfo;
    QCReceiverLayout receivers;
    /// Grows from shot to shot.
    QCLateReceivers lateReceivers;
    /// Needs no asking whether attributes are switched on.
    LineAttributeCapture attributes;
    QCOutputs outputs;

    /// Forgets the file. Must come before its reader goes, which owns the CRS.
    void Reset();

    /// Once for each file; later calls answer at once.
    bool InitialiseProjection(IP1Reader &reader, std::string &errorText);
    /// Of the ellipsoid, in metres; 0 without a projection.
    double GetSemiMajorAxis() const;

    struct Course {
        double distance = 0; ///< in the unit of the grid
        double azimuth = 0;  ///< at the first point; radians, clockwise from north
    };
    /// Along the geodesic once there is a projection, else on the grid. `NoValue` for points off the globe.
    Course GetDistanceAndAzimuth(App::Coord2D from, App::Coord2D to) const;

  private:
    const EPSG::CoordRefSys *geographicCRS_ = nullptr;
    std::unique_ptr<EPSG::Projection> projection_;
};

} // namespace Domain
