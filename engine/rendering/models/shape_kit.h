// The few forms that everything is made of. Each is built at its true size, so that rounded edges stay even.
#pragma once

#include "engine/core/fields.h"
#include "engine/rendering/models/mesh.h"

namespace Engine {

/// Round ones stand along y.
enum class Form {
    Box,
    Wedge, ///< a ramp that rises towards +x
    Cylinder,
    Capsule,
    Sphere,
    Dome,
    Torus, ///< lies flat
    Tube,  ///< the wall of a cylinder, without thickness
    Quad,  ///< lies flat and looks up; the top of a texture is towards +z
    Cloth, ///< hangs in folds, with a round hem; it has rows to bend at
};
ENUM_NAMES(Form, Box, Wedge, Cylinder, Capsule, Sphere, Dome, Torus, Tube, Quad, Cloth);

/// Which ends of a box or cylinder are there. Those that the ground or other solids cover need no triangles.
enum class Ends { Both, Top, None };
ENUM_NAMES(Ends, Both, Top, None);

/// How much wider the top is than the bottom, in x and in z. Content may write one number for both.
struct Taper {
    glm::vec2 Scale{1};
};

template<>
struct WrittenAs<Taper> {
    using Form = JsonText;
    static JsonText Save(const Taper& taper);
    static void Load(const JsonText& form, Taper& taper);
};

struct Solid {
    Form Shape = Form::Box;
    glm::vec3 Size{1}; ///< before the taper
    float Round = 0;   ///< the radius of edges; of a torus, the width of its band
    Engine::Taper Taper;
    float Arc = 360; ///< the degrees of a torus or tube that exist, around +z
    int Sides = 0;   ///< makes a round form a prism; of cloth, its folds
    Engine::Ends Ends = Ends::Both;
    FIELDS(Solid, Shape, Size, Round, Taper, Arc, Sides, Ends);
};

/// An outline needs more triangles to stay whole around sharp edges. Blunt ones need the fewest of all: they
/// are a single line of corners, which is lit as if it were round.
enum class Edges { Sharp, Outlined, Blunt };

/// Around the origin. A circle gets `detail` times the root of its diameter as segments. Uv.y is the height
/// from 0 to 1.
MeshData BuildSolid(const Solid& solid, float detail, Edges edges = Edges::Sharp);

} // namespace Engine
