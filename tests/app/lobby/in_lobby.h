// A new player who has skipped the tutorial and stands in the lobby, and what a test may do behind his back.
#pragma once

#include "client/view_components/states/state_component.h"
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
    /// The same, with other rules.
    void RestartWith(const std::function<void(Quarvel::Design::StaticData&)>& change);

    /// Clicks it as soon as he can, and lets what moves then come to rest.
    void Use(std::string_view path);
    /// By Escape.
    void Back(double rest = 0.6);
    /// Waits for a window that goes on at any tap, and taps until it has gone.
    void TapThrough(std::string_view window);
    bool IsIn(std::string_view path, Quarvel::StateId state) const;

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
