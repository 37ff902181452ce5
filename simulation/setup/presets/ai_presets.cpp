/*
 * Turns the bot settings of a level into entities. AILevelPreset::Initialize makes one entity for
 * the match settings, overrides and difficulty steps, and has CreateAgent make a second one for
 * the behaviour. That behaviour is flattened by FillBuffers into two buffers, where actions refer
 * to their considerations by id. Skill presets are copied into the entries that use them.
 */
#include "simulation/setup/presets/ai_presets.h"

#include "simulation/basics/entity_creation.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(AIBehaviourPreset);
REGISTER_CONTENT(AISkillPreset);
REGISTER_CONTENT(AILevelPreset);

namespace {

// An entry with no preset gets a default AISkillData, so a skill may be left empty.
AISkillData SkillOf(const Ref<AISkillPreset>& preset) {
    return preset ? preset->GetSkillData() : AISkillData();
}

} // namespace

// Expects both buffers empty, as an id is the position of its entry in the buffer.
void AIBehaviourPreset::FillBuffers(Buffer<AIActionImmutableData>& actions,
                                    Buffer<AIConsiderationImmutableData>& considerations) const {
    for (const Action& action : Actions) {
        // Ids are bytes, so the last action that fits has id 255. One more ends the whole fill,
        // and the actions already added stay.
        if (actions.size() > UINT8_MAX) return Log::Error("{0} has too many actions", Path);
        AIActionImmutableData data{.Id = static_cast<std::uint8_t>(actions.size()),
                                   .Type = action.Type,
                                   .ActionTimeout = action.MinimumActionTime};
        // Multipliers count relative to their sum within the action: 1 and 3 become 0.25 and 0.75.
        float weight = 0;
        for (const Consideration& consideration : action.Considerations)
            weight += consideration.Multiplier;
        if (weight == 0) weight = 1; // all of them are 0
        for (const Consideration& consideration : action.Considerations) {
            // The limit holds for the considerations of all actions together. An action cut short
            // here is still added, with the ids it has so far.
            if (considerations.size() > UINT8_MAX) {
                Log::Error("{0} has too many considerations", Path);
                break;
            }
            auto id = static_cast<std::uint8_t>(considerations.size());
            considerations.push_back(
                {id, consideration.Type,
                 SampledAnimationCurve(consideration.OutputFunction, consideration.Multiplier / weight),
                 consideration.CanVeto});
            data.ConsiderationIds.Add(id);
        }
        actions.push_back(data);
    }
}

AISkillData AISkillPreset::GetSkillData() const {
    // Given by position, so the order must follow AISkillData.
    return {DamageMult > 0 ? DamageMult : 1,
            AimReactionTime,
            LookRotationSpeed,
            {MinAbilityUsageTime, MaxAbilityUsageTime}};
}

void AILevelPreset::Initialize(const NewEntity& level) {
    CommandBuffer& commands = *level.Buffer;
    Entity settings = EntityCreationUtils::CreateEntity(level.Scene(), commands);
    if (UseTaunts) commands.Add(settings, TauntUsageData);
    commands.Add(settings, MakeMatchSettings());
    // Must come before CreateAgent, which uses AiBehaviour unchecked. The settings entity remains,
    // but without overrides or difficulty steps.
    if (!AiBehaviour) return Log::Error("{0} - AiBehaviour is null. Bots will be disabled.", Name());
    CreateAgent(level);

    for (const HeroSkill& hero : HeroSkills) {
        commands.Append(settings, AIHeroSkillOverrideData{hero.HeroId, hero.Team == TeamRelation::Ally,
                                                          SkillOf(hero.Skill)});
    }
    for (const AbilityUsage& usage : AbilityUsageOverrides) {
        commands.Append(settings, AIAbilityUsageOverrideData{
                                      usage.AbilityId, usage.Team == TeamRelation::Ally, usage.UseChance});
    }
    // Sorts the preset's own list, so that the steps are appended with rising points.
    SortDifficulties();
    for (const MatchDifficulty& step : Difficulties) {
        commands.Append(settings, AIDynamicDifficultyData{step.Points, SkillOf(step.AllySkill),
                                                          SkillOf(step.EnemySkill)});
    }
    // Leaves at least one step on the settings entity, even if the preset has none.
    if (Difficulties.empty()) {
        Log::Error("Difficulties are empty. Create default");
        commands.Append(settings, AIDynamicDifficultyData{});
    }
}

AiGlobalMatchSettings AILevelPreset::MakeMatchSettings() const {
    AiGlobalMatchSettings settings{.BlockHeroRepick = BlockHeroRepick,
                                   .AllyHealthMult = AllyHealthMult,
                                   .EnemyHealthMult = EnemyHealthMult,
                                   .DifficultyCondition = Condition};
    for (int hero : AllyTargetHeroes)
        settings.AllyAllowedHeroes.Add(hero);
    for (int hero : EnemyTargetHeroes)
        settings.EnemyAllowedHeroes.Add(hero);
    return settings;
}

void AILevelPreset::CreateAgent(const NewEntity& level) const {
    Buffer<AIActionImmutableData> actions;
    Buffer<AIConsiderationImmutableData> considerations;
    AiBehaviour->FillBuffers(actions, considerations);
    Entity agent = EntityCreationUtils::CreateEntity(level.Scene(), *level.Buffer);
    level.Buffer->Add(agent, std::move(actions));
    level.Buffer->Add(agent, std::move(considerations));
    level.Buffer->Add(
        agent, AIAgentInitData{.AimCollisionFilter =
                                   CollisionFilterUtils::ToCollisionFilterOrDefault(AimCollisionFilter)});
}

// Steps with equal points keep the order they have in the preset.
void AILevelPreset::SortDifficulties() {
    std::stable_sort(Difficulties.begin(), Difficulties.end(),
                     [](const MatchDifficulty& a, const MatchDifficulty& b) { return a.Points < b.Points; });
}

} // namespace Quarvel::Gameplay::Core::Logic
