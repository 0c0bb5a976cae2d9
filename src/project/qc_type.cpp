#include "project/qc_type.h"

namespace Domain {

std::string_view ProcessTypeName(QCType type) {
    switch (type) {
    case QCType::Offsets:
        return "Offsets";
    case QCType::Nodes:
        return "Nodes";
    case QCType::Compare:
        return "Compare";
    case QCType::StreamerDepth:
        return "Strmr_Depth";
    case QCType::ReceiverDepth:
        return "Rcvr_Depth";
    case QCType::ReceiverInterval:
        return "Rcvr_Int";
    case QCType::Taste:
        return "TASTE";
    case QCType::Integrity:
        return "Integrity";
    case QCType::Feather:
        return "Feather";
    case QCType::CRS:
        return "CRS";
    case QCType::Attributes:
        return "Attributes";
    case QCType::Extract:
        return "Extract";
    case QCType::Postplot:
        return "Postplot";
    case QCType::Merge:
        return "Merge";
    case QCType::None:
        break;
    }
    return {};
}

} // namespace Domain
