// The marked places of a level: the capture point, pads on which something comes back, and fences.
#include "client/services/audio/audio_component.h"
#include "client/view_components/states/state_component.h"
#include "engine/math/numbers.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/hud/point_place.h"
#include "presentation/world/making_way.h"

namespace Quarvel {

using namespace Engine;

namespace {

// The offset falls from 0.8 at no progress to 0 at full progress, so 0.25 gives 0.6. Progress
// outside 0 to 1 is clamped first.
void ShowRing(Renderer& ring, const Color& from, const Color& to, float progress) {
    ring.Overrides.SetColor("_Color2", from);
    ring.Overrides.SetColor("_Color", to);
    ring.Overrides.SetFloat("_Offset", Math::Clamp01(1 - progress) * 0.8f);
}

// The colour is set before Play, so that the first particles already start with it.
void PlayInColor(const std::vector<Ref<ParticleSystem>>& effects, const Color& color) {
    for (const auto& effect : effects) {
        effect->StartColor = color;
        effect->Play();
    }
}

} // namespace

// News of the point ends in UpdateVisual, which works out the whole look again from the last known
// values. Bursts of particles are kept apart from that, as they belong to a single change. The
// nearest place is not part of the news, so Init has it looked up on every frame.
class CapturePointLogicViewComponent final : public MatchView {
public:
    CapturePointLogicViewComponent() {
        _point.On<"OwnerTeam">([this](Team owner) {
            // The new owner is stored before UpdateVisual reads it. A point that falls back to
            // Unknown is redrawn but plays no burst.
            if (std::exchange(_ownerTeam, owner) != owner && owner != Team::Unknown)
                PlayCaptureEffect(ColorOf(owner));
            UpdateVisual();
        });
        _point.On<"CapturingTeam">([this](Team) { UpdateVisual(); });
        _point.On<"Progress">([this](float) { UpdateVisual(); });
        _point.On<"Team1ContestersAmount">([this](int) { UpdateVisual(); });
        _point.On<"Team2ContestersAmount">([this](int) { UpdateVisual(); });
        _point.On<"Team1CaptureScore">([this](int score) { CheckVictory(score); });
        _point.On<"Team2CaptureScore">([this](int score) { CheckVictory(score); });
        _point.On<"Team1CapturedPoints">([this](int points) { Flash(Team::Team1, points); });
        _point.On<"Team2CapturedPoints">([this](int points) { Flash(Team::Team2, points); });
    }

    // While the view is catching up the burst is left out, but callers still redraw the colours.
    void PlayCaptureEffect(const Color& color) {
        if (!IsCatchingUp()) PlayInColor(_captureEffects, color);
    }

private:
    void Init() override {
        if (_flashEffectRoot) _flashEffectRoot->MoveToTop();
        // It may get there after the news of it.
        Join(UpdateGroup::Renderers, [this] {
            const PointPlace* place = PointPlace::Current(Facade());
            // The lookup runs on each frame, but the colours are set again only when the nearest
            // place has changed, be it to or from null.
            if (std::exchange(_place, place) != place) UpdateVisual();
            if (_lantern) HangLantern();
        });
    }

    /// Whoever fights on the point would see it through that.
    void HangLantern() {
        const Camera* camera = Camera::Main();
        if (!camera) return;
        SceneObject& lantern = _lantern->Object();
        const float away = glm::distance(camera->Object().Position(), lantern.Position());
        // The two limits keep the lantern from flickering at one distance. It starts to shrink
        // below 11 units, and once that is under way it goes on until the camera is at least 12
        // away. At 11.5 it therefore stays whole or keeps shrinking, depending on where the camera
        // came from.
        _lanternGone.Shrink(away < (_lanternGone.Way > 0 ? 12.f : 11.f), FrameTime());
        lantern.LocalScale = glm::vec3(_lanternGone.SizeLeft());
    }

    // Any team but the local player's gets the enemy colour, Unknown included, which is why the
    // owner is compared with Unknown before its colour is asked for.
    const Color& ColorOf(Team team) const {
        return team == Facade().GetLocalPlayerTeam() ? _allyAreaColor : _enemyAreaColor;
    }

    void CheckVictory(int score) {
        // The score is tested first, so only a score of exactly 100 raises the flag. It is not
        // lowered again, so the burst plays once, whichever team gets there, and the victory
        // colour stays.
        if (score != 100 || std::exchange(_isVictoryEffectPlayed, true)) return;
        PlayCaptureEffect(_victoryColor);
        UpdateVisual();
    }

