// The one thing that every view of a match holds, and reaches all else by. The level's root owns it, so it is
// there as long as any view is; after Dispose nothing of it runs.
#pragma once

#include "network/match/match_presentation_processor.h"
#include "presentation/match/aim_target_system.h"
#include "presentation/match/change_hero_system.h"
#include "presentation/match/current_target_system.h"
#include "presentation/match/match_entity_storage.h"
#include "presentation/match/match_event_system.h"
#include "presentation/match/match_input_system.h"
#include "presentation/match/network_id_helper.h"
#include "presentation/match/taunt_display_system.h"

namespace Engine {
class Scene;
}

namespace Quarvel {

class CanvasSystem;
class EffectsSystem;
class EnvironmentPivot;
class LooseGround;
class OpenWater;

/// The ways out of a match.
class IMatchEndLogic {
public:
    virtual ~IMatchEndLogic() = default;
    virtual void EndMatch(const ResultData& result) = 0;
    /// Looks for the next one.
    virtual void StartMatch() = 0;
    virtual void ShowSettings() = 0;
    virtual void ErrorReconnectMatch() = 0;
};

/// Where the heroes stand when the match is over; on a root object of the level.
class IClearFieldOnFinishData {
public:
    virtual ~IClearFieldOnFinishData() = default;
    virtual std::vector<glm::vec3> HeroesPivots() const = 0;
    /// Loose objects nearer than this to one of them are hidden.
    virtual float DisableRadius() const = 0;
};

/// On an object of the level that must make room for them.
class IClearedOnFinish {
public:
    virtual ~IClearedOnFinish() = default;
    /// Otherwise only its renderers go, and only where it is in the way.
    virtual bool IsAlwaysCleared() const { return false; }
};

class MatchFacade final : public IAnalyticTracker {
public:
    /// Unless the level has an EnvironmentPivot on a root object, it gets its battle content. Throws when
    /// there is neither.
    static MatchFacade& Create(DependencyManager& services, Engine::Scene& level,
                               std::shared_ptr<MatchPresentationProcessor> match,
                               std::shared_ptr<IMatchEndLogic> endLogic);

    /// Makes the views of all entities and starts them. It comes before the first snapshot.
    void CompleteInit();
    void Dispose();

    EnvironmentPivot& Environment;
    NetworkIdHelper Helper;
    UpdateGroups Groups;
    MatchEventSystem Events;
    ChangeHeroSystem Heroes;
    AimTargetSystem AimTarget;
    TauntDisplaySystem Taunts;
    CurrentTargetSystem CurrentTarget;
    CanvasSystem& Canvas;
    MatchInputSystem InputProvider;
    MatchEntityStorage Entities;
    EffectsSystem& Effects;
    /// Null unless the level has some.
    const Engine::Ref<OpenWater> Water;
    /// False where there is none. A power of 1 is that of somebody who falls into it.
    bool Splash(const glm::vec3& place, float power) const;
    /// What lies on the floor of the level, if anything does.
    const Engine::Ref<LooseGround> Ground;

    MatchPresentationProcessor& Match() const { return *_currentMatch; }
    IMatchEndLogic& EndLogic() const { return *_endLogic; }
    IPresentationInput& Input() const { return Match().Handler().Input(); }
    IPresentationOutput& Output() const { return Match().Handler().Output(); }
    /// Milliseconds of the match, as the views show it.
    int CurrentTime() const { return Match().Handler().Mehanic().CurrentTime(); }
    /// In the first frame after the line was down. What lies between it and the last one hasn't been seen, so
    /// nobody has moved from there to here.
    bool IsBack() const { return _isBack; }
    /// The local player, and his team.
    int PlayerNetworkId() const { return Output().PlayerNetworkId(); }
    Team GetLocalPlayerTeam() const { return Helper.GetTeam(PlayerNetworkId()); }
    /// Whether that entity is on his side.
    bool IsAllied(int networkId) const { return Helper.GetTeam(networkId) == GetLocalPlayerTeam(); }

    /// Of the hero whom he has in play. Null without one.
    BaseEntityView* BodyOf(int player) const {
        return CurrentTarget.GetTarget(Heroes.GetCurrentHeroId(player));
    }

    /// The watch hears of that entity as long as the subscription is kept. Nothing for an id of 0 or below.
    [[nodiscard]] Engine::Subscription Bind(int networkId, ISyncOutputComponent& watch) const;

    // Neither is raised once the match is over.
    Engine::Event<bool> OnConnectStatus;
    Engine::Event<bool> OnGameStatus; ///< true once the local player has spawned
    void SetGameStatus(bool isStarted);
    Engine::Event<> OnCut; ///< the player's camera is about to cut: something is to sweep over the picture

    Values TrackValues() override;

private:
    friend class EnvironmentPivot;

    MatchFacade(DependencyManager& services, EnvironmentPivot& environment,
                std::shared_ptr<MatchPresentationProcessor> match, std::shared_ptr<IMatchEndLogic> endLogic);

    void OnState(MatchState state);
    void ClearFieldOnFinish();
    void Update();
    void LateUpdate();
    void FixedUpdate();
    /// Also when the result has come in place of a new line: it is shown all the same.
    bool IsRunning() const {
        return _isComplete && (Match().NeedUpdate() || Match().State().Peek() == MatchState::Finished);
    }

    DependencyManager& _services;
    std::shared_ptr<MatchPresentationProcessor> _currentMatch;
    std::shared_ptr<IMatchEndLogic> _endLogic;
    Engine::DisposableList _disposables;
    bool _isComplete = false; ///< from CompleteInit to Dispose
    bool _wasRunning = false, _isBack = false;
    bool _isFinished = false;
};

} // namespace Quarvel
