#include "epsg/import/reference_import.h"

#include "epsg/database/epsg_schema.h"
#include "epsg/import/dataset_reader.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/sqlite/sqlite.h"
#include "foundation/streams/stream_filter.h"

#include <stdexcept>
#include <string_view>
#include <utility>

namespace Domain::EPSG {

namespace {

constexpr char InstalledProjDatabase[] = "/usr/share/proj/proj.db";

constexpr char VersionTableSql[] = R"sql(
create table epsg_versionhistory (
    version_history_code integer not null,
    version_date date,
    version_number text not null unique,
    version_remarks text not null,
    superceded_by text,
    supercedes text,
    constraint pk_versionhistory primary key (version_history_code)
);
pragma user_version = 11;
)sql";

bool IsSQLiteFile(const std::string &path) {
    constexpr std::string_view mark = "SQLite format 3";
    char start[mark.size()];
    App::UncompressedStreamFilter file(path);
    return file.Read(0, start, sizeof start) == sizeof start && std::string_view(start, sizeof start) == mark;
}

} // namespace

ReferenceImport::ReferenceImport(std::string dataFolder, std::string source)
    : source_(source.empty() ? InstalledProjDatabase : std::move(source)),
      target_(Utils::CombinePath(Utils::CombinePath(dataFolder, "EPSG"), "epsg_v10.db")) {}

ReferenceImport::~ReferenceImport() = default;

template <class Work> void ReferenceImport::Try(Work work) {
    try {
        work();
        return;
    } catch (const DB::SQLiteException &error) {
        AddError("The EPSG dataset can't be read from " + source_ + ": " + error.Reason);
    } catch (const std::runtime_error &error) {
        AddError(error.what());
    }
    SetFinished();
}

void ReferenceImport::Begin() {
    SetStatusText("Building the EPSG database ...");
    Try([this] { Open(); });
}

void ReferenceImport::Open() {
    const bool isFolder = Utils::FolderExists(source_);
    if (!isFolder && !Utils::FileExists(source_)) {
        throw std::runtime_error("The EPSG dataset is missing: there is no " + source_);
    }
    if (!Utils::ForceFolderExists(Utils::ExtractFileDir(target_))) {
        throw std::runtime_error("Cannot make the folder " + Utils::ExtractFileDir(target_));
    }
    database_ = std::make_unique<DB::SQLite>(":memory:");
    database_->ExecuteScript("pragma temp_store = memory;" + EPSGSchemaScript() + VersionTableSql);
    reader_ = !isFolder && IsSQLiteFile(source_) ? ReadProjDatabase(source_, *database_)
                                                 : ReadPostgresScripts(source_, *database_);
    database_->BeginTransaction();
}

void ReferenceImport::Step() {
    Try([this] {
        if (reader_->CopyPart()) {
            SetPercent(reader_->PercentDone());
            return;
        }
        database_->EndTransaction();
        Check();
        Write();
        SetFinished();
    });
}

/// What was cut off or belongs to an older data model leaves tables empty.
void ReferenceImport::Check() {
    auto table = database_->Query("select name from sqlite_master where type = 'table'");
    do {
        const std::string name = table->GetString(0);
        if (database_->ExecuteScalar("select not exists (select * from " + name + ")") != 0) {
            throw std::runtime_error("The EPSG dataset in " + source_ + " isn't complete: " + name + " has no rows");
        }
    } while (table->Next());
}

void ReferenceImport::Write() {
    std::string error;
    if (!App::SafeFile::WriteAll(target_, database_->Serialize(), &error)) {
        throw std::runtime_error("Cannot write the EPSG database: " + error);
    }
}

void ReferenceImport::End() {
    reader_.reset();
    database_.reset();
}

} // namespace Domain::EPSG
