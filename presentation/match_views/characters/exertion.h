// How the whole body takes part in what an ability asks of the hands: it winds up, strikes and comes back,
// and leans against what he holds from afar. It also answers what happens to him. It changes what is drawn,
// and nothing else.
#pragma once

#include "engine/scenes/assets.h"
#include "foundation/characters/animation_parameters.h"
#include "foundation/characters/character.h"

namespace Quarvel {

enum class Reaction {
    Catch,   ///< something flies into his free hand
    Triumph, ///< what he stood for is his
};

struct Casts;

class Exertion {
public:
    /// With the clip of the hands that this trigger starts, if it's one of an ability. He has his own way
    /// with some, which has to outlive this.
    void Begin(EAnimationParameter trigger, const Casts& own);
    /// In this frame he holds on to something in the world, whose weight he leans against; or it draws him.
    void HoldOn(glm::vec3 place, bool drawsHim);
    /// In this frame his weapon pushes him back.
    void Withstand() { _isPushed = true; }
    /// In this frame he stands and has somebody to shoot at.
    void StandToShoot() { _isShooting = true; }
    /// Unless an ability keeps him busy.
    void React(Reaction reaction);
    /// Where the left hand goes when he raises it, seen from the floor below him.
    static constexpr glm::vec3 Raised{-0.6f, 2.1f, 0.1f};

    /// Hips, back and knees. Who stands sets his feet for it, by a share.
    void Apply(const CharacterRuntimeInfo& body, float standing, float deltaTime);
    /// The left hand to what he holds, and the right one out for his balance, by a share.
    void Reach(const CharacterRuntimeInfo& body, float balancing) const;
    /// What he holds goes in a wide bow from above his right shoulder to his left, through whoever stands
    /// before him.
    void Strike(const CharacterRuntimeInfo& body) const;
    /// How far he is beside himself with it.
    float Striking() const;
    /// How far the left hand is on its way.
    float Reaching() const { return _reach; }

    struct Posture {
        glm::vec3 Turn{0};  // of the hips, in degrees: forward, to the right, and over to the left
        glm::vec3 Shift{0}; // of the hips, in metres
        glm::vec2 Feet{0};  // how much further apart, and the left one ahead
        FIELDS(Posture, Turn, Shift, Feet);
    };
    /// The seconds are those of the hands' clip.
    struct Gesture {
        float WoundUp = 0.14f, Over = 0.45f;
        Posture WindUp, Strike;
        FIELDS(Gesture, WoundUp, Over, WindUp, Strike);
    };

private:
    Posture Wanted(const CharacterRuntimeInfo& body);
    /// He has weight: he starts softly, goes a little beyond it, and settles.
    void SwingTo(const Posture& wanted, float frequency, float deltaTime);

    const Gesture* _gesture = nullptr;
    Posture _now, _speed;
    float _time = 0;     // since the gesture began
    glm::vec3 _held{0};  // in the world
    bool _holds = false; // in this frame
    bool _drawsHim = false;
    bool _raisesHand = false; // rather than reaches there
    float _holding = 0;       // seconds
    bool _isPushed = false;   // in this frame
    float _withstanding = 0;  // seconds
    bool _isShooting = false; // in this frame
    float _shooting = 0;      // seconds
    float _reach = 0;
    float _swung = INFINITY; // seconds since he began to strike
};

/// What a hero's body does with his two abilities.
struct Casts : Engine::Asset {
    Exertion::Gesture Ability1, Ability2;
    FIELDS(Casts, Ability1, Ability2);
};

} // namespace Quarvel
