/*
 * Chooses the mode, level and modifier of the next match by priorities that grow while something
 * isn't played. GetMatchParamData reads the priorities and takes the highest that fits the design.
 * The two Update methods set what was just played to 0 and raise the rest by random steps, so they
 * have to run after a match for the choice to rotate. The win rate is read separately, from a
 * bitmap of results.
 */
#include "meta/accessors/match_accessor.h"

#include <bit>

#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

namespace {

/// In the order of the document.
template<class Collection>
std::vector<int> IdsOf(const Collection& collection) {
    std::vector<int> ids;
    for (const auto& entry : collection)
        ids.push_back(entry.first);
    return ids;
}

int First(const std::vector<int>& ids) {
    // A design without modes, online levels or modifiers to choose from ends here with an
    // exception.
    if (ids.empty()) throw std::out_of_range("Sequence contains no elements");
    return ids.front();
}

bool HasLevel(const Design::LevelConfig& config, int levelId) {
    return config.AllLevels || std::ranges::count(config.AvailableLevels, levelId);
}

/// Takes the available entry with the highest priority, if that is higher. Ties go to the lower id.
bool Prefer(const StateMap<int>& priorities, const std::vector<int>& available, int& id, int& priority) {
    int before = priority;
    // The id and priority passed in are the ones to beat. Starting from 0, priorities 2:5 and 7:5
    // give id 2; starting from 5, nothing changes. An entry at 0 can't beat a start of 0.
    for (int key : priorities.OrderedKeys())
        if (priorities.At(key) > priority && std::ranges::count(available, key)) {
            id = key;
            priority = priorities.At(key);
        }
    return priority > before;
}

void IncrementPriority(StateMap<int>& priorities, int key, LogicRandom& random, int maxChange) {
    const int* old = priorities.Find(key);
    priorities.Set(key, WrappingAdd(old ? *old : 0, 1 + random.Next(maxChange)));
}

} // namespace

const Design::LevelConfig& MatchAccessor::GetCurrentConfig(int gameModeId) const {
    // Called for its throw alone: an unknown mode stops before the formula runs.
    _static.GameModeCollection.at(gameModeId);
    return _static.LevelConfigCollection.at(_rules.Formula.CalculateInt(
        _static.Match->CurrentMatchPreset, ControllersContext::Of(EntityType::GameMode, gameModeId)));
}

PlayerMatchStartParams MatchAccessor::GetMatchParamData() const {
    std::vector<int> levels = IdsOf(_static.LevelCollection);
    std::erase_if(levels, [&](int id) { return !_static.LevelCollection.at(id).Online; });
    // The first online level and the first mode stand if no priority is above 0.
    PlayerMatchStartParams next{.LevelId = First(levels)};
    int gameModeId = First(IdsOf(_static.GameModeCollection));
    auto preferPair = [&](bool onlyPlayable) {
        for (int id : _state.GameModePriorities.OrderedKeys()) {
            // A mode that has left the design keeps its priorities, which would never drop again.
            if (!_static.GameModeCollection.contains(id)) continue;
            std::vector<int> candidates = levels;
            if (onlyPlayable)
                std::erase_if(candidates, [&](int level) { return !HasLevel(GetCurrentConfig(id), level); });
            // The best so far is carried from mode to mode. If mode 1 has level 10 at 3, and mode
            // 2 has level 10 at 4 and level 11 at 9 but can't play 11, the first pass ends with
            // mode 2, level 10.
            if (Prefer(_state.GameModePriorities.At(id).LevelPriorities, candidates, next.LevelId,
                       next.ModeAndLevelPriority))
                gameModeId = id;
        }
    };
    // A level that its mode doesn't have is never played, so its priority never drops: it would bring the
    // same mode again and again, and keep others away for dozens of matches.
    preferPair(true);
    // No playable pair had a priority above 0, so the mode may now be chosen by a level that it
    // lacks; the level is replaced below.
    if (next.ModeAndLevelPriority == 0) preferPair(false);

    const Design::LevelConfig& config = GetCurrentConfig(gameModeId);
    if (!HasLevel(config, next.LevelId)) next.LevelId = First(config.AvailableLevels);
    std::vector<int> modifiers = config.AvailableModifiers;
    if (config.AllModifiers) modifiers = IdsOf(_static.MatchModifierCollection);
    // A default again, kept unless a modifier has a priority above 0.
    next.ModifierId = First(modifiers);
    Prefer(_state.ModifierPriorities, modifiers, next.ModifierId, next.ModifierPriority);
    next.PresetId = config.Id;
    next.Pve = config.LevelRunMode != LevelRunMode::Online;
    return next;
}

bool MatchAccessor::IsLocalMatchmaking() const {
    return GetCurrentConfig(First(IdsOf(_static.GameModeCollection))).LevelRunMode == LevelRunMode::Offline;
}

double MatchAccessor::LastMatchesWinRate(int consideredMatchesCount) const {
    // Avoids a division by zero; with no matches to consider, the rate is full.
    if (consideredMatchesCount == 0) return 1;
    // Keeps the lowest bits: a count of 3 gives the mask 111, and a history of 1101 leaves 101,
    // which is 2 wins of 3. The 64-bit type keeps a shift by 32 defined.
    std::uint64_t considered = (std::uint64_t{1} << std::clamp(consideredMatchesCount, 0, 32)) - 1;
    return static_cast<double>(std::popcount(_state.WinningHistoryBitmap.Get() & considered)) /
           consideredMatchesCount;
}

void MatchAccessor::UpdateModeAndLevelPriorities(int lastGameModeId, int lastLevelId, LogicRandom& random) {
    int full = _static.Match->MaxPriorityChange;
    // A full change of 5 gives 2, and one of 1 would give 0, so it is raised to 1.
    int half = std::max(full / 2, 1);
    // The fixed order decides which entry gets which random draw, so another order would give
    // other priorities from the same random.
    for (int gameModeId : OrderedIds(_static.GameModeCollection)) {
        StateMap<int>& priorities = _state.GameModePriorities.Ensure(gameModeId).LevelPriorities;
        for (int levelId : OrderedIds(_static.LevelCollection)) {
            // After mode 1 with level 10, that pair gets 0. Mode 1 with level 11 and mode 2 with
            // level 10 share one part and grow by the half step; mode 2 with level 11 grows by the
            // full one.
            int shared = (gameModeId == lastGameModeId) + (levelId == lastLevelId);
            if (shared == 2)
                priorities.Set(levelId, 0);
            else
                IncrementPriority(priorities, levelId, random, shared ? half : full);
        }
    }
}

void MatchAccessor::UpdateModifierPriorities(int lastMatchModifierId, LogicRandom& random) {
    // Draws go in a fixed order here too, and a modifier new to the design gets its entry on the
    // first pass.
    for (int id : OrderedIds(_static.MatchModifierCollection)) {
        if (id == lastMatchModifierId)
            _state.ModifierPriorities.Set(id, 0);
        else
            IncrementPriority(_state.ModifierPriorities, id, random, _static.Match->MaxPriorityChange);
    }
}

} // namespace Quarvel::Meta
