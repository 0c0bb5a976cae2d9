#include "foundation/ini/keyed_fields.h"

#include "foundation/text/string_utils.h"

namespace App::Keyed {

namespace {

std::string DelimiterToText(const std::string &delimiter) { return Utils::ReplaceText(delimiter, "\t", "^t"); }

} // namespace

void Reader::operator()(std::string_view key, bool &member) const {
    member = settings_.ReadBool(section_, Key(key), member);
}

void Reader::operator()(std::string_view key, char &member) const {
    member = settings_.ReadChar(section_, Key(key), member);
}

void Reader::operator()(std::string_view key, int &member) const {
    member = settings_.ReadInteger(section_, Key(key), member);
}

void Reader::operator()(std::string_view key, int &member, Decimals) const {
    member = Utils::SaturatedToInt(settings_.ReadDouble(section_, Key(key), member));
}

void Reader::operator()(std::string_view key, unsigned &member) const {
    member = static_cast<unsigned>(settings_.ReadInteger(section_, Key(key), static_cast<int>(member)));
}

void Reader::operator()(std::string_view key, Colour &member, ColourTag) const {
    member = settings_.ReadColour(section_, Key(key), member);
}

void Reader::operator()(std::string_view key, double &member, Decimals) const {
    member = settings_.ReadDouble(section_, Key(key), member);
}

void Reader::operator()(std::string_view key, std::string &member) const {
    member = settings_.ReadString(section_, Key(key), member);
}

void Reader::operator()(std::string_view key, std::string &member, QuotedTag) const {
    member = settings_.ReadString(section_, Key(key), "<<" + member + ">>", true);
}

// Older files hold a delimiter as it is, so that a tab or blanks may be all that stands there, or not even that.
void Reader::operator()(std::string_view key, std::string &member, DelimiterTag) const {
    std::string stored;
    if (!settings_.ReadRaw(section_, Key(key), stored)) {
        return;
    }
    if (!Utils::Trim(stored).empty()) {
        member = Utils::ReplaceText(settings_.ReadStringUnquoted(section_, Key(key)), "^t", "\t");
    } else {
        member = stored.empty() ? "\t" : stored;
    }
}

void Reader::operator()(std::string_view key, std::string &member, QuotedDelimiterTag) const {
    (*this)(key, member, Delimiter);
}

void Reader::operator()(std::string_view key, DateTime &member) const {
    member = settings_.ReadDateTime(section_, Key(key), member);
}

void Reader::operator()(std::string_view key, WinParms &member) const {
    member = settings_.ReadWinParms(section_, Key(key), member);
}

void Reader::operator()(std::string_view key, std::vector<std::string> &member) const {
    member = settings_.ReadStringList(section_, Key(key));
}

void Reader::operator()(std::string_view key, std::vector<std::string> &member, NoUnderscoreTag) const {
    member = settings_.ReadStringList(section_, Key(key), false);
}

void Reader::operator()(std::string_view key, std::vector<int> &member) const {
    member = settings_.ReadIntList(section_, Key(key));
}

void Reader::operator()(std::string_view key, std::vector<bool> &member) const {
    member = settings_.ReadBoolList(section_, Key(key));
}

void Reader::operator()(std::string_view key, std::vector<GraphicsFileAttributes> &member) const {
    member = settings_.ReadGraphicsFiles(section_, Key(key));
}

void Writer::operator()(std::string_view key, bool member) const { settings_.WriteBool(section_, Key(key), member); }

void Writer::operator()(std::string_view key, char member) const { settings_.WriteChar(section_, Key(key), member); }

void Writer::operator()(std::string_view key, int member) const { settings_.WriteInteger(section_, Key(key), member); }

void Writer::operator()(std::string_view key, int member, Decimals decimals) const {
    settings_.WriteDouble(section_, Key(key), member, decimals.count);
}

void Writer::operator()(std::string_view key, unsigned member) const {
    settings_.WriteInteger(section_, Key(key), static_cast<int>(member));
}

void Writer::operator()(std::string_view key, Colour member, ColourTag) const {
    settings_.WriteColour(section_, Key(key), member);
}

void Writer::operator()(std::string_view key, double member, Decimals decimals) const {
    settings_.WriteDouble(section_, Key(key), member, decimals.count);
}

void Writer::operator()(std::string_view key, const std::string &member) const {
    settings_.WriteString(section_, Key(key), member);
}

void Writer::operator()(std::string_view key, const std::string &member, QuotedTag) const {
    settings_.WriteString(section_, Key(key), member, true);
}

void Writer::operator()(std::string_view key, const std::string &member, DelimiterTag) const {
    const std::string text = DelimiterToText(member);
    settings_.WriteString(section_, Key(key), text, text.empty() || Utils::Trim(text) != text);
}

void Writer::operator()(std::string_view key, const std::string &member, QuotedDelimiterTag) const {
    settings_.WriteString(section_, Key(key), DelimiterToText(member), true);
}

void Writer::operator()(std::string_view key, DateTime member) const {
    settings_.WriteDateTime(section_, Key(key), member);
}

void Writer::operator()(std::string_view key, const WinParms &member) const {
    settings_.WriteWinParms(section_, Key(key), member);
}

void Writer::operator()(std::string_view key, const std::vector<std::string> &member) const {
    settings_.WriteStringList(section_, Key(key), member);
}

void Writer::operator()(std::string_view key, const std::vector<std::string> &member, NoUnderscoreTag) const {
    settings_.WriteStringList(section_, Key(key), member, false);
}

void Writer::operator()(std::string_view key, const std::vector<int> &member) const {
    settings_.WriteIntList(section_, Key(key), member);
}

void Writer::operator()(std::string_view key, const std::vector<bool> &member) const {
    settings_.WriteBoolList(section_, Key(key), member);
}

void Writer::operator()(std::string_view key, const std::vector<GraphicsFileAttributes> &member) const {
    settings_.WriteGraphicsFiles(section_, Key(key), member);
}

} // namespace App::Keyed
