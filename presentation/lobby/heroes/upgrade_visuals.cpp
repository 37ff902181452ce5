/*
 * Plays the timed shows after an upgrade. Both controllers share an opening, in which the key
 * plays and the rows of figures start one by one, and then go on to their own finish. Background
 * steps run in Tasks, which Stop clears.
 */
#include "presentation/lobby/heroes/upgrade_visuals.h"

#include "engine/time/frame_loop.h"
#include "presentation/lobby/hero_display/hero_component.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(AbilitySlotUpgradeVisualController);
REGISTER_CONTENT(HeroUpgradeVisualController);

void BaseUpgradeVisualController::Stop() {
    Tasks.Clear();
    _state->SetValue("Init");
    _buttonUpgradeState->SetValue("Init");
}

// With the default times and 3 rows this takes 0.15 + 3 * 0.2 + 0.2 = 0.95 seconds. The rows
// overlap, as their own play is not awaited.
Task<> BaseUpgradeVisualController::PlayOpening() {
    _state->SetValue("Start");
    _buttonUpgradeState->SetValue("Play");
    co_await MainLoop().After(_buttonUpgradeAnimationPlayTime);
    for (const auto& rows : _paramComponents) {
        Tasks.Start(rows->Play());
        co_await MainLoop().After(_paramComponentsAnimationOffset);
    }
    co_await MainLoop().After(_paramComponentsAnimationTail);
}

void AbilitySlotUpgradeVisualController::Reset() {
    Stop();
    _levelBarView->Init();
}

// The caller must hold this task: among this controller's Tasks, it would be cleared by its own
// Reset.
Task<> AbilitySlotUpgradeVisualController::PlayAnimations() {
    Reset();
    co_await PlayOpening();
    _levelBarView->Play();
    _state->SetValue("Finish");
}

void HeroUpgradeVisualController::Init() {
    Stop();
    _heroStatsView->Init();
    for (const AbilityUpgradeVFX& effect : _abilityUpgradeVFXes)
        effect._stateComponent->PlayState("Init");
}

void HeroUpgradeVisualController::PreInit() {
    _heroStatsView->PreInit();
    // Copied now, since the checkers tell of the next level and may change with the upgrade.
    _readyAbilityVFXes = _abilityUpgradeVFXes;
    std::erase_if(_readyAbilityVFXes,
                  [](const AbilityUpgradeVFX& effect) { return !effect._activeChecker->IsActiveSelf(); });
}

void HeroUpgradeVisualController::Play() {
    // This stays outside the sequence, which would otherwise clear itself from Tasks.
    Init();
    Tasks.Start(PlaySequence());
}

Task<> HeroUpgradeVisualController::PlaySequence() {
    auto cheer = [this] {
        if (auto hero = _loadedHero->Get<AutoSetupHeroComponent>()->Peek()) hero->Cheer();
    };
    cheer();
    co_await PlayOpening();
    co_await PlayAbilities("Play");
    Tasks.Start(PlayAbilities("Reset"));
    _heroStatsView->UpdateLevelLabel();
    _levelBarView->Play();
    _contentVFXHandler->Show();
    _heroStatsView->PostInit();
    _state->SetValue("Finish");
    cheer();
}

Task<> HeroUpgradeVisualController::PlayAbilities(std::string state) {
    // The copy, like the state passed by value, stays valid across the waits, even if PreInit
    // fills the list anew.
    const std::vector<AbilityUpgradeVFX> effects = _readyAbilityVFXes;
    for (const AbilityUpgradeVFX& effect : effects) {
        effect._stateComponent->PlayState(state);
        // The time is shared out: 0.5 seconds over 4 effects gives 0.125 for each. Without effects
        // the loop never divides.
        co_await MainLoop().After(_abilitiesAnimationPlayTime / float(effects.size()));
    }
}

} // namespace Quarvel
