/*
 * Translates the designer's description of a tutorial into components. Each step becomes an entity
 * of its own, while everything that holds for the whole tutorial goes into one component on the
 * level. The designer's vectors can have any length, but the components hold lists of fixed
 * capacity, so the Fill helpers copy between them and stop when a list is full.
 */
#include "simulation/basics/entity_creation.h"
#include "simulation/modes/tutorial_data.h"
#include "simulation/setup/presets/logic_level_preset.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

/// The first ones that fit.
template<class T, std::size_t Capacity>
void Fill(FixedList<T, Capacity>& list, const std::vector<T>& items) {
    for (const T& item : items) {
        // A full list ends the copying without a message: of six items for a list of four, the
        // last two are dropped. The order in the preset therefore decides what survives.
        if (!list.Add(item)) break;
    }
}
// Stores the flag with each name, because systems that are off for the whole match share one list
// with those that a step can bring back.
void Fill(TutorialSystems& systems, const std::vector<std::string>& names, bool isMatch) {
    for (const std::string& name : names) {
        if (!systems.Add({name, isMatch})) break;
    }
}

} // namespace

/// Makes the match a tutorial. Objects of the level are named by their link ids, 0 is none.
class TutorialLevelPreset : public Asset, public ILogicLevelPreset {
    struct Data {
        bool EnableBarrier = false;
        bool SpawnGems = false;
        // Carried into the step's entity, since the steps are separate entities there and their
        // place in the list is not passed on.
        int Index = 0; ///< 0, 1, 2...
        std::vector<std::string> _systemsEnable;
        std::vector<int> EnableAbilities;
        std::vector<TutorialDeathData> DeathObjects;
        std::vector<int> SelectedObjects;
        int CaptureObject = 0;
        int MoveObject = 0;
        TutorialConditionType Condition = TutorialConditionType::None;
        FIELDS(Data, EnableBarrier, SpawnGems, Index, FIELD_WAS(_systemsEnable, "_systemsToDisable"),
               FIELD_WAS(EnableAbilities, "AbilityProgresses"), DeathObjects, SelectedObjects, CaptureObject,
               MoveObject, Condition);
    };

    std::vector<std::string> _systemsStepsDisable; ///< off until the player has completed the tutorial
    std::vector<std::string> _systemsMatchDisable; ///< off for the whole match
    Team CaptureTeam = Team::Team1;
    float AbilityCooldownForWall = 0.5f;
    float FirstGemDelay = 1;
    float FirstGemsSpawnPeriod = 0.5f;
    std::vector<int> GemSpawns;
    int Barrier = 0;
    std::vector<TutorialStartAbilityData> PlayerAbilityProgresses;
    int StartHeroId = TutorialDefaultId;
    int StartCaptureAllyPointValue = 60;
    int StartCaptureEnemyPointValue = 60;
    float PlayerFactorDamage = 1;
    float MinPlayerFactorHp = 0.05f;
    std::vector<Data> Steps;
    std::vector<TutorialSpawnPointData> AllySpawnPointCollection;
    std::vector<TutorialSpawnPointData> EnemySpawnPointCollection;

    void Initialize(const NewEntity& level) override {
        // The entities are created through the level's command buffer, and the step is added
        // through that same buffer.
        for (const Data& step : Steps)
            level.Buffer->Add(EntityCreationUtils::CreateEntity(level.Scene(), *level.Buffer), ToStep(step));

        TutorialInitData data{.StartHeroId = StartHeroId,
                              .StartCaptureAllyPointValue = StartCaptureAllyPointValue,
                              .StartCaptureEnemyPointValue = StartCaptureEnemyPointValue,
                              .PlayerFactorDamage = PlayerFactorDamage,
                              .MinPlayerFactorHp = MinPlayerFactorHp,
                              .CaptureTeam = CaptureTeam,
                              .MinCooldown = AbilityCooldownForWall,
                              .FirstGemDelay = FirstGemDelay,
                              .FirstGemsSpawnPeriod = FirstGemsSpawnPeriod,
                              .Barrier = Barrier};
        // Both calls fill the same list and the second appends to the first. If the capacity runs
        // out, it is the names for the whole match that get lost.
        Fill(data.Systems, _systemsStepsDisable, false);
        Fill(data.Systems, _systemsMatchDisable, true);
        // The lists named after hero ids take whole spawn point entries, not bare ids.
        Fill(data.EnemyHeroIds, EnemySpawnPointCollection);
        Fill(data.AllyHeroIds, AllySpawnPointCollection);
        Fill(data.PlayerAbilityProgresses, PlayerAbilityProgresses);
        Fill(data.GemSpawns, GemSpawns);
        // Stands after all the Fill calls, so that the component is handed over with its lists
        // complete.
        level.Add(data);
    }

    // Plain values are set by name at construction; the lists follow through Fill and are cut to
    // the step's own capacities.
    static TutorialInitStep ToStep(const Data& data) {
        TutorialInitStep step{.Index = data.Index,
                              .Type = data.Condition,
                              .MoveObject = data.MoveObject,
                              .CaptureObject = data.CaptureObject,
                              .EnableBarrier = data.EnableBarrier,
                              .SpawnGems = data.SpawnGems};
        Fill(step.DeathObjects, data.DeathObjects);
        Fill(step.SelectedObjects, data.SelectedObjects);
        // Here the names are systems to switch on. They carry false, like those of
        // _systemsStepsDisable, so they are told apart from the ones that stay off for the whole
        // match.
        Fill(step.Systems, data._systemsEnable, false);
        Fill(step.EnbleAbilities, data.EnableAbilities);
        return step;
    }

    FIELDS(TutorialLevelPreset, FIELD_WAS(_systemsStepsDisable, "_systemsToDisable"), _systemsMatchDisable,
           CaptureTeam, AbilityCooldownForWall, FirstGemDelay, FirstGemsSpawnPeriod, GemSpawns, Barrier,
           PlayerAbilityProgresses, StartHeroId, StartCaptureAllyPointValue, StartCaptureEnemyPointValue,
           PlayerFactorDamage, MinPlayerFactorHp, Steps, AllySpawnPointCollection, EnemySpawnPointCollection);
};
REGISTER_CONTENT(TutorialLevelPreset);

} // namespace Quarvel::Gameplay::Core::Logic
