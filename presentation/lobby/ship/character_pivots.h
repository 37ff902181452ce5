// The places in the ship's rooms where one character can stand: idle heroes, the speakers of a dialog, and
// the heroes of the squad.
#pragma once

#include "client/view_components/content/content_component.h"
#include "client/view_components/content/loaded_objects.h"
#include "presentation/match/canvas_system.h"

namespace Quarvel {

class BaseShipCharacterPivotComponent : public BaseElement {
public:
    /// Who stands here; 0 is nobody.
    int EntityId() const { return _entityId; }
    void SetContent(int entityId);
    void ResetContent();
    void Dispose() override;

private:
    Engine::Ref<ContentComponent> _content;
    int _entityId = 0;
    FIELDS(BaseShipCharacterPivotComponent, _content);
};

class ShipHeroPivotComponent final : public BaseShipCharacterPivotComponent {
public:
    int Weight = 1;        ///< how likely it is to be taken
    bool IsPodium = false; ///< for the player's hero, and never empty while others idle
    FIELDS_OF(ShipHeroPivotComponent, BaseShipCharacterPivotComponent, FIELD_AS(Weight, "_weight"),
              FIELD_AS(IsPodium, "_isPodium"));
};

enum class SpeakerOrientation { LeftOriented, RightOriented };
ENUM_NAMES(SpeakerOrientation, LeftOriented, RightOriented);

/// On the root of a character that can speak: the point over which its cloud hangs.
class DialogSpeakerComponent final : public BaseElement, public ICanvasTargetObject {
public:
    SpeakerOrientation Orientation = SpeakerOrientation::LeftOriented;
    Engine::Ref<Engine::Ui::Rect> RectTransform; ///< of its cloud
    Engine::Subscription OnCanvas;               ///< his own, since he may be sent away in mid-sentence

    Engine::Ui::Rect& ElementRect() const override { return *RectTransform; }
    glm::vec3 TargetPosition() const override { return _pivot->Position(); }
    glm::vec2 TargetCanvasOffsetPosition() const override;
    bool IsActive() const override { return _isActive; }

private:
    Engine::Ref<Engine::SceneObject> _pivot;
    glm::vec2 _canvasOffset{0}; ///< when it is left-oriented; otherwise mirrored
    bool _isActive = true;
    FIELDS(DialogSpeakerComponent, _pivot, _canvasOffset, _isActive);
};

class ShipSpeakerPivotComponent final : public BaseShipCharacterPivotComponent, public ILoadObjectHandler {
public:
    int Id() const { return _id; }
    SpeakerOrientation Orientation() const { return _orientation; }
    /// Of whoever stands here.
    const Engine::Ref<DialogSpeakerComponent>& Speaker() const { return _speaker; }
    void OnLoad(Engine::SceneObject& loaded) override;
    /// He gestures as long as he speaks.
    void SetSpeaking(bool isSpeaking) const;

private:
    NamedId _id;
    SpeakerOrientation _orientation = SpeakerOrientation::LeftOriented;
    Engine::Ref<DialogSpeakerComponent> _speaker;
    FIELDS_OF(ShipSpeakerPivotComponent, BaseShipCharacterPivotComponent, _id, _orientation);
};

class SquadMemberPivotComponent final : public BaseShipCharacterPivotComponent {
public:
    void SetContent(int heroId, int skinId, int weaponSkinId);

private:
    Engine::Ref<LoadedObjectComponent> _heroContainer;
    FIELDS_OF(SquadMemberPivotComponent, BaseShipCharacterPivotComponent, _heroContainer);
};

} // namespace Quarvel
