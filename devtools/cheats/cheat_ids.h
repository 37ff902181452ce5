// The entities of the packaged design that cheats name.
#pragma once

namespace Quarvel::HardCodeIds {

inline constexpr int DailyRoadId = 33005; // begins anew with each emulated day
inline constexpr int TestDialogId = 41011;
inline constexpr int FirstLevelId = 5001;

} // namespace Quarvel::HardCodeIds
