// Views of players and of whose side their heroes are on.
#include "client/services/input/input_service.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/small_texts.h"
#include "client/view_components/widgets/countdown_component.h"
#include "engine/math/rotation.h"
#include "engine/math/steering.h"
#include "engine/rendering/closeness.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"
#include "presentation/match/open_windows.h"
#include "presentation/match_views/characters/character_view.h"
#include "presentation/match_views/characters/footing.h"
#include "presentation/match_views/effects/behind_local_hero.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

/// Lets the local player steer while he lives, and shows whether he does. A match has exactly one.
class PlayerViewOutputComponent final : public MatchView {
public:
    PlayerViewOutputComponent() : MatchView(Target::LocalPlayer) {
        _player.On<"State">([this](PlayerState state) { SetState(state); });
        _player.On<"RespawnTime">([this](int seconds) {
            Count();
            const bool isAwaited = _player.Last<"State">() != PlayerState::Wait && !IsCatchingUp();
            if (_state && seconds == 0 && isAwaited) _state->PlayState("Coming"); // in a second
        });
        _respawn.On<"RespawnRotation">([this](float angle) { Facade().InputProvider.ResetRotation(angle); });
    }

private:
    void Init() override {
        TrySet(_state, "HideInfoButton");
        Join(UpdateGroup::OtherLogic, [this] {
            if (Facade().IsBack()) LookAhead();
        });
        // Not in a group of the match: those rest while the line is down.
        Disposables += MainLoop().On(Phase::Update, [this] {
            Use<InputService>().WantPointer(_player.Last<"State">() == PlayerState::Live &&
                                            !IsWindowOpen(Services()));
        });
    }
    void OnDisposing() override { Use<InputService>().WantPointer(false); }

    /// Somebody else may have turned his hero while the line was down. The match says so only some frames
    /// after it shows him.
    void LookAhead() {
        const BaseEntityView* body = Facade().BodyOf(EntityNetworkId());
        if (_player.Last<"State">() != PlayerState::Live || !body || body->RuntimeInfo()->IsRagdoll) return;
        Facade().InputProvider.ResetRotation(Math::ToEuler(body->Object().Rotation()).y);
    }

    void SetState(PlayerState state) {
        const bool isLive = state == PlayerState::Live;
        const bool isFalling = state == PlayerState::Respawn && !IsCatchingUp();
        TrySet(_state, isLive ? "Live" : isFalling ? "Fallen" : "NoLive");
        if (isLive || state == PlayerState::Wait)
            TrySet(_state, isLive ? "ShowInfoButton" : "WaitPlayers");
        else if (_state)
            _state->PlayState(state == PlayerState::FirstSpawn ? "StartIn" : "RespawnIn");
        if (_state && state == PlayerState::Respawn && !IsCatchingUp()) _state->PlayState("Down");
        Count();
        Facade().InputProvider.Enable(isLive);
        if (isLive) Facade().Events.SetPeek();
        Facade().SetGameStatus(state != PlayerState::Wait && state != PlayerState::FirstSpawn);
    }

    /// The seconds come without their fractions. "Go!", in place of 0, is said when he can.
    void Count() {
        PlayerState state = _player.Last<"State">();
        if (!_countdown || state == PlayerState::Wait) return;
        _countdown->SetValue(state == PlayerState::Live ? 0 : _player.Last<"RespawnTime">() + 1);
    }

    Ref<StateComponent> _state;
    Ref<CountdownComponent> _countdown;
    FIELDS(PlayerViewOutputComponent, _state, _countdown);

    Watch<IPlayerOutputComponent> _player{*this};
    Watch<IRespawnOutputComponent> _respawn{*this};
};
REGISTER_CONTENT(PlayerViewOutputComponent);

/// Gives a hero or his ragdoll the materials of his side, a ring of its colour under his feet, and some dark
/// there. It stands before the views that add materials.
class CharacterTeamViewComponent final : public MatchView {
    void Init() override {
        const Renderer::MaterialList& materials = IsLocal()    ? _ownMaterials
                                                  : IsAllied() ? _allyMaterials
                                                               : _enemyMaterials;
        for (const auto& renderer : Ref(Object().Find<BaseBodyView>())->RuntimeInfo()->MainRenderers())
            renderer->Materials = materials;
        if (!_ring) return;
        _footing = Object().Find<Footing>();
        _level = Object().Scene()->Top.FindInTree<LevelDressing>();
        _shown = 0;
        if (!IsLocal() && _othersCircle) {
            _ring->Model = _othersCircle;
            _ring->Materials.resize(1); // walls hide it
        }
        _ring->Overrides.SetColor("_TeamColor", materials.at(0)->GetColor("_TeamColor"));
        Join(UpdateGroup::LateOtherLogic, [this] {
            const std::vector<glm::vec3> others = IsLocal() ? std::vector<glm::vec3>() : OthersPlaces();
            PlaceRing(others);
            if (!IsLocal()) Recede(others);
        });
    }

