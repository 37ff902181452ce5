// Hair, cloth and whatever else hangs loosely on a model. It swings behind the model's motion, for the eye
// only.
#pragma once

#include "foundation/characters/character.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Keeps springs out of the body, except skirts.
struct SpringCollider {
    Engine::Ref<Engine::SceneObject> Transform;
    float Radius = 0.1f; // grows with the object
    FIELDS(SpringCollider, Transform, Radius);
};

/// Turns one object about its root, as its tip lags behind the model and swings past.
class SpringBone {
public:
    Engine::Ref<Engine::SceneObject> Transform;
    glm::vec3 Root{0}, Tip{0, -0.1f, 0}; // in the object's frame
    float Reach = 90;                    // it never turns further, in degrees
    float Weight = 1;                    // a heavy one swings more slowly, and for longer
    float Soft = 0;                      // how far it is drawn long and pressed flat as it bounces
    bool IsOnBack = false;               // it swings away from there, and hardly to the sides
    float Threshold = 0;                 // it swings while the manager's dynamic ratio is above
    bool IsSkirt = false;                // the legs are within it
    Engine::Ref<Engine::SceneObject> SadFace;
    glm::vec3 Hanging{0}; // how it is turned while that face shows, in degrees
    FIELDS(SpringBone, Transform, Root, Tip, Reach, Weight, Soft, IsOnBack, Threshold, IsSkirt, SadFace,
           Hanging);

    float Stiffness = 0;
    float Drag = 0;

    /// The wind of his own run comes in gusts, too: this one is so strong, from -1 to 1.
    void UpdateSpring(float deltaTime, std::span<const SpringCollider> colliders, glm::vec3 wind = {},
                      float gust = 0);
    /// The next update starts from rest.
    void Stop() { _motion.reset(); }

private:
    struct Place {
        glm::vec3 Position;
        glm::quat Rotation;
        glm::vec3 Scale;
    };
    struct Motion {
        glm::vec3 RestTip;             // where the tip belongs, in the world
        glm::vec3 Offset{0}, Speed{0}; // of the tip: from there, and in the world
    };
    /// A share, for how it lies in the world.
    float DrawnLong(const glm::vec3& arm) const;

    std::optional<Place> _rest; // since the first update
    std::optional<Motion> _motion;
    float _sadness = 0; // a share
};

/// The springs of one model. Chains are listed from their roots to their ends.
class SpringManager : public Engine::SceneComponent {
public:
    struct Settings {
        CharacterStateType StateType = CharacterStateType::Core;
        float DynamicRatio = 1; // 0: nothing swings
        float Stiffness = 60;   // how strongly a tip is drawn to its place
        float Drag = 4;         // how strongly the air holds it: it trails behind, and comes to rest
        FIELDS(Settings, StateType, DynamicRatio, Stiffness, Drag);
    };

    std::vector<SpringBone> Bones;
    std::vector<SpringCollider> Colliders;
    std::vector<Settings> States;
    FIELDS(SpringManager, Bones, Colliders, States);

    /// Null if nothing hangs on him.
    static SpringManager* Of(const CharacterRuntimeInfo& body);
    /// Chooses the settings for where the model is shown.
    void SetState(CharacterStateType type);
    /// Hands the settings to the bones once more.
    void UpdateParameters();
    /// Until the next frame this wind, in metres a second, blows in gusts.
    void Blow(const glm::vec3& wind) { _wind = wind; }
    /// One frame. Nothing moves before a state was set.
    void UpdateDynamics(float deltaTime);

private:
    void OnEnable() override;
    void OnDisable() override;

    std::optional<std::size_t> _state;
    glm::vec3 _wind{0};
    float _time = 0; // seconds
};

} // namespace Quarvel::Gameplay::Core::Logic
