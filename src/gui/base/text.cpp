/*
 * Text crosses to and from Qt as UTF-8; invalid input is converted first, since `fromUtf8` would
 * replace the bad bytes.
 */
#include "gui/base/text.h"

#include "foundation/text/text_encoding.h"

QString q(std::string_view text) {
    if (!Utils::IsValidUtf8(text)) {
        return QString::fromStdString(Utils::ToUtf8(text));
    }
    return QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size()));
}

std::string s(const QString &text) { return text.toStdString(); }
