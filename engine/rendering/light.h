// Where light comes from: the sun with its sky and fog, and the lamps of rooms.
#pragma once

#include "engine/graphics/color.h"
#include "engine/rendering/bounds.h"
#include "engine/scenes/assets.h"

namespace Engine {

/// A weather and an hour. Without one, things are lit as by these defaults, under no sky.
class Atmosphere : public Asset {
public:
    struct SkyKey {
        float Height = 0; ///< the y of the direction in which one looks
        Engine::Color Color;
        FIELDS(SkyKey, Height, Color);
    };

    glm::vec3 ToSun{-0.56f, 0.68f, -0.5f};
    Color Sunlight{1.05f, 1.01f, 0.94f};
    Color ShadeFromAbove{0.64f, 0.68f, 0.92f};
    Color ShadeFromBelow{0.8f, 0.68f, 0.78f};
    /// Of sand and other warm floors, by its opacity. Without it their shadows are warm, too.
    Color ShadeOnSand = Color::Clear;
    std::array<SkyKey, 4> Sky;       ///< from the lowest up
    Color FogColor;                  ///< its opacity is that of the fog at FogEnd
    float FogStart = 16, FogEnd = 0; ///< no fog unless it ends behind its start
    /// How much of the fog's colour levels take on from afar, so that heroes and loose things stand out.
    float Haze = 0;
    /// What the colours of levels come closer to, by its opacity. A calm place leaves contrast to the fight.
    Color Calm = Color::Clear;
    /// The same for what stands on levels, from some 11 m on and fully from 24 m, where heroes are small.
    Color FarCover = Color::Clear;
    /// Bodies and loose things have foam around them there.
    float WaterHeight = -1e6f;
    FIELDS(Atmosphere, ToSun, Sunlight, ShadeFromAbove, ShadeFromBelow, ShadeOnSand, Sky, FogColor, FogStart,
           FogEnd, Haze, Calm, FarCover, WaterHeight);
};

/// Gives its atmosphere to the cameras that see its layer. Of several, the one that was switched on last
/// holds.
class Sky : public SceneComponent {
public:
    Ref<Engine::Atmosphere> Atmosphere;
    bool IsDrawn = true;     ///< otherwise it only gives light
    bool IsMirrored = false; ///< the sun stands on the other side, across x
    FIELDS(Sky, Atmosphere, IsDrawn, IsMirrored);

private:
    void OnEnable() override;
};

/// A box around its object in which corners are dark and a lamp shines, on all that stands inside.
class Room : public SceneComponent {
public:
    glm::vec3 Size{1};
    glm::vec3 Lamp{0}; ///< from the middle
    Color LampColor{0.62f, 0.48f, 0.24f};
    FIELDS(Room, Size, Lamp, LampColor);

    Bounds WorldBounds() const { return Bounds::Around({}, Size).Moved(Object().WorldMatrix()); }

private:
    void OnEnable() override;
};

/// The fog of the sky that was switched on last; white without one.
Color CurrentFogColor();

} // namespace Engine
