/*
 * Reads the settings asset, falling back on a default-made record without one.
 */
#include "foundation/settings/about_settings.h"

#include "engine/scenes/assets.h"

namespace Quarvel {

AboutSettings AboutSettings::Load() {
    return Engine::Assets::Read<AboutSettings>("Settings/Client/AboutSettings").value_or(AboutSettings());
}

} // namespace Quarvel
