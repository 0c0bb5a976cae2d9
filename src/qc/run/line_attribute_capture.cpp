#include "qc/run/line_attribute_capture.h"

#include "foundation/app_constants.h"
#include "foundation/text/number_text.h"

#include <array>

namespace Domain {

int LineAttributeNumber(const LineAttributeKey &key) {
    constexpr std::array FirstNumbers = {10000, 10100, 10200, 10300, 10400, 21000, 22000, 23000,
                                         10500, 20000, 30000, 40000, 50000, 60000, 70000, 80000};
    const auto kind = static_cast<std::size_t>(key.type);
    if (kind >= FirstNumbers.size()) {
        return 0;
    }
    const bool isSeparation =
        key.type >= LineAttributeType::SourceSeparation && key.type <= LineAttributeType::StreamerFarSeparation;
    const double index = key.index; // it comes from a file, and may be anything
    return Utils::SaturatedToInt(FirstNumbers[kind] + (isSeparation ? 100 * index + key.subIndex : index));
}

void LineAttributeCapture::AddLineAttribute(const LineAttributeKey &key, std::string name) {
    const int number = LineAttributeNumber(key);
    attributes_.push_back({number, std::move(name)});
    registered_.insert(number);
}

void LineAttributeCapture::OpenWindow() {
    open_ = true;
    received_.clear();
}

void LineAttributeCapture::Keep(int number, double value) {
    if (value != App::NullValue && registered_.contains(number) && received_.insert(number).second) {
        values_.emplace(number, value);
    }
}

} // namespace Domain
