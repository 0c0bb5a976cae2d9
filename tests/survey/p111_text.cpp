/*
 * Writes a survey line as P1/11 text, in the version and with the regular or unusual notations
 * that the layout asks for. One builder appends to a single text: first the header, which
 * describes units, reference systems, objects and record types, then the records shot by shot.
 * Header and records have to agree, since object numbers, the order of coordinates, the time
 * system and the receivers per line are declared in the one and used in the other. P111Text keeps
 * the whole text in memory; WriteLargeP111 hands it to the file after each shot.
 */
#include "tests/survey/p111_text.h"

#include "foundation/files/safe_file.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>
#include <string_view>
#include <vector>

using Utils::StrFormat;

namespace Survey {

namespace {

// Object numbers of the header.
constexpr int Vessel = 1;
constexpr int EchoSounder = 2;
// Numbers stay distinct with up to 90 streamers: sources get 3 and 4, streamers 11 to 100, tail
// buoys 101 to 190, and the mid points of source 1 start at 201, those of source 2 at 301. A
// streamer 91 would share 101 with the first tail buoy.
int Source(int number) { return 2 + number; }
int Streamer(int number) { return 10 + number; }
int Tailbuoy(int streamer) { return 100 + streamer; }
int MidPoint(int source, int streamer) { return 100 * (source + 1) + streamer; }

// The units, time systems and coordinate reference systems that all headers have.
constexpr std::string_view ReferenceSystems = R"(
HC,1,1,0,Unit of Measure,1,metre,length,2,,,,,,SI metre,9001,EPSG Dataset,10.076,9001
HC,1,1,0,Unit of Measure,2,radian,angle,2,,,,,,SI radian,9101,EPSG Dataset,10.076,9101
HC,1,1,0,Unit of Measure,3,degree,angle,2,2,0,3.14159265358979,180,0,Degree,9102,EPSG Dataset,10.076,9102
HC,1,1,0,Unit of Measure,4,degree minute second hemisphere,angle,24,3,0,1,1,0,Degree,9108,EPSG Dataset,10.076,9108
HC,1,1,0,Unit of Measure,5,US survey foot,length,2,1,0,12,39.37,0,US foot,9003,EPSG Dataset,10.076,9003
HC,1,1,0,Unit of Measure,6,date and time,time,11,,,,,,Gregorian date and time,,POSC,2.2,s
HC,1,1,0,Unit of Measure,7,second,time,2,,,,,,SI second,,POSC,2.2,s
HC,1,1,0,Unit of Measure,8,unity,scale,2,,,,,,Scale factor,9201,EPSG Dataset,10.076,9201
HC,1,1,1,Example Unit Conversion,1,5,10,1,3.048006
HC,1,2,0,Time Reference System,1,1,0,UTC,0,,6
)";

std::string AngleText(double radians, char positive, char negative) {
    // Counts in ten-thousandths of a second, 36000000 to a degree, and rounds once before the
    // split, so that the seconds can't come out as 60. 60.5 degrees are 2178000000 units and give
    // "060 30 00.0000 N". Such counts need a long of 64 bits.
    const long units = std::lround(std::abs(radians) * 180 / std::numbers::pi * 36000000);
    return StrFormat("%03ld %02ld %07.4f %c", units / 36000000, units / 600000 % 60,
                     static_cast<double>(units % 600000) / 10000, radians < 0 ? negative : positive);
}

// An object of the header, and the node that tells its offsets.
struct Object {
    std::string name;
    int number;
    std::string shortName;
    int type;
    std::string typeName;
    // Object numbers: none for the vessel, one for what hangs on a single object, two for a mid
    // point.
    std::vector<int> towedBy;
    NodeId node;
};

// Gathers the text piece by piece. AddHeader has to come first, then AddShot once for each shot in
// order. The parameters are held by reference and have to outlive the builder; the layout is
// copied.
class P111Builder {
  public:
    P111Builder(const LineParms &parms, const P111Layout &layout) : parms_(parms), layout_(layout) {}

    // The caller may write this out and clear it between shots, as nothing but AddEnd looks back
    // at it.
    std::string text;

    void AddHeader();
    void AddShot(const Shot &shot);
    // Takes the last line end off again, so the last line must still be in `text`.
    void AddEnd() {
        if (!layout_.lastLineEnd) {
            text.resize(text.size() - layout_.lineEnd.size());
        }
    }

