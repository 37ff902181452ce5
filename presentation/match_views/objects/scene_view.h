// The objects of a level, and the health bar that a breakable one borrows from a pool while it is being
// damaged.
#pragma once

#include "presentation/match/entity_view.h"

namespace Quarvel {

/// On the template of that bar.
class IBreakableHud {
public:
    virtual ~IBreakableHud() = default;
    /// `extraHp` is where its trailing part starts.
    virtual void SetData(int extraHp, int hp, int maxHp) = 0;
    /// While it is, it doesn't fade.
    virtual bool IsShowing() const = 0;
    virtual float FadeTime() const = 0;
    virtual void UpdateMainAlpha(float alpha) = 0;
};

class BaseBreakableView : public BaseEntityView, public IBreakableView {
public:
    BaseBreakableView();
    void SetBreakable(std::string breakableId) override { _breakableId = std::move(breakableId); }

private:
    void OnDisposing() override { Clear(); }
    void SetHp(int hp);
    void BeginToShow();
    void Refresh();
    void LayerUpdate();
    void Clear();

    Watch<IHpOutputComponent> _health{*this};
    std::string _breakableId;
    Engine::Ref<Engine::SceneObject> _inst;
    Engine::Ref<IBreakableHud> _current;
    Engine::DisposableList _showing; ///< while there is a bar, or is to be one
    int _extraHp = 0;
    float _fadeTimer = 0;
};

class SceneViewComponent final : public BaseBreakableView {
public:
    Engine::SceneObject& FollowTransform() const override;
};

} // namespace Quarvel
