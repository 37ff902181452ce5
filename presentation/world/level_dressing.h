// Makes the look of a level from its collision shapes, so that what is seen is what blocks. It stands at the
// world's origin. content/Looks/Moods has one for each mood, and content/README.md tells how a level gets
// one.
#pragma once

#include "engine/graphics/texture.h"
#include "presentation/world/block_dresser.h"
#include "presentation/world/contact_shades.h"
#include "presentation/world/footprints.h"
#include "presentation/world/ground_grid.h"
#include "presentation/world/making_way.h"
#include "presentation/world/open_water.h"

namespace Quarvel {

class LevelDressing : public Engine::SceneComponent, public LevelStyle {
public:
    Engine::Ref<Engine::SceneObject> Level;
    Engine::Ref<Engine::Model> Floor;             ///< what is painted on the ground
    Engine::Ref<Engine::Model> Scenery;           ///< what lies beyond
    Engine::Ref<Engine::Material> GroundMaterial; ///< unless it is ordinary ground
    bool IsGrainy = false; ///< floors have the grain of what they are made of in place of tiles' seams
    Engine::Ref<Engine::Texture> Grain; ///< of these floors, unless it is the usual one
    FIELDS_OF(LevelDressing, LevelStyle, Level, Floor, Scenery, GroundMaterial, IsGrainy, Grain);

    /// Whether a wall or the like stands there. The ground doesn't count.
    bool StandsBetween(const glm::vec3& eye, const glm::vec3& place) const;
    /// Whether something that stands on the floor hides any of the hero whose middle that is.
    bool CoverHides(const glm::vec3& eye, const glm::vec3& hero) const;
    /// Whether heroes see each other, as over low cover. What is above it, such as a pole, stops no shot.
    bool AreInSight(const glm::vec3& hero, const glm::vec3& other) const;
    /// Whether a shot that ends there has hit anything of the level, or loose cover, and not only the air.
    bool StopsShot(const glm::vec3& from, const glm::vec3& end) const;
    /// Whether the camera would see the legs of the hero whose middle that is if it were higher. For his feet
    /// alone it needn't rise.
    bool HidesLegs(const glm::vec3& eye, const glm::vec3& hero) const;
    /// Whether the way leads through an arch or the like, of which some may be before the eye.
    bool LeadsThroughLandmark(const glm::vec3& eye, const glm::vec3& place) const;
    /// The nearest place at that height with so much room around it. What is lower doesn't count.
    glm::vec3 AwayFromWalls(glm::vec3 place, float room) const;
    /// Of the highest floor that isn't above the place.
    std::optional<float> FloorBelow(const glm::vec3& place) const;
    /// Of the floor right below. Landmarks have none that is known.
    std::optional<Engine::Color> ColorBelow(const glm::vec3& place) const;
    /// Darkens the floor around that place in this frame, as something that stands there does. Water isn't
    /// floor.
    void Shade(const glm::vec3& foot, float reach, float power) {
        if (!_water || !_water->Holds(foot)) _shades->Add({foot, power, glm::vec2(reach), glm::vec2(reach)});
    }
    /// Makes way like cover as long as it is there.
    void Add(Engine::MeshRenderer& looseCover);

private:
    void OnCreate() override;
    void OnLateUpdate() override;

    void DressBlocks(const std::vector<LevelBlock>& blocks);
    Engine::MeshRenderer& Show(Engine::Model& model, const std::string& material, Engine::Shadows shadows);
    /// What water mirrors: its banks, upside down below its surface.
    Engine::MeshRenderer& ShowInWater(const std::vector<LevelBlock>& blocks, float surface);
    /// Cover that touches is one piece.
    void JoinCover(const std::vector<LevelBlock>& blocks);
    void Join(int piece, int other);
    void FindLandmarks();
    void DrawMaps(const std::vector<LevelBlock>& blocks, const std::vector<Engine::MeshRenderer*>& floors,
                  const std::vector<Engine::MeshRenderer*>& walls);
    Sight LookFrom(const glm::vec3& eye);
    void MakeWay(const Sight& sight);
    /// Whether anything could be before the player's hero.
    bool MayHide(const Sight& sight) const;
    /// Of what has made way.
    void ShowFootprints();
    /// What stands in the water.
    void SurroundWithFoam();

    LevelModels _models;
    Engine::Model _scenery, _mirrored;
    std::vector<Obstacle> _obstacles; ///< by the number of their block
    GroundGrid _floors;               ///< those of them that one can stand on
    /// The triangles of the models that are floors, once somebody has asked for a colour.
    mutable std::vector<std::pair<const Engine::MeshData*, GroundGrid>> _colors;
    std::vector<Garland> _garlands;
    std::vector<Landmark> _landmarks;
    std::vector<LooseCover> _looseCover;
    glm::vec3 _eye{0};                                             ///< where it was in the last frame
    std::unique_ptr<Engine::Texture> _paint, _lamplight, _heights; ///< maps of the level
    /// By the number of a block: how far it has sunk, how low it stands, and how high it leads.
    std::vector<std::array<std::uint8_t, 4>> _blocks;
    std::unique_ptr<Engine::Texture> _blockMap; ///< the same
    std::unique_ptr<Engine::Texture> _aimEnds;
    Engine::Ref<ContactShades> _shades;
    Engine::Ref<Footprints> _footprints;
    std::map<int, ContactShade> _footings; ///< of cover, by the numbers of its blocks
    Engine::Ref<OpenWater> _water;         ///< null where nobody wades
};

} // namespace Quarvel
