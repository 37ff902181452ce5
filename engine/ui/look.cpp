/*
 * Reads the interface's look from the theme and keeps it until the assets' root folder changes; a
 * font that can't be loaded gives way to a default-made one.
 */
#include "engine/ui/look.h"

#include "engine/scenes/names.h"

namespace Engine::Ui {

const Text::Font& Look::DefaultFont() const {
    static const Text::Font& ofSystem = *new Text::Font;
    const auto* font = Assets::Load<Text::Font>(Font);
    return font ? *font : ofSystem;
}

const Look& MainLook() {
    static std::string folder;
    static Look look;
    if (folder != Assets::Root().native()) {
        folder = Assets::Root();
        look = Json::Read<Look>(Theme::Find("Interface").value_or("{}"));
    }
    return look;
}

} // namespace Engine::Ui
