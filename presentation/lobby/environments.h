// The windows that lie under all others: the lobby's own controls, and those of a match. Each answers Escape.
#pragma once

#include "client/gui/scene_service.h"
#include "network/match/match_meta_provider.h"
#include "presentation/lobby/ship/dialog_scenarios.h"

namespace Quarvel {

/// It is the ship's model too: it keeps the open room, and the career dialog that waits in one.
class LobbyEnvironmentModel final : public BaseSceneWindowModel<ILobbySceneModel> {
public:
    /// SubRoom is a screen over a room's screen; Dialog is a talk between the ship's characters.
    enum class State { Room, Ship, SubRoom, Dialog };
    friend ENUM_NAMES(State, Room, Ship, SubRoom, Dialog);
    Engine::Property<State> CurrentState{State::Ship};

    /// Before it is shown; null when no match has just ended.
    void SetMatchResult(const ResultContainer* resultContainer);
    /// Leads into the match that has been found. Whoever shows the lobby sets it.
    std::function<void()> OnMatchFound;

    const Engine::Observable<bool>& IsFreePlay() const;
    void StartTraining(int levelId) const;
    /// Closes the top window; with a room's screen the player leaves the room.
    void Back();
    void FinishMatchResultAnimation();

    const Engine::Observable<Whereabouts>& Where() const override;
    void ShowRoom(int roomId, RoomRequest request = {}) override { Tasks.Start(GoToRoom(roomId, request)); }
    bool IsCurrentDialogClickable() const override;
    void TryPrepareNextCareerDialog() override;
    Engine::Signal<> WaitAnimationCamera() const override { return _cameraArrived; }
    void FinishAnimationCamera() override { _cameraArrived.Complete(); }
    Engine::Signal<> WaitMatchResult() const override { return _matchResultShown; }
    void SetPurposeShown(int purposeId) override;
    void SetInputActive(bool isActive) override;

    void Show() override;
    void Hide() override;

private:
    struct CareerDialogInfo {
        int DialogId = 0;
        CareerStep Step;
    };

    void UpdateState();
    void OnEscape();
    Engine::Task<> GoToRoom(int roomId, RoomRequest request);
    void Arrive(int roomId, const RoomRequest& request);
    void LeaveRoom();
    /// If the heroes' room is open.
    void ClearNewHeroAlerts() const;

    Engine::Signal<> _cameraArrived, _matchResultShown;
    std::optional<CareerDialogInfo> _careerDialogInfo;
};

class MatchEnvironmentModel final : public BaseWindowModel {
public:
    /// Before it is shown. `showSettings` is for Escape while no window is open.
    void Init(ConnectType type, std::function<void()> showSettings);
    ConnectType Type = ConnectType::Local;

    void Show() override;
    void Dispose() override;

private:
    std::function<void()> _showSettings;
};

} // namespace Quarvel
