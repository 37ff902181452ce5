// The ship's arithmetic, and the parts that no screen uses yet.
#include <gtest/gtest.h>

#include "client/gui/canvas_updater.h"
#include "engine/math/rotation.h"
#include "presentation/lobby/ship/camera_controller.h"
#include "presentation/lobby/ship/sorted_scene_container.h"
#include "tests/support/player.h"

namespace {

using namespace Engine;
using namespace Quarvel;

// Bounds hold a corner and a size, so x runs from -10 to 10 and y from 0 to 10. The straight curve
// keeps the swing proportional to x, which makes the expected angles easy to work out.
CameraRange RangeAroundTheOrigin() {
    return {.Bounds = {-10, 0, 20, 10},
            .ZoomBounds = {-40, -20},
            .ZoomOutCameraPosition = {0, 5, 0},
            .MaxZoomOutAngle = 30,
            .CameraXAngle = 10,
            .RotationCurve = {{{0, 0}, {1, 1}}}};
}

TEST(CameraRangeTest, FarOutItSwingsAndCloseInItLooksStraight) {
    // At -40 the camera circles the origin: x = 10 gives 30 degrees, so 40 * sin 30 = 20 and 40 *
    // cos 30 = 34.64. At -20 it stays at the point. Halfway, at -30, it is the mean of (10, 3,
    // -30) and the swung (15, 5, -25.98), which is (12.5, 4, -27.99), with half the angle.
    const struct {
        glm::vec3 Point, Position;
        float Yaw;
    } cases[] = {{{0, 2, -40}, {0, 5, -40}, 0},
                 {{10, 2, -40}, {20, 5, -34.64f}, 330},
                 {{-10, 2, -40}, {-20, 5, -34.64f}, 30},
                 {{10, 2, -20}, {10, 2, -20}, 0},
                 {{10, 3, -30}, {12.5f, 4, -27.99f}, 345}};
    for (const auto& each : cases) {
        CameraPose pose = RangeAroundTheOrigin().PoseAt(each.Point);
        EXPECT_LT(glm::distance(pose.Position, each.Position), 0.01f) << each.Point.x << " " << each.Point.z;
        // Comparing rotations and not angles makes 330 and -30 the same.
        EXPECT_LT(Math::Angle(pose.Rotation, Math::FromEuler({10, each.Yaw, 0})), 0.5f) << each.Yaw;
    }

    CameraRange narrow = RangeAroundTheOrigin();
    // Without any width there is no side to swing to. The exact comparison would also fail on a
    // NaN from dividing by it.
    narrow.Bounds.z = 0;
    EXPECT_EQ(narrow.PoseAt({3, 2, -40}).Position, glm::vec3(0, 5, -40));
}

TEST(CameraRangeTest, ThePointStaysWithinBoundsAndOnlyZoomingOutDrawsItToTheMiddle) {
    const CameraRange range = RangeAroundTheOrigin();
    // The shift is subtracted and the result clamped: 8 + 50 stops at 10, 5 - 50 at 0 and -30 + 50
    // at -20.
    EXPECT_EQ(range.Moved({8, 5, -30}, {-50, 50, -50}), glm::vec3(10, 0, -20));
    EXPECT_EQ(range.Moved({8, 5, -30}, {0, 0, -5}), glm::vec3(8, 5, -25));
    // Moving out by 5 of the 20 units of zoom draws x a quarter of the way to the middle, from 8
    // to 6. The height is already in the middle and stays.
    EXPECT_EQ(range.Moved({8, 5, -30}, {0, 0, 5}), glm::vec3(6, 5, -35));
}

TEST(CustomizeControllerTest, APointIsInACellOrOffTheGrid) {
    Tests::Player player;
    auto& grid =
        *player.Make(R"({"CustomizeController": {"_state": "."}, "States": {"Active|NoActive": []}})")
             .Find<CustomizeController>();
    grid.SetRoom({4, 2});
    // The numbers fit cells of 4 by 2: 9 / 4 and 3 / 2 round down to (2, 1). The far corner (16,
    // 4) still counts, while anything past it or below zero has no cell.
    const std::pair<glm::vec2, std::optional<glm::ivec2>> cases[] = {
        {{9, 3}, glm::ivec2(2, 1)}, {{16, 4}, glm::ivec2(4, 2)}, {{17, 0}, {}}, {{0, -1}, {}}};
    for (const auto& [point, cell] : cases) {
        grid.Select(0, point);
        EXPECT_EQ(grid.GetPosition(), cell);
    }
    // The last point was off the grid, yet the selection stays active until it is ended by
    // Unselect.
    EXPECT_TRUE(grid.Active.Peek());
    grid.Unselect(0, {});
    EXPECT_FALSE(grid.Active.Peek());
}

TEST(SortingTest, AnUpdaterKeepsTheDistancesOfItsParts) {
    Tests::Player player;
    auto& updater =
        *player
             .Make(
                 R"({"CanvasUpdater": {"_canvases": ["./Low", "./High"], "_containers": ["./Inner"]}, "Children": [
        {"Name": "Low", "Canvas": {"SortingOrder": -3}}, {"Name": "High", "Canvas": {"SortingOrder": 130}},
        {"Name": "Inner", "Canvas": {"SortingOrder": 5}, "CanvasUpdater": {"_canvases": ["."]}}]})")
             .Find<BaseCanvasUpdater>();
    // Setting the order twice shows that distances are kept from the start and don't add up: Low
    // ends at 320 - 3 = 317. High lies 130 above but is held to 100, so it gets 420. Inner is
    // moved through its own updater to 325.
    updater.SetSortOrder(100);
    updater.SetSortOrder(320);
    for (const auto& [name, order] : {std::pair("Low", 317), {"High", 420}, {"Inner", 325}})
        EXPECT_EQ(player.Find<Ui::Canvas>(name).SortingOrder, order);
}

