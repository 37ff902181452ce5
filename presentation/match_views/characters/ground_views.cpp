// What lies on the ground below a hero. Something else keeps these objects on him.
#include "engine/math/curve.h"
#include "engine/math/steering.h"
#include "engine/rendering/camera.h"
#include "presentation/match/canvas_system.h"
#include "presentation/match/fx_output.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

/// A blob while he is in the air, and another while the local player aims at him.
class CharacterGroundBlobViewComponent final : public MatchView {
public:
    CharacterGroundBlobViewComponent() : MatchView(Target::Hero) {
        _hp.On<"Hp">([this](int) { UpdateActive(); });
        _invisible.On<"InvisibleEnabled">([this](bool) { UpdateActive(); });
    }

private:
    void Init() override {
        Join(UpdateGroup::Blobs, [this] { LayerUpdate(); });
    }
    void OnChangeEntityId(int, int hero) override {
        // Only raises a flag, which LayerUpdate takes down again, so the aim has to be reported
        // anew for each frame in which the blob is to play.
        _aiming = Facade().AimTarget.OnWeaponTarget(hero, [this] { _isTarget = true; });
    }
    // The callback holds this, so it must not outlive the view.
    void OnDisposing() override { _aiming.reset(); }

    void UpdateActive() {
        bool isWanted = _enabledForLocalPlayerCharacter || !IsLocal();
        bool isActive = isWanted && !_invisible.Last<"InvisibleEnabled">() && _hp.Last<"Hp">() > 0;
        if (std::exchange(_isActive, isActive) == isActive) return;
        // Forgets what was shown, so that the next LayerUpdate plays or stops the height blob
        // whatever it did before.
        _wasAbove.reset();
        if (isActive) return;
        // LayerUpdate leaves early while he is inactive and wouldn't stop the height blob itself.
        _heightShadowView->Stop();
        _hitTargetShadowView->Stop();
    }

    void LayerUpdate() {
        std::exchange(_isTarget, false) ? _hitTargetShadowView->Play() : _hitTargetShadowView->Stop();
        if (!_isActive) return;

        glm::vec3 position = Object().Position();
        float ground = _ground.Last<"UnderlyingGroundY">() + _groundOffset;
        // Reads his height and puts the position on the ground in one go. At 2.5 over ground at
        // 1.01 the height is 1.49. This works only if the object is back on him before the next
        // update.
        float height = std::abs(std::exchange(position.y, ground) - ground);
        Object().SetPosition(position);
        Object().LocalRotation = Tilt();
        _heightShadowView->PlaceAt(position, Object().LocalRotation);
        _hitTargetShadowView->PlaceAt(position, Object().LocalRotation);
        // Includes inactive systems, so that those switched on later have the right alpha too.
        for (ParticleSystem* system :
             _heightShadowView->Object().FindAllInTree<ParticleSystem>(Inactive::Include))
            system->StartColor = system->StartColor.WithAlpha(_heightAlphaCurve.Evaluate(height));

        // The blob shows from the height at which the curve begins, or from 1 m without a curve:
        // with a first key at 0.5 he has none at 0.4.
        bool isAbove = height > (_heightAlphaCurve.Keys.empty() ? 1 : _heightAlphaCurve.Keys.front().Time);
        // Play and Stop are called only on a change, and an empty _wasAbove differs from both
        // answers.
        if (std::exchange(_wasAbove, isAbove) != isAbove)
            isAbove ? _heightShadowView->Play() : _heightShadowView->Stop();
    }

    /// Along the slope, unless that is too steep.
    glm::quat Tilt() const {
        const glm::vec3& normal = _ground.Last<"UnderlyingSurfaceNormal">();
        if (Math::Angle(Math::Up, normal) >= _groundAngleRotationTreshold) return Math::Identity;
        // Drops the turn about the vertical axis, so the blob tilts with the slope but doesn't
        // spin on it.
        return Math::FromEuler(Math::ToEuler(Math::FromToRotation(Math::Up, normal)) * glm::vec3(1, 0, 1));
    }

    bool _enabledForLocalPlayerCharacter = false;
    float _groundOffset = 0.01f;
    Curve _heightAlphaCurve;
    float _groundAngleRotationTreshold = 60;
    Ref<BattleFxOutputComponent> _heightShadowView, _hitTargetShadowView;

    Watch<IGroundedOutputComponent> _ground{*this};
    Watch<IHpOutputComponent> _hp{*this};
    Watch<IEnableInvisibleOutputComponent> _invisible{*this};
    Subscription _aiming;
    bool _isActive = false, _isTarget = false;
    std::optional<bool> _wasAbove;

    FIELDS(CharacterGroundBlobViewComponent, _enabledForLocalPlayerCharacter, _groundOffset,
           _heightAlphaCurve, _groundAngleRotationTreshold, _heightShadowView, _hitTargetShadowView);
};
REGISTER_CONTENT(CharacterGroundBlobViewComponent);

/// Shows the local player where his stick points.
class GroundArrowViewComponent final : public MatchView {
public:
    GroundArrowViewComponent() : MatchView(Target::Hero) {}

private:
    void Init() override {
        // For other players' heroes the object is switched off and never joins the updates.
        if (!IsLocal()) return Object().SetActive(false);
        Join(UpdateGroup::GroundArrow, [this] { LayerUpdate(); });
    }

    void LayerUpdate() {
        glm::vec2 move = Facade().InputProvider.Move();
        Camera* camera = Facade().Canvas.Camera();
        // Without a camera there is no direction to show. The limit is for the squared length, so
        // a stick moved by less than 0.00001 counts as at rest, and no rotation is made from a
        // zero vector.
        _arrow->SetActive(camera && glm::dot(move, move) >= 1e-10f && _hp.Last<"Hp">() >= 1);
        if (!_arrow->IsActiveSelf()) return;
        // Flattened, so that a camera that looks down doesn't tip the arrow into the floor.
        glm::vec3 ahead = camera->Object().Rotation() * Math::Forward * glm::vec3(1, 0, 1);
        // The stick's turn comes on top of the camera's: with the camera turned by 90 degrees and
        // the stick to the right, the arrow points to 180.
        _arrow->SetRotation(Math::LookRotation(ahead) * Math::LookRotation({move.x, 0, move.y}));
    }

    Ref<SceneObject> _arrow;
    Watch<IHpOutputComponent> _hp{*this};
    FIELDS(GroundArrowViewComponent, _arrow);
};
REGISTER_CONTENT(GroundArrowViewComponent);

} // namespace Quarvel
