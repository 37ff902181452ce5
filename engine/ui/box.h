// Upright boxes, and the maps of the plane that carry them onto the screen. Y points up.
#pragma once

#include <glm/glm.hpp>

namespace Engine::Ui {

/// Axes are indices into vectors.
inline constexpr int X = 0, Y = 1;

struct Box {
    glm::vec2 Min{0}, Max{0};
    bool operator==(const Box&) const = default;

    static Box Around(glm::vec2 center, glm::vec2 size) { return {center - size / 2.f, center + size / 2.f}; }
    glm::vec2 Size() const { return Max - Min; }
    glm::vec2 Center() const { return (Min + Max) / 2.f; }
    bool IsEmpty() const { return !(Max.x > Min.x && Max.y > Min.y); }
    bool Contains(glm::vec2 p) const { return p.x >= Min.x && p.x < Max.x && p.y >= Min.y && p.y < Max.y; }
    Box Grown(float margin) const { return {Min - margin, Max + margin}; }
    Box Moved(glm::vec2 way) const { return {Min + way, Max + way}; }
    Box Within(const Box& other) const { return {glm::max(Min, other.Min), glm::min(Max, other.Max)}; }
};

struct Affine {
    glm::vec2 Right{1, 0}, Up{0, 1}, Origin{0};

    /// What the matrix does within the plane.
    static Affine Of(const glm::mat4& m) { return {m[0], m[1], m[3]}; }
    glm::vec2 operator()(glm::vec2 p) const {
        return {Right.x * p.x + Up.x * p.y + Origin.x, Right.y * p.x + Up.y * p.y + Origin.y};
    }
    /// First the inner one, then this.
    Affine operator*(const Affine& inner) const {
        return {Right * inner.Right.x + Up * inner.Right.y, Right * inner.Up.x + Up * inner.Up.y,
                (*this)(inner.Origin)};
    }
    float Area() const { return Right.x * Up.y - Right.y * Up.x; }
    float Scale() const { return std::sqrt(std::abs(Area())); }
    bool IsUpright() const { return Right.y == 0 && Up.x == 0; }
    /// The point that is carried there; not a number when everything is flattened.
    glm::vec2 Back(glm::vec2 p) const {
        p -= Origin;
        return glm::vec2(p.x * Up.y - p.y * Up.x, p.y * Right.x - p.x * Right.y) / Area();
    }
    /// The upright box around what becomes of this one.
    Box Bounds(const Box& box) const {
        glm::vec2 size = box.Size();
        return Box::Around((*this)(box.Center()), glm::abs(Right * size.x) + glm::abs(Up * size.y));
    }
};

} // namespace Engine::Ui
