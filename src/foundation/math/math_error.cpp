/*
 * Turns the floating-point status flags into exceptions. ClearMathErrors empties the flags, the
 * calculation sets them, and RaiseMathErrors reads them, picks one kind and hands it to
 * MathErrorHandler, which throws. The flags stay set until they are cleared, so without clearing
 * first an older failure would be blamed on this calculation.
 */
#include "foundation/math/math_error.h"

#include "foundation/text/number_text.h"

#include <cfenv>
#include <string>

namespace Utils {

namespace {

const char *KindName(MathErrorKind kind) {
    switch (kind) {
    case MathErrorKind::Domain:
        return "DOMAIN";
    case MathErrorKind::Singularity:
        return "SING";
    case MathErrorKind::Overflow:
        return "OVERFLOW";
    case MathErrorKind::Underflow:
        return "UNDERFLOW";
    case MathErrorKind::SignificanceLoss:
        return "TLOSS";
    }
    // Reached only by a number cast to the enumeration; the null makes the handler return 0.
    return nullptr;
}

} // namespace

int MathErrorHandler(const MathError &error) {
    const char *kind = KindName(error.kind);
    if (!kind) {
        return 0;
    }
    throw X_EMathError(std::string("Math error type ") + kind + ": " + error.function + "; " +
                       FormatGeneral(error.argument1) + ", " + FormatGeneral(error.argument2));
}

void ClearMathErrors() {
    // Clearing costs far more than looking.
    if (std::fetestexcept(FE_ALL_EXCEPT & ~FE_INEXACT)) {
        std::feclearexcept(FE_ALL_EXCEPT);
    }
}

void RaiseMathErrors(const char *function, double argument1, double argument2) {
    const int flags = std::fetestexcept(FE_INVALID | FE_DIVBYZERO | FE_OVERFLOW);
    if (!flags) {
        return;
    }
    // Cleared before the throw, else the next check would report the same failure again.
    std::feclearexcept(FE_ALL_EXCEPT);
    // Several flags can be set at once, and the order decides: invalid together with overflow
    // gives Domain.
    const MathErrorKind kind = flags & FE_INVALID     ? MathErrorKind::Domain
                               : flags & FE_DIVBYZERO ? MathErrorKind::Singularity
                                                      : MathErrorKind::Overflow;
    MathErrorHandler({kind, function, argument1, argument2});
}

} // namespace Utils
