// The cheats of the meta game that take more than one command; the single ones are the facade's
// CommandsCheat(). They change the state only through commands, so the backend follows.
#pragma once

#include "client/elements/dependency_manager.h"
#include "foundation/settings/development_settings.h"
#include "meta/logic/client_meta_facade.h"

namespace Quarvel {

class MetaCheatLogic {
public:
    /// `isSyncMeta`: a backend replays the commands.
    MetaCheatLogic(Meta::ClientMetaFacade& client, const CheatSettings& settings, bool isSyncMeta,
                   IReloader& reloader, Engine::TaskScope& tasks);
    /// With the services of a running client.
    explicit MetaCheatLogic(DependencyManager& services);

    void AddAllCurrencies(int value) const;
    void UnlockAllHeroes() const;
    void UpgradeAllHeroes(int level) const;
    /// Only for a hero that the player has. Throws for an unknown perk.
    void UnlockPerk(int perkId) const;
    void UnlockAllPerks() const;
    /// Slots that are still closed stay so.
    void UpgradeAllPerks(int level) const;
    void CosmeticsUnlockAll() const;
    /// Every hero, perk and look, at its highest level.
    void GiveEverything() const;
    void CompleteCareerQuest(int heroId) const;

    /// A won match. A backend wouldn't know of it, so this and the next do nothing while there is one.
    void EmulateMatch();
    /// Each day: the losses, then wins until the season's tokens are used up, all rewards, and the quests.
    void EmulateRoutine(int daysCount, int losesPerDayCount);

    /// As if that time had passed; a second later the client reloads.
    void SkipTime(int days, int hours, int minutes);

private:
    bool CanEmulate() const;
    void Emulate(std::optional<ResultData> result);
    void WinUntilUsedUp(int limitId);

    Meta::ClientMetaFacade& _client;
    const Meta::CommandsCheat& _commands;
    const Design::StaticData& _staticData;
    const CheatSettings& _settings;
    bool _isSyncMeta;
    IReloader& _reloader;
    Engine::TaskScope& _tasks;
};

} // namespace Quarvel
