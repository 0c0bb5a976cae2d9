/*
 * Keeps the graphics files and the coastline that a replay draws, loading on a worker what is
 * lacking and handing out what is ready. `SetMap` comes first; the two setters then drop what is
 * no longer wanted and queue the rest. Results return through callbacks that store them and report
 * `changed`. Each job works on copies of its input, so later calls here can't alter it while it
 * runs. A file with errors is drawn only if the user agrees, and his consent is kept by file name
 * and CRS key.
 */
#include "qc_gui/replay/replay_overlay_loader.h"

#include "graphics/coastlines.h"
#include "gui/base/message_boxes.h"

#include <algorithm>

namespace Gui {

using App::GraphicsFileAttributes;

namespace {

constexpr char CoastlineJob[] = "coastline";
constexpr App::Colour LandColour = 0x008080;

// The prefix keeps a drawing whose name is "coastline" apart from the coastline's own job.
std::string JobOf(const std::string &fileName) { return "file " + fileName; }

struct LoadedCoastline {
    std::shared_ptr<App::GraphicsFile> file;
    std::string errorText;
};

} // namespace

ReplayOverlayLoader::ReplayOverlayLoader(Events events)
    : events_(std::move(events)), loads_([](const std::string &text) { ShowErrorBox(text); }) {}

void ReplayOverlayLoader::SetMap(const Domain::ReplayGeodesy &geodesy, const std::string &databasesFolder) {
    // What is held was converted for the old CRS. On the first call there is no geodesy yet, and
    // nothing to clear.
    if (geodesy_ && geodesy_->GetKey() != geodesy.GetKey()) {
        SetGraphicsFiles({});
        SetCoastline({});
    }
    geodesy_ = geodesy;
    databasesFolder_ = databasesFolder;
}

void ReplayOverlayLoader::SetGraphicsFiles(const std::vector<GraphicsFileAttributes> &files) {
    wantedFiles_ = files;
    for (auto held = files_.begin(); held != files_.end();) {
        const auto wanted = std::ranges::find(files, held->first, &GraphicsFileAttributes::fileName);
        // An unticked file that is loaded stays, so that ticking it again needs no reading. One
        // that is unticked while still on its way is dropped together with its job.
        if (wanted == files.end() || (!wanted->plot && !held->second)) {
            loads_.Drop(JobOf(held->first));
            held = files_.erase(held);
        } else {
            ++held;
        }
    }
    for (const GraphicsFileAttributes &attributes : files) {
        // `try_emplace` puts in a null, which marks the file as being loaded, and reports true
        // only for a name that wasn't held. So no file is queued twice.
        if (geodesy_ && attributes.plot && files_.try_emplace(attributes.fileName).second) {
            ReadGraphicsFile(attributes);
        }
    }
    events_.changed();
}

void ReplayOverlayLoader::ReadGraphicsFile(const GraphicsFileAttributes &attributes) {
    const auto load = [attributes, geodesy = *geodesy_] {
        auto converter =
            geodesy.HasProjection() ? std::make_unique<App::EPSGGraphicsFileCoordConverter>(geodesy.GetMap()) : nullptr;
        const auto file = std::make_shared<App::GraphicsFile>(attributes.fileName, attributes.colour, attributes.colour,
                                                              true, App::BoundingBox(), std::move(converter));
        // A failed load without a text of its own gets one, because `TakeGraphicsFile` judges a
        // file by its errors.
        if (!file->Load() && !file->HasErrors()) {
            file->AddError("Only DXF drawings and shapefiles are drawn");
        }
        if (attributes.IsShapefile() && !geodesy.HasProjection()) {
            file->AddError("The P1 file's header gives no projection");
        }
        return file;
    };
    loads_.AddNewest(JobOf(attributes.fileName), load,
                     [this, name = attributes.fileName](const File &file) { OnGraphicsFileRead(name, file); });
}

// Further files arrive while the user reads a question; theirs wait until it is answered.
void ReplayOverlayLoader::OnGraphicsFileRead(const std::string &fileName, const File &file) {
    // The entry being handled stays in front until it is done, so a size of 1 means that no outer
    // call is in the loop. An arrival during a question makes it 2 and returns; the outer loop
    // takes it afterwards. Adding at the end of a deque leaves references to its front valid.
    arrived_.emplace_back(fileName, file);
    if (arrived_.size() == 1) {
        for (; !arrived_.empty(); arrived_.pop_front()) {
            TakeGraphicsFile(arrived_.front().first, arrived_.front().second);
        }
    }
}

void ReplayOverlayLoader::TakeGraphicsFile(const std::string &fileName, const File &file) {
    const std::pair key(fileName, geodesy_->GetKey());
    if (file && file->HasErrors() && !accepted_.contains(key)) {
        std::string reason = file->GetAllText();
        // For a text of line breaks alone the search gives `npos`, and adding 1 makes that 0, so
        // all of it goes.
        reason.erase(reason.find_last_not_of('\n') + 1);
        if (ShowErrorBox("Unable to read graphics file:\n\n" + fileName + "\n\n" + reason + "\n\n Plot this file?",
                         App::MessageButtons::YesNo) == App::MessageResult::Yes) {
            // Remembered, so that loading the file again for the same CRS doesn't ask again.
            accepted_.insert(key);
        }
    }
    if (file && (!file->HasErrors() || accepted_.contains(key))) {
        files_[fileName] = file;
    } else {
        // The null entry must go too, or `IsLoading` would stay true.
        files_.erase(fileName);
        events_.declined(fileName);
    }
    events_.changed();
}

void ReplayOverlayLoader::SetCoastline(const std::optional<CoastlineChoice> &choice) {
    // The same choice again keeps what is loaded or on its way. An empty choice passes, so that it
    // clears the coastline.
    if (!geodesy_ || (choice && choice == coastlineChoice_)) {
        return;
    }
    loads_.Drop(CoastlineJob);
    coastline_.reset();
    coastlineChoice_ = choice;
    // Manual limits without an area haven't all been entered yet.
    isCoastlineLoading_ = choice && (choice->limits.IsValid() || !geodesy_->HasProjection());
    if (!choice) {
        // Once the coastline is switched off, the same complaint may be shown again the next time
        // it is wanted.
        coastlineComplaint_.clear();
    } else if (isCoastlineLoading_) {
        // Without a projection the job loads nothing, but its text still arrives in the same way
        // as that of a failed load.
        const auto load = [choice = *choice, geodesy = *geodesy_, folder = databasesFolder_] {
            LoadedCoastline loaded{nullptr, "The coastline can't be drawn: the P1 file's header gives no projection."};
            if (geodesy.HasProjection()) {
                loaded.file = App::Coastlines::LoadCoastlines({folder, static_cast<int>(choice.resolution), LandColour,
                                                               App::Colours::Black, geodesy.GetMap(), choice.limits},
                                                              loaded.errorText);
            }
            return loaded;
        };
        loads_.AddNewest(CoastlineJob, load, [this](const LoadedCoastline &loaded) {
            coastline_ = loaded.file;
            if (!loaded.errorText.empty()) {
                // Forgetting the choice lets the next call with the same one past the check at the
                // top, and so try again.
                coastlineChoice_.reset();
                Complain(loaded.errorText);
            }
            isCoastlineLoading_ = false;
            events_.changed();
        });
    }
    events_.changed();
}

void ReplayOverlayLoader::Complain(const std::string &text) {
    // The new text is stored in any case; the box appears only if it differs from the one before.
    if (std::exchange(coastlineComplaint_, text) != text) {
        ShowWarningBox(text);
    }
}

bool ReplayOverlayLoader::IsLoading() const {
    return isCoastlineLoading_ || std::ranges::any_of(files_, [](const auto &held) { return !held.second; });
}

Domain::ReplayOverlays ReplayOverlayLoader::GetOverlays() {
    Domain::ReplayOverlays overlays;
    if (coastline_) {
        overlays.push_back(coastline_);
    }
    for (const GraphicsFileAttributes &wanted : wantedFiles_) {
        if (const auto held = files_.find(wanted.fileName); wanted.plot && held != files_.end() && held->second) {
            // Colours are set here, at the last moment, so that a new colour doesn't need the file
            // to be read again.
            held->second->Attributes.colour = held->second->Attributes.fillColour = wanted.colour;
            overlays.push_back(held->second);
        }
    }
    return overlays;
}

} // namespace Gui
