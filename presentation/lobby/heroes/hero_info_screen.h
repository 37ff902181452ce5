// One hero at full height, with his figures, his abilities and the key that upgrades him.
#pragma once

#include "client/gui/scene_service.h"
#include "presentation/lobby/hero_display/hero_scene_model.h"
#include "presentation/models/heroes_model.h"

namespace Quarvel {

class AbilityInfoDialogModel;

class HeroInfoScreenModel final : public BaseSceneWindowModel<IHeroSceneModel> {
public:
    /// The dialog about an ability, from its opening until it starts to close.
    Engine::Property<AbilityInfoDialogModel*> AbilityInfoOverlay;

    void SetData(int heroId);
    /// Through the heroes; or through the abilities, while their dialog is open.
    void Next() { Browse(1); }
    void Last() { Browse(-1); }

    void UpgradeHero() const;
    /// Turns as much of it into his cards as helps the next upgrade.
    EctoniumState AddEctonium() const;

    /// The index is among the abilities that he shows.
    void ShowAbilityInfoDialog(int index) { Tasks.Start(KeepAbilityInfo(index)); }
    void ShowHeroStoryDialog() const;
    void ShowCustomizationScreen();

    void Dispose() override;

private:
    void Browse(int steps);
    Engine::Task<> KeepAbilityInfo(int index);

    std::vector<int> _all;
    /// Not among the Disposables, which end when the customization covers this screen.
    std::shared_ptr<Engine::Subscription> _followingCustomization;
};

} // namespace Quarvel
