/*
 * Moves a bot's waypoint along its path in each step. The hero's position is projected onto the
 * path from the last known segment on, and the waypoint is set some way ahead of that place,
 * farther for fast heroes. From this follow the flags that tell whether the path is complete and
 * whether it is still valid. A path becomes invalid when the hero strays from it or the waypoint
 * stops moving, and is then skipped here. NextOnPath carries the progress from one step to the
 * next, so a new path needs it set back.
 */
#include "simulation/basics/math_utils.h"
#include "simulation/bots/knowledge_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/navigation/path_data.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

using Path = decltype(PathFollowData::Path);

constexpr float OFF_PATH_THRESHOLD = 3;
/// Metres along the path in a single step. What is nearer to him farther on lies behind a wall.
constexpr float FarthestStep = 3;
constexpr float COMPLETION_DISTANCE = 0.2f;
constexpr float PREDICTION_DISTANCE = 1;
constexpr float VELOCITY_SATURATION_VALUE = 5; ///< above it, the bot looks farther ahead
constexpr float StuckCheckPeriod = 0.1f;
constexpr float StuckDistance = 0.01f;
// The count has to exceed this, so the fifth still check in a row ends the path, after about half
// a second.
constexpr int MaxStuckChecks = 4;

/// A place on the path, and the next point of the path after it.
struct PlaceOnPath {
    glm::vec3 Position;
    std::size_t Next = 0;
};

using MathUtils::OnGround;

float DistanceOnGround(const glm::vec3& a, const glm::vec3& b) {
    return glm::distance(OnGround(a), OnGround(b));
}

// Clamped to the segment's ends: from (0, 0) to (4, 0), the point (6, 3) gives a share of 24 / 16
// = 1.5, cut to 1, and so (4, 0).
glm::vec2 FindClosestPointOnSegment2d(glm::vec2 start, glm::vec2 end, glm::vec2 point) {
    glm::vec2 way = end - start;
    float squaredLength = glm::dot(way, way);
    // Points that coincide on the ground would otherwise lead to a division by zero.
    if (squaredLength == 0) return start;
    return start + way * Math::Clamp01(glm::dot(way, point - start) / squaredLength);
}

/// From the point before `next` on.
PlaceOnPath FindClosestPointOnPath(const Path& path, std::size_t next, const glm::vec3& position) {
    PlaceOnPath closest{position}; // of a single point: he is on his way to it
    float best = FLT_MAX, passed = 0;
    // A segment needs a point before it, hence at least 1. The length is tested before each
    // segment, so the first is always examined: with segments of 2 metres, two are searched.
    for (std::size_t i = std::max<std::size_t>(next, 1); i < path.size() && passed < FarthestStep; i++) {
        glm::vec3 start = path[i - 1];
        glm::vec3 way = path[i] - start;
        glm::vec2 onGround =
            FindClosestPointOnSegment2d(OnGround(start), OnGround(path[i]), OnGround(position));
        float length = glm::length(way);
        passed += length;
        glm::vec3 candidate =
            length > 0 ? start + way * glm::distance(OnGround(start), onGround) / length : start;
        glm::vec2 off = OnGround(position) - OnGround(candidate);
        float distance = glm::dot(off, off);
        // On a tie the earlier segment stays, so at a corner the corner itself is still the next
        // point and isn't skipped.
        if (distance >= best) continue;
        closest = {candidate, i};
        best = distance;
    }
    return closest;
}

/// Farther along the path.
PlaceOnPath GetPredictedPosition(const Path& path, PlaceOnPath from, float distance) {
    std::size_t last = from.Next;
    // Uses up the distance segment by segment: with 1 metre to go and the next point 0.4 away, 0.6
    // remain for the segment after it.
    for (std::size_t next = from.Next; next < path.size(); next++) {
        last = next;
        float length = glm::distance(from.Position, path[next]);
        if (distance <= length)
            return {from.Position + (path[next] - from.Position) * distance / length, last};
        distance -= length;
        from.Position = path[next];
    }
    // The path ends before the distance does, so its last point is the answer. The path mustn't be
    // empty; FollowPath checks that.
    return {path[last], last};
}

void FollowPath(PathFollowData& follow, const glm::vec3& position, float lookAhead) {
    const Path& path = follow.Path;
    PlaceOnPath here = FindClosestPointOnPath(path, follow.NextOnPath, position);
    follow.CurrentPositionOnPath = here.Position;
    follow.NextOnPath = static_cast<int>(here.Next);
    follow.Waypoint = {};
    if (!path.empty()) {
        PlaceOnPath ahead = GetPredictedPosition(path, here, lookAhead);
        // A waypoint under the hero's feet would give him no direction, so it moves on to the next
        // point, but not beyond the last one.
        while (ahead.Next + 1 < path.size() &&
               DistanceOnGround(position, ahead.Position) <= COMPLETION_DISTANCE) {
            ahead = {path[ahead.Next], ahead.Next + 1};
        }
        follow.Waypoint = ahead.Position;
    }
    // Measured from his place on the path, not from himself: pushed a metre aside at the end, he
    // has still arrived.
    follow.PathIsComplete =
        path.empty() || DistanceOnGround(*std::prev(path.end()), here.Position) <= COMPLETION_DISTANCE;
    follow.PathIsValid = DistanceOnGround(position, here.Position) < OFF_PATH_THRESHOLD;
}

/// A bot whose waypoint stands still for long is stuck.
void CheckPathFollowFailure(PathFollowData& follow, float deltaTime) {
    follow.FailCheckTimer -= deltaTime;
    if (follow.FailCheckTimer > 0) return;
    follow.FailCheckTimer = StuckCheckPeriod;
    // PrevWaypoint is from the step before, so this compares two successive steps, sampled once
    // per period.
    bool isStuck = glm::distance(follow.Waypoint, follow.PrevWaypoint) < StuckDistance;
    follow.FailCount = isStuck ? follow.FailCount + 1 : 0;
    if (follow.FailCount > MaxStuckChecks) follow.PathIsValid = false;
}

} // namespace

class PathFollowSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [agent, knowledge, follow] : Entities().Each<const AIBaseKnowledgeData, PathFollowData>()) {
            if (!follow.PathIsValid) continue;
            follow.PrevPosition = knowledge.Position;
            // Has to be saved before FollowPath overwrites the waypoint, or each check would find
            // it standing still.
            follow.PrevWaypoint = follow.Waypoint;
            FollowPath(follow, knowledge.Position, LookAhead(knowledge.CharacterEntity));
            // Comes after FollowPath, which sets PathIsValid anew and would otherwise undo the
            // verdict.
            CheckPathFollowFailure(follow, DeltaTime());
        }
    }

    float LookAhead(Entity hero) const {
        auto* velocity = Entities().Find<PhysicsVelocity>(hero);
        if (!velocity) return PREDICTION_DISTANCE;
        // At a speed of 10 he looks 2 metres ahead; at 5 or less it remains 1.
        return std::max(glm::length(velocity->Linear) / VELOCITY_SATURATION_VALUE, PREDICTION_DISTANCE);
    }
};
REGISTER_SYSTEM(PathFollowSystem);

} // namespace Quarvel::Gameplay::Core::Logic