  private:
    void AddLine(std::string_view line) { text.append(line).append(layout_.lineEnd); }
    void AddLines(std::string_view lines);
    void AddCRSs();
    void AddDatum(int crs);
    void AddAxes();
    std::vector<Object> MakeObjects() const;
    void AddObjects();
    void AddPreplot();

    void BeginDataLine(std::string_view kind, const Shot &shot, int object, const std::string &objectName);
    void AddNode(const Shot &shot, const Position &position);
    void AddReceivers(const Shot &shot, const Position *begin, const Position *end);
    void AddNumber(double value, int decimals);
    void AddGrid(const Position &position);
    void AddLatLon(const Position &position);
    void AddQuality(const Position &position);
    std::string TimeText(const Shot &shot) const;

    // Some texts differ from version to version.
    std::string Since(int version, std::string value, std::string before = {}) const {
        // Versions are written as tens, so 11 stands for 1.1; an older version gets `before`,
        // which is empty unless given.
        return layout_.version >= version ? value : before;
    }

    const LineParms &parms_;
    const P111Layout layout_;
};

void P111Builder::AddLines(std::string_view lines) {
    while (!lines.empty()) {
        const std::string_view line = lines.substr(0, lines.find('\n'));
        lines.remove_prefix(std::min(line.size() + 1, lines.size()));
        // The raw string starts with a line feed, which would otherwise make an empty line.
        if (!line.empty()) {
            AddLine(line);
        }
    }
}

void P111Builder::AddHeader() {
    const int version = layout_.version;
    AddLine(version == 20
                ? "IOGP,IOGP P1,1,2.0,1,2024:05:03,10:00:00,L1001.p111,Example Navigation"
                : StrFormat("OGP,OGP P1,1,%.1f,1,2024:05:03,10:00:00,L1001.p111,Example Navigation", version / 10.0));
    AddLine(StrFormat("HC,0,1,0,Project Name,P17,%s,2024:04:01,", layout_.careless ? "Nordsj\xD8" : "Example Area"));
    AddLine("HC,0,2,0,Survey Description,3D,Towed streamer,North Sea,578,NOR");
    AddLine("HC,0,3,0,Geographic Extent,2.5,3.5,60.1,61.0");
    AddLine("HC,0,4,0,Client,Example Oil");
    AddLine("HC,0,5,0,Geophysical Contractor,Example Seismic");
    AddLine("HC,0,6,0,Positioning Contractor,Example Navigation");
    AddLine("HC,0,7,0,Position Processing Contractor,Example Navigation");
    // The counts have to match what follows: 8 units, 2 time systems and 4 coordinate reference
    // systems.
    AddLine("HC,1,0,0,Reference Systems Summary,8,2,4," + Since(20, "1", "0")); // 2.0 counts the projection
    AddLines(ReferenceSystems);
    const int year = parms_.start.Decode().year;
    // The second time system counts seconds from the start of the year in which the line begins;
    // TimeText counts from the same moment.
    AddLine(StrFormat("HC,1,2,0,Time Reference System,2,1,0,UTC,1,%04d:01:01,7", year));
    // One day, one hour and half a second after the start of the year: 86400 + 3600 + 0.5 =
    // 90000.5.
    AddLine(StrFormat("HC,1,2,1,Example Time Conversion,1,1,%04d:01:02:01:00:00.5,2,90000.5", year));
    AddCRSs();
    AddObjects();
    AddLine("H1,0,0,0,File Contents Description,Positions of sources and receivers,");
    AddLine("H1,0,1,0,Processing Details,None");
    AddLine(StrFormat("H1,0,2,0,Receiver Groups Per Shot,1,%d,,", parms_.streamers * parms_.groups));
    // The record definitions name the time system in which TimeText writes: 1 for date and time, 2
    // for seconds.
    const int timeSystem = layout_.relativeTimes ? 2 : 1;
    AddLine(StrFormat("H1,1,0,0,Position Record Type Definition,1,1,2,,%d,2,1,1;3;Water Depth;1", timeSystem));
    // A layout with 0 receivers per line puts a whole streamer on one, so the number of groups is
    // declared.
    AddLine(StrFormat("H1,2,0,0,Receiver Record Type Definition,1,%d,4,2,,%d,2,1,0",
                      layout_.receiversPerLine > 0 ? layout_.receiversPerLine : parms_.groups, timeSystem));
    AddPreplot();
    AddLine(Since(20, "CC,0,0,0,Final positions, accepted", "CC,1,0,0,Final positions, accepted"));
    if (layout_.careless) {
        AddLine("");
    }
}

// Describes four systems: 1 the projected grid, 2 its geographic base, 3 the depth, and 4 the
// compound of 1 and 3. In metres and with the usual axes, zone 31 has the code 32631 north of the
// equator and 32731 south of it; a grid in feet or with other axes leaves the code empty.
void P111Builder::AddCRSs() {
    const Grid &grid = parms_.grid;
    const bool isMetric = grid.unit == 1;
    const std::string name = StrFormat("WGS 84 / UTM zone %d%c%s%s", grid.zone, grid.south ? 'S' : 'N',
                                       isMetric ? "" : " (ftUS)", layout_.otherNotations ? " (N-E)" : "");
    // With other axes than the dataset's, a CRS has no code.
    const std::string code =
        isMetric && !layout_.otherNotations ? std::to_string((grid.south ? 32700 : 32600) + grid.zone) : "";
    const std::string baseCode = layout_.otherNotations ? "" : "4326";
    const std::string epsg = "10.076,2022:08:31,EPSG,";
    // Without a code, the fields behind the name are left empty too; both texts have three commas,
    // so the number of fields stays the same.
    AddLine("HC,1,3,0,CRS Number/EPSG Code/Name/Source,1," + code + "," + name + "," + (code.empty() ? ",,," : epsg));
    AddLine("HC,1,3,0,CRS Number/EPSG Code/Name/Source,2," + baseCode + ",WGS 84," + (baseCode.empty() ? ",,," : epsg));
    AddLine("HC,1,3,0,CRS Number/EPSG Code/Name/Source,3,5715,MSL depth," + epsg);
    AddLine("HC,1,3,0,CRS Number/EPSG Code/Name/Source,4,,Grid and depth,,,,");
    AddLine("HC,1,4,0,CRS Number/EPSG Code/Type/Name,1," + code + Since(20, ",1,Projected 2D,", ",1,Projected,") +
            name);
    AddLine("HC,1,4,0,CRS Number/EPSG Code/Type/Name,2," + baseCode + ",2,Geographic 2D,WGS 84");
    AddLine("HC,1,4,0,CRS Number/EPSG Code/Type/Name,3,5715,5,Vertical,MSL depth");
    AddLine("HC,1,4,0,CRS Number/EPSG Code/Type/Name,4,,7,Compound,Grid and depth");
    // From version 1.1 on, the code stands in front of the name here; an empty one still leaves
    // its comma.
    AddLine("HC,1,4,1,Compound Horizontal CRS,4,1," + Since(11, code + ",") + name);
    AddLine("HC,1,4,2,Compound Vertical CRS,4,3," + Since(11, "5715,") + "MSL depth");
    AddLine(Since(20, "HC,1,4,3,Base CRS Details,1,2,", "HC,1,4,3,Base Geographic CRS,1,2,") + baseCode +
            Since(11, ",WGS 84"));
    // Before 2.0 the projected system repeats the datum of its base.
    if (layout_.version < 20) {
        AddDatum(1);
    }
    AddDatum(2);
    AddLine("HC,1,4,7,Vertical Datum,3,5100,Mean Sea Level");
    // Zone 31 has the projection code 16031 north and 16131 south.
    AddLine(StrFormat("HC,1,5,0,Projection,1,%d,UTM zone %d%c", (grid.south ? 16100 : 16000) + grid.zone, grid.zone,
                      grid.south ? 'S' : 'N'));
    AddLine("HC,1,5,1,Projection Method,1,9807,Transverse Mercator,5");
    AddLine("HC,1,5,2,Latitude of natural origin,1,8801,0,3,degree");
    // The central meridian: zone 31 gives 31 * 6 - 183 = 3 degrees east.
    AddLine(StrFormat("HC,1,5,2,Longitude of natural origin,1,8802,%d,3,degree", grid.zone * 6 - 183));
    AddLine("HC,1,5,2,Scale factor at natural origin,1,8805,0.9996,8,unity");
    AddLine("HC,1,5,2,False easting,1,8806,500000,1,metre");
    AddLine(StrFormat("HC,1,5,2,False northing,1,8807,%d,1,metre", grid.south ? 10000000 : 0));
    AddAxes();
    // The example point is the vessel at the first shot, made anew from the parameters, so the
    // header doesn't need the line's shots.
    const Shot first = MakeShot(parms_, 0);
    // AddGrid and AddLatLon append to the text and end with a comma, so this line is put together
    // in place and the comma that follows leaves an empty field.
    text += "HC,1,9,0,Example Point Conversion,1,Begin of line,1,";
    AddGrid(first.Vessel());
    text += ",2,";
    AddLatLon(first.Vessel());
    text += layout_.lineEnd;
}

void P111Builder::AddDatum(int crs) {
    AddLine(StrFormat("HC,1,4,4,Geodetic Datum,%d,6326,World Geodetic System 1984", crs) + Since(11, ",") +
            Since(20, ",,"));
    AddLine(StrFormat("HC,1,4,5,Prime Meridian,%d,8901,Greenwich,0,3,degree", crs));
    AddLine(StrFormat("HC,1,4,6,Ellipsoid,%d,7030,WGS 84,6378137,1,metre,298.257223563", crs));
}

// The axes have to be listed in the order in which AddGrid and AddLatLon write the coordinates:
// easting before northing, or northing first in the other notations.
void P111Builder::AddAxes() {
    const auto addSystem = [this](int crs, const char *code, const std::string &name, const char *type,
                                  const std::vector<std::string> &axes, const char *unit) {
        AddLine(StrFormat("HC,1,6,0,Coordinate System,%d,%s,%s,%s,%zu", crs, code,
                          Utils::EncodeUnicodeEscapes(name).c_str(), type, axes.size()));
        int order = 0;
        for (const std::string &axis : axes) {
            ++order;
            AddLine(StrFormat("HC,1,6,1,Coordinate System Axis %d,%d,%d,%s,%s", order, crs, order, axis.c_str(), unit));
        }
    };
    const auto addGrid = [&](const char *code, const std::string &details, const std::vector<std::string> &axes) {
        addSystem(1, code, "Cartesian 2D CS. Axes: " + details, "2,Cartesian", axes,
                  parms_.grid.unit == 1 ? "1,metre" : "5,US survey foot");
    };
    const bool isMetric = parms_.grid.unit == 1;
    if (!layout_.otherNotations && isMetric) {
        addGrid("4400", "easting, northing (E,N). Orientations: east, north. UoM: m.",
                {"1,Easting,east,E", "2,Northing,north,N"});
    } else if (!layout_.otherNotations) {
        addGrid("4497", "easting, northing (X,Y). Orientations: east, north. UoM: ftUS.",
                {"37,Easting,east,X", "38,Northing,north,Y"});
    } else if (isMetric) {
        addGrid("4500", "northing, easting (N,E). Orientations: north, east. UoM: m.",
                {"44,Northing,north,N", "43,Easting,east,E"});
    } else {
        addGrid("", "northing, easting (N,E). Orientations: north, east. UoM: ftUS.",
                {",Northing,north,N", ",Easting,east,E"});
    }
    const std::string ellipsoidal = "Ellipsoidal 2D CS. Axes: latitude, longitude. Orientations: north, east. UoM: ";
    // Degrees, minutes and seconds here go with AngleText in AddLatLon, plain degrees with its
    // decimal form.
    if (layout_.otherNotations) {
        addSystem(2, "", ellipsoidal + "DMSH", "3,Ellipsoidal",
                  {",Geodetic latitude,north,Lat", ",Geodetic longitude,east,Lon"},
                  "4,degree minute second hemisphere");
    } else {
        addSystem(2, "6422", ellipsoidal + "degree", "3,Ellipsoidal",
                  {"106,Geodetic latitude,north,Lat", "107,Geodetic longitude,east,Lon"}, "3,degree");
    }
    addSystem(3, "6498", "Vertical CS. Axis: depth (D). Orientation: down. UoM: m.", "5,Vertical", {"113,Depth,down,D"},
              "1,metre");
}

// Lists what the header declares and the records refer to by number. The order is no order of
// towing: the streamers come before the vessel that they name.
std::vector<Object> P111Builder::MakeObjects() const {
    std::vector<Object> objects;
    const auto add = [&](std::string name, int number, std::string shortName, int type, std::string typeName,
                         std::vector<int> towedBy, NodeId node) {
        objects.push_back({name, number, shortName, type, typeName, towedBy, node});
    };
    for (int streamer = 1; streamer <= parms_.streamers; ++streamer) {
        add(StrFormat("Streamer %d", streamer), Streamer(streamer), StrFormat("S%02d", streamer), 2, "Streamer",
            {Vessel}, {'R', 1, 0, streamer, 0, 1});
    }
    add("Vessel", Vessel, "V1", 1, "Vessel", {}, {'V', 1, 0, 0, 1});
    add("Echo Sounder", EchoSounder, "E1", 11, "Echo Sounder", {Vessel}, {'E', 1, 0, 0, 1});
    for (int source = 1; source <= 2; ++source) {
        add(StrFormat("Source %d", source), Source(source), StrFormat("G%d", source), 4, "Air Gun Array", {Vessel},
            {'S', 1, source, 0, source});
    }
    // The buoys come from the nodes of a made shot, so only streamers that have one there get an
    // object.
    for (const Position &position : MakeShot(parms_, 0).positions) {
        const NodeId &id = position.node;
        if (id.kind == 'T') {
            add(StrFormat("Tail Buoy %d", id.streamer), Tailbuoy(id.streamer), StrFormat("T%d", id.number), 10, "Float",
                {Streamer(id.streamer)}, id);
        }
    }
    for (int source = 1; source <= 2; ++source) {
        for (int streamer = 1; streamer <= parms_.streamers; ++streamer) {
            add(StrFormat("Mid Point %d-%d", source, streamer), MidPoint(source, streamer),
                StrFormat("C%d-%d", source, streamer), 12, Since(20, "Mean Point", "Mid Point"),
                {Source(source), Streamer(streamer)}, {'C', 1, source, streamer});
        }
    }
    return objects;
}

void P111Builder::AddObjects() {
    const std::vector<Object> objects = MakeObjects();
    AddLine(StrFormat("HC,2,0,0,Survey Configuration,1,1,%zu,1,metre", objects.size()));
    AddLine("HC,2,1,0,Recording System,1,Recorder,Model A,1.0,2020:01:01");
    AddLine("HC,2,2,0,Receiver of all streamers,5000,RX," + Since(20, "3,") + "Hydrophone,Model B");
    for (const Object &object : objects) {
        std::string offsets = ",,"; // of an object that hangs on two others
        if (object.towedBy.size() < 2) {
            const Node node = NominalNode(parms_, object.node);
            offsets = StrFormat("%.2f,%.2f,0", node.across, node.ahead);
        }
        // Counts the objects that name this one: with two streamers the vessel has 5, which are
        // the streamers, the echo sounder and the two sources.
        long towed = 0;
        for (const Object &other : objects) {
            towed += std::ranges::count(other.towedBy, object.number);
        }
        AddLine(StrFormat("HC,2,3,0,%s,%d,%s,%d,%s,,1,%s,%s,Centre,%ld,,", object.name.c_str(), object.number,
                          object.shortName.c_str(), object.type, object.typeName.c_str(),
                          Utils::JoinIntegerList(object.towedBy).c_str(), offsets.c_str(), towed));
    }
}

// The line as planned, from the first shot to the last.
void P111Builder::AddPreplot() {
    const std::string &name = parms_.names.front();
    const int last = ShotCount(parms_) - 1;
    // 40 shots from 1001 end at 1001 + 39 = 1040; with a step of -1 from 1040 they end at 1001.
    const int lastSP = parms_.firstSP + (parms_.shots - 1) * parms_.spStep;
    AddLine("H1,4,0,0,Preplot Record Type Definition,1,,,2,3D,1,2,1,2,1,3,0");
    AddLine(StrFormat("N1,0,1,1,%s,%d,%d", name.c_str(), parms_.firstSP, lastSP) + Since(20, ","));
    text += "N1,1,1,1";
    for (const int index : {0, last}) {
        // Made from the parameters, so a missing shot at either end doesn't change the plan.
        const Shot shot = MakeShot(parms_, index);
        text += StrFormat(",%d,", shot.sp);
        AddGrid(shot.Vessel());
        text += ',';
        AddLatLon(shot.Vessel());
        text += ",";
    }
    text += layout_.lineEnd;
}

std::string P111Builder::TimeText(const Shot &shot) const {
    const App::DateTimeFields time = shot.time.Decode();
    if (layout_.relativeTimes) {
        const int start = parms_.start.Decode().year;
        // Whole days since the start of the year in which the line begins. A shot after New Year
        // adds the days of that year, which covers one change of year. Day 2 at 01:00:00 gives (1
        // * 24 + 1) * 3600 = 90000 seconds.
        const long days = shot.day - 1 + (time.year > start ? Utils::DaysInYear(start) : 0);
        return StrFormat("%ld.%06d", ((days * 24 + time.hour) * 60 + time.minute) * 60 + time.second,
                         shot.microseconds);
    }
    return StrFormat("%04d:%02d:%02d:%02d:%02d:%02d.%06d", time.year, time.month, time.day, time.hour, time.minute,
                     time.second, shot.microseconds);
}

void P111Builder::BeginDataLine(std::string_view kind, const Shot &shot, int object, const std::string &objectName) {
    // SP 1001 becomes "1001.0" in the other notations, " 001001 " when careless, else "1001".
    const char *pointFormat = layout_.otherNotations ? "%d.0" : layout_.careless ? " %06d " : "%d";
    const std::string point = StrFormat(pointFormat, shot.sp);
    // The careless receiver records leave the first of the two SP fields empty; the second still
    // tells the shot.
    const bool hasPoint = kind != "R1" || !layout_.careless;
    text.append(kind) +=
        StrFormat(",0,%s,%.5s,%s,%s,1,%s,%d,%s,1,", shot.lineName.c_str(), shot.lineName.c_str(),
                  hasPoint ? point.c_str() : "", point.c_str(), TimeText(shot).c_str(), object, objectName.c_str());
}

// Large lines have too many numbers for `printf`.
void P111Builder::AddNumber(double value, int decimals) {
    char buffer[32];
    char *next = buffer + sizeof buffer;
    // `decimals` has to be 0 or 1. The digits are made from the last to the first, backwards from
    // the end of the buffer: -12.34 with one decimal is rounded to 123, which gives 3, the point,
    // 2, 1 and then the sign.
    long rest = std::lround(std::abs(value) * (decimals == 0 ? 1 : 10));
    if (decimals == 1) {
        *--next = static_cast<char>('0' + rest % 10);
        *--next = '.';
        rest /= 10;
    }
    // Runs at least once, so that zero gets a digit.
    do {
        *--next = static_cast<char>('0' + rest % 10);
        rest /= 10;
    } while (rest > 0);
    if (value < 0) {
        *--next = '-';
    }
    text.append(next, buffer + sizeof buffer);
}

void P111Builder::AddGrid(const Position &position) {
    const int decimals = parms_.grid.decimals;
    AddNumber(layout_.otherNotations ? position.northing : position.easting, decimals);
    text += layout_.careless ? " , " : ",";
    AddNumber(layout_.otherNotations ? position.easting : position.northing, decimals);
    // This comma opens the field of the third coordinate, into which AddReceivers writes the
    // depth.
    text += ',';
}

void P111Builder::AddLatLon(const Position &position) {
    const LatLon place = ToLatLon(parms_.grid, position.easting, position.northing);
    constexpr double Degrees = 180 / std::numbers::pi;
    text += layout_.otherNotations
                ? AngleText(place.latitude, 'N', 'S') + "," + AngleText(place.longitude, 'E', 'W') + ","
                : StrFormat("%.8f,%.8f,", place.latitude * Degrees, place.longitude * Degrees);
}

// The error ellipse and the further measures, each behind a comma, and the comma before the additional data.
void P111Builder::AddQuality(const Position &position) {
    if (!layout_.errorEllipses) {
        // Six commas, as many as the other branch writes, so that what follows keeps its place.
        text += ",,,,,,";
        return;
    }
    text += ',';
    AddNumber(2.5 + position.node.receiver / 10.0, 1);
    text += ",1.5,47.3,0.8,,";
}

void P111Builder::AddNode(const Shot &shot, const Position &position) {
    const NodeId &id = position.node;
    switch (id.kind) {
    case 'V':
        BeginDataLine("P1", shot, Vessel, layout_.careless ? "V\xD8" : "V1");
        break;
    case 'E':
        BeginDataLine("P1", shot, EchoSounder, "E1");
        break;
    case 'T':
        BeginDataLine("P1", shot, Tailbuoy(id.streamer), StrFormat("T%d", id.number));
        break;
    case 'C':
        BeginDataLine("P1", shot, MidPoint(id.source, id.streamer), StrFormat("C%d-%d", id.source, id.streamer));
        break;
    // A node of kind S becomes a source record; what is left, such as kind Z, goes out as a
    // position of the same source object.
    default:
        BeginDataLine(id.kind == 'S' ? "S1" : "P1", shot, Source(id.source), StrFormat("G%d", id.source));
    }
    text += ',';
    AddGrid(position);
    text += ',';
    AddLatLon(position);
    text += ",,,";
    AddQuality(position);
    AddNumber(position.depth, 1);
    text += layout_.lineEnd;
}

// All of one streamer.
void P111Builder::AddReceivers(const Shot &shot, const Position *begin, const Position *end) {
    const int streamer = begin->node.streamer;
    // Each round writes one record: 4 receivers at 3 per line give records of 3 and 1.
    while (begin != end) {
        BeginDataLine("R1", shot, Streamer(streamer), StrFormat("S%02d", streamer));
        for (int count = 0; begin != end && (layout_.receiversPerLine == 0 || count < layout_.receiversPerLine);
             ++count, ++begin) {
            text += count == 0 ? "" : ",";
            AddNumber(begin->node.receiver, 0);
            text += ',';
            AddGrid(*begin);
            if (begin->depth != 0) {
                AddNumber(begin->depth, 1);
            }
            // Only the first receiver of a record has latitude and longitude.
            if (count == 0) {
                text += ',';
                AddLatLon(*begin);
                text += ",,,";
            }
            AddQuality(*begin);
        }
        text += layout_.lineEnd;
    }
}

void P111Builder::AddShot(const Shot &shot) {
    // With comments on, SPs 1005, 1010 and so on get a comment, an empty line and a record of
    // another kind in front.
    if (layout_.comments && shot.sp % 5 == 0) {
        AddLine(StrFormat("CC,1,0,0,SP %d, strong current", shot.sp));
        AddLine("");
        AddLine("M1,1,1,1,505000,6707000,,60.5,3.1,,");
    }
    const Position *const end = shot.positions.data() + shot.positions.size();
    for (const Position *position = shot.positions.data(); position != end;) {
        const Position *next = position + 1;
        if (position->node.kind == 'R') {
            // The run ends where the streamer's number changes, whatever the kind of node. So the
            // receivers of a streamer have to stand together, and a node of another kind with the
            // same streamer must not follow them directly.
            while (next != end && next->node.streamer == position->node.streamer) {
                ++next;
            }
            AddReceivers(shot, position, next);
        } else {
            AddNode(shot, *position);
        }
        position = next;
    }
}

} // namespace

std::string P111Text(const Line &line, const P111Layout &layout) {
    P111Builder builder(line.parms, layout);
    builder.AddHeader();
    for (const Shot &shot : line.shots) {
        builder.AddShot(shot);
    }
    builder.AddEnd();
    // A member isn't moved out by itself; without the move the whole text would be copied.
    return std::move(builder.text);
}

// Makes, writes and forgets one shot at a time, so the text in memory stays small however long the
// line is. AddEnd isn't called, so the file ends with a line end whatever the layout says.
void WriteLargeP111(const std::string &path, const LineParms &parms, const P111Layout &layout) {
    App::SafeFile file(path);
    P111Builder builder(parms, layout);
    builder.AddHeader();
    for (int i = 0; i < ShotCount(parms); ++i) {
        if (IsMissing(parms, i)) {
            continue;
        }
        builder.AddShot(MakeShot(parms, i));
        // The first write also carries the header.
        file.Write(builder.text);
        builder.text.clear();
    }
    // The text is empty here after a shot, or still holds the header if every shot is missing.
    // Commit comes last, once everything has been handed over.
    if (!file.Write(builder.text) || !file.Commit()) {
        throw std::runtime_error(file.ErrorText());
    }
}

} // namespace Survey
