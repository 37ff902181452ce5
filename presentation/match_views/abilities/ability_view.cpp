/*
 * Ties the views of weapons and abilities to the hero who uses them. A weapon gathers its
 * renderers once in Init, then hands them to the hero when it is shown and takes them back when it
 * is hidden. An ability passes its usage triggers on to ProcessUsageTriggerInternal and plays its
 * effects through the assistant that Init makes, so no effect can be asked for before Init.
 */
#include "presentation/match_views/abilities/ability_view.h"

#include "engine/math/rotation.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(BaseAbilityViewComponent);

const WeaponViewSettings& BaseWeaponViewComponent::WeaponSettings() const {
    return *Ref(Object().Find<WeaponViewSettings>());
}

void BaseWeaponViewComponent::Init() {
    std::vector<Renderer*> renderers = Object().FindAllInTree<Renderer>(Inactive::Include);
    _renderers.assign(renderers.begin(), renderers.end());
    // One line goes around a hero and what he holds. His own view has begun before this one.
    if (const Ref<MeshRenderer>& held = WeaponSettings().Renderer)
        held->Materials = Character->RuntimeInfo()->MainRenderers().at(0)->Materials;
    // Who falls keeps it in his hand.
    Disposables += Facade().CurrentTarget.OnTarget(CharacterNetworkId, [this](BaseEntityView& body) {
        body.RuntimeInfo()->BindTransform(Slot(), Object());
        body.RuntimeInfo()->RegisterRenderers(_renderers);
    });
    // Shown first, so that the hero gets the renderers; Deactivate then hides it again if its
    // settings say so.
    Show(true);
    Deactivate();
}

void BaseWeaponViewComponent::Show(bool isShown) {
    Object().SetActive(isShown);
    // Renderers are handed over on a change alone, so that showing it twice doesn't register them
    // twice.
    if (std::exchange(_isShown, isShown) == isShown || !Character) return;
    CharacterRuntimeInfo& hero = *Character->RuntimeInfo();
    isShown ? hero.RegisterRenderers(_renderers) : hero.UnregisterRenderers(_renderers);
}

void BaseWeaponViewComponent::Activate() {
    BaseAbilitySlotView::Activate();
    Show(true);
}

void BaseWeaponViewComponent::Deactivate() {
    BaseAbilitySlotView::Deactivate();
    if (WeaponSettings().HideWhenInactive) Show(false);
}

BaseAbilityViewComponent::BaseAbilityViewComponent() {
    _usage.On<"UsageTrigger">([this](int value) {
        auto trigger = static_cast<EAbilityUsageTrigger>(value);
        // The event goes out before the view reacts, and for no other trigger.
        if (trigger == EAbilityUsageTrigger::Activated)
            Facade().Events.UseAbilityEvent(PlayerNetworkId, EntityNetworkId());
        ProcessUsageTriggerInternal(trigger);
    });
}

void BaseAbilityViewComponent::Init() {
    _fxAssistant.emplace(Facade(), EntityNetworkId(), &Object());
    Object().LocalPosition = _slotSettings.LocalPosition;
    Object().LocalRotation = Math::FromEuler(_slotSettings.LocalRotation);
    Deactivate();
}

void BaseAbilityViewComponent::PlayHere(ContentPrefixSettings prefix) {
    const LoadedEffect& effect = GetEffect(prefix);
    // He leans as he runs, but the ground doesn't.
    const glm::quat upright = Math::FromEuler({0, Math::ToEuler(Object().Rotation()).y, 0});
    for (const auto& fx : effect.Fx()) {
        if (fx->IsWorldObject()) fx->PlaceAt(Object().Position(), upright);
    }
    effect.Play();
}

void BaseAbilityViewComponent::OnDisposing() {
    // Without Init there is no assistant to dispose of.
    if (_fxAssistant) _fxAssistant->Dispose();
}

} // namespace Quarvel
