/*
 * Wraps shapelib for reading and writing shapefiles, with file access of our own. Opening or
 * creating a file builds a set of hooks: the plain ones work on FILE streams, the others on the
 * three SafeFiles given by WriteInto. Thread-local pointers carry the failure flag and the streams
 * to the open hooks, so HooksFor has to run on the same thread right before shapelib opens a file.
 * A failure noted in writeFailed is never cleared, and closing reports it.
 */
#include "graphics/shapefiles/shapelib_wrapper.h"

#include "foundation/files/file_handles.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/text/number_text.h"
#include "foundation/text/text_encoding.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <utility>

#include <shapefil.h>

namespace App::Shapefiles {

namespace {

/// shapelib tests few of its writes, so each file notes a failure in a flag of its wrapper.
struct HookedFile {
    std::FILE *stream;
    bool *writeFailed; ///< null for a file that is only read

    // Takes a result in the manner of the C library, where anything but 0 is a failure, and passes
    // it on unchanged so that the hook can return it.
    int Checked(int result) const {
        if (result != 0 && writeFailed) {
            *writeFailed = true;
        }
        return result;
    }
};

/// The hooks take no argument of ours: this is the flag of the wrapper that is opening files on this thread.
thread_local bool *flagOfOpener = nullptr;

HookedFile &Hooked(SAFile file) { return *reinterpret_cast<HookedFile *>(file); }

SAFile OpenFile(const char *name, const char *access) {
    const bool readOnly = std::string_view(access) == "rb";
    // An exception must not run through shapelib's C code, so it becomes a null file, shapelib's
    // sign that opening failed.
    try {
        std::FILE *const stream = readOnly ? ::fdopen(Utils::OpenToRead(Utils::ExistingPath(name)), access)
                                           : std::fopen(Utils::NativePath(name).c_str(), access);
        // Shapelib holds this object until FClose deletes it. The flag's address is copied now, so
        // that a later open by another wrapper doesn't change where this file reports.
        return stream ? reinterpret_cast<SAFile>(new HookedFile{stream, readOnly ? nullptr : flagOfOpener}) : nullptr;
    } catch (const std::exception &) {
        return nullptr;
    }
}

SAHooks HooksFor(bool &writeFailed) {
    flagOfOpener = &writeFailed;
    SAHooks hooks;
    SASetupDefaultHooks(&hooks);
    hooks.FOpen = OpenFile;
    hooks.FRead = [](void *data, SAOffset size, SAOffset count, SAFile file) -> SAOffset {
        return std::fread(data, size, count, Hooked(file).stream);
    };
    hooks.FWrite = [](auto *data, SAOffset size, SAOffset count, SAFile file) -> SAOffset {
        const SAOffset written = std::fwrite(data, size, count, Hooked(file).stream);
        // With a size of 0, fwrite returns 0 whatever the count, and that is no failure.
        Hooked(file).Checked(size > 0 && written != count);
        return written;
    };
    hooks.FSeek = [](SAFile file, SAOffset offset, int whence) -> SAOffset {
        return Hooked(file).Checked(std::fseek(Hooked(file).stream, static_cast<long>(offset), whence));
    };
    hooks.FTell = [](SAFile file) -> SAOffset { return std::ftell(Hooked(file).stream); };
    hooks.FFlush = [](SAFile file) { return Hooked(file).Checked(std::fflush(Hooked(file).stream)); };
    hooks.FClose = [](SAFile file) {
        // Frees the object even when fclose fails. The result of fclose counts, because buffered
        // bytes may be written only now.
        const std::unique_ptr<HookedFile> closing(reinterpret_cast<HookedFile *>(file));
        return closing ? closing->Checked(std::fclose(closing->stream)) : 0;
    };
    hooks.Error = [](const char *) {};
    hooks.Atof = [](const char *text) { return Utils::LeadingDouble(text); };
    return hooks;
}

/// shapelib's view of a `SafeFile`. It seeks before every write, which costs nothing here.
struct SafeStream {
    SafeFile *file = nullptr;
    std::int64_t position = 0;

