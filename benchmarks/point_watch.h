// How the fight for a capture point goes: how soon somebody holds it and scores, and who stands on it
// meanwhile.
#pragma once

#include <algorithm>

#include "benchmarks/measure.h"
#include "engine/core/fields.h"
#include "engine/ecs/world.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/health.h"
#include "simulation/shared/battle_timer_data.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/hero_data.h"

namespace Quarvel::Gameplay::Core::Logic {

// Watches one match: Look adds to Seen after each step, and a new match needs a fresh object.
// Figures can then be added up over matches and told together.
class PointWatch {
public:
    /// Seconds
    struct Figures {
        std::vector<double> UntilOwner; ///< from each opening of the point, as long as it takes
        std::vector<double> UntilScore;
        double Open = 0;
        double Empty = 0, Contested = 0; ///< of these
        double Fighting = 0;             ///< of all heroes, with an enemy near
        double FightingOnPoint = 0;      ///< of these
        // The figures travel within an Ending from the child process to its parent, so a new one
        // must be listed here and in Add.
        FIELDS(Figures, UntilOwner, UntilScore, Open, Empty, Contested, Fighting, FightingOnPoint);

        void Add(const Figures& other) {
            UntilOwner.insert(UntilOwner.end(), other.UntilOwner.begin(), other.UntilOwner.end());
            UntilScore.insert(UntilScore.end(), other.UntilScore.begin(), other.UntilScore.end());
            Open += other.Open;
            Empty += other.Empty;
            Contested += other.Contested;
            Fighting += other.Fighting;
            FightingOnPoint += other.FightingOnPoint;
        }
        void Tell(const std::string& name) const {
            // No opening, nothing to tell; tenth would also read from an empty list. Testing one
            // list is enough, as Look lengthens both together.
            if (UntilScore.empty()) return;
            auto tell = [&](const char* what, double value, const char* unit) {
                Report((name + what).c_str(), value, unit);
            };
            // Without any fight the whole is 0, and so is the share.
            auto share = [](double part, double whole) { return whole > 0 ? 100 * part / whole : 0; };
            // Sorts its own copy and takes the value at that many tenths of the way, rounded down.
            // Of eight values, 5 gives index 7 * 5 / 10 = 3, 9 gives index 6, and 10 the last.
            auto tenth = [](std::vector<double> values, int tenths) {
                std::ranges::sort(values);
                return values[(values.size() - 1) * tenths / 10];
            };
            tell("openings", static_cast<double>(UntilScore.size()), "times");
            tell("first-owner-median", tenth(UntilOwner, 5), "s");
            tell("first-owner-9-of-10", tenth(UntilOwner, 9), "s");
            tell("first-score-median", tenth(UntilScore, 5), "s");
            tell("first-score-9-of-10", tenth(UntilScore, 9), "s");
            tell("first-score-latest", tenth(UntilScore, 10), "s");
            tell("point-empty", share(Empty, Open), "%");
            tell("point-contested", share(Contested, Open), "%");
            tell("fights-on-point", share(FightingOnPoint, Fighting), "%");
        }
    };
    Figures Seen;

    /// After each step.
    void Look(Engine::World& world) {
        EntityManager& entities = world.Entities;
        // Once the battle is finished, nothing counts any more.
        if (entities.FindSingleton<FinishBattleData>()) return;
        for (auto [entity, point, contesters, score, output] :
             entities.Each<const CapturePointData, const CapturePointContestersData,
                           const CapturePointScoreData, const CapturePointOutputData>()) {
            // The exchange gives the state of the step before, while _isOpen on the right is
            // already the new one. So this holds only in the step in which the point opens, and
            // the back() calls below always find an entry.
            if (!std::exchange(_isOpen, output.IsPointActive) && _isOpen) {
                Seen.UntilOwner.push_back(0);
                Seen.UntilScore.push_back(0);
            }
            if (!_isOpen) continue;
            const double delta = world.Time.DeltaTime;
            const auto& list = contesters.Contesters;
            const bool isEmpty = list.empty();
            // Contested means that somebody is of another team than the first in the list. For an
            // empty list the lambda isn't called, so list[0] isn't read.
            const bool isContested = std::ranges::any_of(
                list, [&](const ContesterInfo& other) { return other.Team != list[0].Team; });
            if (point.IsFirstCapture) Seen.UntilOwner.back() += delta;
            if (score.Team1Score + score.Team2Score == 0) Seen.UntilScore.back() += delta;
            Seen.Open += delta;
            Seen.Empty += isEmpty * delta;
            Seen.Contested += isContested * delta;
            // Reached only while the point is open, so fights before that are left out.
            SeeFights(entities, list, delta);
        }
    }

private:
    static constexpr float CloseBy = 12; // metres

    // Counts seconds per hero, not per fight: two enemies near each other in a step of 0.02 s add
    // 0.04 to Fighting. It may therefore exceed Open.
    template<class Contesters>
    void SeeFights(EntityManager& entities, const Contesters& contesters, double delta) {
        struct Living {
            Entity Hero;
            Quarvel::Team Team;
            glm::vec3 Place;
        };
        std::vector<Living> heroes;
        // The dead neither fight nor make a fight for others.
        for (auto [hero, hp] : entities.Each<const HpData, With<HeroImmutableData>>())
            if (HpDataUtils::IsAlive(hp))
                heroes.push_back({hero, TeamUtils::GetTeam(entities, hero),
                                  QuarTransformAspect(entities, hero).WorldPosition()});
        for (const Living& one : heroes) {
            if (std::ranges::none_of(heroes, [&](const Living& other) {
                    return other.Team != one.Team && glm::distance(other.Place, one.Place) < CloseBy;
                }))
                continue;
            Seen.Fighting += delta;
            // Whether he is on the point is decided by the list of contesters, not by a distance.
            if (std::ranges::find(contesters, one.Hero, &ContesterInfo::Entity) != contesters.end())
                Seen.FightingOnPoint += delta;
        }
    }

    // Whether the point was open at the last Look.
    bool _isOpen = false;
};

} // namespace Quarvel::Gameplay::Core::Logic
