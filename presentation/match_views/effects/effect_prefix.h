// How views name the effects of their entity: by a definition of the content, such as "MuzzleFlash".
#pragma once

#include "design_data/storage/content_names.h"
#include "foundation/configs/effect_settings.h"

namespace Quarvel {

/// One that isn't authored means no effect.
struct EffectPrefix : ContentPrefixId<ContentType::Template> {
    explicit operator bool() const { return Prefix != ContentPrefixSettings::NONE; }
    operator ContentPrefixSettings() const { return {Prefix}; }
};

} // namespace Quarvel

template<>
struct Engine::WrittenAs<Quarvel::EffectPrefix>
    : WrittenAs<Quarvel::ContentPrefixId<Quarvel::ContentType::Template>> {};