    void Flash(Team team, int points) {
        // Only a count of exactly 1 flashes; news of 0 or 2 is passed over.
        if (points != 1 || !_flashEffectRoot || IsCatchingUp()) return;
        // Placed anew at each flash, because the point may have moved since the last one.
        _flashEffectRoot->SetPosition(Object().Position());
        _flashEffectRoot->SetRotation(Object().Rotation());
        PlayInColor(_flashEffects, ColorOf(team));
    }

    // Reads only stored values and adds nothing up, so it may run in any order and as often as the
    // news comes.
    void UpdateVisual() {
        const bool isActive = _point.Last<"IsPointActive">();
        Color from = _neutralAreaColor, to = _neutralAreaColor;
        if (isActive && _ownerTeam == Team::Unknown) {
            to = ColorOf(_point.Last<"CapturingTeam">());
        } else if (isActive) {
            from = ColorOf(_ownerTeam);
            // A held point can only pass to the other side, so the second colour follows from the
            // owner and the capturing team is not asked. Held by the player's team, the ring runs
            // from the ally colour to the enemy colour.
            to = _ownerTeam == Facade().GetLocalPlayerTeam() ? _enemyAreaColor : _allyAreaColor;
        }
        // Comes after the choice above in order to override it: with both colours the same,
        // progress no longer shows in them.
        if (_isVictoryEffectPlayed) from = to = _victoryColor;
        ShowRing(*_areaRenderer, from, to, isActive ? _point.Last<"Progress">() : 0);
        const bool isHeld = isActive && _ownerTeam != Team::Unknown;
        const bool isContested = isActive && _point.Last<"Team1ContestersAmount">() > 0 &&
                                 _point.Last<"Team2ContestersAmount">() > 0;
        const bool isBeingTaken = isActive && _point.Last<"Progress">() > 0;
        // Being held takes precedence: a held point stays at 1 even while the others are taking
        // it, and 0.6 is for one that is being taken from nobody.
        _areaRenderer->Overrides.SetFloat("_Held", isHeld ? 1 : isBeingTaken ? 0.6f : 0);
        _areaRenderer->Overrides.SetFloat("_Contested", isContested);
        // The sign is the owner's colour moved seven tenths of the way to white, so a channel of 0
        // becomes 0.7 and one of 0.5 becomes 0.85.
        Object().Find<Renderer>()->Overrides.SetColor(
            "_TeamColor",
            isHeld ? Color(glm::mix(glm::vec4(ColorOf(_ownerTeam)), glm::vec4(1), 0.7f)) : _neutralSignColor);
        if (_lantern && _place) _lantern->Overrides.SetColor("_Color", _place->Light);
        // Its holders wear their team's colour, so their floor is one on which both teams stand out.
        _floorRenderer->Overrides.SetColor("_Color", isHeld   ? _heldFloorColor
                                                     : _place ? _place->Floor
                                                              : _neutralFloorColor);
        // The light is optional, so whatever does not depend on it has to be set above this line.
        if (!_light) return;
        Color light = isHeld ? ColorOf(_ownerTeam) : _place ? _place->Light : _neutralLightColor;
        // Only one of the two factors can apply, since a held point is always active: alpha is
        // scaled by 0.8 when inactive, by 0.5 when held, and otherwise left alone. The colour is a
        // copy, so the authored fields keep their values.
        if (!isActive) light.A *= 0.8f; // it waits, too
        if (isHeld) light.A *= 0.5f;    // or who stands in it would be hard to make out
        _light->Overrides.SetColor("_Color", light);
    }

    Ref<Renderer> _areaRenderer, _floorRenderer;
    Ref<Renderer> _light;   ///< that stands on the point, if any; it takes the owner's colour
    Ref<Renderer> _lantern; ///< above it; it keeps that of the place
    std::vector<Ref<ParticleSystem>> _captureEffects, _flashEffects;
    Ref<SceneObject> _flashEffectRoot;
    Color _neutralAreaColor, _allyAreaColor, _enemyAreaColor, _victoryColor;
    Color _neutralFloorColor, _heldFloorColor, _neutralLightColor;
    Color _neutralSignColor = Color::White; ///< of what is painted in "team" on its disc
    FIELDS(CapturePointLogicViewComponent, _areaRenderer, _floorRenderer, _captureEffects, _flashEffectRoot,
           _flashEffects, _neutralAreaColor, _allyAreaColor, _enemyAreaColor, _victoryColor,
           _neutralFloorColor, _heldFloorColor, _light, _lantern, _neutralLightColor, _neutralSignColor);

