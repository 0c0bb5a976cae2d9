/*
 * Maps line attributes to numbers and back to the QC check they belong to, and collects the values
 * of registered attributes. AddLineAttribute has to register a number before Keep accepts values
 * for it, and OpenWindow starts a new round in which each number counts once more.
 */
#include "qc/run/line_attribute_capture.h"

#include "foundation/app_constants.h"
#include "foundation/text/number_text.h"

#include <iterator>

namespace Domain {

namespace {

/// By `LineAttributeType`.
constexpr struct {
    int firstNumber;
    QCType check;
} Kinds[] = {
    {10000, QCType::Nodes},   {10100, QCType::Nodes},   {10200, QCType::Nodes},         {10300, QCType::Nodes},
    {10400, QCType::Nodes},   {21000, QCType::Nodes},   {22000, QCType::Nodes},         {23000, QCType::Nodes},
    {10500, QCType::Nodes},   {20000, QCType::Offsets}, {30000, QCType::Offsets},       {40000, QCType::Offsets},
    {50000, QCType::Offsets}, {60000, QCType::Offsets}, {70000, QCType::StreamerDepth}, {80000, QCType::Feather}};
static_assert(std::size(Kinds) == static_cast<std::size_t>(LineAttributeType::Count));

} // namespace

QCType CheckOfLineAttribute(int number) {
    int nearest = 0;
    QCType check = QCType::None;
    // The table isn't sorted, so the whole of it is searched for the highest first number not
    // above the given one: 10250 belongs to 10200. Below 10000 the result is None.
    for (const auto &kind : Kinds) {
        if (kind.firstNumber <= number && kind.firstNumber > nearest) {
            nearest = kind.firstNumber;
            check = kind.check;
        }
    }
    return check;
}

int LineAttributeNumber(const LineAttributeKey &key) {
    const auto kind = static_cast<std::size_t>(key.type);
    if (kind >= std::size(Kinds)) {
        return 0;
    }
    const bool isSeparation =
        key.type >= LineAttributeType::SourceSeparation && key.type <= LineAttributeType::StreamerFarSeparation;
    const double index = key.index; // it comes from a file, and may be anything
    // Calculated as double, so that a huge index saturates and doesn't overflow. For a separation,
    // index 3 and subIndex 2 add 302.
    return Utils::SaturatedToInt(Kinds[kind].firstNumber + (isSeparation ? 100 * index + key.subIndex : index));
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
    // The insertion comes last, so a null value doesn't use up the number's turn; the first real
    // value in a window wins.
    if (value != App::NullValue && registered_.contains(number) && received_.insert(number).second) {
        values_.emplace(number, value);
    }
}

} // namespace Domain
