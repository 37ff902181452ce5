/*
 * Empties the log buffers of all networked entities each step, sends records of some types on to
 * the client, and keeps every record in _currentLogs. That store serves two readers: newcomers,
 * who are told of the falls so far, and CollectResults, which runs once when the timer no longer
 * has Progress. Init has to come first, as it supplies the receiver of the result.
 */
#include "foundation/contracts/logic_handler.h"
#include "simulation/combat/match_log.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/modes/match_result.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Tells the players what has happened, and the host of the match how it ended.
class MatchLogOutputSystem : public QuarvelOutputSystemBase,
                             public IFinishHandlerSystem,
                             public IConnectHandlerSystem {
    void Init(ILogicFinishHandler<ResultData>* result) override {
        _result = result;
        _resultsCollected = _hasNewcomer = false;
        _currentLogs.clear(); // a match may go on after its result, or end without one
    }

    // Only takes note; the telling waits for OnUpdate. With |= a disconnection in the same step
    // can't wipe out a connection.
    void SetStatus(int, bool connected) override { _hasNewcomer |= connected; }

    void OnUpdate() override {
        for (auto [entity, network, records] :
             Entities().Each<const NetworkData, Buffer<MatchLogInfoData>, IncludeDisabled>()) {
            for (const MatchLogInfoData& record : records)
                Forward(network.Id, MatchLogInfoUtils::ToResultLog(Entities(), record));
            // A record left here would be sent and counted again in the next step.
            records.clear();
        }
        // Stands after the loop above, so that falls of this step are told too, and before the one
        // below, which clears the logs.
        if (std::exchange(_hasNewcomer, false)) TellFalls();
        for (auto [level, timer, match] : Entities().Each<const BattleTimerData, const MatchResultData>()) {
            if (timer.Progress || _resultsCollected) continue;
            _result->SetResult(CollectResults(Entities(), match, timer, _currentLogs));
            _resultsCollected = true;
            _currentLogs.clear();
        }
    }

    void Forward(int networkId, MatchResultLog log) {
        // Has to come before the push_back, which moves the log away.
        if (std::find(_neededTypes.begin(), _neededTypes.end(), log.LogType) != _neededTypes.end())
            Handler()->GetSync(networkId).GetOutput<IMatchLogOutputComponent>().Set<"Data">(log);
        _currentLogs.push_back(std::move(log));
    }

    /// Whoever comes back has missed events. So each player's own entity says how often he has fallen by
    /// whom; whoever got him last comes last.
    void TellFalls() {
        std::vector<MatchResultLog> falls;
        for (const MatchResultLog& log : _currentLogs) {
            if (log.LogType != MatchLogType::FinishHit) continue;
            falls.push_back({.LogType = MatchLogType::FinishHit,
                             .OwnerId = log.OwnerId,
                             .OwnerHeroNetworkId = log.OwnerHeroNetworkId,
                             .TargetId = log.TargetId,
                             .TargetHeroNetworkId = log.TargetHeroNetworkId,
                             .Count = 1});
            // The new fall is already in the list, so the search always finds something; if it
            // finds the last element, this pair is new.
            auto before = std::ranges::find_if(falls, [&](const MatchResultLog& fall) {
                return fall.OwnerId == log.OwnerId && fall.TargetId == log.TargetId;
            });
            if (before == std::prev(falls.end())) continue;
            // With A on B counted 2 and then C on B counted 1, another A on B is appended with 1,
            // grows to 3, and the older entry goes: C on B 1, A on B 3.
            falls.back().Count += before->Count;
            falls.erase(before);
        }
        for (const MatchResultLog& fall : falls)
            Handler()->GetSync(fall.TargetId).GetOutput<IMatchLogOutputComponent>().Set<"Data">(fall);
    }

    static constexpr std::array _neededTypes = {MatchLogType::Damage,      MatchLogType::Heal,
                                                MatchLogType::MedKitHeal,  MatchLogType::FinishHit,
                                                MatchLogType::Elimination, MatchLogType::EliminationCombo};
    ILogicFinishHandler<ResultData>* _result = nullptr;
    bool _resultsCollected = false;
    bool _hasNewcomer = false;
    std::vector<MatchResultLog> _currentLogs; ///< of the whole match
};
REGISTER_SYSTEM(MatchLogOutputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
