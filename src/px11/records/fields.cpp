/*
 * Each call by which an entity names a field ends in `Add`, which drops the fields that aren't of
 * the running pass, numbers the others and hands them to the `Visit` of the visitor at hand. An
 * entity's whole field list runs in every pass, and the numbers go on from item to item because
 * only fields let through are counted. `FieldCounter` gathers a layout from one start and one
 * item, and `FieldLayout` derives item counts and length checks from it.
 */
#include "px11/records/fields.h"

#include "foundation/text/string_utils.h"

namespace Domain::Px11 {

void FieldVisitor::Time(std::string_view name, App::DateTime &member, unsigned options) {
    Add(FieldKind::Time, name, &member, options);
}

void FieldVisitor::Description(std::string_view name, std::string &member, unsigned options) {
    Add(FieldKind::Description, name, &member, options);
}

void FieldVisitor::RawText(std::string_view name, std::string &member, unsigned options) {
    Add(FieldKind::RawText, name, &member, options);
}

void FieldVisitor::Fixed(std::string &description, std::string_view expected) {
    Add(FieldKind::FixedDescription, "FixedDescription", &description, 0, expected);
}

void FieldVisitor::Comment(std::string &member, unsigned options) {
    Add(FieldKind::Comment, "Comment", &member, options);
}

// Without a member it still takes a number, which keeps the later fields in place.
void FieldVisitor::Skip(std::string_view name) { Add(FieldKind::DummyField, name, {}, MayBeBlank); }

void FieldVisitor::Group() {
    inGroup_ = true;
    // In later passes `next_` has already moved on, so only the first pass sees the group's true
    // start.
    if (pass_ == Pass::Start) {
        groupStart_ = next_;
    }
}

void FieldVisitor::BeginPass(Pass pass) {
    pass_ = pass;
    inGroup_ = false;
}

void FieldVisitor::Add(FieldKind kind, std::string_view name, FieldValue value, unsigned options,
                       std::string_view expected) {
    // The first pass takes what precedes `Group()`, the others what follows. A field skipped in
    // further items uses up no number: if 9 is for the first item only in a group of 9 to 11, the
    // second item has 12 and 13.
    const bool isOfPass = inGroup_ == (pass_ != Pass::Start);
    if (isOfPass && !(pass_ == Pass::FurtherItem && (options & FirstItemOnly))) {
        Visit({kind, {next_++, name}, value, options, expected});
    }
}

int FieldLayout::ItemCount(int fieldsInLine) const {
    if (isList || !firstRepeated || fieldsInLine <= fieldCount) {
        return 1;
    }
    // Rounds up. With 12 fields, a group from 9 and one field for the first item only, the group
    // size is 3: 15 fields make two items, 16 make three.
    return 1 + (fieldsInLine - fieldCount + GroupSize() - 1) / GroupSize();
}

RecordStatus FieldLayout::CheckCount(int fieldsInLine) const {
    const int surplus = fieldsInLine - fieldCount;
    if (surplus < 0) {
        // `fieldCount` includes one definition, so an empty list is one field short.
        return isList && surplus == -1 ? RecordStatus::Ok : RecordStatus::TooFewFields;
    }
    if (firstRepeated) {
        return surplus % GroupSize() == 0 ? RecordStatus::Ok : RecordStatus::TooFewFields;
    }
    return surplus == 0 || isOpen ? RecordStatus::Ok : RecordStatus::TooManyFields;
}

FieldLayout FieldCounter::Layout() const {
    FieldLayout layout = layout_;
    layout.fieldCount = NextFieldNumber() - 1;
    // For a list, `Visit` has already set the start, and there is no `Group()` to take it from.
    if (!layout.isList) {
        layout.firstRepeated = GroupStart();
    }
    return layout;
}

void FieldCounter::Visit(const Field &field) {
    if (field.kind == FieldKind::REFDefinition) {
        layout_.isList = true;
        layout_.firstRepeated = field.place.number;
    }
    layout_.isOpen |= field.kind == FieldKind::Comment;
    layout_.firstItemOnly += (field.options & FirstItemOnly) && GroupStart();
}

FieldReader::FieldReader(Px11Revision formatRevision, std::string_view line, std::span<const std::string_view> texts,
                         bool full, FieldFindings &findings)
    : FieldVisitor(formatRevision), line_(line), texts_(texts), full_(full), findings_(findings) {}

bool FieldReader::HasText(int fieldNumber) const { return !TextOf(fieldNumber).empty(); }

// A number beyond the line gives a blank text, so short lines can be read too.
std::string_view FieldReader::TextOf(int fieldNumber) const {
    const auto index = static_cast<std::size_t>(fieldNumber - 1);
    return index < texts_.size() ? texts_[index] : std::string_view();
}

void FieldReader::Visit(const Field &field) {
    if (field.kind == FieldKind::DummyField || (!full_ && (field.options & FullOnly))) {
        return;
    }
    const auto read = [&](const Field &one, std::string_view text) {
        // A blank mandatory field is noted and still read, so it may also turn up among the bad
        // ones.
        if (text.empty() && !(one.options & MayBeBlank)) {
            findings_.blankFields.push_back(one.place);
        }
        std::string warning;
        const RecordStatus status = ReadField(one, text, warning);
        if (status != RecordStatus::Ok) {
            findings_.badFields.push_back({one.place, one.kind, status, std::string(text)});
        }
        if (!warning.empty()) {
            findings_.warnings.push_back(std::move(warning));
        }
    };
    std::string_view text = TextOf(field.place.number);
    // A comment may hold commas, so it runs from its first character to the end of the line. The
    // pointer difference requires that `texts_` are views into `line_`.
    if (field.kind == FieldKind::Comment && !text.empty()) {
        text = Utils::TrimRight(line_.substr(static_cast<std::size_t>(text.data() - line_.data())));
    }
    if (field.kind != FieldKind::REFDefinition) {
        read(field, text);
        return;
    }
    for (Field one = field; one.place.number <= static_cast<int>(texts_.size()); ++one.place.number) {
        read(one, TextOf(one.place.number));
    }
}

void FieldLocator::Visit(const Field &field) {
    const void *member = std::visit(
        [](auto value) -> const void * {
            if constexpr (std::is_pointer_v<decltype(value)>) {
                return value;
            } else {
                return nullptr;
            }
        },
        field.value);
    // Compares addresses, so the entity visited must be the one that holds the member.
    if (member == member_) {
        place_ = field.place;
    }
}

FieldWriter::FieldWriter(Px11Revision formatRevision, RecordType type)
    : FieldVisitor(formatRevision), type_(type), line_(RecordTypeIdentifier(type)) {}

void FieldWriter::Visit(const Field &field) {
    Field written = field; // two records are read with several wordings, and written with one
    if (type_ == RecordType::HC_1_5_0) {
        written.expected = IsPx11Version2(revision) ? "Projection" : "Map Projection";
    } else if (type_ == RecordType::HC_1_5_1) {
        written.expected = "Projection Method";
    }
    line_ += ',' + WriteField(written);
}

} // namespace Domain::Px11
