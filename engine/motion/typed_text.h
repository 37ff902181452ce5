// A text on its way from one wording to another, as a typist would write it over the old one.
#pragma once

#include <string>

#include "engine/core/fields.h"

namespace Engine {

/// What stands in the places that aren't typed yet.
enum class Scramble { None, All, Uppercase, Lowercase, Numerals, Custom };
ENUM_NAMES(Scramble, None, All, Uppercase, Lowercase, Numerals);

struct Typing {
    bool IsRich = true; ///< tags take no time, and are never cut
    Engine::Scramble Scramble = Scramble::None;
    std::string ScrambleLetters; ///< for Scramble::Custom
};

std::string TypedText(std::string_view from, std::string_view to, float share, const Typing& typing = {});

} // namespace Engine
