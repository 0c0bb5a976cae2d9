/*
 * Words the parts of a deletion question that list entities, one line each.
 */
#include "epsg_gui/model/deletion_texts.h"

namespace Gui {

std::string UsageLines(const std::vector<EPSG::UsageSummary> &entities) {
    std::string lines;
    for (const EPSG::UsageSummary &entity : entities) {
        lines += EPSG::CRSManager::UsageSummaryText(entity) + "\n";
    }
    return lines;
}

std::string OperationsDeletedWith(EPSG_DB &database, EntityType type, int code) {
    if (type != EntityType::CoordRefSys) {
        return {};
    }
    const std::string lines = UsageLines(EPSG::CRSManager::GetOperationsOfCRS(database, code));
    // The heading appears only with lines below it, so a caller can append the result without
    // checking whether it is empty.
    return lines.empty() ? lines
                         : "\n\nThese operations are deleted with CRS " + std::to_string(code) + ":\n\n" + lines;
}

} // namespace Gui
