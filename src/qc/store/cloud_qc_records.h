#pragma once

#include "project/qc_type.h"

#include <string>
#include <vector>

/// What the QC parameters database tells the cloud QC service. Members are named like their columns.
namespace Domain {

struct CloudQCConfigVal {
    int id = 0;
    std::string key;
    std::string val;

    CloudQCConfigVal() = default;
    CloudQCConfigVal(std::string valueKey, std::string value) : key(std::move(valueKey)), val(std::move(value)) {}
    bool operator==(const CloudQCConfigVal &) const = default;
};

/// How the service shows the results of one QC type.
struct CloudQCTypeConfig {
    int id = 0;
    QCType qc_type = QCType::None;
    std::string name;              ///< "Offsets"
    std::string filename_modifier; ///< the word in the names of its result files: "strmr_depth"
    std::string label_x;           ///< of its plots
    std::string label_y;
    std::string main_db_status_field; ///< column of the QC summary database with a line's status
    bool has_process_db = false;      ///< a database per line
    bool has_category_qc = false;
    bool has_category_qc_trend = false;
    bool has_category_acc_test = false;
    bool has_category_acc_test_trend = false;
    bool in_use = false; ///< the project runs this type
    bool operator==(const CloudQCTypeConfig &) const = default;
};

struct HalvoDefaultConfigGroup {
    int id = 0;
    int idx = 0;
    std::string group_name;
    bool operator==(const HalvoDefaultConfigGroup &) const = default;
};

struct HalvoDefaultConfigItem {
    int id = 0;
    int cloudqc_user_config_default_id = 0;
    std::string item_name;
    bool operator==(const HalvoDefaultConfigItem &) const = default;
};

struct HalvoDefaultConfigSeries {
    int id = 0;
    int cloudqc_user_config_default_id = 0;
    std::string series_name;
    bool operator==(const HalvoDefaultConfigSeries &) const = default;
};

struct HalvoDefaultConfigMeasurement {
    int id = 0;
    int cloudqc_user_config_default_id = 0;
    std::string measurement_name;
    bool operator==(const HalvoDefaultConfigMeasurement &) const = default;
};

/// A view that the service offers its users from the start. The three lists have tables of their own.
struct HalvoDefaultConfig {
    int id = 0;
    int idx = 0;
    std::string config_group_name; ///< refers to the group
    std::string config_name;
    std::string qc_category_name;
    QCType qc_type = QCType::None;
    std::vector<HalvoDefaultConfigItem> items;
    std::vector<HalvoDefaultConfigSeries> series;
    std::vector<HalvoDefaultConfigMeasurement> measurements;
    bool operator==(const HalvoDefaultConfig &) const = default;
};

} // namespace Domain
