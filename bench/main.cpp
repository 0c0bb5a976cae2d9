#include <algorithm>
#include <cmath>
#include <iostream>
#include <map>
#include <string>
#include <vector>

#include <benchmark/benchmark.h>

#ifdef QT_WIDGETS_LIB
#include "gui/base/application.h"

#include <clocale>
#include <cstdlib>

#include <QApplication>
#endif

namespace {

// Ends the output with one line per hot path: its name and the ratio of its time to that of its baseline, which is the
// plainest way through the same data. "lines" is compared with "lines_baseline", or else with "baseline":
//     BENCHMARK(ReadLines)->Name("lines");
//     BENCHMARK(ScanWithMemchr)->Name("lines_baseline");
class RatioReporter : public benchmark::ConsoleReporter {
  public:
    RatioReporter() : ConsoleReporter(OO_Tabular) {}

    void ReportRuns(const std::vector<Run> &runs) override {
        ConsoleReporter::ReportRuns(runs);
        for (const Run &run : runs) {
            failed_ |= run.error_occurred;
            if (run.run_type != Run::RT_Iteration || run.error_occurred) {
                continue;
            }
            // The shortest repetition is the one that other programs disturbed least.
            const double seconds = run.real_accumulated_time / static_cast<double>(run.iterations);
            const auto [known, added] = seconds_.emplace(run.run_name.function_name, seconds);
            known->second = std::min(known->second, seconds);
        }
    }

    // False if a benchmark failed, lacks its baseline, or none ran.
    bool PrintRatios() const {
        bool complete = !failed_ && !seconds_.empty();
        std::cout << '\n';
        for (const auto &[name, seconds] : seconds_) {
            if (name.ends_with("baseline")) {
                continue;
            }
            auto baseline = seconds_.find(name + "_baseline");
            if (baseline == seconds_.end()) {
                baseline = seconds_.find("baseline");
            }
            if (baseline == seconds_.end()) {
                std::cerr << name << " has no baseline\n";
                complete = false;
                continue;
            }
            std::cout << name << ' ' << std::round(seconds / baseline->second * 100) / 100 << '\n';
        }
        return complete;
    }

  private:
    std::map<std::string, double> seconds_; // per iteration
    bool failed_ = false;
};

} // namespace

int main(int argc, char **argv) {
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv)) {
        return 2;
    }
#ifdef QT_WIDGETS_LIB
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    QApplication application(argc, argv);
    std::setlocale(LC_NUMERIC, "C");
    Gui::SetLook();
#endif
    RatioReporter reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
    return reporter.PrintRatios() ? 0 : 1;
}
