// Arcs around the local player's hero, one towards each attacker, which grow with the harm that he does.
#include "engine/math/curve.h"
#include "engine/math/rotation.h"
#include "engine/motion/clip_player.h"
#include "engine/scenes/scene.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

/// Its clip of hiding switches the marker's root off, and calls Refresh.
class FXDamageDirectionMarker final : public SceneComponent {
public:
    // Each hit starts the lifetime and the pop anew and moves the marker to the latest source.
    void SetDamage(const glm::vec3& damageSourcePosition, int damageValue) {
        // Hits add up while the marker is showing: 30 and then 20 make 50. If the second comes
        // while it is hiding, the old sum is dropped and it starts at 20.
        _damageOverall = damageValue + (_hiding ? 0 : _damageOverall);
        _sourcePos = damageSourcePosition;
        _currentLifetime = _lifeTime;
        _popTimer = 0;
        // A clip of hiding that went on would put out a marker that has just been hit.
        if (std::exchange(_hiding, false) || !_markerRoot->IsActiveSelf())
            _shaderAnimation->Play("VFX_DamageDirectionMarker_Show");
        // Placed at once, so that it needn't wait for OnLateUpdate to leave its former place.
        Place();
    }

    // By force the marker goes out at once, and this path also copes with a missing root or clip
    // player. Otherwise the clip of hiding is played, and a marker that is already off is left
    // alone.
    void Hide(bool force) {
        if (force) {
            _currentLifetime = 0;
            Refresh();
            if (_shaderAnimation) _shaderAnimation->Stop();
            if (_markerRoot) _markerRoot->SetActive(false);
        } else if (_markerRoot->IsActiveSelf()) {
            // While this is set, OnLateUpdate doesn't call Hide again, which would restart the
            // clip on every frame. It stays set until the next SetDamage clears it.
            _hiding = true;
            _shaderAnimation->Play("VFX_DamageDirectionMarker_Hide");
        }
    }
    void Refresh() { _damageOverall = 0; }
    ACTIONS(FXDamageDirectionMarker, Refresh);

private:
    void OnCreate() override { _markerRoot->SetActive(false); }
    void OnDisable() override { Hide(true); }

    void OnLateUpdate() override {
        // The lifetime and the pop stand still while the root is off.
        if (!_markerRoot->IsActiveSelf()) return;
        const float seconds = FrameTime();
        Place();
        // Held at _popTime, so the curve is read from 0 to 1 and then stays at its end.
        _popTimer = std::min(_popTimer + seconds, _popTime);
        if (!_hiding && (_currentLifetime -= seconds) <= 0) Hide(false);
    }

    void Place() {
        // Height is left out: an attacker on a roof is shown by his direction along the ground.
        const glm::vec3 place = Object().Position(), way = (_sourcePos - place) * glm::vec3(1, 0, 1);
        // A source straight above, below or at the hero has no direction, and normalizing a zero
        // vector would give NaN. The marker then sits at the hero's own position and keeps its
        // last rotation.
        const bool hasWay = glm::length(way) > 1e-5f;
        const glm::vec3 unit = hasWay ? glm::normalize(way) : glm::vec3(0);
        // The dot product is 1 for an attacker straight ahead, 0 at the side and -1 behind, so the
        // curve can give the ring another radius on each side.
        float factor = _radiusMultFromDot.Evaluate(glm::dot(unit, Object().Rotation() * Math::Forward));
        _markerRoot->SetPosition(place + _radius * factor * unit);
        if (hasWay) _markerRoot->SetRotation(Math::LookRotation(way, Math::Up));
        // The pop scales only the starting size; the damage is added equally to each axis. At a
        // start of 1, a curve value of 1, a damage of 50 and 0.01 per point, the scale is 1.5.
        // _popTime is a divisor and must be above zero.
        _markerRoot->LocalScale =
            _scaleStart * _popCurve.Evaluate(_popTimer / _popTime) + _damageOverall * _scaleByDamage;
    }

    float _lifeTime = 1, _radius = 1;
    Curve _radiusMultFromDot{{{0, 1}}}; ///< by how far ahead the attacker is, from -1 to 1
    Ref<SceneObject> _markerRoot;
    Ref<ClipPlayer> _shaderAnimation;
    Curve _popCurve{{{0, 1}}};
    float _popTime = 0.2f;
    glm::vec3 _scaleStart{1};
    float _scaleByDamage = 0;
    FIELDS(FXDamageDirectionMarker, _lifeTime, _radius, _radiusMultFromDot, _markerRoot, _shaderAnimation,
           _popCurve, _popTime, _scaleStart, _scaleByDamage);

    glm::vec3 _sourcePos{0};
    float _currentLifetime = 0, _popTimer = 0;
    bool _hiding = false;
    int _damageOverall = 0;
};
REGISTER_CONTENT(FXDamageDirectionMarker);

// Keeps one marker for each attacker and uses it again for his later hits.
class CharacterDamageDirectionMarkerOutputComponent final : public MatchView {
public:
    CharacterDamageDirectionMarkerOutputComponent() : MatchView(Target::Hero) {
        _health.On<"Hp">([this](int hp) {
            if (hp <= 0) HideAll();
        });
    }

private:
    void Init() override {
        // Other heroes get neither the subscription to hits nor the update, so they never create a
        // marker.
        if (!IsLocal()) return;
        Disposables += Facade()
                           .Events.Of(PlayerNetworkId)
                           .Hit.Subscribe([this](int value, int owner, const glm::vec3& position) {
                               // A hit without damage shows nothing, nor does one that arrives
                               // when the hero has no health left, after HideAll has cleared the
                               // markers.
                               if (value > 0 && _health.Last<"Hp">() > 0)
                                   GetMarker(owner).SetDamage(position, value);
                           });
        Join(UpdateGroup::Hud, [this] {
            if (Facade().Match().GetResult()) HideAll(); // nobody defends himself in the last fight
        });
    }
    void OnDisposing() override { HideAll(); }

    FXDamageDirectionMarker& GetMarker(int owner) {
        // A reference into the map: a new owner gets an empty entry, and the marker made below is
        // stored in it.
        Ref<FXDamageDirectionMarker>& marker = _markers[owner];
        if (!marker) marker = &Instantiate(*_markerPrefab, &Object());
        return *marker;
    }
    // The markers are only switched off and stay in the map for the next hit.
    void HideAll() {
        for (const auto& [owner, marker] : _markers)
            if (marker) marker->Hide(true);
    }

    Ref<FXDamageDirectionMarker> _markerPrefab;
    FIELDS(CharacterDamageDirectionMarkerOutputComponent, _markerPrefab);

    Watch<IHpOutputComponent> _health{*this};
    std::map<int, Ref<FXDamageDirectionMarker>> _markers;
};
REGISTER_CONTENT(CharacterDamageDirectionMarkerOutputComponent);

} // namespace Quarvel
