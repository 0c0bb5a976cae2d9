#pragma once

#include "epsg/transformations/ntv2_grid_file.h"

#include <string>

/// Checks and listings of NTv2 grid files, for those who make or mend them. What is found or listed is appended to a
/// text. Files must have been opened with their originals.
namespace Domain::EPSG {

/// These put record names and texts right, and report each repair unless `report` is null. They return `code`, or
/// `NamesNeedFixing` after a reported repair; a code other than `Ok` says that the report names the file already.
NTv2Code CheckOverviewNames(NTv2GridFile &file, std::string *report, NTv2Code code);
NTv2Code CheckSubFileNames(NTv2GridFile &file, std::string *report, int subFile, NTv2Code code);

/// Whether a grid lies on the lines of its parent. Returns the code of the last finding, or `code`.
NTv2Code CheckAgainstParent(const std::string &fileName, const NTv2SubFile &parent, const NTv2SubFile &child,
                            std::string *report, NTv2Code code);
bool SubFilesOverlap(const NTv2SubFile &a, const NTv2SubFile &b);

/// The headers as the file has them.
void ListOverviewRecords(const NTv2GridFile &file, std::string &list);
void ListSubFileRecords(const NTv2GridFile &file, std::string &list, int subFile);
/// What they mean, in degrees. The heading may be left out after the records.
void ListOverview(const NTv2GridFile &file, std::string &list, bool withHeading = true);
void ListSubFile(const NTv2GridFile &file, std::string &list, int subFile, bool withHeading = true);
/// Shifts with positions or with accuracies. Returns the number of rows.
int ListNodes(const NTv2GridFile &file, std::string &list, int subFile, bool withAccuracies = false);

/// All digits that a double has, without those that only rounding gave it.
std::string FormatNTv2Number(double value);

} // namespace Domain::EPSG
