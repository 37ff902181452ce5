// Keeps parts of the interface over points of the world: bars, markers, the titles of rooms. They are
// anchored at the centre of their parent. What is off the screen can be moved to its edge, pointing the way.
#pragma once

#include "engine/core/event.h"
#include "engine/core/flags.h"
#include "engine/scenes/scene_object.h"
#include "presentation/match/canvas_elements.h"

namespace Engine {
class Camera;
namespace Ui {
class Rect;
}
} // namespace Engine

namespace Quarvel {

enum class DisplayOptions {
    None = 0,
    ShowOnScreen = 1,
    ShowOffScreen = 4,
    ShowAngle = 8,
    ShowStrictAngle = 24, ///< at the edge, the angle is that of the edge
    FullyOnScreen = 32,
    ShowDistanceFromCameraTarget = 64,
    ShowCovered = 128 ///< what the interface covers counts as out of view
};
ENUM_NAMES(DisplayOptions, None, ShowOnScreen, ShowOffScreen, ShowAngle, ShowStrictAngle, FullyOnScreen,
           ShowDistanceFromCameraTarget, ShowCovered);
ENUM_FLAGS(DisplayOptions);

struct ScreenPositionInfo {
    glm::vec2 ScreenPosition{0}; ///< from the centre
    bool IsOutOfView = false;
    float Angle = 0; ///< degrees; 0 is to the right, 90 up
    bool WasClamped = false;
};

/// `viewport` is the point as the camera projects it; the rest is in the canvas's units.
ScreenPositionInfo PlaceOnScreen(glm::vec2 viewport, bool isBehindCamera, glm::vec2 offset,
                                 glm::vec2 elementSize, glm::vec2 screenSize, DisplayOptions options);

/// A number, or a taunt: the canvas finds it a place. Its pivot is in the middle of its lower edge.
struct CanvasExtra {
    Engine::Ui::Rect* Part;
    glm::vec2 Size; ///< with the room for its motion
    bool ReplacesName = false;
};

class ICanvasTargetObject {
public:
    virtual ~ICanvasTargetObject() = default;
    virtual Engine::Ui::Rect& ElementRect() const = 0;
    virtual glm::vec3 TargetPosition() const = 0;
    virtual glm::vec2 TargetCanvasOffsetPosition() const { return {}; }
    /// Others are passed over.
    virtual bool IsActive() const { return true; }
    virtual DisplayOptions Options() const { return DisplayOptions::ShowOnScreen; }
    /// Whether others that say so make way for it, or it for them.
    virtual bool KeepsApart() const { return false; }
    /// Whether its owner is seen, also from too far away for a bar: marks make way for him.
    virtual bool IsInPicture() const { return KeepsApart(); }
    /// The height of what it must show above itself at present.
    virtual float Headroom() const { return 0; }
    /// Whether it shows a name above that, or will in a moment.
    virtual bool IsNamed() const { return false; }
    virtual glm::vec2 NameSize() const { return {}; }
    /// What it shows near itself for a moment.
    virtual std::vector<CanvasExtra> Extras() const { return {}; }
    /// How far what it shows sticks out at its left.
    virtual float Overhang() const { return 0; }
    /// A mark of a place makes way for heroes: it rises, goes aside where there's no room, or fades.
    virtual bool IsOfPlace() const { return false; }
    /// How far its owner reaches down from its point as the eye sees him, in metres, or up if negative; 0 for
    /// what has no body.
    virtual float BodyHeight() const { return 0; }
    virtual float BodyWidth() const { return 0.4f * std::abs(BodyHeight()); }
    /// Whom the player aims at: the others make way for him.
    virtual bool IsAimedAt() const { return false; }
    /// Nothing is between him and the player's hero, who must know of him wherever he is.
    virtual bool IsCloseFoe() const { return false; }
    /// Badly: others make way for him, too.
    virtual bool IsHurt() const { return false; }
    /// Has nothing to tell at present: it shows nothing, and takes no room.
    virtual bool IsBare() const { return false; }
    /// Over whose hero it is; 0 for what is over anything else.
    virtual int Owner() const { return 0; }
    /// The player's own has its place, and the others make way.
    virtual bool IsOwn() const { return false; }
};

class ICanvasVisibleListener {
public:
    virtual ~ICanvasVisibleListener() = default;
    virtual void SetVisible(bool isVisible) = 0;
};

/// One that is told how it stands, and is moved only while it is visible.
class ICanvasStateObject : public ICanvasTargetObject, public ICanvasVisibleListener {
public:
    virtual void SetAngle(float /*degrees*/) {}
    virtual void SetDistanceFromCameraTarget(float /*metres*/) {}
    virtual void SetOutOfView(bool /*isOutOfView*/) {}
    /// Whether it would lie over somebody who matters more, or his bar, or below a key: it steps back.
    virtual void SetCovering(bool /*isCovering*/) {}
    /// Whether it lies over another than its owner, who must be seen through it.
    virtual void SetOverOther(bool /*isOverOther*/) {}
    virtual void SetRoomForName(bool /*hasRoom*/) {}
    /// How many others that keep apart are close to it on the screen, or to one that is.
    virtual void SetCrowded(int /*others*/) {}
};

/// On a canvas that has places of its own for such elements.
class ICanvasRoots {
public:
    virtual ~ICanvasRoots() = default;
    virtual Engine::Ui::Rect& MainRoot() const = 0;
    virtual Engine::Ui::Rect& SafeRoot() const = 0;
    /// What covers parts of the screen: while it's seen, markers at the edge keep clear of it.
    virtual std::vector<Engine::Ref<Engine::SceneObject>> Covers() const { return {}; }
    /// What hangs from the top of the screen: bars that keep apart stay below it while it's seen.
    virtual std::vector<Engine::Ref<Engine::SceneObject>> Ceilings() const { return {}; }
    /// Bars that these would cut step back.
    virtual std::vector<Engine::Ref<Engine::SceneObject>> Keys() const { return {}; }
};

class CanvasSystem final : public Engine::SceneComponent {
public:
    /// Its owner calls CustomLateUpdate; otherwise it does so itself, late in each frame.
    bool IsCustom = false;

