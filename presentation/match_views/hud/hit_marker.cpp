// The cross that flashes on whatever the local player hurts.
#include "client/services/audio/audio_component.h"
#include "engine/math/curve.h"
#include "engine/math/numbers.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "foundation/characters/character.h"
#include "presentation/match/canvas_system.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

/// One stroke of it, which goes out and comes back.
class HitMarkerElementViewComponent final : public SceneComponent {
public:
    void DefaultHit() {
        // Settings are compared by address, so an ordinary hit leaves a final stroke alone until
        // its curve ends, yet restarts an ordinary one from the beginning.
        if (_hitSettings != &_finalHitSettings) Hit(_defaultHitSettings);
    }
    void FinalHit() { Hit(_finalHitSettings); }

    void UpdateLogic(float seconds) {
        if (!_hitSettings) return;
        // The curve is read at the share of the duration that has passed: 0.05 s into 0.2 s asks
        // for its value at 0.25. The result is clamped, so a curve that overshoots can't push the
        // stroke past its end pose.
        if ((_timer += seconds) < _hitSettings->duration)
            return Pose(Math::Clamp01(_hitSettings->curve.Evaluate(_timer / _hitSettings->duration)));
        // Rest pose first, then the pointer: Pose reads _hitSettings and would dereference null
        // the other way round.
        Pose(0);
        _hitSettings = nullptr;
    }

private:
    /// Scale and position are those at the curve's value 1.
    struct HitSettings {
        Color color;
        float duration = 0, scale = 1;
        glm::vec2 position{0};
        Curve curve;
        FIELDS(HitSettings, color, duration, scale, position, curve);
    };

    // Keeps the address of the settings, not a copy, so they must live as long as the component,
    // as its two fields do.
    void Hit(const HitSettings& settings) {
        _hitSettings = &settings;
        _timer = 0;
        _image->Color = settings.color;
        Pose(0);
    }
    void Pose(float share) {
        _groupModify->SetAnchoredPosition(glm::mix(_initialPosition, _hitSettings->position, share));
        // Scale starts from 1, not from 0: with a scale of 1.5, a share of 0.5 gives 1.25.
        _groupModify->Object().LocalScale = glm::vec3(glm::mix(1.f, _hitSettings->scale, share));
    }

    Ref<Ui::Image> _image;
    Ref<Ui::Rect> _groupModify;
    glm::vec2 _initialPosition{0};
    HitSettings _defaultHitSettings, _finalHitSettings;
    FIELDS(HitMarkerElementViewComponent, _image, _groupModify, _initialPosition, _defaultHitSettings,
           _finalHitSettings);

    const HitSettings* _hitSettings = nullptr; ///< while they play
    float _timer = 0;
};
REGISTER_CONTENT(HitMarkerElementViewComponent);

/// Fades the strokes in and out. While a final hit shows, ordinary ones are passed over.
class DamageStatePlayer final : public BaseRendererComponent {
public:
    void SetDamage(bool finalHit) {
        // A final hit gets through even while another one shows, and starts the sound, the strokes
        // and the time anew.
        if (!finalHit && _blockedByFinalHit) return;
        (finalHit ? _finalHitSFX : _defaultHitSFX)->Play();
        for (const auto& element : _elements)
            finalHit ? element->FinalHit() : element->DefaultHit();
        _blockedByFinalHit = finalHit;
        _timer = _lifeTime;
    }

private:
    void Init() override {
        BaseRendererComponent::Init();
        _alphaGroup->Alpha = 0;
    }

    void LayerUpdate() override {
        const float seconds = FrameTime();
        // The time left stops at 0, and the block on ordinary hits ends in the same frame, before
        // the fade-out is over.
        const bool isShown = (_timer = std::max(_timer - seconds, 0.f)) > 0;
        _blockedByFinalHit &= isShown;
        // The bool serves as the target alpha, 1 or 0. With a fade-in of 0.1 s, a frame of 0.02 s
        // adds 0.2.
        _alphaGroup->Alpha = Math::MoveTowards(_alphaGroup->Alpha, isShown,
                                               seconds / (isShown ? _fadeInDuration : _fadeOutDuration));
        // The strokes are moved on after the time is up as well, so a curve longer than _lifeTime
        // still runs to its end during the fade.
        for (const auto& element : _elements)
            element->UpdateLogic(seconds);
    }

