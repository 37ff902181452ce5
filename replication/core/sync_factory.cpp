/*
 * Chooses, for each side of a match, between a handler that works over the network and one that
 * shares a LocalMatch with the other side. The local sides may be created in either order:
 * JoinLocal makes a match for the first and gives the same one to the second while it is still
 * open. The factory holds the local match and the hosted id only weakly, so neither is kept alive
 * by it.
 */
#include "replication/core/sync_factory.h"

#include <fmt/format.h>

#include "replication/core/local_match.h"
#include "replication/core/network_logic_handler.h"
#include "replication/core/network_presentation_handler.h"

namespace Quarvel {

namespace {

/// Times and ids have no meaning once they have started from 0 again.
void CheckWidths(const SharedMatchSettings& settings) {
    constexpr std::int64_t longestMatch = 900000; // ms
    // Reckons with one package per step and player: steps of 50 ms make 18000 for each player.
    std::int64_t packages = longestMatch / ToMilliseconds(settings.FixedTime) * MaxPlayers;
    auto check = [](std::string_view name, int bits, std::int64_t values) {
        // The limit of 30 is tested first, so that the shift stays in range. 19 bits hold 524288
        // values, too few for 900000 ms, so TimeBits must be at least 20.
        if (bits > 30 || std::int64_t(1) << bits < values)
            throw std::invalid_argument(fmt::format("{0} = {1} doesn't suit the longest match", name, bits));
    };
    check("TimeBits", settings.TimeBits, longestMatch);
    check("PackageBits", settings.PackageBits, packages);
    if (1 << settings.PlayerButs > MaxPlayers) throw std::invalid_argument("PlayerButs is too wide");
}

} // namespace

std::shared_ptr<LocalMatch> SyncFactory::JoinLocal(bool LocalMatch::*hasSide) {
    auto match = _local.lock();
    // If this side is already taken, another match begins, which needs a LocalMatch of its own.
    if (!match || (*match).*hasSide || match->LogicIsCleared || match->Output.IsClosed())
        _local = match = std::make_shared<LocalMatch>(_settings, _clock);
    (*match).*hasSide = true;
    return match;
}

std::unique_ptr<LogicHandler> SyncFactory::CreateLogic(bool localProtocol, StartData data) {
    if (localProtocol)
        return std::make_unique<LocalLogicHandler>(JoinLocal(&LocalMatch::HasLogic), std::move(data));
    CheckWidths(_settings);
    auto handler = std::make_unique<NetworkLogicHandler>(_settings, std::move(data));
    _hostedMatch = handler->MatchId;
    return handler;
}

std::unique_ptr<PresentationHandler> SyncFactory::CreatePresentation(int playerId, bool localProtocol,
                                                                     float fixedTime, StartData data) {
    std::unique_ptr<PresentationHandler> handler;
    if (localProtocol) {
        auto match = JoinLocal(&LocalMatch::HasPresentation);
        match->Time.Init(fixedTime);
        handler = std::make_unique<LocalPresentationHandler>(match, playerId, std::move(data));
    } else {
        CheckWidths(_settings);
        const auto hosted = _hostedMatch.lock();
        // Must be worked out before the data is moved into the handler.
        const bool isHostedHere = hosted && *hosted == data.MatchId;
        handler = std::make_unique<NetworkPresentationHandler>(_settings, _clock, isHostedHere, playerId,
                                                               std::move(data));
    }
    handler->Output().SetFixedTime(fixedTime);
    return handler;
}

void SyncFactory::ClearLocalLogic(LogicHandler& handler) {
    if (auto* local = dynamic_cast<LocalLogicHandler*>(&handler)) local->Clear();
}

void SyncFactory::ClearLocalPresentation(PresentationHandler& handler) {
    if (auto* local = dynamic_cast<LocalPresentationHandler*>(&handler)) local->Clear();
}

} // namespace Quarvel
