/*
 * Sets the skill of each bot in every step, and with it the damage of the hero it plays. A level
 * is picked from the match's list first, by the score if there is a single human, and then each
 * agent takes its skill from that level or from an override for its hero. The settings must say
 * beforehand whether there is a single human and which team is his; AIInitializationSystem does
 * that.
 */
#include "foundation/contracts/team_helper.h"
#include "simulation/bots/agent_data.h"
#include "simulation/bots/knowledge_data.h"
#include "simulation/combat/damage.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/modes/capture_point_utils.h"
#include "simulation/modes/game_mode.h"
#include "simulation/modes/gem_grab_score_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Says how well each bot plays. Against a single human that may change with the score.
class AIDifficultySystem : public QuarvelAISystemBase {
    /// Of the score, for each flash point that a team has captured.
    static constexpr int FlashPointScore = 100;

    void OnUpdate() override {
        auto* settings = Entities().FindSingleton<AiGlobalMatchSettings>();
        auto* levels = Entities().FindSingleton<Buffer<AIDynamicDifficultyData>>();
        // An empty list has to stop here, because the choice of a level falls back on the first
        // one without asking.
        if (!settings || !levels || levels->empty()) {
            Enabled = false;
            return;
        }
        const AIDynamicDifficultyData& level = ChooseDynamicDifficulty(*settings, *levels);
        for (auto [agent, own, data] :
             Entities().Each<const AIBaseKnowledgeData, AIImmutableData, Without<AIIgnoreDifficultyTag>>()) {
            // An agent whose character isn't a hero, or is gone, keeps the skill it had.
            auto* hero = Entities().Find<HeroImmutableData>(own.CharacterEntity);
            if (!hero) continue;
            // Repeated in each step because the bot may have changed its hero as well as the
            // level. The step length turns reaction time into steps: 0.2 seconds at 0.05 a step
            // make an aim about 4 steps late.
            data.SetSkill(GetSkill(*settings, level, data.Team, hero->HeroId), DeltaTime());
            if (auto* damage = Entities().Find<HeroDynamicDamageData>(own.CharacterEntity))
                damage->Damage.SetBaseMultiplier(data.Skill.DamageMultiplier);
        }
    }

    const AISkillData& GetSkill(const AiGlobalMatchSettings& settings, const AIDynamicDifficultyData& level,
                                Team team, int heroId) {
        bool isAlly = team == settings.LocalPlayerTeam;
        if (!settings.IsSinglePlayerMatch) return isAlly ? level.AllySkill : level.EnemySkill;
        if (auto* overrides = Entities().FindSingleton<Buffer<AIHeroSkillOverrideData>>()) {
            for (const AIHeroSkillOverrideData& hero : *overrides) {
                // The first match wins, so the order of the overrides counts if a hero is listed
                // twice for one side.
                if (hero.IsAlly == isAlly && hero.ID == heroId) return hero.Skill;
            }
        }
        return level.AllySkill;
    }

    const AIDynamicDifficultyData& ChooseDynamicDifficulty(const AiGlobalMatchSettings& settings,
                                                           const Buffer<AIDynamicDifficultyData>& levels) {
        if (!settings.IsSinglePlayerMatch || levels.size() < 2) return levels.front();
        auto ally = GetScore(settings.LocalPlayerTeam);
        auto enemy = GetScore(TeamHelper::GetEnemyTeam(settings.LocalPlayerTeam));
        if (!ally || !enemy) return levels.front();
        // The difference is negative while the human's team is behind: 30 against 50 gives -20.
        int score = settings.DifficultyCondition == AIDifficultyCondition::AllyScore    ? *ally
                    : settings.DifficultyCondition == AIDifficultyCondition::EnemyScore ? *enemy
                                                                                        : *ally - *enemy;

        // The list isn't sorted here, so its order matters. With Points 0, 100, 200 and a score of
        // 150, the search from the back passes 200 and takes 100. With 0, -100, -200 and a score
        // of -50, the search from the front passes 0 and takes -100. If no level is reached, the
        // first one holds.
        auto isReached = [&](const AIDynamicDifficultyData& level) { return level.Points <= score; };
        if (score < 0) {
            auto first = std::find_if(levels.begin(), levels.end(), isReached);
            return first != levels.end() ? *first : levels.front();
        }
        auto last = std::find_if(levels.rbegin(), levels.rend(), isReached);
        return last != levels.rend() ? *last : levels.front();
    }

    /// None in a mode without a score.
    std::optional<int> GetScore(Team team) {
        GameModeType mode = FindGameMode(Entities());
        if (mode == GameModeType::None) return {};
        if (mode == GameModeType::GemGrab)
            return GemGrabScoreUtils::GetTeamScore(Entities().GetSingleton<GemGrabModeDynamicData>(), team);
        int score = CapturePointUtils::GetTeamScore(Entities().GetSingleton<CapturePointScoreData>(), team);
        if (mode == GameModeType::CapturePoint) return score;
        auto& captured = Entities().GetSingleton<FlashPointScoreData>();
        // A captured point outweighs the running score: 40 with two points captured counts as 240.
        return score + FlashPointScore * CapturePointUtils::GetTeamCapturedPoints(captured, team);
    }
};
REGISTER_SYSTEM(AIDifficultySystem);

} // namespace Quarvel::Gameplay::Core::Logic
