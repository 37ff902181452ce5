// The tasks that install the emulated backend and run the cheats of the start.
#include "app/startup/client_tasks.h"
#include "client/services/alerts/alert_service.h"
#include "devtools/emulation/emulated_backend.h"
#include "meta/logic/client_meta_facade.h"

namespace Quarvel::Initialization {

namespace {

/// What the emulated backend keeps apart from the client.
struct EmulatedGround {
    PlayerPrefsStorage& Storage;
    Meta::ClientLogListener Log;
};

void GiveEverything(const Meta::ClientMetaFacade& facade) {
    const Design::StaticData& design = facade.Static();
    const Meta::CommandsCheat& cheats = facade.CommandsCheat();
    const auto& heroes = facade.State().HeroesState->HeroCollection;
    for (const auto& [id, hero] : design.HeroesStatic.HeroCollection)
        cheats.UpgradeHeroToLevel(
            id, static_cast<int>(design.HeroesStatic.HeroUpgradeSettings->HeroLevels.size()));
    for (const auto& [id, perk] : design.PerksStatic.PerkCollection) {
        const auto* hero = heroes.Find(perk.HeroId);
        const auto* slot = hero ? hero->PerkSlots.Find(perk.SlotId) : nullptr;
        if (slot && !slot->AvailablePerkIds.Contains(id)) cheats.UnlockPerk(id);
    }
    for (int heroId : heroes.OrderedKeys()) {
        const auto& slots = heroes.At(heroId).PerkSlots;
        for (int slotId : slots.OrderedKeys())
            if (slots.At(slotId).Level.Get() > 0)
                cheats.UpgradePerkSlotToLevel(
                    heroId, slotId,
                    static_cast<int>(design.PerksStatic.PerkSettings->SlotUpgradePrices.size()));
    }
    for (const auto& [id, item] : design.CosmeticsStatic.Cosmetics)
        cheats.UnlockCosmeticsItemCheat(id);
}

} // namespace

void DebugPreInitTask(Startup& run) {
    if (!run.Settings.Cheats->EnableCheats || !run.Settings.Meta->EmulateValidateCommands) return;
    run.Make<EmulatedGround>(
        run.Storage(run.Settings.Meta->EmulateStoragePrefix()),
        Meta::ClientLogListener(TurnBasedEngineType::Emulate, run.Settings.Log->Logic.Emulate));
}

void DebugEmulateHandlerTask(Startup& run) {
    if (!run.Settings.Meta->EmulateValidateCommands) return;
    auto* ground = run.Services.TryResolve<EmulatedGround>();
    auto* connection = run.Services.TryResolve<EmulateConnectionSystem>();
    if (!ground || !connection)
        throw std::runtime_error("the emulated backend needs EnableCheats and IsSyncMeta");
    run.MakeAt<EmulatedBackend>(Startup::Facade, *connection, ground->Storage, run.Settings,
                                run.Get<const Design::StaticData>(), ground->Log,
                                run.Get<LocalSessionLogic>());
}

void DebugPostInitTask(Startup& run) {
    auto& facade = run.Get<Meta::ClientMetaFacade>();
    if (auto* backend = run.Services.TryResolve<EmulatedBackend>()) backend->Init(facade);

    const CheatSettings& settings = *run.Settings.Cheats;
    if (!settings.EnableCheats) return;
    if (settings.RunStartCheat) facade.CommandsCheat().RunStartCheat();
    if (settings.IsPlaytest) {
        run.Get<AlertService>().ClearSavedAlertsOnSet = true;
        facade.CommandsCheat().Playtest();
        if (settings.PlaytestMode == PlaytestMode::Max) GiveEverything(facade);
    } else {
        for (int block = 0; block <= settings.LastTutorialBlockToSkip; block++)
            facade.CommandsCheat().SkipCheatTutorial(block);
    }
}

} // namespace Quarvel::Initialization
