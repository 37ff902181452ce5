// Lines and trails: bands through points, which turn their face to the eye.
#pragma once

#include "engine/rendering/effects/particle_values.h"
#include "engine/rendering/renderer.h"

namespace Engine {

class RibbonRenderer : public Renderer {
public:
    float Width = 0.1f;
    std::vector<float> WidthAlong; ///< see EvaluateSteps
    Gradient ColorGradient;
    FIELDS_OF(RibbonRenderer, Renderer, Width, WidthAlong, ColorGradient);

    Bounds WorldBounds() const override;
    PlacedMesh Place(const View& view) override;
    bool IsEffect() const override { return true; }

protected:
    struct Point {
        glm::vec3 Position;  ///< in the world
        float Along;         ///< from 0 to 1, for width and colour
        glm::vec3 Across{0}; ///< the way of its width; else it faces the eye
    };
    virtual std::vector<Point> Points() const = 0;
    virtual float WidthInWorld() const { return Width; }

private:
    std::string_view UsualMaterial() const override { return "Materials/Ribbon"; }

    std::unique_ptr<Mesh> _mesh;
};

/// As it starts, it is a ray: one unit long along +z, and as its object is scaled, longer and wider.
class LineRenderer : public RibbonRenderer {
public:
    std::vector<glm::vec3> Positions{{0, 0, 0}, {0, 0, 1}};
    bool IsWorldSpace = false;
    FIELDS_OF(LineRenderer, RibbonRenderer, Positions, IsWorldSpace);

private:
    std::vector<Point> Points() const override;
    float WidthInWorld() const override {
        return IsWorldSpace ? Width : Width * std::abs(Object().Scale().x);
    }
};

/// The way that its object has come. Width and colour run from the object back to where the trail fades.
class TrailRenderer : public RibbonRenderer {
public:
    float Time = 0.3f; ///< seconds that a point lasts
    float MinDistance = 0.1f;
    /// Metres from its end on that look older than they are, so that a young one has a tail, too.
    float Tip = 0;
    /// In its object's space: with one, it is what a blade of that direction cuts through.
    glm::vec3 Blade{0};
    bool IsEmitting = true;
    FIELDS_OF(TrailRenderer, RibbonRenderer, Time, MinDistance, Tip, Blade, IsEmitting);

    /// In the world, the oldest first.
    std::vector<glm::vec3> Positions() const;
    /// After a jump, so that no streak is drawn from the old place.
    void MoveAllPoints(const glm::vec3& position);
    void Clear() { _marks.clear(); }

private:
    struct Mark {
        glm::vec3 Position, Across;
        float Age = 0;
        bool IsAfterGap = false;
    };

    void OnDisable() override { Clear(); }
    void OnLateUpdate() override;
    std::vector<Point> Points() const override;
    /// Points of a smooth way from the mark before.
    void AddBend(const std::vector<Mark>& marks, std::size_t to, std::vector<Point>& points) const;
    Mark Newest() const { return {Object().Position(), Object().Rotation() * Blade}; }
    float Along(float age) const { return Time > 0 ? age / Time : 1; }

    std::vector<Mark> _marks;
    bool _wasEmitting = false;
};

} // namespace Engine
