/*
 * Gets the header records of P1 files and compares the headers of two files as text.
 * ReadHeaderRecords goes through a reader with its parameters, while CompareP1Headers reads the
 * lines of both files directly and can leave out comments. A failure travels as text in HeaderText
 * and ends up in the report instead of the differences.
 */
#include "tools/compare_headers/compare_headers.h"

#include "foundation/files/text_compare.h"
#include "foundation/text/string_utils.h"
#include "p1/edit/p111_notes.h"
#include "p1/files/p1_file.h"
#include "p1/lines/p1_lines.h"
#include "p1/reader/p1_reader.h"

namespace Domain {

namespace {

HeaderText ReadHeaderLines(const std::string &path, DataFormat format, bool ignoreComments) {
    if (!IsP1DataFormat(format)) {
        return {{}, path + " is no P1/90 or P1/11 file."};
    }
    if (path.empty()) {
        return {{}, "No file was chosen."};
    }
    P1Lines lines(path, format);
    HeaderText header;
    for (const P1HeaderRecord &line : lines.Header().records) {
        // P1/11 notes are left out whatever ignoreComments says; the flag concerns the lines that
        // begin with "C".
        if (!IsP111Note(line.text) && !(ignoreComments && line.text.starts_with('C'))) {
            header.lines.push_back(line.text);
        }
    }
    // Asked after the header was read, so that a failure on the way counts too. It comes before
    // the test for an empty file, which would otherwise hide the real reason.
    if (!lines.IsOpen() || lines.Failed()) {
        header.error = lines.ErrorText();
    } else if (lines.Size() == 0) {
        header.error = path + " is empty.";
    }
    return header;
}

} // namespace

HeaderText ReadHeaderRecords(const P1ReaderParms &parms, const std::string &path) {
    HeaderText header;
    if (const auto reader = OpenP1Reader(parms, path, &header.error)) {
        for (const P1HeaderRecord &record : reader->GetHeaderRecords()) {
            header.lines.push_back(record.text);
        }
        if (header.lines.empty()) {
            header.error = path + " has no header.";
        }
    }
    return header;
}

std::string CompareP1Headers(const std::string &file1, const std::string &file2, bool ignoreComments) {
    const DataFormat format = GetP1FileFormat(file1, DataFormat::P190);
    const HeaderText first = ReadHeaderLines(file1, format, ignoreComments);
    const HeaderText second = ReadHeaderLines(file2, format, ignoreComments);
    // The first file's reason goes first. An empty text here means that both headers were read.
    const std::string &error = first.error.empty() ? second.error : first.error;
    const std::string listing = error.empty() ? Utils::CompareTexts(Utils::JoinStrings(first.lines, "\n"),
                                                                    Utils::JoinStrings(second.lines, "\n"))
                                              : "The headers were not compared: " + error + '\n';
    return "File 1 (<) is: " + file1 + "\nFile 2 (>) is: " + file2 + '\n' + listing + "\n\n";
}

} // namespace Domain
