/*
 * Hands out the shared text, or one static empty string without it.
 */
#include "px11/entities/px11_entity.h"

namespace Domain::Px11 {

const std::string &SharedText::Text() const {
    static const std::string none;
    return text_ ? *text_ : none;
}

} // namespace Domain::Px11
