// Texts with tags, which may be nested:
//
//     <b>  <uppercase>  <size=24>  <link="id">  <color=#FFE14D>  <color=red>  <color=Quiet>  (of the theme)
//
// Each ends with </name>. <icon=clock> is one letter, a glyph of the font's icons, and <key=W> what is
// printed on that key in the player's layout. What is no such tag is shown as it stands.
#pragma once

#include "engine/graphics/color.h"
#include "engine/input/key_code.h"

namespace Engine::Text {

struct Letter {
    char32_t Character = 0;
    std::optional<Engine::Color> Color;
    float Size = 0; ///< 0: that of the text
    bool IsBold = false;
    int Link = -1, Icon = -1; ///< into the names
};

struct Markup {
    /// Texts come from other players too, who could fill the screen with their name.
    static constexpr float LargestSize = 128;

    std::vector<Letter> Letters;
    std::vector<std::string> Names; ///< of links and icons

    static Markup Parse(std::string_view text, bool hasTags = true);
};

/// How a text names a key; empty for None.
std::string KeyTag(KeyCode key);

} // namespace Engine::Text