    static SafeStream &Of(SAFile file) { return *reinterpret_cast<SafeStream *>(file); }

    // Chooses by position. With 100 bytes in the file, a write at 120 first adds 20 blanks and
    // then appends, one at 100 appends, and one at 0, such as a header's, overwrites.
    bool Write(std::string_view bytes) {
        if (position > file->Position()) { // a table that is widened grows from its last row
            file->Write(std::string(static_cast<std::size_t>(position - file->Position()), ' '));
        }
        const bool written = position == file->Position() ? file->Write(bytes) : file->Overwrite(position, bytes);
        position += std::ssize(bytes);
        return written;
    }
};

/// Of the .shp, .shx and .dbf.
using SafeStreams = std::array<SafeStream, 3>;
thread_local SafeStreams *streamsOfOpener = nullptr;

SAFile OpenSafeStream(const char *name, const char *access) {
    const std::string_view path = name;
    SafeStream &stream = (*streamsOfOpener)[path.ends_with(".shp") ? 0 : path.ends_with(".shx") ? 1 : 2];
    stream.position = 0;
    // Shapelib may close a new file and open it again for update, so only a mode with w drops what
    // is there; the others just go back to the start.
    if (access[0] == 'w') {
        stream.file->TruncateTo(0);
    }
    return stream.file->IsOk() ? reinterpret_cast<SAFile>(&stream) : nullptr;
}

SAHooks HooksFor(SafeStreams &streams, bool &writeFailed) {
    // The plain hooks come first, as those for errors and numbers stay in use. Without WriteInto
    // they are all that is needed, and files are written by name.
    SAHooks hooks = HooksFor(writeFailed);
    if (!streams.front().file) {
        return hooks;
    }
    streamsOfOpener = &streams;
    hooks.FOpen = OpenSafeStream;
    hooks.FRead = [](void *data, SAOffset size, SAOffset count, SAFile file) -> SAOffset {
        SafeStream &stream = SafeStream::Of(file);
        const std::string bytes = stream.file->Read(stream.position, size * count);
        stream.position += std::ssize(bytes);
        // Shapelib expects a count of whole items: 10 bytes for items of 4 give 2.
        return bytes.empty() ? 0 : bytes.copy(static_cast<char *>(data), bytes.size()) / size;
    };
    hooks.FWrite = [](auto *data, SAOffset size, SAOffset count, SAFile file) -> SAOffset {
        return SafeStream::Of(file).Write({static_cast<const char *>(data), size * count}) ? count : 0;
    };
    hooks.FSeek = [](SAFile file, SAOffset offset, int whence) -> SAOffset {
        SafeStream &stream = SafeStream::Of(file);
        const std::int64_t from = whence == SEEK_SET   ? 0
                                  : whence == SEEK_CUR ? stream.position
                                                       : stream.file->Position();
        // Only the position moves. It may go past the end, since Write fills the gap.
        stream.position = from + static_cast<std::int64_t>(offset);
        return 0;
    };
    hooks.FTell = [](SAFile file) -> SAOffset { return SafeStream::Of(file).position; };
    hooks.FFlush = hooks.FClose = [](SAFile) { return 0; };
    // On creating a table shapelib removes an old .cpg file next to it, which would touch the disk
    // before the new files are in place.
    hooks.Remove = [](const char *) { return 0; };
    return hooks;
}

struct ShapeTypes {
    ShapeKind kind;
    int plain;
    int measured;
    int withZ;
};

constexpr ShapeTypes TypesOfKinds[] = {
    {ShapeKind::Point, SHPT_POINT, SHPT_POINTM, SHPT_POINTZ},
    {ShapeKind::Polyline, SHPT_ARC, SHPT_ARCM, SHPT_ARCZ},
    {ShapeKind::Polygon, SHPT_POLYGON, SHPT_POLYGONM, SHPT_POLYGONZ},
    {ShapeKind::Multipoint, SHPT_MULTIPOINT, SHPT_MULTIPOINTM, SHPT_MULTIPOINTZ},
};

ShapeKind KindOf(int type) {
    for (const ShapeTypes &types : TypesOfKinds) {
        if (type == types.plain || type == types.measured || type == types.withZ) {
            return types.kind;
        }
    }
    return ShapeKind::None;
}

// Checks the part starts before other code slices the points by them. With 12 vertices, starts of
// 0, 5, 9 fit, while 0, 9, 5 go back and 0, 12 begin behind the last vertex. Equal starts pass and
// mean an empty part. Points and multipoints have no parts to check.
bool PartsFit(const SHPObject &shape) {
    const ShapeKind kind = KindOf(shape.nSHPType);
    if ((kind != ShapeKind::Polyline && kind != ShapeKind::Polygon) || shape.nVertices == 0) {
        return true;
    }
    const std::span starts(shape.panPartStart, static_cast<std::size_t>(shape.nParts));
    return !starts.empty() && starts.front() == 0 && std::ranges::is_sorted(starts) && starts.back() < shape.nVertices;
}

} // namespace

struct ShapeLibWrapper::Handles {
    SHPHandle shapes = nullptr;
    DBFHandle attributes = nullptr;
    bool writeFailed = false;
    // Shapelib gets pointers to these, so they must stay in place while a file is open; on the
    // heap they do so for as long as the wrapper keeps its handles.
    SafeStreams streams;
};

void DestroyShape::operator()(SHPObject *shape) const { SHPDestroyObject(shape); }

ShapeLibWrapper::ShapeLibWrapper(std::string fileName)
    : fileName_(std::move(fileName)), handles_(std::make_unique<Handles>()) {}

ShapeLibWrapper::~ShapeLibWrapper() {
    CloseShapes();
    CloseAttributes();
}

void ShapeLibWrapper::WriteInto(SafeFile &shapes, SafeFile &index, SafeFile &table) {
    handles_->streams = {{{&shapes}, {&index}, {&table}}};
}

bool ShapeLibWrapper::OpenShapes() {
    CloseShapes();
    shapeType_ = 0;
    SAHooks hooks = HooksFor(handles_->writeFailed);
    handles_->shapes = SHPOpenLL(fileName_.c_str(), "rb", &hooks);
    if (handles_->shapes) {
        SHPGetInfo(handles_->shapes, &shapeCount_, &shapeType_, nullptr, nullptr);
    }
    return handles_->shapes;
}

bool ShapeLibWrapper::CreateShapes(ShapeKind kind, ShapeDimension dimension) {
    CloseShapes();
    shapeType_ = 0;
    const auto *const types = std::ranges::find(TypesOfKinds, kind, &ShapeTypes::kind);
    if (types == std::end(TypesOfKinds)) {
        return false;
    }
    shapeType_ = dimension == ShapeDimension::XY    ? types->plain
                 : dimension == ShapeDimension::XYM ? types->measured
                                                    : types->withZ;
    SAHooks hooks = HooksFor(handles_->streams, handles_->writeFailed);
    handles_->shapes = SHPCreateLL(fileName_.c_str(), shapeType_, &hooks);
    return handles_->shapes;
}

bool ShapeLibWrapper::CloseShapes() {
    if (handles_->shapes) {
        // The handle is cleared first, so a second close does nothing. SHPClose returns nothing,
        // which is why the answer comes from the flag.
        SHPClose(std::exchange(handles_->shapes, nullptr));
    }
    return !handles_->writeFailed;
}

ShapeKind ShapeLibWrapper::GetShapeKind() const { return KindOf(shapeType_); }

// Shapelib's type numbers run from 1 to 8 for plain shapes, 11 to 18 with Z and 21 to 28 with
// measures, so one comparison covers both: 3 is false, 13 and 23 are true.
bool ShapeLibWrapper::HasZM() const { return GetShapeKind() != ShapeKind::None && shapeType_ >= SHPT_POINTZ; }

// Null means a damaged record: unreadable, of another kind than the file, or with parts that don't
// fit. A null shape is valid in any file and comes back as an object without vertices.
ShapeObject ShapeLibWrapper::ReadShape(int index) {
    ShapeObject shape(handles_->shapes ? SHPReadObject(handles_->shapes, index) : nullptr);
    if (shape && shape->nSHPType != SHPT_NULL && (KindOf(shape->nSHPType) != GetShapeKind() || !PartsFit(*shape))) {
        shape.reset();
    }
    return shape;
}

BoundingBox ShapeLibWrapper::GetBounds(const ShapeObject &shape) {
    return {shape->dfXMin, shape->dfXMax, shape->dfYMin, shape->dfYMax};
}

shPoint_struct ShapeLibWrapper::GetVertex(const ShapeObject &shape, int index) {
    const auto of = [index](const double *values) { return values ? values[index] : 0.0; };
    return {of(shape->padfX), of(shape->padfY), of(shape->padfZ), of(shape->padfM)};
}

shShape_struct ShapeLibWrapper::GetRecord(const ShapeObject &shape) {
    shShape_struct record;
    if (shape->nVertices > 0) {
        record.parts.assign(shape->panPartStart, shape->panPartStart + shape->nParts);
        record.points.reserve(shape->nVertices);
    }
    for (int index = 0; index < shape->nVertices; ++index) {
        record.points.push_back(GetVertex(shape, index));
    }
    return record;
}

ShapeObject ShapeLibWrapper::CreatePointShape(int id, const shPoint_struct &point) const {
    return ShapeObject(SHPCreateObject(shapeType_, id, 0, nullptr, nullptr, 1, &point.x, &point.y, &point.z, &point.m));
}

// Shapelib wants one array for each coordinate and copies them, so the vectors may end here. All
// points make a single part that starts at 0; the parts of the polyline aren't read.
ShapeObject ShapeLibWrapper::CreatePolylineShape(int id, const shPolyline_struct &polyline) const {
    std::vector<double> x, y, z, m;
    for (const shPoint_struct &point : polyline.points) {
        x.push_back(point.x);
        y.push_back(point.y);
        z.push_back(point.z);
        m.push_back(point.m);
    }
    const int start = 0;
    return ShapeObject(SHPCreateObject(shapeType_, id, 1, &start, nullptr, static_cast<int>(x.size()), x.data(),
                                       y.data(), z.data(), m.data()));
}

int ShapeLibWrapper::WriteShape(const ShapeObject &shape) {
    // The -1 makes shapelib append and return the new record number.
    const int number = handles_->shapes && shape ? SHPWriteObject(handles_->shapes, -1, shape.get()) : -1;
    handles_->writeFailed |= number < 0;
    return number;
}

// A table is refused when its last field reaches past the record: offset 30 and size 12 end at 42,
// too far for a record of 40 bytes.
bool ShapeLibWrapper::OpenAttributes() {
    CloseAttributes();
    SAHooks hooks = HooksFor(handles_->writeFailed);
    const DBFHandle table = handles_->attributes =
        DBFOpenLL(Utils::ChangeFileExt(fileName_, "dbf").c_str(), "rb", &hooks);
    // shapelib would read such fields from behind its buffer.
    if (table && table->nFields > 0 &&
        table->panFieldOffset[table->nFields - 1] + table->panFieldSize[table->nFields - 1] > table->nRecordLength) {
        CloseAttributes();
    }
    return handles_->attributes;
}

bool ShapeLibWrapper::CreateAttributes() {
    // With a number in this form shapelib notes the encoding in the table's header and writes no
    // .cpg file, whose name OpenSafeStream would take for the table.
    constexpr char Windows1252[] = "LDID/87";
    CloseAttributes();
    SAHooks hooks = HooksFor(handles_->streams, handles_->writeFailed);
    handles_->attributes = DBFCreateLL(Utils::ChangeFileExt(fileName_, "dbf").c_str(), Windows1252, &hooks);
    return handles_->attributes;
}

bool ShapeLibWrapper::CloseAttributes() {
    if (handles_->attributes) {
        DBFClose(std::exchange(handles_->attributes, nullptr));
    }
    return !handles_->writeFailed;
}

int ShapeLibWrapper::GetAttributeFieldCount() const {
    return handles_->attributes ? DBFGetFieldCount(handles_->attributes) : 0;
}

int ShapeLibWrapper::GetAttributeRecordCount() const {
    return handles_->attributes ? DBFGetRecordCount(handles_->attributes) : 0;
}

void ShapeLibWrapper::GetAttributeFieldNames(std::vector<std::string> &names) const {
    names.clear();
    for (int field = 0; field < GetAttributeFieldCount(); ++field) {
        char name[XBASE_FLDNAME_LEN_READ + 1] = {};
        DBFGetFieldInfo(handles_->attributes, field, name, nullptr, nullptr);
        names.push_back(Utils::ToUtf8(name));
    }
}

int ShapeLibWrapper::AddAttributeField(AttributeKind kind, const std::string &name, int width, int decimals) {
    const DBFFieldType type = kind == AttributeKind::Text      ? FTString
                              : kind == AttributeKind::Integer ? FTInteger
                                                               : FTDouble;
    return handles_->attributes ? DBFAddField(handles_->attributes, Utils::ToAnsi(name).c_str(), type, width, decimals)
                                : -1;
}

// Name, type and decimals are read back and given again, so only the width changes. Shapelib
// rewrites the rows already in the table.
bool ShapeLibWrapper::WidenAttributeField(int field, int width) {
    const DBFHandle table = handles_->attributes;
    char name[XBASE_FLDNAME_LEN_READ + 1] = {};
    int decimals = 0;
    return table && DBFGetFieldInfo(table, field, name, nullptr, &decimals) != FTInvalid &&
           DBFAlterFieldDefn(table, field, name, DBFGetNativeFieldType(table, field), width, decimals);
}

bool ShapeLibWrapper::AppendAttributeRow(std::string_view row) {
    const DBFHandle table = handles_->attributes;
    // DBFWriteTuple copies a whole record without knowing the row's length, so a shorter row would
    // make it read past the end. Record number nRecords is one past the last and therefore
    // appends.
    return table && std::ssize(row) == table->nRecordLength &&
           DBFWriteTuple(table, table->nRecords, const_cast<char *>(row.data()));
}

bool ShapeLibWrapper::WriteAttributeString(int record, int field, const std::string &text) {
    // The count is 0 without a table, so this test also keeps a null handle from shapelib.
    return field >= 0 && field < GetAttributeFieldCount() &&
           DBFWriteStringAttribute(handles_->attributes, record, field, Utils::ToAnsi(text).c_str());
}

bool ShapeLibWrapper::WriteAttributeInteger(int record, int field, int value) {
    return WriteAttributeDouble(record, field, value); // the field's decimals decide how it is written
}

bool ShapeLibWrapper::WriteAttributeDouble(int record, int field, double value) {
    return field >= 0 && field < GetAttributeFieldCount() &&
           DBFWriteDoubleAttribute(handles_->attributes, record, field, value);
}

bool ShapeLibWrapper::ReadAttributeString(int record, int field, std::string &text) {
    if (handles_->attributes) {
        // The bytes lie in a buffer of shapelib that the next read reuses, so they are converted
        // at once. The result says only that a table is open; an unknown record or field gives an
        // empty text.
        const char *const bytes = DBFReadStringAttribute(handles_->attributes, record, field);
        text = Utils::ToUtf8(bytes ? bytes : "");
    }
    return handles_->attributes;
}

bool ShapeLibWrapper::ReadAttributeDouble(int record, int field, double &value) {
    if (handles_->attributes) {
        value = DBFReadDoubleAttribute(handles_->attributes, record, field);
    }
    return handles_->attributes;
}

} // namespace App::Shapefiles
