// Ids and constants that code and content agree on.
#pragma once

#include <array>

namespace Quarvel::HardCodeIds {

inline constexpr int BattlePlayerConfigId = 600000; // every player of a match is built from this config
inline constexpr int BattleContentPrefix = 629629;
inline constexpr int EffectContentPrefix = 629641;
inline constexpr int MuzzleFlashContentPrefix = 4189112;
inline constexpr int MuzzleFlashLocalContentPrefix = 4200316;
inline constexpr int DoublersCurrencyId = 18799330;
inline constexpr int NewSeasonBoxId = 28901; // in these two come rewards that nobody had claimed in time
inline constexpr int NewDayBoxId = 28902;
inline constexpr int MaxOrderLayer = 20;        // between the sorting orders of stacked windows
inline constexpr float ServerFixedTime = 0.02f; // seconds of a fixed step
inline constexpr std::array TauntIds = {64509019, 64508942, 64508998, 64508733, 64508981}; // by slot

} // namespace Quarvel::HardCodeIds
