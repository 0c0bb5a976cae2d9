#pragma once

#include "foundation/text/date_time.h"

#include <string>

namespace Domain {

/// What the cloud QC service shows of a project.
struct CloudQCTypeSelection {
    bool integrity = true;
    bool offsets = true;
    bool nodes = true;
    bool streamerDepths = true; ///< and receiver depths
    bool receiverInterval = true;
    bool feather = true;
    bool comparison = false;
    bool offsetsAcceptanceTests = true;
    bool nodesAcceptanceTests = true;
    bool streamerDepthsAcceptanceTests = true;
    bool operator==(const CloudQCTypeSelection &) const = default;

    void Fields(auto &f) {
        f("run_integrity", integrity);
        f("run_offsets", offsets);
        f("run_nodes", nodes);
        f("run_streamer_depths", streamerDepths);
        f("run_rx_interval", receiverInterval);
        f("run_feather", feather);
        f("run_comparison", comparison);
        f("run_offsets_acc_test", offsetsAcceptanceTests);
        f("run_nodes_acc_test", nodesAcceptanceTests);
        f("run_streamer_depths_acc_test", streamerDepthsAcceptanceTests);
    }
};

/// The project's link to the cloud QC service.
struct HalvoParms {
    bool apply = false;
    bool localComputer = false; ///< the service runs here rather than on the cloud server's upload area
    std::string cloudRootFolder = "D:\\Velkor";
    std::string projectTitle; ///< in the status report
    std::string projectName;  ///< in cloud folder paths and the status report
    CloudQCTypeSelection qcTypes;
    bool sendStatusReport = false; ///< once a day, by e-mail
    std::string recipients;        ///< separated by ";"
    App::DateTime lastSentDate;
    bool operator==(const HalvoParms &) const = default;

    void Fields(auto &f) {
        f("apply", apply);
        f("local_computer", localComputer);
        f("cloud_root_dir", cloudRootFolder);
        f("project_title", projectTitle);
        f("project_name", projectName);
        qcTypes.Fields(f);
        f("status_report_active", sendStatusReport);
        f("status_report_email_list", recipients);
        f("status_report_last_sent_date", lastSentDate);
    }
};

} // namespace Domain