    Watch<ICapturepointOutputComponent> _point{*this};
    // How far the lantern has shrunk; its Way also decides which distance limit applies next.
    Retreat _lanternGone;
    // Not owned; it points into the level's tree and is replaced by each frame's lookup.
    const PointPlace* _place = nullptr; ///< in levels that have such
    Team _ownerTeam = Team::Unknown;
    bool _isVictoryEffectPlayed = false;
};
REGISTER_CONTENT(CapturePointLogicViewComponent);

// The ring fills as the wait runs down, and the box appears when it is over. Either duration may
// arrive first, so both lead to the same update.
class CapsuleContainerViewComponent final : public MatchView {
public:
    CapsuleContainerViewComponent() {
        _duration.On<"TotalDuration">([this](float) { UpdateVisual(); });
        _duration.On<"RemainingDuration">([this](float) { UpdateVisual(); });
    }

private:
    // Until a duration is known the ring is drawn full, which matches _isActive starting as true.
    void Init() override { ShowRing(*_areaRenderer, _inactiveColor, _activeColor, 1); }

    void UpdateVisual() {
        // Without a total there is nothing to divide by, so the present look stays.
        if (_duration.Last<"TotalDuration">() == 0) return;
        const float elapsed = 1 - _duration.Last<"RemainingDuration">() / _duration.Last<"TotalDuration">();
        // With a total of 10 and 2.5 remaining, elapsed is 0.75 and the box stays hidden. The
        // small margin allows for rounding when the remainder reaches 0.
        const bool isReady = elapsed > 1 - 1e-6f;
        _box->SetActive(isReady);
        // The flag is exchanged before the catching-up test, so it stays true to the box even when
        // the change passes without effect or sound.
        if (std::exchange(_isActive, isReady) != isReady && !IsCatchingUp()) {
            if (const auto& effect = isReady ? _fadeInFx : _fadeOutFx) effect->Play();
            TryPlay(isReady ? _fadeInSound : _fadeOutSound);
        }
        ShowRing(*_areaRenderer, _inactiveColor, _activeColor, elapsed);
    }

    Ref<Renderer> _areaRenderer;
    Ref<SceneObject> _box;
    Color _inactiveColor{1, 0, 0}, _activeColor{0, 1, 0};
    Ref<ParticleSystem> _fadeInFx, _fadeOutFx;
    Ref<AudioComponent> _fadeInSound, _fadeOutSound;
    FIELDS(CapsuleContainerViewComponent, _areaRenderer, _box, _inactiveColor, _activeColor, _fadeInFx,
           _fadeOutFx, _fadeInSound, _fadeOutSound);

    Watch<IDurationOutputComponent> _duration{*this};
    // Starts as true, so a box that is ready at the first news appears without a fade-in.
    bool _isActive = true;
};
REGISTER_CONTENT(CapsuleContainerViewComponent);

/// For whoever in the level takes sides: its state is the team that holds the point, or "Unknown".
class PointOwnerViewComponent final : public MatchView {
public:
    PointOwnerViewComponent() : MatchView(Target::Environment) {
        _point.On<"OwnerTeam">([this](Team owner) { _state->SetValue(owner); });
    }

private:
    Ref<StateComponent> _state;
    Watch<ICapturepointOutputComponent> _point{*this};
    FIELDS(PointOwnerViewComponent, _state);
};
REGISTER_CONTENT(PointOwnerViewComponent);

/// On the fence that keeps gems out of a base. It goes when the match is over.
class GemBarrierViewComponent final : public SceneComponent, public IClearedOnFinish {
    bool IsAlwaysCleared() const override { return true; }
};
REGISTER_CONTENT(GemBarrierViewComponent);

/// Shows those fences only while the player's hero carries gems, which he would lose there. To all others
/// they are lines without a meaning.
class GemFencesViewComponent final : public MatchView {
public:
    GemFencesViewComponent() : MatchView(Target::LocalHero) {
        _carried.On<"Gems">([this](int gems) { Show(gems > 0); });
    }

private:
    // Hides the fences until news comes of a gem count above 0.
    void Init() override { Show(false); }

    void Show(bool isShown) {
        // The fences are searched for at each change, so no pointer is kept to one that has since
        // been cleared. Only the renderer is switched; the fence object itself is left as it is.
        for (auto* fence : Facade().Environment.Object().FindAllInTree<GemBarrierViewComponent>())
            fence->Object().Find<Renderer>()->SetEnabled(isShown);
    }

    Watch<ICharacterGemsOutputComponent> _carried{*this};
};
REGISTER_CONTENT(GemFencesViewComponent);

} // namespace Quarvel
