#pragma once

#include <memory>
#include <vector>

namespace Domain {

class QCProcessData;
class QCProcessor;
struct QCProcessConfigs;

/// One for each check that the parameters switch on, in the order in which a run takes them.
std::vector<std::unique_ptr<QCProcessor>> CreateQCProcessors(QCProcessData &processData,
                                                             const QCProcessConfigs &configs);

} // namespace Domain
