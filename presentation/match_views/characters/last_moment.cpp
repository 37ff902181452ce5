// Once the match is decided, the weapons are silent and the heroes turn to the eye. Those who have won jump
// for joy, the others let their heads and arms hang, and after a draw they stand at ease.
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/characters/character_view.h"
#include "presentation/match_views/characters/weapon_aim.h"
#include "presentation/match_views/characters/weapon_view_settings.h"
#include "presentation/match_views/objects/transform_view.h"

namespace Quarvel {

using namespace Engine;

/// On a hero, after the view that poses him.
class LastMomentView final : public MatchView {
    void Init() override {
        _seconds = 0;
        _body = Object().Find<BaseBodyView>();
        Join(UpdateGroup::Animation, [this] {
            const auto& result = Facade().Match().GetResult();
            if (!result || !Object().IsActive()) return;
            if (_seconds == 0) RestWeapons();
            _seconds += RealFrameTime(); // the match goes on slowly
            // In the match he may still run, but here he stays where he has come to the ground.
            if (_ground.Last<"IsGrounded">()) Object().Find<TransformViewOutputComponent>()->Unbind();
            // Nobody puts back the bones of a hero who isn't seen.
            if (!_body->RuntimeInfo()->IsSeen()) return;
            FaceEye();
            const Team team = Facade().Helper.GetTeam(PlayerNetworkId);
            const bool isDrawn = result->WinnerTeam == Team::Unknown, hasWon = team == result->WinnerTeam;
            if (!isDrawn) _body->RuntimeInfo()->SetMood(hasWon ? Mood::Glad : Mood::Hurt);
            isDrawn ? StandAtEase() : hasWon ? Cheer() : LoseHeart();
            HoldWeaponUp();
        });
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

    void FaceEye() const {
        const Camera* eye = Camera::Main();
        if (!eye) return;
        const glm::vec3 way = eye->Object().Position() - Object().Position();
        const float away =
            Math::DeltaAngle(Math::ToEuler(Object().Rotation()).y, glm::degrees(std::atan2(way.x, way.z)));
        constexpr float aside = 10; // more would hide half of his face
        const float turn = away - glm::clamp(away, -aside, aside);
        SceneObject& pelvis = *_body->RuntimeInfo()->MainBone;
        const glm::quat upright = Math::FromEuler({0, turn, 0}) * Object().Rotation();
        pelvis.SetRotation(Math::Slerp(pelvis.Rotation(), upright, glm::smoothstep(0.f, 0.3f, _seconds)));
    }

    void Turn(SkeletonSlot slot, glm::vec3 degrees) const {
        SceneObject& bone = *_body->RuntimeInfo()->TryGetTransform(slot);
        bone.LocalRotation =
            Math::Slerp(bone.LocalRotation, Math::FromEuler(degrees), Math::Clamp01(5 * _seconds));
    }

    void Cheer() const {
        using enum SkeletonSlot;
        const float jump = std::abs(std::sin(7 * _seconds)), wave = 18 * std::sin(14 * _seconds);
        _body->RuntimeInfo()->MainBone->LocalPosition.y += 0.35f * jump;
        Turn(Spine, {0, 0, 0});
        Turn(Chest, {-10, 0, 0});
        Turn(Head, {-12, 0, wave});
        Turn(ShoulderLeft, {0, 0, -102 - wave / 2});
        Turn(ShoulderRight, {0, 0, 102 - wave / 2});
        Turn(ElbowLeft, {0, 90, 0}); // a shield on it shows its front beside his face
        Turn(ElbowRight, {-20, 0, 0});
        Turn(ShinLeft, {55 * jump, 0, 0});
        Turn(ShinRight, {40 * jump, 0, 0});
    }

    void LoseHeart() const {
        using enum SkeletonSlot;
        Turn(Spine, {10, 0, 0});
        Turn(Chest, {10, 0, 0});
        Turn(Head, {0, 8 * std::sin(4 * _seconds), 0});
        HangArms();
    }

    void StandAtEase() const {
        using enum SkeletonSlot;
        Turn(Spine, {0, 0, 0});
        Turn(Chest, {4, 0, 0});
        Turn(Head, {4, 12 * std::sin(3 * _seconds), 6});
        HangArms();
    }

    /// Beside him, or it would still point at somebody, or into the eye.
    void HoldWeaponUp() const {
        const glm::vec3 aside = _body->RuntimeInfo()->MainBone->Rotation() * Math::Right;
        TurnWeapon(*_body->RuntimeInfo(), Math::Up + 0.5f * aside, Math::Clamp01(5 * _seconds));
    }

    void HangArms() const {
        using enum SkeletonSlot;
        Turn(ShoulderLeft, {-24, 0, -4});
        Turn(ShoulderRight, {-24, 0, 4});
        Turn(ElbowLeft, {-6, 0, 0});
        Turn(ElbowRight, {-6, 0, 0});
    }

    Watch<IGroundedOutputComponent> _ground{*this};
    Ref<BaseBodyView> _body;
    Ref<Material> _line; ///< around each hero then
    FIELDS(LastMomentView, _line);
    float _seconds = 0; // since it was decided
};
REGISTER_CONTENT(LastMomentView);

} // namespace Quarvel
