// How who was knocked down gets up: from the very pose in which he lies, in a way that suits it, and towards
// where he looks in the end. It changes what is drawn, and nothing else.
#pragma once

#include <array>

#include "presentation/match_views/characters/limb.h"
#include "presentation/match_views/characters/thrown.h"

namespace Quarvel {

/// How a body was shown. Other poses begin there.
class FormerPose {
public:
    FormerPose() = default;
    /// The place is one that takes him along if it moves.
    FormerPose(const CharacterRuntimeInfo& body, const glm::vec3& place);
    /// Draws the pose of this frame back to it, by a share. Head, chest and arms may have another one.
    void Hold(const CharacterRuntimeInfo& body, const glm::vec3& place, float share, float above) const;

private:
    static constexpr int Count = static_cast<int>(SkeletonSlot::FootRight) + 1;
    std::array<glm::quat, Count> _turns{}; // by their slots
    BonePose _hips, _held;                 // what he holds may be upside down
};

class Rising {
public:
    Rising() = default;
    /// From how this body is shown, at the place where he is going to stand; or where he is in the air, where
    /// he goes on to kick.
    Rising(const CharacterRuntimeInfo& lying, const glm::vec3& place, std::optional<Sprawl> falls = {});

    bool IsGoingOn() const { return _seconds < Lasts; }
    /// He isn't on the floor yet, and falls on as limp as he was.
    bool Falls() const { return _falls; }
    /// Who still falls goes on as he does, and stays down.
    void KnockDown();
    bool StaysDown() const { return _staysDown; }
    /// He has hardly moved for a moment, and so lies on something. The top of a flight is shorter.
    bool Rests() const { return _still > 0.15f; }
    /// From there he gets up, and makes haste.
    void Land(const CharacterRuntimeInfo& lying, const glm::vec3& place);
    /// Soon he can run again, and he still falls: he is going to land on his feet.
    bool IsLate() const { return _falls && _fallen > 0.95f; }
    void Unfold(const CharacterRuntimeInfo& falling);
    bool Unfolds() const { return _unfolds && IsGoingOn(); }
    /// Of his clips.
    float Pace() const { return !IsGoingOn() ? 1 : _seconds < 0 ? 0 : _pace; }
    /// Of the clips: a value of the parameter StandupState.
    int Way() const { return _way; }
    /// To where the match has him, which may jerk; and so far he is from the floor.
    void Follow(const glm::vec3& place, float height, float deltaTime);
    glm::vec3 Place() const { return _place; }
    /// Until he has turned, he faces as he lies.
    glm::quat Facing(const glm::quat& wanted);
    /// Changes the pose of this frame.
    void Apply(const CharacterRuntimeInfo& body) const;
    /// Once his body is above the floor. He presses a hand on it for as long as it reaches that; and who is
    /// heavy, what he holds, too.
    void PushOff(const CharacterRuntimeInfo& body, bool isHeavy) const;

private:
    /// He comes down flat.
    void Fall(const CharacterRuntimeInfo& body) const;
    /// A hand on a place, which is right of him, above the floor and ahead as he lay. Returns the share to
    /// which it is there.
    float Press(const Limb& arm, const glm::vec3& place, std::optional<glm::quat> turn = {}) const;

    static constexpr float Lasts = 1.2f; // seconds, as its clips do
    enum { FaceDown = 1, FaceUp, Sitting };

    float _seconds = INFINITY, _pace = 1;
    bool _falls = false, _unfolds = false, _staysDown = false;
    float _fallen = 0; // seconds for which he fell
    Sprawl _sprawl;
    float _still = 0; // and for which he has hardly moved
    int _way = FaceUp;
    float _heading = 0, _turn = 0; // degrees; as he lies, and from there to where he looks
    glm::vec3 _place{0}, _start{0};
    FormerPose _lay;
};

} // namespace Quarvel
