/*
 * Lets the player browse the heroes and see items on a loaded hero. Next and Last go through
 * MakeOffset, which changes the context; the base screen then refills the lists and selects the
 * new hero's equipped item, and SetPreviewData brings it to the hero. The context's id is also
 * published as text through Id().
 */
#include "presentation/lobby/customization/hero_customization_screen.h"

#include "client/view_components/content/loaded_objects.h"
#include "client/view_components/states/state_component.h"
#include "presentation/lobby/common/wrap_around.h"
#include "presentation/lobby/hero_display/hero_component.h"
#include "presentation/models/heroes_model.h"

namespace Quarvel {

using namespace Engine;

void HeroCustomizationScreenModel::Init() {
    _allHeroes = Use<HeroesModel>().AllOrderedHeroIds();
}

void HeroCustomizationScreenModel::MakeOffset(int value) {
    // The path of the badges contains the current hero's id, so they are cleared before the
    // context moves on.
    ClearOpenTabAlerts();
    // The order is a ring: with heroes 3, 5 and 8, a step of 1 from 8 gives index 3, which wraps
    // to hero 3, and a step of -1 from 3 gives hero 8.
    SetContext(Neighbour(_allHeroes, CurrentContext().Peek(), value));
}

// The order is that of the tabs, since a tab's index picks its kind here.
std::vector<CosmeticsTypeData> HeroCustomizationScreenModel::GetCosmeticTypes() const {
    return {{CosmeticsType::HeroSkin},
            {CosmeticsType::HeroWeaponSkin},
            {CosmeticsType::HeroVictoryPose, CategoryChangedRefreshType::SetWhenSelected}};
}

std::vector<std::string> HeroCustomizationScreenModel::AlertRoot() const {
    return {EnumText(RoomType::Heroes), std::to_string(CurrentContext().Peek()),
            EnumText(AlertType::Cosmetics)};
}

class HeroCustomizationScreen final : public BaseCustomizationScreen, public IAlertContext {
public:
    const Observable<std::optional<std::string>>& Id() const override { return _hero; }
    void Next() { Browse(1); }
    // One step back, not the end of the order.
    void Last() { Browse(-1); }

private:
    void Browse(int steps) { static_cast<HeroCustomizationScreenModel&>(Model()).MakeOffset(steps); }

    void OnIniting() override {
        _state->PlayState("Init");
        Disposables += _heroContainer->Get<ManualSetupHeroComponent>()->Subscribe(
            [this](const Ref<ManualSetupHeroComponent>& loaded) {
                if (!loaded) return;
                _heroComponent = loaded;
                _state->PlayState("ClearRotate");
            });
        // Comes before the base's setup, so that Id() already names the hero when the lists are
        // filled.
        Disposables +=
            Model().CurrentContext().Subscribe([this](int heroId) { _hero.Set(std::to_string(heroId)); });
        BaseCustomizationScreen::OnIniting();
    }

    void OnDisposing() override {
        // Makes the next preview set the hero's content again, even for the same hero. No hero has
        // the id 0, which is the profile's context.
        _displayedHero = 0;
        _state->PlayState("Dispose");
        BaseCustomizationScreen::OnDisposing();
    }

    void SetPreviewData(const CosmeticsItemModel& item, int contextId) override {
        // exchange stores the new id and gives the old one: going from 0 to 7 sets the content and
        // the unlock state, while another item for 7 leaves both alone.
        if (std::exchange(_displayedHero, contextId) != contextId) {
            _heroContent->SetValue(contextId);
            _state->SetValue(Use<HeroesModel>().Get(contextId)->UnlockState.Peek());
        }
        if (!_heroComponent) return;
        // A setup takes Init, a change by the player SetCharacterCosmetics; the base class keeps
        // the flag that decides.
        IsInitialized ? _heroComponent->SetCharacterCosmetics(item.Id) : _heroComponent->Init(item.Id);
        if (item.IsClearRotate()) _state->PlayState("ClearRotate");
    }

    Ref<ContentComponent> _heroContent;
    Ref<LoadedObjectComponent> _heroContainer;
    Ref<StateComponent> _state;
    FIELDS_OF(HeroCustomizationScreen, BaseCustomizationScreen, _heroContent, _heroContainer, _state);
    ACTIONS_OF(HeroCustomizationScreen, BaseCustomizationScreen, Next, Last);

    Property<std::optional<std::string>> _hero;
    Ref<ManualSetupHeroComponent> _heroComponent;
    int _displayedHero = 0;
};
REGISTER_CONTENT(HeroCustomizationScreen);
REGISTER_WINDOW(HeroCustomizationScreenModel, "Gui/Screens/HeroCustomizationScreen");

} // namespace Quarvel
