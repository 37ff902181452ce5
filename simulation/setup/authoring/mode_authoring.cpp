// The objects that the modes and modifiers of a match need in a level.
#include "simulation/framework/component_authoring.h"
#include "simulation/hazards/laser_data.h"
#include "simulation/setup/authoring/detection_trigger_authoring.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/gem_data.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

/// Where the children of an object stand, if there is one; else what was authored by hand.
std::vector<glm::vec3> PointsBelow(const Ref<SceneObject>& root, const std::vector<glm::vec3>& authored) {
    // The object has priority over the authored list. One without children yields no points at
    // all; the list isn't used as a fallback then.
    if (!root) return authored;
    std::vector<glm::vec3> points;
    // Points come out in the order of the children. For the movable capture point that order is
    // the path, so moving a child among its siblings changes the route.
    for (const auto& child : root->Children())
        points.push_back(child->Position());
    return points;
}

} // namespace

class FlashPointAuthoring : public SceneComponent {
    Ref<SceneObject> Root;
    std::vector<glm::vec3> Points;

    void Bake(Baker& baker) override {
        baker.Use(Placement::Dynamic);
        FlashPointData data;
        for (const glm::vec3& point : PointsBelow(Root, Points))
            data.PointsPositions.Add(point);
        baker.Add(data);
        // Half the points, rounded up: 5 points give 3, 4 give 2, and none give 0. It counts the
        // points held by the component, not those in the source list.
        baker.Add(FlashPointScoreData{static_cast<int>(data.PointsPositions.size() + 1) / 2});
    }

    FIELDS(FlashPointAuthoring, Root, Points);
};
REGISTER_CONTENT(FlashPointAuthoring);

class MovableCapturePointDataAuthoring : public SceneComponent {
    Ref<SceneObject> _pathRoot;
    std::vector<glm::vec3> Points;

    void Bake(Baker& baker) override {
        baker.Use(Placement::Dynamic);
        MovableCapturePointData path;
        for (const glm::vec3& point : PointsBelow(_pathRoot, Points)) {
            // The first point has no predecessor and so adds no distance. Points at 0, 3 and 7
            // along a line give the distances 3 and 4 and a length of 7.
            if (!path.Points.empty()) {
                // Measured before the new point is added, while the last element is still the
                // previous point; afterwards it would be the distance of the point to itself.
                float distance = glm::distance(path.Points[path.Points.size() - 1], point);
                path.Distances.Add(distance);
                path.Length += distance;
            }
            if (!path.Points.Add(point)) break;
        }
        baker.Add(path);
    }

    FIELDS(MovableCapturePointDataAuthoring, _pathRoot, Points);
};
REGISTER_CONTENT(MovableCapturePointDataAuthoring);

/// Marks a part of the level where waves of the laser may begin. Only the place of its object counts.
class LaserFieldAuthoring : public SceneComponent {
public:
    float SizeX = 10;
    float SizeZ = 20;
    float AngleDeg = 45;
    // Content that still calls the second size SizeY is read into SizeZ, so the old name has to
    // stay here.
    FIELDS(LaserFieldAuthoring, SizeX, FIELD_WAS(SizeZ, "SizeY"), AngleDeg);

    LaserField ToField() const {
        // The field lies flat in the level: x and z are kept and the height is dropped. The turn
        // of the object has no effect either; the angle comes from AngleDeg alone, 45 degrees
        // being about 0.785 radians.
        glm::vec3 center = Object().Position();
        return {{center.x, center.z}, {SizeX, SizeZ}, AngleDeg * Math::DegreesToRadians};
    }
};
REGISTER_CONTENT(LaserFieldAuthoring);

class LaserAuthoring : public BaseLogicAuthoring {
    TargetingRulesData _targetingRules;
    Ref<SceneObject> Root; ///< of the fields
    std::vector<LaserField> Fields;

    void Bake(Baker& baker) override {
        baker.Use(Placement::Dynamic);
        // A copy, so that collecting fields from the scene leaves the authored list untouched.
        std::vector<LaserField> fields = Fields;
        if (Root) {
            // With a Root the authored fields are dropped entirely, not merged, even if no field
            // is found below it.
            fields.clear();
            // Searches the whole tree, so fields may be nested in groups, unlike the points above,
            // which must be children of their root.
            for (auto* field : Root->FindAllInTree<LaserFieldAuthoring>())
                fields.push_back(field->ToField());
        }
        LaserData data;
        for (const LaserField& field : fields)
            data.Fields.Add(field);
        baker.Add(data);
        baker.Add(_targetingRules);
    }
    // Adds detection to the created entity, as its counterpart to the targeting rules from the
    // bake.
    void Init(const NewEntity& laser) override { AddDetection(laser, true); }

    FIELDS(LaserAuthoring, _targetingRules, Root, Fields);
};
REGISTER_CONTENT(LaserAuthoring);

class GemGrabModeDataAuthoring : public SceneComponent {
    float SpawnHeight = 1;
    float MaxSpawnRadius = 3.3f;

    void Bake(Baker& baker) override {
        baker.Use(Placement::Dynamic);
        // The radius comes first here, though the height is declared and listed first in this
        // class. Both are floats, so a swap would compile unnoticed.
        baker.Add(GemSpawnerStaticData{MaxSpawnRadius, SpawnHeight});
    }

    FIELDS(GemGrabModeDataAuthoring, SpawnHeight, MaxSpawnRadius);
};
REGISTER_CONTENT(GemGrabModeDataAuthoring);

class GemDataAuthoring : public MarkerAuthoring<Placement::Dynamic, GemData> {};
REGISTER_CONTENT(GemDataAuthoring);

/// On a hero who can carry gems.
class CharacterGemsStorageAuthoring
    : public MarkerAuthoring<Placement::Dynamic, HeroInBarriers, HeroGemsData, Buffer<CharacterGem>> {};
REGISTER_CONTENT(CharacterGemsStorageAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
