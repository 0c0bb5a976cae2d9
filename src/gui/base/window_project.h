#pragma once

#include "project/reader_parms.h"
#include "project/tarvomi_project.h"

#include <functional>
#include <memory>
#include <string>

namespace App {

class ApplicationData;
struct ProjectLink;

/// The project that a window was opened in, and stays with when the user opens another. Edit Project on it reaches the
/// window, also after the user has been elsewhere; so does a new name or Save Project As. Every window that uses a
/// project has one of these as a member, and hands copies to the windows that it opens:
///     App::WindowProject Project{appData};
///     parms.reader = Project.GetP1ReaderParms();
///     parms.folder = Project->GetOutputFolder();
///     Project.SaveOptions([this](App::TarvomiProject &project) { project.replay = GetOptions(); }, &error);
/// Ask anew each time: keep no reference into the project. UI thread only.
class WindowProject {
  public:
    /// For the project that is in use now. The application data has to outlive this.
    explicit WindowProject(ApplicationData *appData);

    const TarvomiProject &operator*() const;
    const TarvomiProject *operator->() const { return &**this; }
    /// Of the project file, which Save Project As changes.
    const std::string &GetFileName() const;
    /// A copy: later changes don't reach readers that exist.
    Domain::P1ReaderParms GetP1ReaderParms() const;

    /// `store` puts the window's own options into a project, and may be called twice. False when the project's file
    /// doesn't hold them now; the caller shows the reason.
    bool SaveOptions(const std::function<void(TarvomiProject &)> &store, std::string *error = nullptr);

  private:
    bool IsInUse() const;

    ApplicationData *appData_;
    std::shared_ptr<ProjectLink> link_;
};

} // namespace App
