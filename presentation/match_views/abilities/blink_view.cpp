#include "engine/math/numbers.h"
#include "engine/rendering/effects/ribbons.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/abilities/ability_view.h"
#include "presentation/match_views/characters/flight.h"
#include "presentation/match_views/effects/effect_prefix.h"

namespace Quarvel {

using namespace Engine;

/// A part of a hero, as it was posed at a moment.
class TraceRenderer final : public Renderer {
public:
    void Take(Renderer& part) {
        _part = &part;
        _pose = part.Place({});
        _bounds = part.WorldBounds();
    }

    Bounds WorldBounds() const override { return _bounds; }
    // Mixes two moments: the mesh is asked of the part for the given view, while transform and
    // bones are those of the last Take. Until the first Take there is no part and the result is
    // empty.
    PlacedMesh Place(const View& view) override {
        if (!_part) return {};
        return {_part->Place(view).Mesh, _pose.ToWorld, _pose.Bones};
    }
    bool IsDrawnWithEachMaterial() const override { return true; }

private:
    Ref<Renderer> _part;
    Bounds _bounds;
    PlacedMesh _pose;
};

/// He ducks, dives through the air with a streak behind him, and gives in where he stops. A trace of him
/// stays where he left.
class BlinkAbilityViewComponent final : public BaseAbilityViewComponent {
public:
    BlinkAbilityViewComponent() {
        _blink.On<"IsActivated">([this](bool isActivated) {
            // A repeated value ends here, so the effects play once for each change. The field is
            // already updated when the rest runs, and the frame job reads it.
            if (std::exchange(_lastBlinkEnabledValue, isActivated) == isActivated) return;
            if (!IsCatchingUp()) isActivated ? Leave() : Arrive();
            Character->RuntimeInfo()->SetIsInBlink(isActivated);
            isActivated ? ProcessUsageStart() : ProcessUsageEnd();
        });
    }

    void ProcessUsageStart() { PlayEffect(_usageStartEffect); }
    void ProcessUsageEnd() { PlayEffect(_usageEndEffect); }
    ACTIONS(BlinkAbilityViewComponent, ProcessUsageStart, ProcessUsageEnd);

private:
    struct UsageEffectSettings {
        EffectPrefix Effect;
        glm::vec3 PositionOffset{0}; ///< in the world
        FIELDS(UsageEffectSettings, Effect, PositionOffset);
    };
    /// What is seen of a part of him while he himself is hidden.
    struct Part {
        Ref<Renderer> Shown;  ///< null: he has fewer parts this time
        TraceRenderer* Trace; ///< where he left
        TraceRenderer* OnWay;
    };

    void Init() override {
        BaseAbilityViewComponent::Init();
        GetEffect(_usageStartEffect.Effect);
        GetEffect(_usageEndEffect.Effect);
        ShowTrace(0);
        HideOnWay();
        Join(UpdateGroup::Renderers, [this] {
            // An overshoot ends at exactly 0: with 0.01 seconds left and a frame of 0.016,
            // ShowTrace gets 0 and disables the trace.
            if (_traceLeft > 0) ShowTrace(std::max(_traceLeft - FrameTime(), 0.f));
            if (_lastBlinkEnabledValue) ShowOnWay();
        });
    }

    void Leave() {
        const CharacterRuntimeInfo& hero = *Character->RuntimeInfo();
        _start = hero.Transform->Position();
        Duck(hero);
        TakeParts(hero);
        // Must follow TakeParts, as a trace is only enabled where `Shown` is set.
        ShowTrace(IsLocal() ? 0 : _traceSeconds); // his own camera would go through it
    }
    void TakeParts(const CharacterRuntimeInfo& hero) {
        std::size_t count = 0;
        hero.EachRenderer([&](Renderer& renderer) {
            if (!dynamic_cast<MeshRenderer*>(&renderer) || !renderer.IsRunning()) return;
            auto add = [this] { return &Object().AddChild("Trace").Add<TraceRenderer>(); };
            // Pairs are kept for the next blink and added only when short: with 3 pairs, a fourth
            // part adds one, while 2 parts leave the third pair with a null `Shown`, which is then
            // not drawn.
            if (count == _parts.size()) _parts.push_back({{}, add(), add()});
            Part& part = _parts[count++];
            part.Shown = &renderer;
            part.Trace->Materials = _traceMaterials;
            part.OnWay->Materials = renderer.Materials;
            part.OnWay->Overrides = renderer.Overrides;
        });
        for (; count < _parts.size(); count++)
            _parts[count].Shown = {};
    }
    /// Where he is, as the camera, his ring and his bar go with him.
    void ShowOnWay() {
        const CharacterRuntimeInfo& hero = *Character->RuntimeInfo();
        const glm::vec3 way = hero.Transform->Position() - _start;
        // Exactly zero until he first moves. Till then the trace keeps taking his current pose, so
        // it includes the duck; afterwards it stays as last taken.
        const bool leaves = way == glm::vec3(0);
        if (!leaves) Dive(hero, way);
        if (_streak) _streak->Object().SetPosition(hero.TryGetTransform(SkeletonSlot::Pelvis)->Position());
        for (const Part& part : _parts) {
            if (!part.Shown) continue;
            part.OnWay->SetEnabled(true);
            part.OnWay->Take(*part.Shown);
            if (leaves) part.Trace->Take(*part.Shown);
        }
    }
    void HideOnWay() {
        for (const Part& part : _parts)
            part.OnWay->SetEnabled(false);
    }
    void Arrive() {
        constexpr float speed = 9; // metres a second that he still has
        HideOnWay();
        const glm::vec3 way = Character->RuntimeInfo()->Transform->Position() - _start;
        auto* body = Character->Object().Find<IAnimatedBody>();
        // Up to a length of 1 nothing is braked, which also keeps a zero way out of normalize. A
        // way of (0, 0, 6) gives (0, 0, 9): the distance doesn't change the speed.
        if (body && glm::length(way) > 1) body->Brake(speed * glm::normalize(way));
    }

    /// For so many seconds more.
    void ShowTrace(float left) {
        _traceLeft = left;
        if (_streak) _streak->IsEmitting = left > 0;
        for (const Part& part : _parts) {
            part.Trace->SetEnabled(left > 0 && part.Shown);
            // Falls from 2 to 0 in a straight line: with 0.09 of 0.18 seconds left it is 1.
            part.Trace->Overrides.SetFloat("_Power", 2 * left / _traceSeconds); // dense at first
        }
    }
    void PlayEffect(const UsageEffectSettings& settings) {
        const SceneObject& hero = *Character->RuntimeInfo()->Transform;
        GetEffect(settings.Effect).PlaceAt(hero.Position() + settings.PositionOffset, hero.Rotation());
        GetEffect(settings.Effect).Play();
    }

    UsageEffectSettings _usageStartEffect, _usageEndEffect;
    Renderer::MaterialList _traceMaterials;
    float _traceSeconds = 0.18f;
    Ref<TrailRenderer> _streak;
    FIELDS_OF(BlinkAbilityViewComponent, BaseAbilityViewComponent, _usageStartEffect, _usageEndEffect,
              _traceMaterials, _traceSeconds, _streak);

    Watch<IBlinkAbilityOutputComponent> _blink{*this};
    bool _lastBlinkEnabledValue = false;
    std::vector<Part> _parts;
    glm::vec3 _start{0};
    float _traceLeft = 0;
};
REGISTER_CONTENT(BlinkAbilityViewComponent);

} // namespace Quarvel
