// Draws a scene without a window and writes it to a PNG: arena_picture [SCENE [FILE [SECONDS]]].
// Its effects are played, and the picture is taken a moment later.
#include <fmt/format.h>

#include "engine/rendering/drawing/scene_drawing.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/scenes/scene.h"
#include "engine/time/frame_loop.h"

using namespace Engine;

int main(int count, char** words) {
    Display display({.IsOffscreen = true, .DrawsEachFrame = false});
    SceneDrawing drawing(display);
    Scene& scene = Scenes::Load(count > 1 ? words[1] : "Showcase");
    for (ParticleSystem* effect : scene.Top.FindAllInTree<ParticleSystem>())
        effect->Play();
    while (MainLoop().Clock.Time < (count > 3 ? std::stod(words[3]) : 0.1))
        MainLoop().Step(1.0 / 60);
    display.Capture().SavePng(count > 2 ? words[2] : "build/pictures/arena.png");
    fmt::print("{0} triangles in {1} calls\n", display.Gpu().Drawn().Triangles, display.Gpu().Drawn().Calls);
}
