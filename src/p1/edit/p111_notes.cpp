#include "p1/edit/p111_notes.h"

#include "p1/edit/p111_line.h"

namespace Domain {

namespace {

struct NoteFields {
    std::string_view start;
    int lineName;
    int fromSP;
    int toSP;
};

constexpr NoteFields Notes[] = {{"A1,", 3, 5, 5}, {"K1,", 3, 4, 5}, {"X1,0,", 8, 9, 9}, {"X1,", 16, 17, 18}};

const NoteFields *FieldsOf(std::string_view line) {
    const auto fields =
        std::ranges::find_if(Notes, [&](const NoteFields &note) { return line.starts_with(note.start); });
    return fields == std::end(Notes) ? nullptr : fields;
}

} // namespace

bool IsP111Note(std::string_view line) { return FieldsOf(line) != nullptr; }

int LineNameFieldOfNote(std::string_view line) {
    const NoteFields *const fields = FieldsOf(line);
    return fields ? fields->lineName : 0;
}

std::optional<NamedShots> ShotsOfNote(std::string_view line) {
    const NoteFields *const fields = FieldsOf(line);
    double from = 0;
    if (!fields || !ReadFieldNumber(TrimmedField(line, fields->fromSP), from)) {
        return {};
    }
    double to = 0;
    if (!ReadFieldNumber(TrimmedField(line, fields->toSP), to)) {
        to = from;
    }
    return NamedShots{TrimmedField(line, fields->lineName), Utils::SaturatedToInt(std::min(from, to)),
                      Utils::SaturatedToInt(std::max(from, to))};
}

} // namespace Domain