TEST(SortingTest, GroupsAndMasksKeepTheirDistancesToo) {
    Tests::Player player;
    auto& updater = *player
                         .Make(R"({"CanvasUpdater": {"_sortingGroups": ["./Low", "./High"],
        "_spriteMasks": ["./Plain", "./Ranged", "./Switched"]}, "Children": [
        {"Name": "Low", "SortingGroup": {"SortingOrder": -3}}, {"Name": "High", "SortingGroup": {"SortingOrder": 130}},
        {"Name": "Plain", "SpriteMask": {"SortingOrder": 130, "BackSortingOrder": 7, "FrontSortingOrder": 8}},
        {"Name": "Ranged", "SpriteMask": {"SortingOrder": 7, "IsCustomRangeActive": true, "BackSortingOrder": 120, "FrontSortingOrder": 130}},
        {"Name": "Switched", "SpriteMask": {"SortingOrder": 7, "IsCustomRangeActive": true, "BackSortingOrder": 2, "FrontSortingOrder": 4}}]})")
                         .Find<BaseCanvasUpdater>();
    updater.Init(100);
    // A second Init with another number must not disturb the distances taken from the original
    // orders.
    updater.Init(1);
    // Its distance was taken from the front order, 4, while the range was active. With the range
    // off it goes to the plain order instead, which becomes 324.
    player.Find<SpriteMask>("Switched").IsCustomRangeActive = false;
    updater.SetSortOrder(100);
    updater.SetSortOrder(320);
    for (const auto& [name, order] : {std::pair("Low", 317), {"High", 420}})
        EXPECT_EQ(player.Find<SortingGroup>(name).SortingOrder, order);
    // Without a custom range only the plain order moves; with one, only the back and front do. The
    // limit of 100 holds the front at 420, but the back goes the full 120 to 440.
    for (const auto& [name, order, back, front] :
         {std::tuple("Plain", 420, 7, 8), {"Ranged", 7, 440, 420}, {"Switched", 324, 2, 4}}) {
        const auto& mask = player.Find<SpriteMask>(name);
        EXPECT_EQ(std::tuple(mask.SortingOrder, mask.BackSortingOrder, mask.FrontSortingOrder),
                  std::tuple(order, back, front))
            << name;
    }
}

struct OrderedModel {
    Property<int> Order{120};
};

class OrderedStand final : public SceneContainer<OrderedModel> {
public:
    // Binds the model directly, so that the container can be tested without a window to hand it
    // over.
    void Take(OrderedModel& model) {
        _model = &model;
        OnBinding();
    }
};

TEST(SortingTest, ASceneContainerFollowsItsWindowWhileItIsBound) {
    Tests::Player player;
    SceneObject& object = player.Make(R"({"Name": "Stand", "SortingGroup": {}})");
    auto& stand = object.Add<OrderedStand>();
    OrderedModel model;
    stand.Take(model);
    model.Order.Set(100);
    EXPECT_TRUE(stand.Binded().Peek());
    // Disposing ends the binding, so the later 80 is ignored and the group keeps the 100 it had
    // followed.
    stand.Dispose();
    model.Order.Set(80);
    EXPECT_FALSE(stand.Binded().Peek());
    EXPECT_EQ(object.Find<SortingGroup>()->SortingOrder, 100);
}

} // namespace
