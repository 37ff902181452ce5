// What the ship, the lobby's widgets and its screens may ask of the lobby: to open a room, to hold the dialog
// that waits in one, and to tell when its opening shows are over.
//
//     if (auto* lobby = FindLobby(Services())) lobby->ShowRoom(Use<ShipModel>().IdOf(RoomType::Quest));
#pragma once

#include "client/gui/whereabouts.h"
#include "engine/core/event.h"
#include "engine/reactive/property.h"
#include "engine/tasks/task.h"

namespace Quarvel {

class DependencyManager;
struct MatchResult;

/// A dialog whose speakers stand ready in a room.
struct ShowDialogInfo {
    int Id = 0;
    int RoomId = 0;
    bool operator==(const ShowDialogInfo&) const = default;
};

struct RoomRequest {
    int ContainerIndex = 0;           ///< the page at which its screen opens
    bool IsAnimation = true;          ///< the camera flies there
    bool ShowForce = false;           ///< also while a dialog waits in it, which else is played instead
    std::optional<int> RoadItemIndex; ///< for an IScrollableWindowModel
};

/// The model of a room's screen that can be opened at an item of its road.
class IScrollableWindowModel {
public:
    virtual ~IScrollableWindowModel() = default;
    std::optional<int> ScrollItemIndex;
};

class ILobbySceneModel {
public:
    virtual ~ILobbySceneModel() = default;

    virtual const Engine::Observable<Whereabouts>& Where() const = 0;
    /// None while the whole ship is shown.
    const Engine::Computed<std::optional<int>> CurrentRoom{[this] { return Where().Get().Room; }};
    /// Asks the ship to frame a room, or all of itself; it calls back when the camera is there.
    Engine::Event<std::optional<int>, bool /*isAnimation*/, std::function<void()>> OnChangeRoom;
    virtual void ShowRoom(int roomId, RoomRequest request = {}) = 0;

    Engine::Property<std::optional<ShowDialogInfo>> CurrentDialog;
    /// A tap on its room plays it.
    virtual bool IsCurrentDialogClickable() const = 0;
    virtual void TryPrepareNextCareerDialog() = 0;

    /// Of the match that has just ended, or null.
    std::shared_ptr<const Quarvel::MatchResult> MatchResult;
    /// Until the camera has glided in.
    virtual Engine::Signal<> WaitAnimationCamera() const = 0;
    virtual void FinishAnimationCamera() = 0;
    /// Until the lobby has shown how the last match went, or that there was none.
    virtual Engine::Signal<> WaitMatchResult() const = 0;

    virtual void SetPurposeShown(int purposeId) = 0;
    virtual void SetInputActive(bool isActive) = 0;
};

/// Null outside the lobby. It is there before the widgets of the lobby's screen are initialised.
ILobbySceneModel* FindLobby(const DependencyManager& services);

} // namespace Quarvel
