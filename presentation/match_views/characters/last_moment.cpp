// Once the match is decided, those who have won jump for joy, and the others let their heads and arms hang.
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/characters/character_view.h"

namespace Quarvel {

using namespace Engine;

/// On a hero, after the view that poses him.
class LastMomentView final : public MatchView {
    void Init() override {
        _seconds = 0;
        _body = Object().Find<BaseBodyView>();
        Join(UpdateGroup::Animation, [this] {
            const auto& result = Facade().Match().GetResult();
            if (!result || result->WinnerTeam == Team::Unknown || !Object().IsActive()) return;
            _seconds += FrameTime();
            // Nobody puts back the bones of a hero who isn't seen.
            if (!_body->RuntimeInfo()->IsSeen()) return;
            const Team team = Facade().Helper.GetTeam(PlayerNetworkId);
            _body->RuntimeInfo()->SetMood(team == result->WinnerTeam ? Mood::Glad : Mood::Hurt);
            team == result->WinnerTeam ? Cheer() : LoseHeart();
        });
    }

    void Turn(SkeletonSlot slot, glm::vec3 degrees) const {
        SceneObject& bone = *_body->RuntimeInfo()->TryGetTransform(slot);
        bone.LocalRotation =
            Math::Slerp(bone.LocalRotation, Math::FromEuler(degrees), Math::Clamp01(5 * _seconds));
    }

    void Cheer() const {
        using enum SkeletonSlot;
        const float jump = std::abs(std::sin(7 * _seconds)), wave = 18 * std::sin(14 * _seconds);
        _body->RuntimeInfo()->MainBone->LocalPosition.y += 0.45f * jump;
        Turn(Chest, {-10, 0, 0});
        Turn(Head, {-12, 0, wave});
        Turn(ShoulderLeft, {0, 0, -150 - wave});
        Turn(ShoulderRight, {0, 0, 150 - wave});
        Turn(ElbowLeft, {-20, 0, 0});
        Turn(ElbowRight, {-20, 0, 0});
        Turn(ShinLeft, {55 * jump, 0, 0});
        Turn(ShinRight, {40 * jump, 0, 0});
    }

    void LoseHeart() const {
        using enum SkeletonSlot;
        Turn(Spine, {16, 0, 0});
        Turn(Chest, {16, 0, 0});
        Turn(Head, {34, 8 * std::sin(4 * _seconds), 0});
        Turn(ShoulderLeft, {-24, 0, -4});
        Turn(ShoulderRight, {-24, 0, 4});
        Turn(ElbowLeft, {-6, 0, 0});
        Turn(ElbowRight, {-6, 0, 0});
    }

    Ref<BaseBodyView> _body;
    float _seconds = 0; // since it was decided
};
REGISTER_CONTENT(LastMomentView);

} // namespace Quarvel