    /// Below him, however he is turned. It fades with him.
    void PlaceRing(const std::vector<glm::vec3>& others) {
        constexpr float fading = 0.15f; // seconds
        const bool isSeen = _footing->IsOnFeet() && !_invisible.Last<"InvisibleEnabled">();
        _shown = Math::Clamp01(_shown + (isSeen ? FrameTime() : -FrameTime()) / fading);
        _ring->SetEnabled(_shown > 0 && !Facade().Match().GetResult());
        const glm::vec3 middle = Object().Position() + ShownBehind(Object().Find<BaseBodyView>());
        const float visibility = _shown * VisibilityOfFigure(middle, IsAllied());
        _ring->Overrides.SetColor("_Color", Color::White.WithAlpha(0.85f * ShareOfRing(others) * visibility));
        // In his ragdoll's place he goes on, but isn't shown.
        if (_level && Object().IsActive()) _level->Shade(middle - Math::Up, 0.8f, visibility);
        _ring->Object().SetPosition(middle - Math::Up);
        _ring->Object().SetRotation(Math::Identity);
    }

    /// Nobody learns from this where a veiled hero is.
    std::vector<glm::vec3> OthersPlaces() const {
        std::vector<glm::vec3> places;
        for (int player : Facade().Helper.PlayerIds()) {
            const BaseEntityView* body = Facade().BodyOf(player);
            if (!body || &body->Object() == &Object() || !body->Object().IsActive()) continue;
            const auto* other = body->Object().Find<BehindLocalHeroView>();
            if (other && !other->IsVeiled()) places.push_back(body->Object().Position());
        }
        return places;
    }

    /// Rings that lie across each other would be a tangle.
    float ShareOfRing(const std::vector<glm::vec3>& others) const {
        constexpr float apart = 1.9f, least = 0.25f; // metres; a share
        float nearest = apart;
        for (const glm::vec3& place : others)
            nearest = std::min(nearest, glm::distance(place, Object().Position()));
        return std::lerp(least, 1.f, nearest / apart);
    }

    /// Whoever has another before him in the picture is in shade, or the two would fuse.
    void Recede(const std::vector<glm::vec3>& others) {
        const Camera* camera = Camera::Main();
        if (!camera) return;
        const glm::vec3 eye = camera->Object().Position(), look = Object().Position() - eye;
        const float away = glm::length(look);
        float share = 0;
        for (const glm::vec3& place : others) {
            const float depth = glm::dot(place - eye, look) / away;
            if (depth < 1) continue;
            const glm::vec3 aside =
                glm::inverse(camera->Object().Rotation()) * (away / depth * (place - eye) - look);
            const float apart =
                glm::length(glm::vec2(aside.x, 0.45f * aside.y)); // heroes are higher than wide
            share = std::max(share, (1 - glm::smoothstep(0.5f, 1.1f, apart)) *
                                        glm::smoothstep(0.1f, 0.7f, away - depth));
        }
        const CharacterRuntimeInfo* info = Ref(Object().Find<BaseBodyView>())->RuntimeInfo();
        for (const auto* renderers : {&info->MainRenderers(), &info->OtherRenderers()}) // with his weapon
            for (const auto& renderer : *renderers)
                renderer->Overrides.SetFloat("_Receding", share);
    }

    Renderer::MaterialList _ownMaterials, _allyMaterials, _enemyMaterials;
    Ref<MeshRenderer> _ring;
    Ref<Model> _othersCircle; ///< thinner than that of the local player's hero
    FIELDS(CharacterTeamViewComponent, _ownMaterials, _allyMaterials, _enemyMaterials, _ring, _othersCircle);

    Watch<IEnableInvisibleOutputComponent> _invisible{*this};
    Ref<Footing> _footing;
    Ref<LevelDressing> _level;
    float _shown = 0; // of the ring
};
REGISTER_CONTENT(CharacterTeamViewComponent);

} // namespace Quarvel
