/*
 * Sets up a match on its level, drives it frame by frame and takes it down again. Create finds or
 * loads the EnvironmentPivot and gives it the facade; CompleteInit then makes the views, binds the
 * systems to the update groups and listens to the match's state. While the match runs, Update and
 * LateUpdate run those groups, and OnState turns states into events and calls of the end logic.
 * _isComplete decides whether the groups run, _isFinished whether status events are still raised.
 * Dispose, which also follows when the match unbinds, ends both.
 */
#include "presentation/match/match_facade.h"

#include "client/services/application/application_service.h"
#include "client/services/content/content_service.h"
#include "engine/core/log.h"
#include "engine/rendering/renderer.h"
#include "foundation/configs/effect_settings.h"
#include "foundation/extensions/scene_extensions.h"
#include "presentation/match/canvas_system.h"
#include "presentation/match/effects_system.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match/presentation_config_loader.h"
#include "presentation/world/level_dressing.h"
#include "presentation/world/loose_ground.h"
#include "presentation/world/open_water.h"

namespace Quarvel {

using namespace Engine;

// A pivot on a root object is used as it is. Otherwise the battle content of the match's level is
// instantiated under the level's top. The content is checked for a pivot first, so a failure
// throws before anything has been added to the scene.
MatchFacade& MatchFacade::Create(DependencyManager& services, Scene& level,
                                 std::shared_ptr<MatchPresentationProcessor> match,
                                 std::shared_ptr<IMatchEndLogic> endLogic) {
    auto* environment = SceneExtensions::GetComponentInRoot<EnvironmentPivot>(level);
    if (environment == nullptr) {
        const ContentId id = ContentIdUtility::ToBattle(match->LevelId());
        const SceneObject* original = services.Resolve<ContentService>().LoadConfig<SceneObject>(id);
        if (!original || !original->Find<EnvironmentPivot>())
            throw std::runtime_error("the level " + level.Name + " has no EnvironmentPivot");
        environment = Instantiate(*original, &level.Top).Find<EnvironmentPivot>();
        services.SetInjectSceneObject(environment->Object());
    }
    // The pivot owns the facade, so the returned reference is good only as long as the pivot keeps
    // it. A second Create on the same pivot destroys the first facade.
    environment->_facade.reset(
        new MatchFacade(services, *environment, std::move(match), std::move(endLogic)));
    return *environment->_facade;
}

// Members are made in the order of the header. CurrentTarget and InputProvider read match before
// _currentMatch takes it over, and Effects is instantiated through Entities, so these declarations
// must keep their order.
MatchFacade::MatchFacade(DependencyManager& services, EnvironmentPivot& environment,
                         std::shared_ptr<MatchPresentationProcessor> match,
                         std::shared_ptr<IMatchEndLogic> endLogic)
    : Environment(environment),
      CurrentTarget(match->Handler().Output(), environment._transitionTime, environment._transitionCurve),
      Canvas(environment.Object().Add<CanvasSystem>()),
      InputProvider(services.Resolve<InputService>(), match->Handler().Input()),
      Entities(services, *this, environment.Object().Scene()->Top),
      Effects(*Entities.Instantiate(0, *environment.EffectsSystem).Find<EffectsSystem>()),
      Water(environment.Object().FindInTree<OpenWater>()),
      Ground(environment.Object().FindInTree<LooseGround>()), _services(services),
      _currentMatch(std::move(match)), _endLogic(std::move(endLogic)) {
    Canvas.IsCustom = true;
    // This also makes _disposables non-empty, which Dispose takes as the sign that there is
    // something to take down, even before CompleteInit.
    _disposables += Match().OnUnbind.Subscribe([this] { Dispose(); });
}

bool MatchFacade::Splash(const glm::vec3& place, float power) const {
    return Water && Water->Splash(place, power);
}

void MatchFacade::CompleteInit() {
    PresentationConfigLoader loader(_services, *this, *Environment.Object().Scene());
    Match().Init(loader);

    Heroes.Init(Output(), Helper.PlayerIds());
    AimTarget.Init(Output(), Helper.PlayerIds());
    Taunts.Init(Output(), Helper);
    _disposables += Groups.Bind(UpdateGroup::Taunts, [this] { Taunts.Update(); });
    _disposables += Groups.Bind(UpdateGroup::CurrentTarget, [this] { CurrentTarget.LayerUpdate(); });
    _disposables += Groups.Bind(UpdateGroup::AimTarget, [this] { AimTarget.Update(); });
    _disposables += Groups.Bind(UpdateGroup::Canvas, [this] { Canvas.CustomLateUpdate(); });
    // These two bindings end with Dispose. Whenever the match isn't running, Update and LateUpdate
    // step the spring directly instead.
    if (Ref spring = Environment.Object().Find<BaseSpringSystem>()) {
        _disposables += Groups.Bind(UpdateGroup::Spring, [spring] { spring->CustomUpdate(); });
        _disposables += Groups.Bind(UpdateGroup::LateSpring, [spring] { spring->CustomLateUpdate(); });
    }
    // The camera's blends, the cone's colour and some sounds count in frames.
    if (auto* application = _services.TryResolve<ApplicationService>())
        _disposables += application->LimitFrameRate(60);
    Entities.CompleteInit();
    InputProvider.Enable(true);
    _isComplete = true;
    // Subscribed last, so that a state which ends or clears the match finds the entities complete
    // and the input switched on.
    _disposables += Match().State().Subscribe([this](MatchState state) { OnState(state); });
}

void MatchFacade::OnState(MatchState state) {
    switch (state) {
    case MatchState::Idle:
    case MatchState::Reconnected:
        if (!_isFinished) OnConnectStatus(state == MatchState::Idle);
        break;
    case MatchState::Finished:
        if (!_isFinished) OnConnectStatus(true); // the result may have come in place of a new line
        // Set after the status event, which the flag would otherwise hold back. A repeated
        // Finished raises no status again but still reaches EndMatch, and a result must be there
        // by then, as it is dereferenced.
        _isFinished = true;
        _endLogic->EndMatch(*Match().GetResult());
        break;
    case MatchState::ErrorReconnect:
        _endLogic->ErrorReconnectMatch();
        break;
    case MatchState::ShowScreen:
        ClearFieldOnFinish();
        break;
    }
}

// Works in two passes: parts that are always cleared are switched off as whole objects, then the
// entities' records lose their renderers where they are in the way or hang in the air. Whatever
// implements IClearedOnFinish must also be a SceneComponent, or the casts throw.
void MatchFacade::ClearFieldOnFinish() {
    SceneObject& top = Environment.Object().Scene()->Top;
    for (IClearedOnFinish* part : top.FindAllInTree<IClearedOnFinish>())
        if (part->IsAlwaysCleared()) dynamic_cast<SceneComponent&>(*part).Object().SetActive(false);

    auto* lineUp = top.FindInTree<IClearFieldOnFinishData>(Inactive::Include);
    auto* level = Environment.Object().FindInTree<LevelDressing>();
    for (const Ref<SceneObject>& record : Entities.AllRecords()) {
        auto* part = record ? record->FindInTree<IClearedOnFinish>() : nullptr;
        if (!part) continue;
        glm::vec3 position = dynamic_cast<SceneComponent&>(*part).Object().Position();
        auto isNear = [&](const glm::vec3& pivot) {
            return glm::distance(position, pivot) < lineUp->DisableRadius();
        };
        // The test for lineUp comes first because isNear dereferences it. Without a line-up
        // nothing is in the way, and only hanging objects are hidden.
        const bool isInTheWay = lineUp && std::ranges::any_of(lineUp->HeroesPivots(), isNear);
        // Nothing moves any more, so what was thrown last would hang in the air.
        constexpr float highest = 1.5f, inFloor = 0.3f; // on a crate, and where it has sunk in a little
        // The search starts 0.3 above the object, so one that has sunk in by less still finds its
        // floor. With the floor at 0, an object at 1.2 stays and one at 2 is hidden. Where no
        // floor is found, nothing counts as hanging.
        const std::optional<float> floor =
            level ? level->FloorBelow(position + inFloor * Math::Up) : std::nullopt;
        const bool hangs = floor && position.y > *floor + highest;
        if (!isInTheWay && !hangs) continue;
        for (Renderer* renderer : record->FindAllInTree<Renderer>())
            renderer->SetEnabled(false);
    }
}

void MatchFacade::SetGameStatus(bool isStarted) {
    if (!_isFinished) OnGameStatus(isStarted);
}

Subscription MatchFacade::Bind(int networkId, ISyncOutputComponent& watch) const {
    if (networkId <= 0) return nullptr;
    Output().Bind(networkId, &watch);
    // The subscription owns neither side: it holds the match weakly and checks the watch, so it
    // may be released after either has gone. Dropping it undoes the binding, so the caller has to
    // keep it.
    return OnRelease([weak = std::weak_ptr(_currentMatch), networkId, watch = Ref(&watch)] {
        if (auto match = weak.lock(); match && watch)
            match->Handler().Output().Unbind(networkId, watch.Get());
    });
}

// The match is updated first, so that IsRunning sees its newest state. _isBack is set before the
// groups run, for the views to read in the same frame: if running goes false, true, true, it is
// false, true, false. The first running frame after CompleteInit counts as such a return too.
void MatchFacade::Update() {
    Match().Update();
    const bool isRunning = IsRunning();
    _isBack = !std::exchange(_wasRunning, isRunning) && isRunning;
    if (isRunning)
        Groups.Run(UpdateGroup::Animation, UpdateGroup::Renderers);
    else if (auto* spring = Environment.Object().Find<BaseSpringSystem>())
        spring->CustomUpdate(); // also after Dispose, for the heroes on the stands
}

void MatchFacade::LateUpdate() {
    if (IsRunning())
        Groups.Run(UpdateGroup::Camera, UpdateGroup::LateRenderers);
    else if (auto* spring = Environment.Object().Find<BaseSpringSystem>())
        spring->CustomLateUpdate();
}

// Asks NeedUpdate rather than IsRunning: a finished match whose result is still shown gets no
// fixed steps once the match needs no updates.
void MatchFacade::FixedUpdate() {
    if (Match().NeedUpdate()) Match().Connection().FixedUpdate();
}

// The values are closures that read when called, not now. They hold this facade and references to
// the counters in Events, so they mustn't outlive it. Reading the move or rotation value also sets
// its sum back to zero.
IAnalyticTracker::Values MatchFacade::TrackValues() {
    auto counter = [](const int& value) { return [&value] { return AnalyticObject(value); }; };
    auto uses = [this](std::optional<InputButtonType> button) {
        return [this, button] { return AnalyticObject(InputProvider.GetUseAbilities(button)); };
    };
    using enum AnalyticStaticParam;
    Values values{{MatchDeltaMove, [this] { return AnalyticObject(InputProvider.GetDeltaMove()); }},
                  {MatchDeltaRotate, [this] { return AnalyticObject(InputProvider.GetDeltaRotation()); }},
                  {MatchCountUseAbilities, uses({})},
                  {MatchCountUseAbility1, uses(InputButtonType::Button1)},
                  {MatchCountUseAbility2, uses(InputButtonType::Button2)},
                  {MatchCountUseUltimate, uses(InputButtonType::Button3)},
                  {MatchCurrentHero, counter(Events.CurrentHero)},
                  {MatchCountRepick, counter(Events.CountRepick)},
                  {MatchCountElimination, counter(Events.CountMyEliminations)},
                  {MatchCountDeath, counter(Events.CountMyDeath)},
                  {MedkitUsage, counter(Events.MedkitUsage)}};
    // Slot 0 goes to EmoteSlot1Use, slot 1 to the enumerator after it, and so on, so the six must
    // stay consecutive. The loop variable is a reference because counter keeps the address of what
    // it is given; a copy would be gone after the loop.
    for (int slot = 0; const int& count : Events.EmoteUsages)
        values[AnalyticStaticParam(static_cast<int>(EmoteSlot1Use) + slot++)] = counter(count);
    return values;
}

// A second call finds the list empty and returns. The flags change before anything is released, so
// handlers that run meanwhile raise no more status events. The entities are disposed under a
// guard, so that an exception there doesn't keep the systems below from being disposed.
void MatchFacade::Dispose() {
    if (_disposables.IsEmpty()) return;
    _isComplete = false;
    _isFinished = true;
    _disposables.Dispose();
    InputProvider.Enable(false);
    Log::Guard([this] { Entities.Dispose(); });
    Heroes.Dispose();
    AimTarget.Dispose();
    Taunts.Dispose();
    CurrentTarget.Dispose();
}

} // namespace Quarvel
