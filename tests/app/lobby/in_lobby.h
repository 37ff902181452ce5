// A new player who has skipped the tutorial and stands in the lobby, and what a test may do behind his back.
#pragma once

#include "meta/logic/client_meta_facade.h"
#include "tests/app/running_client.h"
#include "tests/support/meta_account.h"

class InLobby : public RunningClient {
protected:
    InLobby();

    /// Until the ship is shown and takes a click.
    void WaitForLobby();
    /// Quits, and starts again on the same account.
    void Restart();

    Quarvel::Meta::ClientMetaFacade& Account() const { return Get<Quarvel::Meta::ClientMetaFacade>(); }
    const Quarvel::Meta::CommandsCheat& Cheat() const { return Account().CommandsCheat(); }
    void SetAmount(std::string_view currency, int amount);
    /// Every hero, room and a full purse, as in a playtest.
    void UnlockAll();
    /// The calendar jumps, for the client and its backend alike.
    void PassTime(std::int64_t seconds);
    static constexpr std::int64_t Day = 24 * 60 * 60;

    /// Writes build/pictures/NAME.png. With ALL_SHAPES set in the environment, also NAME_wide (21:9),
    /// NAME_square (4:3) and NAME_large.
    void Pictures(std::string_view name);
};
