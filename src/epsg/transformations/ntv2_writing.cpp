/*
 * Writes a grid file from memory, either as binary records or as text lines. Both writers first
 * let PrepareWriting refuse, then open a SafeFile, put the overview header into a buffer and walk
 * the tree of grids from `topLevel_`. Each grid adds its header and its nodes to the buffer, which
 * is written out and emptied before the next grid. An end mark follows, and the commit decides the
 * result.
 */
#include "epsg/transformations/ntv2_binary_file.h"
#include "epsg/transformations/ntv2_checks.h"
#include "epsg/transformations/ntv2_records.h"
#include "foundation/files/safe_file.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

namespace Domain::EPSG {

namespace {

template <class Number> void AppendNumber(std::string &bytes, Number number, bool swap) {
    if (swap) {
        // `number` is a copy, so swapping its bytes leaves the header or node it came from as it
        // was.
        SwapBytes(std::span(&number, 1));
    }
    bytes.append(reinterpret_cast<const char *>(&number), sizeof number);
}

void AppendHeader(std::string &bytes, const std::array<NTv2RecordType, 11> &types, const NTv2Header &header,
                  bool swap) {
    for (std::size_t i = 0; i < types.size(); ++i) {
        bytes += header[i].name;
        switch (types[i].kind) {
        case NTv2RecordKind::Text:
            bytes += header[i].text;
            break;
        case NTv2RecordKind::Real:
            AppendNumber(bytes, header[i].number, swap);
            break;
        case NTv2RecordKind::Integer:
            AppendNumber(bytes, static_cast<std::int32_t>(header[i].number), swap);
            // A 4-byte integer fills half of the 8 bytes that a value takes, so four zero bytes
            // follow. They read the same in either byte order and need no swap.
            AppendNumber(bytes, std::int32_t{0}, false);
            break;
        }
    }
}

void AppendHeaderLines(std::string &text, const std::array<NTv2RecordType, 11> &types, const NTv2Header &header) {
    for (std::size_t i = 0; i < types.size(); ++i) {
        text += header[i].name + ' ';
        switch (types[i].kind) {
        case NTv2RecordKind::Text:
            text += Utils::Trim(header[i].text);
            break;
        case NTv2RecordKind::Real:
            text += FormatNTv2Number(header[i].number);
            break;
        case NTv2RecordKind::Integer:
            text += std::to_string(static_cast<int>(header[i].number));
            break;
        }
        text += '\n';
    }
}

/// Each grid before those that lie in it.
template <class Write> void ForEachInTree(const std::vector<NTv2SubFile *> &subFiles, const Write &write) {
    for (const NTv2SubFile *const subFile : subFiles) {
        write(*subFile);
        // Depth first: with A holding A1 and A2, and B beside A, the order is A, A1, A2, B.
        ForEachInTree(subFile->children, write);
    }
}

NTv2Shift AccuracyOf(const NTv2SubFile &subFile, std::size_t node) {
    // Without accuracies each node gets a default shift, so the number of columns stays the same.
    // Otherwise there must be one entry per node, as the index isn't checked.
    return subFile.accuracies.empty() ? NTv2Shift{} : subFile.accuracies[node];
}

NTv2Code Finish(App::SafeFile &file) { return file.Commit() ? NTv2Code::Ok : NTv2Code::IOError; }

} // namespace

NTv2Code NTv2GridFile::PrepareWriting() {
    if (!keepOriginals_) {
        return NTv2Code::OriginalsNotKept;
    }
    // An open `file_` means that the node data is still to be read.
    if (file_) {
        return NTv2Code::DataNotRead;
    }
    CheckOverviewNames(*this, nullptr, NTv2Code::Ok);
    for (const NTv2SubFile &subFile : subFiles_) {
        CheckSubFileNames(*this, nullptr, subFile.index, NTv2Code::Ok);
    }
    return NTv2Code::Ok;
}

NTv2Code NTv2GridFile::WriteBinary(const std::string &path, ByteOrder order) {
    // This comes before the SafeFile is made, so a refusal doesn't touch the target path.
    if (const NTv2Code code = PrepareWriting(); code != NTv2Code::Ok) {
        return code;
    }
    App::SafeFile file(path);
    if (!file.IsOk()) {
        return NTv2Code::CannotOpen;
    }
    // Machine order never swaps. Opposite swaps when `isSwapped_` is false, and the remaining
    // order swaps when it is true, so these two always give contrary results for the same grid
    // file.
    const bool swap = order != ByteOrder::Machine && isSwapped_ != (order == ByteOrder::Opposite);
    std::string bytes;
    AppendHeader(bytes, NTv2OverviewRecords, overview_, swap);
    ForEachInTree(topLevel_, [&](const NTv2SubFile &subFile) {
        AppendHeader(bytes, NTv2SubFileRecords, subFile.header, swap);
        for (std::size_t node = 0; node < subFile.shifts.size(); ++node) {
            const NTv2Shift accuracy = AccuracyOf(subFile, node);
            for (const float number : {subFile.shifts[node].latitude, subFile.shifts[node].longitude, accuracy.latitude,
                                       accuracy.longitude}) {
                AppendNumber(bytes, number, swap);
            }
        }
        // The first write also carries the overview header, which is still in the buffer. Emptying
        // it after each grid keeps memory to about the size of one grid.
        file.Write(bytes);
        bytes.clear();
    });
    // The zero bytes need a string made by count, since a literal converted to a string would end
    // at the first of them.
    file.Write(std::string("END     ") + std::string(8, '\0'));
    return Finish(file);
}

NTv2Code NTv2GridFile::WriteText(const std::string &path) {
    if (const NTv2Code code = PrepareWriting(); code != NTv2Code::Ok) {
        return code;
    }
    App::SafeFile file(path);
    if (!file.IsOk()) {
        return NTv2Code::CannotOpen;
    }
    std::string text;
    AppendHeaderLines(text, NTv2OverviewRecords, overview_);
    ForEachInTree(topLevel_, [&](const NTv2SubFile &subFile) {
        text += '\n';
        AppendHeaderLines(text, NTv2SubFileRecords, subFile.header);
        text += '\n';
        for (std::size_t node = 0; node < subFile.shifts.size(); ++node) {
            const NTv2Shift accuracy = AccuracyOf(subFile, node);
            for (const float number :
                 {subFile.shifts[node].latitude, subFile.shifts[node].longitude, accuracy.latitude}) {
                text += Utils::PadText(FormatNTv2Number(number), 16);
                // A number that fills its 16 places leaves no blank at the end, so one is added to
                // keep it apart from the next column.
                text += text.back() == ' ' ? "" : " ";
            }
            text += FormatNTv2Number(accuracy.longitude) + '\n';
        }
        file.Write(text);
        text.clear();
    });
    file.Write("\nEND\n");
    return Finish(file);
}

} // namespace Domain::EPSG
