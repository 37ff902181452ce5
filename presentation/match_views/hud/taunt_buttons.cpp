// The local player's choice of taunts.
#include "client/services/audio/audio_component.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/input/tap_component.h"
#include "client/view_components/link_id_component.h"
#include "client/view_components/lists/container_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/widgets/small_widgets.h"
#include "engine/time/frame_loop.h"
#include "foundation/contracts/hard_code_ids.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

// Carries the slot number from the authored list item to the code that binds it.
class MatchTauntSlotComponent final : public SceneComponent {
public:
    int SlotId = 0;
    FIELDS(MatchTauntSlotComponent, FIELD_AS(SlotId, "_slotId"));
};
REGISTER_CONTENT(MatchTauntSlotComponent);

/// The main button opens the choice, and then repeats the last taunt. Its state is "Show" or "Hide".
class MatchTauntButtonsViewComponent final : public MatchView {
public:
    MatchTauntButtonsViewComponent() : MatchView(Target::LocalHero) {}

    void OnMainButtonClick() {
        // While the slot is still -1 there is nothing to repeat, so the second tap only closes the
        // list. Otherwise OnTauntClick sends the last slot again and closes it.
        if (_isShowing) return _lastSlotId < 0 ? Hide() : OnTauntClick(_lastSlotId, true);
        // If Hide ran at 10.0 s with the threshold of 0.3 s, taps before 10.3 s do nothing.
        if (MainLoop().Clock.Time < _opensFrom) return;
        _state->SetValue("Show");
        _isShowing = true;
    }
    void Hide() {
        _state->PlayState("Hide");
        _isShowing = false;
        _opensFrom = MainLoop().Clock.Time + _showThreshold;
    }
    ACTIONS(MatchTauntButtonsViewComponent, OnMainButtonClick, Hide);

private:
    void Init() override {
        _container->Object().SetActive(true); // a list binds its items only while they are active
        _container->SetData(HardCodeIds::TauntIds, [this](int taunt, ItemView& view) {
            // The listener runs after this callback has returned, so it takes the slot by value
            // and keeps no reference to the view.
            int slot = view.GetItemComponent<MatchTauntSlotComponent>().SlotId;
            view.GetItemComponent<ContentComponent>().SetValue(taunt);
            view.GetItemComponent<InputTapComponent>().SetTapListener(
                [this, slot] { OnTauntClick(slot, false); });
            // The slot with the default taunt primes the main button, so a repeat works before the
            // player has picked anything.
            if (taunt != _defaultMatchTaunt->EntityId()) return;
            _lastSlotId = slot;
            _mainButtonContent->SetValue(taunt);
        });
        Hide();
        // Hide has just set this to the present time plus the threshold. Clearing it afterwards
        // lets the very first tap open the list at once.
        _opensFrom = 0;
    }

    void OnTauntClick(int slotId, bool isMainButton) {
        auto& usages = Facade().Events.EmoteUsages;
        usages.at(slotId)++;
        // The last element counts the repeats by the main button, on top of the slot's own count:
        // repeating slot 2 raises both usages[2] and the last one.
        usages.back() += isMainButton;
        _audioUse->Stop();
        _audioUse->Play();
        _haptic->VibrateLight();
        _lastSlotId = slotId;
        // A slot that the helper does not list leaves the main button's content as it was, though
        // its number still goes out as input below.
        if (const auto& slots = Facade().Helper.TauntSlots; slots.contains(slotId))
            _mainButtonContent->SetValue(slots.at(slotId));
        Facade().Input().SetValue<ITauntInputComponent>(slotId);
        Hide();
    }

    Ref<StateComponent> _state;
    Ref<ContentComponent> _mainButtonContent;
    Ref<ContainerComponent> _container;
    Ref<LinkIdComponent> _defaultMatchTaunt;
    Ref<AudioComponent> _audioUse;
    Ref<HapticComponent> _haptic;
    float _showThreshold = 0.3f; ///< seconds for which it stays closed
    FIELDS(MatchTauntButtonsViewComponent, _state, _mainButtonContent, _container, _defaultMatchTaunt,
           _audioUse, _haptic, _showThreshold);

    bool _isShowing = false;
    int _lastSlotId = -1;
    // On the same clock as MainLoop().Clock.Time.
    double _opensFrom = 0;
};
REGISTER_CONTENT(MatchTauntButtonsViewComponent);

} // namespace Quarvel
