// The key of all that is shown of an entity: its id, and the id of a definition such as "Name" or "Icon".
#pragma once

#include <compare>

#include "foundation/contracts/hard_code_ids.h"
#include "foundation/contracts/match_params.h"

namespace Quarvel {

enum class ContentType { Template, Sprite, Locale, Texture, Color, VideoClip, Gradient };
ENUM_NAMES(ContentType, Template, Sprite, Locale, Texture, Color, VideoClip, Gradient);

/// SourceEn is the English that authors write. Where the other two have no text, they show it.
enum class LocaleType { SourceEn, Ru, En };
ENUM_NAMES(LocaleType, SourceEn, Ru, En);

struct ContentId {
    int Id = 0;
    int Prefix = 0;

    auto operator<=>(const ContentId&) const = default;
    std::string ToString() const {
        return "EntityId = " + std::to_string(Id) + ", PrefixName = " + std::to_string(Prefix);
    }
};

/// The templates that show an entity in a match.
namespace ContentIdUtility {

constexpr ContentId ToBattle(int id) {
    return {id, HardCodeIds::BattleContentPrefix};
}
constexpr ContentId ToEffect(int id) {
    return {id, HardCodeIds::EffectContentPrefix};
}
constexpr ContentId ToMuzzleFlash(int id) {
    return {id, HardCodeIds::MuzzleFlashContentPrefix};
}
constexpr ContentId ToLocalMuzzleFlash(int id) {
    return {id, HardCodeIds::MuzzleFlashLocalContentPrefix};
}

} // namespace ContentIdUtility

/// A figure that the lobby shows; its name and icon are content under the id.
struct MatchParamData {
    int Id = 0;
    MatchParamType Type{};
    bool operator==(const MatchParamData&) const = default;
};

/// The figures of one hero or ability.
struct MatchParamContainer {
    int Id = 0;
    std::vector<MatchParamData> Values;
};

} // namespace Quarvel
