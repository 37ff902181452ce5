#include "presentation/match_views/camera/look_over.h"

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/time/frame_loop.h"
#include "foundation/characters/character.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/effects/behind_local_hero.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

bool HasBurst(const BaseEntityView* body) {
    const CharacterRuntimeInfo* info = body ? body->RuntimeInfo() : nullptr;
    return info && info->IsRagdoll && std::ranges::none_of(info->MainRenderers(), [](const auto& renderer) {
               return renderer->IsRunning();
           });
}

void Glide::Follow(float wanted, float speed, float smoothTime, bool isCut) {
    _goal = isCut ? wanted : Math::MoveTowards(_goal, wanted, speed * FrameTime());
    if (isCut) _velocity = 0;
    _value = isCut ? wanted : Math::SmoothDamp(_value, _goal, _velocity, smoothTime, 10, FrameTime());
}

LookOver::Rise LookOver::RiseOver(const MatchFacade& match, const glm::vec3& hero, float yaw) const {
    constexpr float whole = 1.8f, far = 9; // metres
    // Who has come close may step aside a little, or fall, before this ends.
    const bool isRaised = _wanted.Height > 0;
    const glm::vec3 reach = isRaised ? glm::vec3(2.5f, 3, far + 1) : glm::vec3(1.3f, 3, far);
    Rise rise;
    for (int player : match.Helper.PlayerIds()) {
        const BaseEntityView* body = match.BodyOf(player);
        if (!body || !body->Object().IsActive() || match.IsAllied(player)) continue;
        const bool isDown = body->RuntimeInfo()->IsRagdoll;
        const glm::vec3 place =
            isDown ? body->RuntimeInfo()->MainBone->Position() : body->Object().Position();
        glm::vec3 way = Math::FromEuler({0, -yaw, 0}) * (place - hero);
        way.z /= std::max(1 - 0.7f * way.y, 0.3f); // who is lower is hidden from further away
        if (way.z < 0 || glm::any(glm::greaterThan(glm::abs(way), reach))) continue;
        auto* seen = body->Object().Find<BehindLocalHeroView>();
        const bool isOut = body->RuntimeInfo()->IsKnockedOut; // who is only down gets up soon
        if (isDown ? (isRaised || !isOut) && !HasBurst(body) : seen && seen->IsInSightOf(hero))
            rise =
                std::ranges::max(rise, Rise{whole / std::max(way.z, whole), place - hero}, {}, &Rise::Height);
    }
    return rise;
}

float LookOver::RiseOverLevel(const MatchFacade& match, const glm::vec3& hero, bool isCut, Eye eyeAt) {
    constexpr float most = 0.6f, step = 0.1f; // higher up, one would see too little of what is ahead
    constexpr float patience = 0.2f;          // seconds: he may only run past it
    if (!_level) _level = match.Environment.Object().FindInTree<LevelDressing>(Inactive::Include);
    if (!_level) return 0;
    _hidden = _level->HidesLegs(eyeAt(0, Aside()), hero) ? _hidden + (isCut ? 1 : FrameTime()) : 0;
    float height = 0;
    while (_hidden > patience && height < most && _level->HidesLegs(eyeAt(height, Aside()), hero))
        height += step;
    return height;
}

/// Whom he aims at would stand right behind him in the picture. To his right, one also sees his weapon point
/// there and his shots leave it; so he is on the left only while others would hide behind the hero there.
void LookOver::ChooseSide(const MatchFacade& match, bool isFighting, Eye eyeAt) {
    constexpr float rest = 1, calm = 3; // seconds
    constexpr float better = 0.25f;     // a share of an enemy
    auto hiddenFrom = [&](float side) {
        float hidden = 0;
        for (int player : match.Helper.PlayerIds()) {
            const BaseEntityView* body = match.BodyOf(player);
            auto* seen =
                body && body->Object().IsActive() ? body->Object().Find<BehindLocalHeroView>() : nullptr;
            if (seen) hidden += seen->ShareHidden(eyeAt(Height(), side));
        }
        return hidden;
    };
    _untilOtherSide -= FrameTime();
    _untilMiddle = isFighting ? calm : _untilMiddle - FrameTime();
    if (_untilMiddle <= 0) {
        _side = 0;
    } else if (_untilOtherSide <= 0 && (isFighting || _side != 0)) {
        const float side = hiddenFrom(1) > hiddenFrom(-1) + (_side < 0 ? 0 : better) ? -1.f : 1.f;
        if (side != _side) _untilOtherSide = rest;
        _side = side;
    }
}

void LookOver::Follow(const MatchFacade& match, const std::optional<glm::vec3>& hero, float yaw, bool isCut,
                      Eye eyeAt) {
    constexpr float rest = 1;  // seconds: it doesn't go up and down with each step
    constexpr float close = 5; // metres: cover hides those further away
    Rise rise = hero ? RiseOver(match, *hero, yaw) : Rise();
    if (hero) rise.Height = std::max(rise.Height, RiseOverLevel(match, *hero, isCut, eyeAt));
    _untilLowered -= FrameTime();
    if (rise.Height >= _wanted.Height || _untilLowered <= 0 || !hero) {
        _wanted.Height = rise.Height;
        _untilLowered = rest;
    }
    if (!hero) _untilMiddle = 0;
    ChooseSide(match, rise.ToEnemy != glm::vec3(0) || match.AimTarget.IsAiming(), eyeAt);
    if (glm::length(rise.ToEnemy) > close) rise.ToEnemy = {};
    if (rise.Height > 0 || _wanted.Height == 0) _wanted.ToEnemy = rise.ToEnemy;
    _height.Follow(_wanted.Height, 1.2f, SmoothTime, isCut);
    _aside.Follow(_side, 2.5f, 0.2f, isCut);
}

} // namespace Quarvel
