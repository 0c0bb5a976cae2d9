#pragma once

#include <string>
#include <string_view>

#include <QString>

/// The only two crossings between the program's texts and those of Qt.

/// UTF-8; bytes that are none, as survey files hold them, are read as Windows-1252.
QString q(std::string_view text);
std::string s(const QString &text);
