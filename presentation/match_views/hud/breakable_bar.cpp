// The bar over something that is being broken. It shows until its trailing part has caught up.
#include "engine/time/frame_loop.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "presentation/match_views/objects/scene_view.h"

namespace Quarvel {

using namespace Engine;

// Shows health as two fills: SetData puts the main one at the new value at once, while the extra
// one starts from the higher value given with it and shrinks towards it in each frame. When it has
// caught up, the bar hides itself and IsShowing turns false until the next SetData.
class BreakableHudOutputComponent final : public MatchView, public IBreakableHud {
public:
    void SetData(int extraHp, int hp, int maxHp) override {
        _extraHp = static_cast<float>(extraHp);
        _hp = hp;
        _maxHp = maxHp;
        _progressBarMain->FillAmount = ShareOf(static_cast<float>(hp));
        _isShowing = true;
        UpdateMainAlpha(1);
    }
    bool IsShowing() const override { return _isShowing; }
    float FadeTime() const override { return _fadeTime; }
    void UpdateMainAlpha(float alpha) override { _alphaGroup->Alpha = alpha; }

private:
    void Init() override {
        UpdateMainAlpha(0);
        Join(UpdateGroup::CanvasHud, [this] { LayerLateUpdate(); });
    }

    // Health below zero counts as none, and a maximum below 1 gives 0 instead of a division by
    // zero.
    float ShareOf(float hp) const { return _maxHp >= 1 ? std::max(hp, 0.f) / _maxHp : 0; }

    void LayerLateUpdate() {
        constexpr float delay = 0.5f, gapsPerSecond = 10;
        const float seconds = FrameTime();
        if (_extraHp <= _hp) {
            _isShowing = false;
            _progressBarExtra->FillAmount = 0;
            // The wait is renewed only here, so a hit while the extra part already shrinks doesn't
            // halt it.
            _extraBarDelayCurrent = delay;
            return UpdateMainAlpha(0);
        }
        // With 100 against 60 and a frame of 0.02 seconds it loses 8. The least step of 1 lets it
        // arrive, as a mere share of the gap never would.
        if (_extraBarDelayCurrent > 0)
            _extraBarDelayCurrent -= seconds;
        else
            _extraHp -= std::max(1.f, (_extraHp - _hp) * gapsPerSecond * seconds);
        _progressBarExtra->FillAmount = ShareOf(_extraHp);
    }

    Ref<Ui::CanvasGroup> _alphaGroup;
    Ref<Ui::Image> _progressBarMain, _progressBarExtra;
    float _fadeTime = 0.4f;
    FIELDS(BreakableHudOutputComponent, _alphaGroup, _progressBarMain, _progressBarExtra, _fadeTime);

    int _maxHp = 0, _hp = 0;
    float _extraHp = 0, _extraBarDelayCurrent = 0;
    bool _isShowing = false;
};
REGISTER_CONTENT(BreakableHudOutputComponent);

} // namespace Quarvel
