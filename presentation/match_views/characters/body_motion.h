// What a hero's body does on top of his clips: he runs and waits in his own manner, keeps his balance, acts
// his abilities out, feels blows, and points his weapon. It changes what is drawn, and nothing else.
#pragma once

#include <functional>

#include "presentation/match_views/characters/balance.h"
#include "presentation/match_views/characters/bearing.h"
#include "presentation/match_views/characters/blows.h"
#include "presentation/match_views/characters/exertion.h"
#include "presentation/match_views/characters/flight.h"
#include "presentation/match_views/characters/foothold.h"
#include "presentation/match_views/characters/gait.h"
#include "presentation/match_views/characters/inertia.h"
#include "presentation/match_views/characters/jolt.h"
#include "presentation/match_views/characters/recoil.h"
#include "presentation/match_views/characters/vigour.h"
#include "presentation/match_views/characters/weapon_aim.h"
#include "presentation/match_views/characters/weapon_view_settings.h"

namespace Quarvel {

class BodyMotion {
public:
    /// How he stands at this moment.
    struct State {
        glm::vec2 Way{0}; ///< he runs right and forward, by shares of the usual run
        bool IsGrounded = true;
        bool IsRising = false; ///< from the floor
        bool IsDashing = false;
        bool IsOnJet = false; ///< while he flies
        bool IsBall = false;
        bool IsFiring = false;
        float FreeHands = 1;             ///< less while an ability has them
        std::optional<glm::vec3> Target; ///< of his weapon
        glm::vec3 Floor{0, 1, 0};        ///< its normal below him
    };

    BodyMotion() = default;
    /// He begins with it in his hand, or with null, and as if he had been seen for so many seconds: two of a
    /// kind would breathe as one.
    BodyMotion(const WeaponViewSettings* weapon, float seen)
        : _weapon(weapon), _vigour(0.37f * seen), _seen(seen) {}

    /// Whether something solid is between two places.
    std::function<bool(const glm::vec3&, const glm::vec3&)> IsSolid;
    /// What his abilities ask of it.
    Quarvel::Exertion Exertion;
    void Shoot(const glm::vec3& at) { _shot = at; }
    /// He loses a share of his health to who attacks him in the same frame. Whoever isn't known stands before
    /// him.
    void Hurt(float share) { _lost += share; }
    void SetAttacker(const glm::vec3& place) { _attacker = place; }
    /// A hit is seen on him that costs such a share.
    void LightUp(float share) { _blows.LightUp(share); }
    /// In the next frame he begins anew, but has just had this speed.
    void Brake(const glm::vec3& speed) { _balance.Reset(speed); }

    /// Each frame.
    void Follow(const State& state, const Engine::SceneObject& body, float deltaTime);
    /// For a while after his last target he still does.
    bool IsAiming() const { return _aim.IsAiming(); }
    /// His run as it is shown, which follows his way softly.
    glm::vec2 Run() const { return _run; }
    /// Changes the clips' pose of this frame.
    void Apply(const CharacterRuntimeInfo& body, const Gait& gait, const Bearing& bearing, float deltaTime);
    /// After all that poses him in this frame, but before the floor does.
    void Settle(const CharacterRuntimeInfo& body, float deltaTime);
    /// Far from the camera he is drawn larger, and his head, by which one knows him, larger still.
    static void EnlargeFromAfar(const CharacterRuntimeInfo& body);
    /// After it: what his efforts make of his shape.
    void Deform(const CharacterRuntimeInfo& body) const { body.BonesRoot->LocalScale *= _vigour.Shape(); }
    /// In place of Apply, while nobody sees him.
    void Rest();

private:
    void FeelShots(const Engine::SceneObject& body, float deltaTime);
    void FeelHits(const Engine::SceneObject& body);
    bool IsBurning() const { return _weapon && _weapon->IsBeam && _state.IsFiring; }
    float FreeHand() const; // the right one, for his weapon
    bool IsUp() const;
    void HoldWeaponOffWall(const CharacterRuntimeInfo& body, const Engine::SceneObject& muzzle,
                           float deltaTime);
    float Step(const CharacterRuntimeInfo& body) const;

    State _state;
    Engine::Ref<const WeaponViewSettings> _weapon;
    Balance _balance;
    Blows _blows;
    Flight _flight;
    Foothold _foothold;
    Glance _glance;
    WeaponAim _aim;
    Inertia _inertia;
    Jolt _jolt;
    Recoil _recoil;
    Vigour _vigour;
    glm::vec2 _run{0};
    bool _isChanging = false;  // his way
    float _unsteady = 0;       // how far he may lean for that
    glm::vec3 _floor{0, 1, 0}; // as his feet feel it, which is even while they are in the air
    float _upright = 1;        // which his hands follow a little later
    float _tall = 0;           // how far he holds himself upright
    float _onFeet = 0;         // how far he is over his last jump or dash
    float _dashing = 0;        // how far he is in one
    float _curled = 0;         // how far he is into a ball
    float _hands = 1;          // how far they are back from his last ability
    float _acting = 0;         // seconds for which an ability has had his hands
    float _seen = 0;           // seconds
    float _burning = 0;        // seconds since the last kick of his beam
    float _sinceShot = 10;     // seconds
    float _up = 0;             // how far his weapon is in line with his target
    float _inLine = 0;         // and may be, for all else that he does
    float _offWall = 0;        // how far he has his weapon elsewhere, since a wall is before it
    bool _isWallAside = false; // and there
    // Since the last frame
    std::optional<glm::vec3> _shot; // where to
    float _lost = 0;                // of his health
    std::optional<glm::vec3> _attacker;
};

} // namespace Quarvel
