#pragma once

#include <optional>

#include "foundation/characters/character.h"

namespace Quarvel {

class LevelDressing;

/// The right hand turns until what it holds points at a place in the world; by a share of the way. The pose
/// below it may lean, kick or run.
void PointWeapon(const CharacterRuntimeInfo& body, const Engine::SceneObject& muzzle, glm::vec3 target,
                 float share);

/// Whatever the right hand holds now points that way.
void TurnWeapon(const CharacterRuntimeInfo& body, const glm::vec3& way, float share);
/// Of the right hand above the floor, for who leans on what it holds.
float HeightToLean(const CharacterRuntimeInfo& body);
/// That stands on its end below the hand, by a share. He takes a long one nearer to the end.
void LeanOnWeapon(const CharacterRuntimeInfo& body, float share);
/// The nearer he is to lying, the more it lies beside him, and none of it over or in his body.
void LayWeaponAside(const CharacterRuntimeInfo& body, const LevelDressing& floors);
/// It lies on its side, by a share.
void RollWeapon(const CharacterRuntimeInfo& body, float share);
/// However thick it is, none of it is in the floor. It also sinks down to it, by a share.
void KeepWeaponAboveFloor(const CharacterRuntimeInfo& body, const LevelDressing& floors, float sinks = 0);

/// Where a hero wants to point his weapon. For a while after his last target he still aims, and comes to
/// point straight ahead.
class WeaponAim {
public:
    /// While an ability has his hands, that while doesn't pass.
    void Follow(const Engine::SceneObject& body, std::optional<glm::vec3> target, bool isDashing,
                float freeHands, float deltaTime);
    /// Seconds for which he is ready for another shot, after one or after his last target.
    static constexpr float Ready = 1.5f;
    /// Seconds after a shot, within which he has turned to where it goes.
    static constexpr float Shooting = 0.08f;
    /// A shot goes there in this frame, whatever he has aimed at.
    void Shoot(const Engine::SceneObject& body, const glm::vec3& place);
    bool IsAiming() const { return _aims; }
    /// Of the way there.
    float Share() const { return _share; }
    glm::vec3 PlaceFrom(const Engine::SceneObject& body) const;
    /// To his right, in radians.
    float Aside() const { return std::atan2(_target.x, _target.z); }

private:
    glm::vec3 _target{0};     // seen from him
    float _sinceTarget = 100; // seconds
    float _sinceShot = 100;
    bool _aims = false;
    float _share = 0;
};

} // namespace Quarvel