    /// `cameraTarget` gives the point that the camera follows, if there is one.
    void SetCamera(Engine::Camera* camera, std::function<std::optional<glm::vec3>()> cameraTarget = {});
    /// The parents of the elements: one that covers the screen, and one within its safe area. Elements that
    /// were bound before are forgotten.
    void SetupHud(Engine::Ui::Rect& mainRoot, Engine::Ui::Rect& safeRoot,
                  std::vector<Engine::Ref<Engine::SceneObject>> covers = {},
                  std::vector<Engine::Ref<Engine::SceneObject>> ceilings = {},
                  std::vector<Engine::Ref<Engine::SceneObject>> keys = {});
    void SetCanvas(Engine::Ui::Rect& container) { SetupHud(container, container); }
    Engine::Camera* Camera() const;

    /// It is moved below its root, behind those that are there, and placed each frame while the subscription
    /// is kept.
    [[nodiscard]] Engine::Subscription Bind(ICanvasTargetObject& element, bool isInSafeArea = false);

    /// From the centre of the main root.
    glm::vec2 WorldToCanvas(const glm::vec3& position);
    glm::vec2 ViewportPointToCanvas(glm::vec2 point);

    void CustomLateUpdate();

private:
    void OnLateUpdate() override;
    Engine::Ui::Rect& Root(bool isInSafeArea);
    /// Those that are seen, on the root of that area.
    Boxes Seen(const std::vector<Engine::Ref<Engine::SceneObject>>& parts, bool isInSafeArea);
    Boxes InterfaceCovers();
    /// With the player's own hero and his bar, and all below it.
    Boxes Covers();
    void Adopt(CanvasElement& element);
    void MoveIntoSafeArea(CanvasElement& element, ScreenPositionInfo& info);
    /// At the edge: each hero has one sign.
    bool HasMarker(int player) const;
    void Place(CanvasElement& element, const Boxes& covers);

    Engine::Ref<Engine::SceneObject> _camera, _container, _safeContainer;
    std::vector<Engine::Ref<Engine::SceneObject>> _covers, _ceilings, _keys;
    std::function<std::optional<glm::vec3>()> _cameraTarget;
    CanvasElements _elements;
    bool _isInited = false;

    FIELDS(CanvasSystem, _camera, _container);
};

} // namespace Quarvel
