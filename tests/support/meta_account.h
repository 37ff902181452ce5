// A player's meta game on the packaged design, with a server that replays his commands from their JSON.
#pragma once

#include "design_data/authoring/names.h"
#include "meta/logic/client_meta_facade.h"
#include "meta/logic/emulate_server_facade.h"
#include "tests/support/memory_account.h"
#include "tests/support/recording_meta_log.h"

namespace Tests {

using namespace Quarvel;

const Design::StaticData& PackagedStatic();
const Design::NameTable& PackagedNames();
/// Of "Hero.Lynx" or "Currency.Coins". Throws for a name that the design doesn't have.
int Id(std::string_view kindAndName);

/// The same text for equal content, in whatever order the keys of its objects stand.
std::string Canonical(std::string_view json);

class MetaAccount {
public:
    /// Changes the design for this account.
    using Edit = std::function<void(Design::StaticData&)>;

    /// A new one; no session has been started.
    explicit MetaAccount(const Edit& edit = nullptr, const std::string& playerId = "abc");
    MetaAccount(const MetaAccount&) = delete;

    Meta::ClientMetaFacade* operator->() const { return Client.get(); }
    const Meta::Commands& Do() const { return Client->Commands(); }
    const Meta::CommandsCheat& Cheat() const { return Client->CommandsCheat(); }
    int Amount(int currencyId) const;
    std::string Document() const { return Client->State().ToJson(); }

    /// A new client over what is stored.
    void Restart();
    /// Gives both sides this account, with nothing queued, and restarts.
    void Replace(const std::string& document);
    /// Does what the sender does, if there is a batch.
    std::optional<Meta::EmulateServerFacade::Answer> Send();
    /// Sends what is queued. Empty if the server accepts it and has the client's document then.
    std::string Disagreement();

    /// A complete result of the match that the account would play next, with him as network id 1, an ally 2
    /// and an enemy 3.
    ResultData NextResult(bool isWon);
    /// As a match that the backend has seen.
    std::optional<MatchResult> Apply(const ResultData& result);

    std::int64_t Now = 1'700'000'123; // a Tuesday
    Design::RootStatic Static;
    MetaSettings Settings;
    MemoryAccount Storage, Backend;
    RecordingMetaLog Log, ServerLog;
    Meta::EmulateServerFacade Server{Static.Data(), Settings, Backend, ServerLog};
    std::unique_ptr<Meta::ClientMetaFacade> Client;
    int Rejections = 0;

private:
    int _matches = 0;
};

} // namespace Tests
