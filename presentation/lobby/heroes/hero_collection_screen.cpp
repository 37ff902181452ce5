/*
 * Fills a container with cards, one for each id in the ordered list, and makes a tap on a card
 * open the info screen of that hero. The model only opens that screen. The view reads the heroes
 * straight from HeroesModel, and derives both its counter and its state from one count of the
 * locked ones.
 */
#include "presentation/lobby/heroes/hero_collection_screen.h"

#include "client/gui/gui_service.h"
#include "client/view_components/input/tap_component.h"
#include "client/view_components/lists/container_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "presentation/lobby/heroes/hero_info_screen.h"
#include "presentation/lobby/heroes/hero_item_view.h"

namespace Quarvel {

using namespace Engine;

void HeroCollectionScreenModel::ShowHero(int heroId) const {
    Use<GuiService>().Get<HeroInfoScreenModel>().Show(
        [&](HeroInfoScreenModel& info) { info.SetData(heroId); });
}

class HeroCollectionScreen final : public BaseWindow<HeroCollectionScreenModel> {
    void OnIniting() override {
        const auto& heroes = Use<HeroesModel>();
        _items->SetData(heroes.AllOrderedHeroIds(), [this](int heroId, ItemView& card) {
            card.GetItemComponent<HeroItemView>().SetData(heroId);
            card.GetItemComponent<InputTapComponent>().SetTapListener(
                [this, heroId] { Model().ShowHero(heroId); });
        });
        // With 12 heroes of whom 5 are locked, the values are 7 and 12. std::ssize keeps the
        // subtraction signed, as LockedCount is.
        _counter->SetValues(std::ssize(heroes.AllHeroes()) - LockedCount(), heroes.AllHeroes().size());
        // A change in one hero recounts the whole list, since the state depends on all of them
        // together.
        for (const HeroModel* hero : heroes.AllHeroes()) {
            Disposables += hero->UnlockState.Subscribe([this](HeroUnlockState) {
                _state->SetValue(LockedCount() > 0 ? "HasLocked" : "HasNoLocked");
            });
        }
    }

    std::ptrdiff_t LockedCount() const {
        return std::ranges::count(Use<HeroesModel>().AllHeroes(), HeroUnlockState::Locked,
                                  [](const HeroModel* hero) { return hero->UnlockState.Peek(); });
    }

    Ref<ContainerComponent> _items;
    Ref<LocaleComponent> _counter;
    Ref<StateComponent> _state;
    FIELDS_OF(HeroCollectionScreen, BaseView, _items, _counter, _state);
};
REGISTER_CONTENT(HeroCollectionScreen);
REGISTER_WINDOW(HeroCollectionScreenModel, "Gui/Screens/HeroCollectionScreen");

} // namespace Quarvel
