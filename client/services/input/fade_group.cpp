/*
 * Fades graphics by interpolating between the alpha they have and a target, which is 0 or the
 * value that Init noted. SetActive sets both ends and then either jumps there through Show or
 * starts the Fade task, which waits for the delay and lets a tween call Show.
 */
#include "client/services/input/fade_group.h"

#include "engine/motion/tween.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(FadeGroup);

void FadeGroup::Init(bool force) {
    // The flag goes up before the work because SetActive below calls Init again; otherwise the two
    // would call each other without end.
    if (std::exchange(_isInited, true) && !force) return;
    Object().SetActive(true);
    _data.clear();
    for (auto* graphic :
         Object().FindAllInTree<Ui::Graphic>(_fadeChildsOnly ? Inactive::SkipBelow : Inactive::Include)) {
        if (_fadeChildsOnly && &graphic->Object() == &Object()) continue;
        _data.push_back({.Graphic = graphic,
                         .initalAlpha = _disregardInitialAlpha ? 1 : graphic->Color.A,
                         .raycastTarget = graphic->Hit});
    }
    _fadeGroups.clear();
    for (FadeGroup* group : Object().FindAllInTree<FadeGroup>(Inactive::SkipBelow)) {
        if (group != this) _fadeGroups.push_back(group);
    }
    // The check is off because _enabled begins as false: a group that starts disabled would
    // otherwise return early and leave its graphics visible.
    SetActive(_enabledAtAwake, true, false);
}

void FadeGroup::SetActive(bool enabled, bool immediately, bool check) {
    Init();
    if (check && !_changed && enabled == _enabled) return;
    _changed = false;
    _enabled = enabled;
    _fade = {};
    std::erase_if(_data, [](const Data& data) { return !data.Graphic; });
    for (Data& data : _data) {
        data.startAlpha = data.Graphic->Color.A;
        data.targetAlpha = enabled ? data.initalAlpha : 0;
        // Hits change at once, so a graphic that fades out takes none during the delay and the
        // fade.
        if (_modifyRaycastTarget) data.Graphic->Hit = enabled && data.raycastTarget;
    }
    if (immediately)
        Show(1);
    else
        _fade = Fade();
    for (const auto& group : _fadeGroups) {
        if (group) group->_changed = true;
    }
}

Task<> FadeGroup::Fade() {
    co_await MainLoop().After(_enabled ? _enableDelay : _disableDelay);
    Tween fade = Tween::Number(0, 1, {.Seconds = _fadeTime, .Ease = Ease::Linear, .IsUnscaled = true},
                               [this](float share) { Show(share); });
    co_await fade.Ended();
}

void FadeGroup::Show(float share) const {
    for (const Data& data : _data) {
        if (!data.Graphic) continue;
        // From 0.8 to 0, a share of 0.25 gives 0.6.
        data.Graphic->Color.A = std::lerp(data.startAlpha, data.targetAlpha, share);
        if (_modifyEnable) data.Graphic->SetEnabled(data.Graphic->Color.A > 0);
    }
}

void FadeGroup::SeRootAlpha(float alpha) const {
    if (Ui::Image* image = RootImage()) image->Color.A = alpha;
}

} // namespace Quarvel
