// For the last look at a match, whoever is in play stands there, whatever he was doing: each cheers or takes
// it in his own way, as he does on the stands, and after a draw they stand at ease.
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/motion/clip.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/characters/bearing.h"
#include "presentation/match_views/characters/character_view.h"
#include "presentation/match_views/characters/weapon_aim.h"
#include "presentation/match_views/characters/weapon_view_settings.h"
#include "presentation/match_views/objects/transform_view.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

/// On a hero, after the view that poses him.
class LastMomentView final : public MatchView {
    void Init() override {
        _seconds.reset();
        _body = Object().Find<BaseBodyView>();
        Disposables += Facade().OnLastLook.Subscribe([this] { TakeStand(); });
        Join(UpdateGroup::Animation, [this] {
            // Nobody puts back the bones of a hero who isn't seen. With the cut he may be.
            if (!_seconds || (*_seconds > 0 && !_body->RuntimeInfo()->IsSeen())) return;
            *_seconds += RealFrameTime(); // the match goes on slowly
            const Team winner = Facade().Match().GetResult()->WinnerTeam;
            const bool isDrawn = winner == Team::Unknown,
                       hasWon = Facade().Helper.GetTeam(PlayerNetworkId) == winner;
            if (!isDrawn) _body->RuntimeInfo()->SetMood(hasWon ? Mood::Glad : Mood::Hurt);
            if (isDrawn) return StandAtEase();
            hasWon ? Cheer() : LoseHeart();
            // Between his gestures he would seem to have frozen.
            _bearing->Wait(*_body->RuntimeInfo(), 0.6f * Done(0.5f, 1), *_seconds);
        });
    }

    /// Who has jumped, flies or is knocked out stands up where he is, and whoever isn't in play stays away.
    void TakeStand() {
        CurrentTargetSystem& bodies = Facade().CurrentTarget;
        const glm::vec3 place = bodies.GetTarget(EntityNetworkId())->RuntimeInfo()->MainBone->Position();
        const bool isInPlay = Facade().Heroes.GetCurrentHeroId(PlayerNetworkId) == EntityNetworkId();
        Object().Find<TransformViewOutputComponent>()->Unbind();
        bodies.Settle(EntityNetworkId(), isInPlay);
        if (!isInPlay) return;
        if (const auto* level = Object().Scene()->Top.FindInTree<LevelDressing>())
            Object().SetPosition(OnFloor(*level, place) + Math::Up);
        Object().Find<IAnimatedBody>()->Stand();
        RestWeapons();
        _won = _victory->Bind(*this);
        _beaten = _defeat->Bind(*this);
        _seconds = 0;
    }

    /// On a slope, that of the higher one: a foot in the floor is seen more than one above it.
    static std::optional<float> FloorOfFeet(const LevelDressing& level, const glm::vec3& place) {
        constexpr float apart = 0.25f, steepest = 0.15f; // metres
        std::optional<float> highest = level.FloorBelow(place);
        const float most = highest.value_or(0) + steepest;
        for (const glm::vec3& way : {Math::Right, Math::Forward, -Math::Right, -Math::Forward})
            if (const auto beside = level.FloorBelow(place + apart * way); beside < most)
                highest = std::max(highest, beside);
        return highest;
    }

    /// Below him, and with room beside the walls there.
    static glm::vec3 OnFloor(const LevelDressing& level, glm::vec3 place) {
        constexpr float room = 0.6f, step = 0.3f; // metres
        for (int tries = 0; tries < 2; tries++) {
            if (const auto floor = FloorOfFeet(level, place)) place.y = *floor + step;
            place = level.AwayFromWalls(place, room);
        }
        return {place.x, place.y - step, place.z};
    }

    /// The server lets the fight go on, but nobody hears or sees any more of it. All heroes are seen.
    void RestWeapons() const {
        for (auto* view : Object().FindAllInTree<BaseAbilitySlotView>(Inactive::Include)) {
            view->BaseAbilitySlotView::Deactivate();
            view->Reveal();
        }
        // Seen so near, a mark around him and his weapon would be a thick band.
        CharacterRuntimeInfo::Renderers marked = _body->RuntimeInfo()->MainRenderers();
        for (const auto* weapon : Object().FindAllInTree<WeaponViewSettings>(Inactive::Include))
            if (weapon->Renderer) marked.emplace_back(weapon->Renderer.Get());
        for (const Ref<Renderer>& renderer : marked)
            renderer->Materials = {renderer->Materials.at(0), _line};
    }

    SceneObject& Bone(SkeletonSlot slot) const { return *_body->RuntimeInfo()->TryGetTransform(slot); }

    void Turn(SkeletonSlot slot, glm::vec3 degrees) const {
        Bone(slot).LocalRotation = Math::FromEuler(degrees);
    }

    /// Beside him, or it would still point at somebody, or into the eye.
    void PointWeapon(const glm::vec3& way) const {
        TurnWeapon(*_body->RuntimeInfo(), Object().Rotation() * glm::normalize(way), 1);
    }

    /// How much is done of what he does between two moments.
    float Done(float start, float end) const { return glm::smoothstep(start, end, *_seconds); }

    /// Upright, whatever his stance is.
    void Stand() const {
        using enum SkeletonSlot;
        constexpr float leg = 0.84f, least = 0.11f, apart = 10, outwards = 16,
                        bend = 8; // metres, and degrees
        const float height = leg * std::cos(glm::radians(apart)) * std::cos(glm::radians(bend));
        Bone(Pelvis).SetRotation(Object().Rotation());
        Bone(Pelvis).LocalPosition = {0, least + height, 0};
        for (const auto& [side, thigh, shin, foot] : {std::tuple(-1.f, ThighLeft, ShinLeft, FootLeft),
                                                      std::tuple(1.f, ThighRight, ShinRight, FootRight)}) {
            Bone(thigh).LocalRotation =
                Math::FromEuler({0, 0, side * apart}) * Math::FromEuler({-bend, side * outwards, 0});
            Turn(shin, {2 * bend, 0, 0});
            Bone(foot).SetRotation(Object().Rotation() * Math::FromEuler({0, side * outwards, 0}));
        }
    }

    void Cheer() const {
        Stand();
        _won->Show(*_seconds, Done(0, 0.2f));
    }

    void LoseHeart() const {
        const float begun = Done(0, 0.15f);
        Stand();
        _beaten->Show(*_seconds, begun);
        // The eye is higher than before the stands.
        Bone(SkeletonSlot::Head).LocalRotation *= Math::FromEuler({-22 * begun, 0, 0});
    }

    void StandAtEase() const {
        using enum SkeletonSlot;
        Bone(Spine).SetRotation(Object().Rotation()); // his hips go from leg to leg
        Turn(Chest, {4, 0, 0});
        Turn(Head, {4, 12 * std::sin(3 * *_seconds), 6});
        Turn(ShoulderLeft, {-24, 0, -4});
        Turn(ShoulderRight, {-24, 0, 4});
        Turn(ElbowLeft, {-6, 0, 0});
        Turn(ElbowRight, {-6, 0, 0});
        PointWeapon({0.5f, 1, 0});
    }

    Ref<BaseBodyView> _body;
    Ref<Material> _line; ///< around each hero then
    Ref<IClip> _victory, _defeat;
    Ref<Bearing> _bearing;
    FIELDS(LastMomentView, _line, _victory, _defeat, _bearing);
    std::unique_ptr<Playback> _won, _beaten;
    std::optional<float> _seconds; // since he has taken his stand
};
REGISTER_CONTENT(LastMomentView);

} // namespace Quarvel
