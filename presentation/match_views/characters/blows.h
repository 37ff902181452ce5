// What his own shots and others' hits do to the body of a hero who is seen: quickly out, and slowly back. It
// changes what is drawn, and nothing else.
#pragma once

#include "presentation/match_views/characters/limb.h"

namespace Quarvel {

/// How bright a hit makes him that costs a share of his health: 1 is white.
float FlashOfHit(float share);
/// What is left of that so many seconds later.
float ShareOfFlash(float since);

class Blows {
public:
    /// His weapon pushes back, by so many kicks of an ordinary rifle.
    void Shoot(float kicks);
    /// It goes that way, seen from him, and costs a share of his health. Returns how hard it throws him:
    /// not at all right after one as hard, or a barrage would make him tremble.
    float Hit(glm::vec3 way, float share);
    /// As the burst of a hit is seen on him. A hard one does so by itself.
    void LightUp(float share);
    /// How far his arms are out from it: a share.
    float Flung() const { return _flung.Now; }
    /// How far his back may give way to them: a share.
    float Bent() const;
    /// How far they have driven him, seen from him, in metres.
    glm::vec3 Driven() const;
    /// How his hips give way to his weapon: with each shot the right one goes back, and while he fires
    /// steadily he sinks into his knees; and so he does while others hit him. His feet stay.
    BonePose Braced() const;

    /// To back, shoulders, head and face.
    void Apply(const CharacterRuntimeInfo& body, float deltaTime);
    /// A free left hand flies out with a shot.
    void FlingFreeArm(const CharacterRuntimeInfo& body) const;
    /// Each hit flings his arms out, and a hard one throws a leg off the floor, too, which is seen from any
    /// side and from afar. He falls to that side: 1 is his right. By a share, and his weapon by one of that.
    void ThrowOpen(const CharacterRuntimeInfo& body, float side, float share, float weapon) const;

private:
    /// The way that steady fire or a hard hit drives him, as long as he shrinks from it: up to 1.
    glm::vec3 Cringe() const;
    void StandOpen(const CharacterRuntimeInfo& body, float side, float share) const;
    void Flash(const CharacterRuntimeInfo& body) const;

    /// Follows a push that fades, at any rate of pictures alike.
    template<class Value>
    struct Spring {
        Value Push{}, Now{};
        void Follow(float quick, float slow, float deltaTime) {
            const float left = std::exp(-slow * deltaTime), kept = std::exp(-quick * deltaTime);
            Now = kept * Now + quick / (quick - slow) * (left - kept) * Push;
            Push *= left;
        }
    };

    Spring<float> _kick, _shake;
    float _heft = 1;                 // of the last shot: the heavier, the slower he is back
    Spring<float> _burst;            // adds up over many shots
    Spring<float> _flung;            // by hits; under fire he hardly closes up in between
    Spring<glm::vec3> _torso, _head; // axes, as long as the turn about them in radians
    Spring<glm::vec3> _driven;       // metres
    float _side = 1;                 // to which the next blow turns him
    glm::vec3 _way{0};               // of the last hit that threw him
    float _nears = 0;                // how far that is towards the eye
    float _power = 0, _since = 10;   // of the last hit that threw him, and seconds since
    float _lost = 0;                 // of his health since
    float _held = 0;                 // seconds for which he stays bent
    glm::vec3 _thrown{0};            // by the last hard one, as long as a share
    float _open = 10;                // seconds since
    float _trembling = 0;            // seconds
    float _flash = 0;                // how bright the last hit made him
    float _lit = 10;                 // seconds since
};

} // namespace Quarvel
