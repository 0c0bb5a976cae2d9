/*
 * Maps the settings of a split to keys of an INI section and back. One list of fields,
 * StoredParms::Fields, serves both directions, so reading and writing can't drift apart.
 */
#include "tools/split/split_files_parms.h"

#include "foundation/ini/keyed_fields.h"
#include "foundation/text/string_utils.h"

namespace Domain {

namespace {

/// A text whose outer blanks and tabs count. It is quoted only where they would get lost.
void KeepBlanks(auto &f, const char *key, std::string &member) {
    f.ByHand(
        member,
        [key](const App::IniSettings &ini, std::string_view section, std::string &text) {
            std::string raw;
            // A value of blanks alone, such as a single tab as delimiter, is taken raw, since
            // trimming would leave nothing of it. Other values take the usual unquoting route.
            const bool isBlanks = ini.ReadRaw(section, key, raw) && Utils::Trim(raw).empty();
            text = isBlanks ? raw : ini.ReadStringUnquoted(section, key, text);
        },
        [key](App::IniSettings &ini, std::string_view section, const std::string &text) {
            // Of the texts "," and ", " only the second is quoted, as trimming would change it.
            ini.WriteString(section, key, text, Utils::Trim(text) != text || text.starts_with("<<"));
        });
}

struct StoredParms {
    SplitFilesParms &parms;

    // The keys are the file format: a renamed key makes existing projects fall back to the default
    // for that field.
    void Fields(auto &f) {
        KeepBlanks(f, "PolyfileParmsFormat", parms.PolyfileParms.Format);
        f("PolyfileParmsDatafile", parms.PolyfileParms.DataFilePath);
        f("PolyfileParmsDelimited", parms.PolyfileParms.Delimited);
        KeepBlanks(f, "PolyfileParmsDelimiter", parms.PolyfileParms.Delimiter);
        f("PolyfileParmsStartRecord", parms.PolyfileParms.StartRecord);
        f("InsideName", parms.InsideName);
        f("OutsideName", parms.OutsideName);
        f("P1RecType", parms.P1RecType);
        f("P2Pos", parms.P2Pos);
        f("ReportOnly", parms.ReportOnly);
        f("ReportFile", parms.ReportFile);
        f("LinenameStart", parms.LinenameStart);
        f("LinenameLen", parms.LinenameLen);
        f("SequenceStart", parms.SequenceStart);
        f("SequenceLen", parms.SequenceLen);
        f("ReportIn", parms.ReportIn);
        f("ReportOut", parms.ReportOut);
        f("InputDir", parms.InputDir);
        f("InsideFolder", parms.InsideFolder);
        f("OutsideFolder", parms.OutsideFolder);
        f("PolyfileParmsColonAsDelimiter", parms.PolyfileParms.ColonAsDelimiter);
    }
};

} // namespace

void SplitFilesParmsFile::Read(const App::IniSettings &file, SplitFilesParms &parms) {
    SplitFilesParms read;
    // Reading into a fresh object turns missing keys into defaults instead of leftovers of the
    // previous project. Only listed fields are then taken over, so the CRS members survive.
    StoredParms from{read};
    App::ReadFields(file, Section, from);
    StoredParms to{parms};
    App::TakeOverFields(to, from);
}

// Takes a copy because StoredParms holds a reference that is not const, which the fields need for
// reading.
void SplitFilesParmsFile::Write(App::IniSettings &file, SplitFilesParms parms) {
    App::WriteFields(file, Section, StoredParms{parms});
}

} // namespace Domain
