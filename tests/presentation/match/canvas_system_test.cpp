#include "presentation/match/canvas_system.h"

#include <gtest/gtest.h>

#include "engine/rendering/camera.h"
#include "engine/ui/rect.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Quarvel;

namespace Tests {
namespace {

struct Marker : ICanvasTargetObject {
    Marker(Player& player, SceneObject& canvas)
        : Object(&player.Make(R"({"Name": "Marker", "Rect": "size 76"})", &canvas)) {}
    Ui::Rect& ElementRect() const override { return Ui::Rect::Of(*Object); }
    glm::vec3 TargetPosition() const override { return Place; }
    DisplayOptions Options() const override {
        return DisplayOptions::ShowOnScreen | DisplayOptions::ShowOffScreen | DisplayOptions::FullyOnScreen;
    }
    Ref<SceneObject> Object;
    glm::vec3 Place{0};
};

TEST(Markers, MakeWayForEachOtherAtTheEdgeWithoutAJump) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    auto& system = *player.Make(R"({"Name": "System", "CanvasSystem": {}})").Find<CanvasSystem>();
    system.SetCamera(player.Make(R"({"Name": "Eye", "Camera": {"FieldOfView": 60}})").Find<Camera>());
    system.SetCanvas(Ui::Rect::Of(canvas));
    Marker still(player, canvas), passing(player, canvas), inView(player, canvas);
    const Subscription bound[] = {system.Bind(still), system.Bind(passing), system.Bind(inView)};

    // Far to the right, one passes the other two, of which one is just within the picture.
    auto height = [](const Marker& marker) { return marker.ElementRect().AnchoredPosition().y; };
    still.Place = {30, 2, 10};
    inView.Place = {9.6f, -3, 10};
    int overlapping = 0;
    float last = 0, longestStep = 0;
    for (int frame = 0; frame < 300; frame++) {
        passing.Place = {30, 8 - frame / 15.0f, 10};
        player.Frames();
        const float now = height(passing);
        if (frame > 0) longestStep = std::max(longestStep, std::abs(now - last));
        last = now;
        for (const Marker* other : {&still, &inView})
            overlapping += std::abs(now - height(*other)) < 50;
    }
    EXPECT_LT(longestStep, 25);
    EXPECT_LT(overlapping, 30); // while they change places
}

} // namespace
} // namespace Tests
