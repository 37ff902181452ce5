// How the pixels of one drawing call meet those that are there.
#pragma once

#include <optional>

#include "engine/core/fields.h"

namespace Engine {

/// All of them leave a target with premultiplied colours, so that it can be laid over something in its turn.
enum class Blend { Off, Alpha, Premultiplied, Additive, Multiply };
ENUM_NAMES(Blend, Off, Alpha, Premultiplied, Additive, Multiply);

enum class Compare { Never, Less, Equal, LessEqual, Greater, NotEqual, GreaterEqual, Always };
ENUM_NAMES(Compare, Never, Less, Equal, LessEqual, Greater, NotEqual, GreaterEqual, Always);

/// The front of a triangle is the side from which its corners run clockwise.
enum class Cull { Off, Back, Front };
ENUM_NAMES(Cull, Off, Back, Front);

enum class StencilOp { Keep, Replace, Increment, Decrement };
ENUM_NAMES(StencilOp, Keep, Replace, Increment, Decrement);

struct StencilState {
    Compare Test = Compare::Always; ///< of Value against what is there
    int Value = 0;
    StencilOp Pass = StencilOp::Keep;
    int Mask = 0xFF; ///< the bits that the test compares
    bool operator==(const StencilState&) const = default;
    FIELDS(StencilState, Test, Value, Pass, Mask);
};

/// As it starts, it simply overwrites.
struct DrawState {
    Engine::Blend Blend = Blend::Off;
    Compare DepthTest = Compare::Always;
    bool WritesDepth = false;
    bool WritesColor = true;
    Engine::Cull Cull = Cull::Off;
    StencilState Stencil;
    std::optional<glm::ivec4> Scissor; ///< left, bottom, width and height in pixels
    bool operator==(const DrawState&) const = default;
};

} // namespace Engine
