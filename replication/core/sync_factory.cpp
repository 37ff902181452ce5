#include "replication/core/sync_factory.h"

#include "replication/core/local_match.h"
#include "replication/core/network_logic_handler.h"
#include "replication/core/network_presentation_handler.h"

namespace Quarvel {

namespace {

/// Times and ids have no meaning once they have started from 0 again.
void CheckWidths(const SharedMatchSettings& settings) {
    constexpr std::int64_t longestMatch = 900000; // ms
    std::int64_t packages = longestMatch / ToMilliseconds(settings.FixedTime) * MaxPlayers;
    auto check = [](std::string_view name, int bits, std::int64_t values) {
        if (bits > 30 || std::int64_t(1) << bits < values)
            throw std::invalid_argument(fmt::format("{0} = {1} doesn't suit the longest match", name, bits));
    };
    check("TimeBits", settings.TimeBits, longestMatch);
    check("PackageBits", settings.PackageBits, packages);
    if (1 << settings.PlayerButs > MaxPlayers) throw std::invalid_argument("PlayerButs is too wide");
}

} // namespace

std::unique_ptr<LogicHandler> SyncFactory::CreateLogic(bool localProtocol, StartData data) {
    if (localProtocol) {
        if (!_local || _local->LogicIsCleared) _local = std::make_shared<LocalMatch>(_settings, _clock);
        return std::make_unique<LocalLogicHandler>(_local, std::move(data));
    }
    CheckWidths(_settings);
    return std::make_unique<NetworkLogicHandler>(_settings, std::move(data));
}

std::unique_ptr<PresentationHandler> SyncFactory::CreatePresentation(int playerId, bool localProtocol,
                                                                     float fixedTime, StartData data) {
    std::unique_ptr<PresentationHandler> handler;
    if (localProtocol) {
        if (!_local || _local->Output.IsClosed()) _local = std::make_shared<LocalMatch>(_settings, _clock);
        _local->Time.Init(fixedTime);
        handler = std::make_unique<LocalPresentationHandler>(_local, playerId, std::move(data));
    } else {
        CheckWidths(_settings);
        handler = std::make_unique<NetworkPresentationHandler>(_settings, _clock, playerId, std::move(data));
    }
    handler->Output().SetFixedTime(fixedTime);
    return handler;
}

void SyncFactory::ClearLocalLogic() {
    if (!_local) return;
    _local->LogicIsCleared = true;
    if (_local->Output.IsClosed()) _local.reset();
}

void SyncFactory::ClearLocalPresentation() {
    if (!_local) return;
    _local->Output.Close();
    if (_local->LogicIsCleared) _local.reset();
}

} // namespace Quarvel
