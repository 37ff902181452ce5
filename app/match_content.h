// What a match is made of, as it is packaged with the program.
#pragma once

#include <filesystem>

#include "foundation/configs/level_storage.h"

namespace Quarvel {

struct MatchContent {
    const CoreConfigLogicStorage& Levels;
    const CoreConfigPresentationStorage& Templates;

    /// Throws when the program has come without it.
    static MatchContent Load();
};

/// A start record as JSON; without a file, the packaged one. Throws when it isn't one.
StartData ReadStartData(const std::string& file);

} // namespace Quarvel
