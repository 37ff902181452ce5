// Posts the result of a match to a queue in the cloud, with longer and longer waits between its attempts.
#pragma once

#include "engine/net/http.h"
#include "network/match/game_lift_session_logic.h"

namespace Quarvel {

class AmazonSqsSender final : public ISqsProvider {
public:
    explicit AmazonSqsSender(ServerMatchSettings settings) : _settings(std::move(settings)) {}

    /// The settings decide between HTTP and HTTPS, whatever the address says.
    Engine::Task<> Send(std::string url, std::string data) override;

private:
    /// What may be a hiccup is repeated at once, a few times.
    Engine::Task<Engine::Http::Response> Attempt(Engine::Http::Request request) const;

    ServerMatchSettings _settings;
};

} // namespace Quarvel
