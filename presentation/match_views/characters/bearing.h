// How a hero bears himself while he has nothing to aim at: how he carries what he holds, and how he waits. It
// changes what is drawn, and nothing else.
#pragma once

#include "engine/scenes/assets.h"
#include "foundation/characters/character.h"

namespace Quarvel {

struct Bearing : Engine::Asset {
    struct Hand {
        glm::vec3 Place{0};        // from the middle of his chest, in metres
        glm::vec3 Pointing{0};     // of what it holds: degrees down, to the right, and about itself;
                                   // none for an empty left hand, which goes on from its arm
        float Pump = 0, Swing = 0; // how far it goes ahead with a step, in metres, and nods, in degrees
        FIELDS(Hand, Place, Pointing, Pump, Swing);
    };
    /// Who stands leans on what he carries, as on a cane.
    struct Prop {
        glm::vec3 Place{0}, Pointing{0}; // of his right hand, and that from the floor below him
        glm::vec3 End{0}; // it is upside down, with this as against its usual place in his hand
        FIELDS(Prop, Place, Pointing, End);
    };

    Hand Right;
    std::optional<Hand> Left;   // without it, both hold the weapon
    std::optional<Hand> Aiming; // the right one; without it, his weapon is at his cheek
    std::optional<Prop> Leaning;
    float Breath = 2;    // seconds
    float Depth = 0.03f; // how far he sinks with it, in metres
    float Shift = 0.06f; // how far his weight goes to one leg, and then to the other, in metres
    float Patience = 4;  // seconds on a leg
    float Astride = 1;   // how far his feet are apart, of the usual
    float Crouch = 0;    // how much lower he stands, in metres
    float Treading = 0;  // how far his feet go to and fro while he hovers, in metres
    float Weight = 1;    // how little blows move him from his place
    FIELDS(Bearing, Right, Left, Aiming, Leaning, Breath, Depth, Shift, Patience, Astride, Crouch, Treading,
           Weight);

    bool IsHeavy() const { return Weight > 1.3f; }

    /// For the first so many seconds he has stood there by a share. His feet stay, unless he treads.
    void Wait(const CharacterRuntimeInfo& body, float share, float seconds) const;
    /// Each hand by a share of its way there. He stands by a share; who runs has his left foot ahead by a
    /// share of a step, or behind.
    void Carry(const CharacterRuntimeInfo& body, float right, float left, float standing, float step) const;
    /// At what is so far to his right, in radians. By a share of the way from there, and with the same step.
    void Aim(const CharacterRuntimeInfo& body, float aside, float share, float step) const;
};

/// Who has stood about for a while looks round, over one shoulder and then over the other.
class Glance {
public:
    void Apply(const CharacterRuntimeInfo& body, bool isIdle, float deltaTime);

private:
    float _idle = 0; // seconds
    float _turn = 0; // degrees to the right
};

} // namespace Quarvel
