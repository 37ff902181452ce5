/*
 * Puts characters on their places in the ship and clears them away. The base class keeps the
 * entity's id in step with its content component; the places for speakers and squad members then
 * adjust the character that was loaded, by its orientation, gestures or cosmetics.
 */
#include "presentation/lobby/ship/character_pivots.h"

#include "engine/motion/animator.h"
#include "presentation/lobby/hero_display/hero_component.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(ShipHeroPivotComponent);
REGISTER_CONTENT(DialogSpeakerComponent);
REGISTER_CONTENT(ShipSpeakerPivotComponent);
REGISTER_CONTENT(SquadMemberPivotComponent);

void BaseShipCharacterPivotComponent::SetContent(int entityId) {
    _content->SetValue(entityId);
    _entityId = entityId;
}

void BaseShipCharacterPivotComponent::ResetContent() {
    if (_content) _content->Dispose();
    _entityId = 0;
}

void BaseShipCharacterPivotComponent::Dispose() {
    BaseElement::Dispose();
    ResetContent();
}

glm::vec2 DialogSpeakerComponent::TargetCanvasOffsetPosition() const {
    // Mirrors x only: an offset of (2, 3) becomes (-2, 3) for a right-oriented speaker.
    return _canvasOffset * glm::vec2(Orientation == SpeakerOrientation::LeftOriented ? 1 : -1, 1);
}

void ShipSpeakerPivotComponent::OnLoad(SceneObject& loaded) {
    // Looked up anew on each load, so a character without this component leaves no earlier speaker
    // behind.
    _speaker = loaded.Find<DialogSpeakerComponent>();
    if (_speaker) _speaker->Orientation = _orientation;
}

void ShipSpeakerPivotComponent::SetSpeaking(bool isSpeaking) const {
    // Does nothing if there is no speaker, or none with an animator.
    if (auto* animator = _speaker ? _speaker->Object().FindInTree<Animator>() : nullptr)
        animator->SetTrigger(isSpeaking ? "Talk" : "Reset");
}

void SquadMemberPivotComponent::SetContent(int heroId, int skinId, int weaponSkinId) {
    // Has to come first, since it brings in the hero that is dressed below.
    BaseShipCharacterPivotComponent::SetContent(heroId);
    // Templates load at once, so the hero is there.
    if (Ref<BaseHeroComponent> hero = _heroContainer->Get<BaseHeroComponent>()->Peek()) {
        hero->SetCharacterCosmetics(skinId);
        hero->SetCharacterCosmetics(weaponSkinId);
    }
}

} // namespace Quarvel
