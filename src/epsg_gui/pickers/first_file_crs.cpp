/*
 * Reads the projected CRS code and the EPSG database of the first listed file on a worker and
 * hands both to the picker, holding the database for as long as the picker uses it.
 */
#include "epsg_gui/pickers/first_file_crs.h"

#include "epsg/database/epsg_db.h"
#include "gui/frames/wait_for_worker.h"
#include "p1/files/p294_file.h"
#include "p1/reader/p1_reader.h"

#include <utility>

namespace Gui {

namespace {

struct FileGeodetics {
    std::shared_ptr<Domain::EPSG::EPSG_DB> database; ///< null when the file can't be read
    int code = 0;
};

FileGeodetics ReadGeodetics(const Domain::P1ReaderParms &parms, const std::string &path) {
    FileGeodetics geodetics;
    if (const auto reader = Domain::OpenP1Reader(parms, path)) {
        geodetics.code = reader->GetProjectedCRSCode();
        geodetics.database = reader->ReleaseEPSGDB();
    } else if (!Domain::IsP294File(path)) {
        return geodetics;
    }
    // A readable file without a database of its own gets a new working one, which leaves null to
    // mean that the file couldn't be read.
    if (!geodetics.database) {
        geodetics.database = Domain::EPSG::EPSG_DB::NewWorkingDB(parms.DatabasesFolder);
    }
    return geodetics;
}

} // namespace

void FirstFileCRS::Update(QWidget *window, const Domain::P1ReaderParms &parms, const std::string &path,
                          const Take &take) {
    // The path is stored before the reading, so a file that failed isn't tried again while it
    // stays first.
    if (std::exchange(path_, path) == path) {
        return;
    }
    if (path.empty()) {
        take(nullptr, 0);
        return;
    }
    const auto geodetics =
        WaitForValue(window, "Reading the CRS of\n" + path, [parms, path] { return ReadGeodetics(parms, path); });
    // `path_` may have changed during the wait; a late result for a former file is dropped.
    if (geodetics && geodetics->database && path_ == path) {
        const auto former = std::exchange(database_, geodetics->database); // open until the picker has let go
        take(database_.get(), geodetics->code);
    }
}

} // namespace Gui
