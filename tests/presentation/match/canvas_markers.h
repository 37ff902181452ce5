// Bars and markers for a canvas, which say what became of them.
#pragma once

#include "engine/rendering/camera.h"
#include "engine/ui/rect.h"
#include "presentation/match/canvas_system.h"
#include "tests/support/player.h"

namespace Tests {

// The least that a canvas can show: tests set Place, and the system answers by moving the rect of
// Object. Box takes the anchored position as the centre, so boxes of two markers can be compared
// directly on the canvas.
struct Marker : Quarvel::ICanvasStateObject {
    Marker(Player& player, Engine::SceneObject& canvas, const char* size = "size 76")
        : Object(&player.Make(fmt::format(R"({{"Name": "Marker", "Rect": "{}"}})", size), &canvas)) {}
    Engine::Ui::Rect& ElementRect() const override { return Engine::Ui::Rect::Of(*Object); }
    Engine::Ui::Box Box() const {
        return Engine::Ui::Box::Around(ElementRect().AnchoredPosition(), ElementRect().Size());
    }
    void SetVisible(bool) override {}
    glm::vec3 TargetPosition() const override { return Place; }
    Quarvel::DisplayOptions Options() const override {
        return Quarvel::DisplayOptions::ShowOnScreen | Quarvel::DisplayOptions::ShowOffScreen |
               Quarvel::DisplayOptions::FullyOnScreen;
    }
    Engine::Ref<Engine::SceneObject> Object;
    glm::vec3 Place{0};
};

// Camera and canvas are set before the system is handed out, since binding and WorldToCanvas build
// on them. The eye stays where it is made, and the tests count on it looking along +z from the
// origin: z = 10 is ahead, z = -10 behind.
inline Quarvel::CanvasSystem& MakeSystem(Player& player, Engine::SceneObject& canvas) {
    auto& system = *player.Make(R"({"Name": "System", "CanvasSystem": {}})").Find<Quarvel::CanvasSystem>();
    system.SetCamera(player.Make(R"({"Name": "Eye", "Camera": {"FieldOfView": 60}})").Find<Engine::Camera>());
    system.SetCanvas(Engine::Ui::Rect::Of(canvas));
    return system;
}

// SetCovering ends up in IsFaded here and in IsBack in HeroBar: one call, which a mark shows by
// fading and a bar by stepping back.
struct PlaceMark : Marker {
    using Marker::Marker;
    bool IsOfPlace() const override { return true; }
    void SetCovering(bool isCovering) override { IsFaded = isCovering; }
    void SetOutOfView(bool isOutOfView) override { PointsAway = isOutOfView; }
    bool IsFaded = false, PointsAway = false;
};

// Unlike Marker, it does not ask to be shown off screen. Its body reaches 1.5 metres down from
// Place, which is thus the head.
struct HeroBar : Marker {
    HeroBar(Player& player, Engine::SceneObject& canvas) : Marker(player, canvas, "w 70 h 14") {}
    void SetVisible(bool isVisible) override { IsVisible = isVisible; }
    void SetCovering(bool isCovering) override { IsBack = isCovering; }
    void SetOverOther(bool isOverOther) override { IsOverOther = isOverOther; }
    Quarvel::DisplayOptions Options() const override {
        return Quarvel::DisplayOptions::ShowOnScreen | Quarvel::DisplayOptions::ShowDistanceFromCameraTarget;
    }
    bool KeepsApart() const override { return true; }
    bool IsAimedAt() const override { return IsTarget; }
    bool IsHurt() const override { return IsWeak; }
    float BodyHeight() const override { return 1.5f; }
    bool IsVisible = false, IsBack = false, IsOverOther = false, IsTarget = false, IsWeak = false;
};

// The negative height turns the body around: it reaches up from Place, so this bar lies at the
// feet. Gems and Width are fields so that a test can change them while the bar is bound.
struct OwnBar : HeroBar {
    using HeroBar::HeroBar;
    bool IsOwn() const override { return true; }
    float BodyHeight() const override { return -1.5f; }
    float BodyWidth() const override { return Width; }
    float Overhang() const override { return Gems; }
    float Gems = 0; ///< how far their number sticks out at his bar's left
    float Width = 0.6f;
};

} // namespace Tests
