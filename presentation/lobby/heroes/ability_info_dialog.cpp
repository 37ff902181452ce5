/*
 * Shows one ability of a hero at a time and lets the player go through the others. The model turns
 * a hero id into the hero and his list of abilities, and keeps an index into that list. The dialog
 * subscribes to hero and index, and a change of either leads to ShowAbility, which fills the body
 * with the ability found at the index. While the dialog is on show, a shared state object is told
 * to disable its camera.
 */
#include "presentation/lobby/heroes/ability_info_dialog.h"

#include "client/gui/window_view.h"
#include "client/view_components/input/selection.h"
#include "client/view_components/lists/container_component.h"
#include "presentation/lobby/common/wrap_around.h"
#include "presentation/lobby/heroes/ability_item_view.h"
#include "presentation/lobby/heroes/ability_slot_view.h"

namespace Quarvel {

using namespace Engine;

void AbilityInfoDialogModel::Init(const Observable<int>& heroId, int index) {
    Disposables += heroId.Subscribe([this](int id) {
        const HeroModel* hero = Use<HeroesModel>().Get(id);
        // The list is filled before _hero is set, because the dialog's subscriber asks AbilityId
        // at once and would otherwise get an ability of the hero before. An unknown hero empties
        // it.
        _abilities = hero ? hero->ViewAbilities() : std::vector<int>();
        _hero.Set(hero);
    });
    SetIndex(index);
}

void AbilityInfoDialogModel::MakeOffset(int value) {
    SetIndex(WrapAround(_index.Peek() + value, int(_abilities.size())));
}

// With three abilities the indices 0 to 2 give an id; -1 and 3 give none, as does any index while
// the list is empty.
std::optional<int> AbilityInfoDialogModel::AbilityId() const {
    int index = _index.Peek();
    return index >= 0 && index < std::ssize(_abilities) ? std::optional(_abilities[index]) : std::nullopt;
}

/// The dialog's body.
class AbilityInfoView final : public BaseContextElement {
public:
    void SetData(const HeroModel& hero, int abilityId) {
        SetId(abilityId);
        _content->SetValue(abilityId);
        // Also without figures, or those of the ability before would stay.
        _paramComponent->SetAbilityValue(
            hero, abilityId, MatchParams::OfAbility(Use<ContentService>(), hero, abilityId), false);
        if (const SlotModel* slot = Use<PerksModel>().GetHeroSlots(hero.Id)->GetSlot(abilityId))
            _slot->SetData(*slot);
    }

private:
    Ref<ContentComponent> _content;
    Ref<MatchParamComponent> _paramComponent;
    Ref<AbilitySlotView> _slot;
    FIELDS_OF(AbilityInfoView, BaseContextElement, _content, _paramComponent, _slot);
};
REGISTER_CONTENT(AbilityInfoView);

class AbilityInfoDialog final : public BaseDialog<AbilityInfoDialogModel>, public IAlertContext {
public:
    const Observable<std::optional<std::string>>& Id() const override { return _heroId; }
    // The index isn't checked here: for one out of range AbilityId gives none, and the body stays
    // as it is.
    void OpenTab(int index) { Model().SetIndex(index); }

private:
    void OnIniting() override {
        _rawImageState =
            Use<ContentService>().GetRawImageStateObject(RawVisualizeType::Common).Find<StateComponent>();
        // Runs again when the hero changes under the open dialog, so the body and the list of keys
        // are filled anew.
        Disposables += Model().Hero().Subscribe([this](const HeroModel* hero) {
            if (hero == nullptr) return;
            _heroId.Set(std::to_string(hero->Id));
            ShowAbility();
            AbilityItemView::FillList(*_abilitySelectorsContainer, *hero);
            State().SetValue(hero->UnlockState.Peek());
            _content->SetValue(hero->Id);
        });
        // Subscribed after the hero, so that the keys are in the list by the time the selector is
        // told which one to mark.
        Disposables += Model().Index().Subscribe([this](int index) {
            ShowAbility();
            _abilitySelector->SetIndex(index);
        });
    }

    void ShowAbility() {
        // The hero can be dereferenced without a check: abilities are listed for an existing hero
        // alone, so an id implies one.
        if (std::optional<int> abilityId = Model().AbilityId())
            _abilityInfoView->SetData(*Model().Hero().Peek(), *abilityId);
    }

    // The hero behind the dialog needn't be drawn anew meanwhile.
    Task<> OnShowing() override {
        TrySet(_rawImageState, "CameraDisable");
        co_return;
    }
    // The counterpart of OnShowing. The state object belongs to ContentService and not to this
    // dialog, so it would otherwise stay at "CameraDisable".
    void OnDisposing() override { TrySet(_rawImageState, "CameraEnable"); }

    Ref<ContentComponent> _content;
    Ref<ContainerComponent> _abilitySelectorsContainer;
    Ref<SelectorComponent> _abilitySelector;
    Ref<AbilityInfoView> _abilityInfoView;
    FIELDS_OF(AbilityInfoDialog, BaseView, _content, _abilitySelectorsContainer, _abilitySelector,
              _abilityInfoView);
    ACTIONS_OF(AbilityInfoDialog, BaseView, OpenTab);

    Property<std::optional<std::string>> _heroId;
    Ref<StateComponent> _rawImageState;
};
REGISTER_CONTENT(AbilityInfoDialog);
REGISTER_WINDOW(AbilityInfoDialogModel, "Gui/Dialogs/AbilityInfoDialog");

} // namespace Quarvel
