/*
 * Registers SoundEvent as content, and turns a parameter's name into its id, or nothing if
 * unknown.
 */
#include "engine/audio/sound_event.h"

namespace Engine {

REGISTER_CONTENT(SoundEvent);

std::optional<int> SoundEvent::ParameterId(std::string_view name) const {
    int id = 0;
    for (const auto& parameter : Parameters) {
        if (parameter.first == name) return id;
        id++;
    }
    return {};
}

} // namespace Engine