    std::vector<Ref<HitMarkerElementViewComponent>> _elements;
    Ref<Ui::CanvasGroup> _alphaGroup;
    float _fadeInDuration = 0.1f, _fadeOutDuration = 0.3f, _lifeTime = 0.5f;
    Ref<AudioComponent> _defaultHitSFX, _finalHitSFX;
    FIELDS(DamageStatePlayer, _elements, _alphaGroup, _fadeInDuration, _fadeOutDuration, _lifeTime,
           _defaultHitSFX, _finalHitSFX);

    bool _blockedByFinalHit = false;
    float _timer = 0;
};
REGISTER_CONTENT(DamageStatePlayer);

/// Keeps it on what was hurt last. Where that is outside its root, it waits at a place of its own.
class HitMarkerViewComponent final : public MatchView {
public:
    HitMarkerViewComponent() : MatchView(Target::LocalHero) {}

private:
    void Init() override {
        Disposables +=
            Facade()
                .Events.Of(PlayerNetworkId)
                .Damage.Subscribe([this](int damage, int targetId, SceneObject& view, bool lastHit) {
                    if (damage > 0) SetDamage(targetId, view, lastHit);
                });
        Join(UpdateGroup::OtherLogic, [this] { UpdatePosition(); });
    }

    // Looked up afresh on each call, so no pointer to the info is kept between frames. Null when
    // the id has no view or the view has no runtime info.
    const CharacterRuntimeInfo* DamagedHero() const {
        const BaseEntityView* view = Facade().CurrentTarget.GetTarget(_currentDamageHeroId);
        return view ? view->RuntimeInfo() : nullptr;
    }

    // A target without a hero's info is followed by its own view. For a hero the transform is left
    // to UpdatePosition, which picks the part of the body. A last hit on a hero in a rolling ball
    // plays as an ordinary one.
    void SetDamage(int targetId, SceneObject& view, bool lastHit) {
        _currentDamageHeroId = Facade().Heroes.GetCurrentHeroId(targetId);
        const CharacterRuntimeInfo* hero = DamagedHero();
        if (!hero) _targetTransform = &view;
        // Breaking his ball isn't the end of him.
        _damageStatePlayer->SetDamage(lastHit && !(hero && hero->IsInRollingBall()));
    }

    void UpdatePosition() {
        if (const CharacterRuntimeInfo* hero = DamagedHero()) {
            SceneObject* bone = hero->TryGetTransform(_hitSlot);
            // Without a bone in that slot the hero's own transform is used. If the part is
            // inactive, _targetTransform stays at what it was before.
            if (SceneObject& part = bone ? *bone : *hero->Transform; part.IsActive())
                _targetTransform = &part;
        }
        // The waiting place is the default; it holds before the first hit and whenever the target
        // falls outside the root.
        glm::vec2 position = _outOfViewRoot->AnchoredPosition();
        if (_targetTransform) {
            glm::vec2 seen = Facade().Canvas.WorldToCanvas(_targetTransform->Position());
            // Canvas positions are measured from the centre, so half the size is the limit on both
            // axes, edges included: a root of 400 by 200 takes x from -200 to 200 and y from -100
            // to 100.
            if (glm::all(glm::lessThanEqual(glm::abs(seen), _root->Size() / 2.f))) position = seen;
        }
        _hitMarkerRoot->SetAnchoredPosition(position);
    }

    Ref<Ui::Rect> _root, _hitMarkerRoot, _outOfViewRoot;
    SkeletonSlot _hitSlot = SkeletonSlot::Chest;
    Ref<DamageStatePlayer> _damageStatePlayer;
    FIELDS(HitMarkerViewComponent, _root, _hitMarkerRoot, _outOfViewRoot, _hitSlot, _damageStatePlayer);

    int _currentDamageHeroId = 0;
    Ref<SceneObject> _targetTransform;
};
REGISTER_CONTENT(HitMarkerViewComponent);

} // namespace Quarvel
