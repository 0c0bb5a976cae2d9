#pragma once

#include "qc/store/qc_process_results.h"
#include "qc/store/qc_results.h"
#include "tests/support/temp_folder.h"

#include <functional>
#include <stdexcept>

// A database folder with made-up results, stored as a run stores them, for the windows that show them.
class StoredResults {
  public:
    using Value = std::function<double(int plot, int shot)>;

    TempFolder folder;
    Domain::QCResults store{folder.Path()};

    Domain::P1FileDetails AddLine(const std::string &name, int sequence) {
        Domain::P1FileDetails line{.lineName = name, .sequenceNumber = sequence};
        line.SetFullPathName("/survey/" + name + ".p190");
        Check(store.SaveP1File(line));
        return line;
    }

    // Of streamers with so many receivers each, nominally 8 m deep; shots from 1001 on, ten seconds apart. A receiver
    // that ever is deeper than 9 m fails.
    void AddDepths(const Domain::P1FileDetails &line, int streamers, int receivers, int shots, const Value &depth) {
        Domain::QCStreamerDepthRxResults results(1);
        std::vector<Domain::QCProcessPlotResult> verdicts;
        for (int plot = 0; plot < streamers * receivers; ++plot) {
            char name[32];
            std::snprintf(name, sizeof name, "S%02d R%05d", 1 + plot / receivers, 1 + plot % receivers);
            results.items.push_back({.name = name, .nominalDepth = 8});
            verdicts.push_back({.plot_idx = plot, .result_type = Domain::StatTestState::Pass});
        }
        Check(store.OpenLineResultsForFile(line, results));
        for (int shot = 0; shot < shots; ++shot) {
            results.shots.push_back(Shot(shot));
            Domain::ProcessShotData data(results, shot);
            for (int plot = 0; plot < streamers * receivers; ++plot) {
                const double value = depth(plot, shot);
                const double delta = value == App::NullValue ? value : value - 8;
                data.Add(plot, {delta, value, 8});
                results.items[plot].depthStats.Add(value);
                results.items[plot].deltaDepthStats.Add(delta);
                if (value > 9) {
                    verdicts[plot].result_type = Domain::StatTestState::Fail;
                }
            }
            store.SaveShotData(data);
        }
        Check(store.SaveProcessResults(results, verdicts));
    }

    // One streamer at 2 degrees for one shot: enough for the line to count as processed.
    void AddFeather(const Domain::P1FileDetails &line) {
        Domain::QCSingleResults<Domain::QCType::Feather> results;
        results.items.push_back({.name = "Streamer 1"});
        results.items[0].seriesStats[0].Add(2);
        results.shots = {Shot(0)};
        Check(store.OpenLineResultsForFile(line, results));
        Domain::ProcessShotData data(results, 0);
        data.Add(0, {2});
        store.SaveShotData(data);
        Check(store.SaveProcessResults(results));
    }

    // Due north from northing 0, a shot every 25 m. "Speed" is the shot's index, "Water Depth" 100 more.
    void AddTrack(const Domain::P1FileDetails &line, double easting, int shots) {
        AddFeather(line);
        Domain::QCLineAttributeRows rows{.attributes = {{0, "Speed"}, {1, "Water Depth"}}};
        rows.node = {.name = "V1", .node_type = Domain::NodeType::Vessel};
        for (int shot = 0; shot < shots; ++shot) {
            rows.points.push_back(
                {{.idx = shot, .sp = 1001.0 + shot}, easting, 25.0 * shot, {{0, 1.0 * shot}, {1, 100.0 + shot}}});
        }
        Check(store.SaveLineAttributes(line, rows));
    }

  private:
    static Domain::ShotTime Shot(int index) {
        Domain::ShotTime shot{.sp = 1001, .day = 65, .seconds = 36000.5 + 10 * index};
        shot.sp += index;
        return shot;
    }

    void Check(bool done) const {
        if (!done) {
            throw std::runtime_error(store.LastError());
        }
    }
};
