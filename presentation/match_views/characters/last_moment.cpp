// For the last look at a match, whoever is in play stands there, whatever he was doing: those who have won
// jump for joy, the others let their heads and arms hang, and after a draw they stand at ease.
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"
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
            isDrawn ? StandAtEase() : hasWon ? Cheer() : LoseHeart();
            HoldWeaponUp();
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

    void Turn(SkeletonSlot slot, glm::vec3 degrees) const {
        _body->RuntimeInfo()->TryGetTransform(slot)->LocalRotation = Math::FromEuler(degrees);
    }

    /// Against the floor, since his hips go from leg to leg.
    void TurnBack(float forward) const {
        _body->RuntimeInfo()
            ->TryGetTransform(SkeletonSlot::Spine)
            ->SetRotation(Object().Rotation() * Math::FromEuler({forward, 0, 0}));
    }

    void Cheer() const {
        using enum SkeletonSlot;
        const float jump = std::abs(std::sin(7 * *_seconds)), wave = 18 * std::sin(14 * *_seconds);
        _body->RuntimeInfo()->MainBone->LocalPosition.y += 0.35f * jump;
        TurnBack(0);
        Turn(Chest, {-10, 0, 0});
        Turn(Head, {-12, 0, wave});
        Turn(ShoulderLeft, {0, 0, -102 - wave / 2});
        // About itself, so that a shield on it shows its front beside his face
        _body->RuntimeInfo()->TryGetTransform(ShoulderLeft)->LocalRotation *= Math::FromEuler({0, 90, 0});
        Turn(ShoulderRight, {0, 0, 102 - wave / 2});
        Turn(ElbowLeft, {-20, 0, 0});
        Turn(ElbowRight, {-20, 0, 0});
        Turn(ShinLeft, {55 * jump, 0, 0});
        Turn(ShinRight, {40 * jump, 0, 0});
    }

    void LoseHeart() const {
        using enum SkeletonSlot;
        TurnBack(10);
        Turn(Chest, {10, 0, 0});
        Turn(Head, {0, 8 * std::sin(4 * *_seconds), 0});
        HangArms();
    }

    void StandAtEase() const {
        using enum SkeletonSlot;
        TurnBack(0);
        Turn(Chest, {4, 0, 0});
        Turn(Head, {4, 12 * std::sin(3 * *_seconds), 6});
        HangArms();
    }

    /// Beside him, or it would still point at somebody, or into the eye.
    void HoldWeaponUp() const {
        const glm::vec3 aside = Object().Rotation() * Math::Right;
        TurnWeapon(*_body->RuntimeInfo(), Math::Up + 0.5f * aside, 1);
    }

    void HangArms() const {
        using enum SkeletonSlot;
        Turn(ShoulderLeft, {-24, 0, -4});
        Turn(ShoulderRight, {-24, 0, 4});
        Turn(ElbowLeft, {-6, 0, 0});
        Turn(ElbowRight, {-6, 0, 0});
    }

    Ref<BaseBodyView> _body;
    Ref<Material> _line; ///< around each hero then
    FIELDS(LastMomentView, _line);
    std::optional<float> _seconds; // since he has taken his stand
};
REGISTER_CONTENT(LastMomentView);

} // namespace Quarvel
