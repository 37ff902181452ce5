// The 32 layers of a collision filter, as content names them.
#pragma once

#include "engine/core/fields.h"

namespace Engine {

/// Flags.
enum class PhysicsCategories : std::uint32_t {
    Nothing = 0,
    // Category n is bit n, so flags can be combined: Category00 and Category03 together are 1 + 8
    // = 9. PhysicsSurface::Filter() passes these bits on unchanged, so giving a category another
    // value changes which bodies meet.
    Category00 = 1u << 0,
    Category01 = 1u << 1,
    Category02 = 1u << 2,
    Category03 = 1u << 3,
    Category04 = 1u << 4,
    Category05 = 1u << 5,
    Category06 = 1u << 6,
    Category07 = 1u << 7,
    Category08 = 1u << 8,
    Category09 = 1u << 9,
    Category10 = 1u << 10,
    Category11 = 1u << 11,
    Category12 = 1u << 12,
    Category13 = 1u << 13,
    Category14 = 1u << 14,
    Category15 = 1u << 15,
    Category16 = 1u << 16,
    Category17 = 1u << 17,
    Category18 = 1u << 18,
    Category19 = 1u << 19,
    Category20 = 1u << 20,
    Category21 = 1u << 21,
    Category22 = 1u << 22,
    Category23 = 1u << 23,
    Category24 = 1u << 24,
    Category25 = 1u << 25,
    Category26 = 1u << 26,
    Category27 = 1u << 27,
    Category28 = 1u << 28,
    Category29 = 1u << 29,
    Category30 = 1u << 30,
    // The unsigned 1u matters here: the top bit has no place among the positive values of a signed
    // 32-bit int.
    Category31 = 1u << 31,
    // All 32 bits, the same as every category combined.
    Everything = 0xFFFFFFFF
};
// Lists the enumerators by hand, so one that is added or renamed above has to be changed here as
// well.
ENUM_NAMES(PhysicsCategories, Nothing, Everything, Category00, Category01, Category02, Category03, Category04,
           Category05, Category06, Category07, Category08, Category09, Category10, Category11, Category12,
           Category13, Category14, Category15, Category16, Category17, Category18, Category19, Category20,
           Category21, Category22, Category23, Category24, Category25, Category26, Category27, Category28,
           Category29, Category30, Category31);

} // namespace Engine
