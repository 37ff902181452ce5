// What showing the game costs.
#include "benchmarks/interface_figures.h"
#include "benchmarks/measure.h"
#include "engine/rendering/drawing/scene_drawing.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/scenes/scene.h"
#include "engine/time/frame_loop.h"

namespace {

/// The arena with six heroes and an explosion, at 1280 by 720.
void MeasureScene() {
    using namespace Engine;
    // It doesn't draw by itself, so the steps below cost no drawing and only the measured calls
    // draw.
    Display display({.IsOffscreen = true, .DrawsEachFrame = false});
    SceneDrawing drawing(display);
    Scene& scene = Scenes::Load("Showcase");
    for (ParticleSystem* effect : scene.Top.FindAllInTree<ParticleSystem>())
        effect->Play();
    // Six steps of 1/60 s bring the effects to a tenth of a second. No step comes while measuring,
    // so the draws show the same moment.
    for (int i = 0; i < 6; i++)
        MainLoop().Step(1.0 / 60);

    // Both the divisor and the length of the loop, which keeps the result at nanoseconds per draw.
    constexpr int frames = 10;
    const double nanoseconds = Measure(15, frames, [&] {
        for (int i = 0; i < frames; i++)
            display.Draw();
    });
    Report("scene", nanoseconds / 1e6, "ms");
    Report("scene-calls", display.Gpu().Drawn().Calls, "calls");
    Report("scene-triangles", display.Gpu().Drawn().Triangles / 1e3, "thousand");
    Scenes::Unload(scene);
    MainLoop().Step(0);
}

} // namespace

int main() {
    MeasureScene();
    MeasureInterface();
}
