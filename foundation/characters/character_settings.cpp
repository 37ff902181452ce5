/*
 * Registers the gameplay animation preset and the smooth rotation config as content.
 */
#include "foundation/characters/character_settings.h"

namespace Quarvel {

REGISTER_CONTENT(QuarvelAnimationGameplaySettingsPreset);
REGISTER_CONTENT(SmoothRotationConfig);

} // namespace Quarvel
