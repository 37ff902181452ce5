// Where a rectangle stands in its parent, and the one line in which content says so (see README.md).
#pragma once

#include "engine/core/fields.h"

namespace Engine::Ui {

/// Where a rectangle's width or height comes from.
enum class Sizing {
    Free,  ///< from its anchors, or from the layout that it stands in
    Fixed, ///< it is said
    Fit,   ///< from its text, or from what its layout holds
};
ENUM_NAMES(Sizing, Free, Fixed, Fit);

struct Placement {
    static constexpr float Unbounded = 1e6f;

    /// Places in the parent, from 0 to 1. Where they differ, the rectangle stretches with it.
    glm::vec2 AnchorMin{0}, AnchorMax{1};
    glm::vec2 Pivot{0.5f};
    glm::vec2 Position{0};  ///< of the pivot, from its place between the anchors
    glm::vec2 SizeDelta{0}; ///< beyond the room between the anchors

    std::array<Ui::Sizing, 2> Sizing{};
    glm::vec2 MinSize{0}, MaxSize{Unbounded}; ///< of what is measured
    float Grow = 0;                           ///< its share of what a row or column has left over
    bool IsLoose = false;                     ///< the parent's layout leaves it alone
    FIELDS(Placement, AnchorMin, AnchorMax, Pivot, Position, SizeDelta, Sizing, MinSize, MaxSize, Grow,
           IsLoose);

    glm::vec2 OffsetMin() const { return Position - SizeDelta * Pivot; }
    glm::vec2 OffsetMax() const { return Position + SizeDelta * (1.f - Pivot); }
    void SetOffsets(glm::vec2 min, glm::vec2 max);

    /// Changes what the line names: "right 24 bottom 24 w 200 h 56". Throws when it is wrong.
    void Apply(std::string_view line);
};

/// A placement that content changes by a line.
struct AuthoredPlacement {
    Placement Values;
};

} // namespace Engine::Ui

template<>
struct Engine::WrittenAs<Engine::Ui::AuthoredPlacement> {
    using Form = std::string;
    /// No change: copies are made of the values.
    static std::string Save(const Ui::AuthoredPlacement&) { return {}; }
    static void Load(const std::string& line, Ui::AuthoredPlacement& placement) {
        placement.Values.Apply(line);
    }
};
