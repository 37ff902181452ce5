// Makes the look of a level from its collision shapes, so that what is seen is what blocks. It stands at the
// world's origin. content/Looks/Moods has one for each mood, and content/README.md tells how a level gets
// one.
#pragma once

#include "engine/graphics/texture.h"
#include "engine/rendering/renderer.h"
#include "presentation/world/block_dresser.h"

namespace Quarvel {

class LevelDressing : public Engine::SceneComponent, public LevelStyle {
public:
    Engine::Ref<Engine::SceneObject> Level;
    Engine::Ref<Engine::Model> Floor;             ///< what is painted on the ground
    Engine::Ref<Engine::Model> Scenery;           ///< what lies beyond
    Engine::Ref<Engine::Material> GroundMaterial; ///< unless it is ordinary ground
    FIELDS_OF(LevelDressing, LevelStyle, Level, Floor, Scenery, GroundMaterial);

    /// Whether a wall or the like stands there. The ground doesn't count.
    bool StandsBetween(const glm::vec3& eye, const glm::vec3& place) const;
    /// Whether the way leads through an arch or the like, of which some may be before the eye.
    bool LeadsThroughLandmark(const glm::vec3& eye, const glm::vec3& place) const;
    /// The nearest place at that height with so much room around it. What is lower doesn't count.
    glm::vec3 AwayFromWalls(glm::vec3 place, float room) const;
    /// Of the highest floor that isn't above the place.
    std::optional<float> FloorBelow(const glm::vec3& place) const;

private:
    void OnCreate() override;
    void OnLateUpdate() override;

    /// A block, which makes way for the player's hero while it would hide him.
    struct Obstacle {
        LevelBlock Block; ///< as large as it looks
        BlockMotion Motion;
        float Window = 0;                        ///< how far it is open, in metres about him
        float Sunk = 0;                          ///< 1: altogether
        float Top = 0;                           ///< where one can stand, which may be below its roof
        float Stooped = 0;                       ///< so far sunk, its roof is no higher than that
        bool Opens = true;                       ///< instead of sinking
        std::vector<Engine::SceneObject*> Bones; ///< of what moves
    };

    /// What hangs in the air. A landmark fades as a whole, or opens a window if it has one; of a garland goes
    /// what is in the way, and behind the hero all.
    struct Garland {
        Engine::MeshRenderer* Renderer = nullptr;
        LevelBlock Place;
        bool IsLandmark = false;
        float Window = 0; ///< metres about the hero, or 0
        float Left = 1;   ///< down to -1 for a garland
    };

    void Hang(Engine::MeshRenderer& renderer, bool isLandmark);
    Engine::MeshRenderer& Show(Engine::Model& model, const std::string& material, Engine::Shadows shadows);
    /// Whether he lies on the floor, knocked down or dead.
    bool IsDown(const glm::vec3& hero) const;
    void DrawMaps(const std::vector<LevelBlock>& blocks);
    /// Where walls stop the player's shots.
    void EndAimCone();
    void Open(Obstacle& obstacle, std::size_t number, float window, float time);

    LevelModels _models;
    Engine::Model _scenery;
    std::vector<Obstacle> _obstacles; ///< by the number of their block
    std::vector<Garland> _garlands;
    glm::vec3 _eye{0}; ///< where it was in the last frame
    std::unique_ptr<Engine::Texture> _paint, _heights, _windows, _feet, _aimEnds;
    std::vector<Engine::MeshRenderer*> _floors;
    /// What has blocks that open, and the material for these.
    std::vector<std::pair<Engine::MeshRenderer*, Engine::Ref<Engine::Material>>> _opening;
};

} // namespace Quarvel
