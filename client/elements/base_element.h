// The two kinds of part that the interface and the scenes are made of. An element begins its work when it is
// injected, once; a widget each time its window is bound or its list item handed out.
//
// Dispose is no end: pooled parts are disposed after each use and then used again.
#pragma once

#include "client/elements/dependency_manager.h"

namespace Quarvel {

/// What elements and widgets share. Their hooks run only after OnIniting has succeeded; what a hook throws is
/// logged.
class BasePart : public Engine::SceneComponent, public Injectable, public IDisposable {
public:
    /// Ends the tasks and the subscriptions. Also runs when the part is destroyed.
    void Dispose() override;
    bool Inited() const { return _isInit; }

protected:
    virtual void OnIniting() {}
    /// At the end of the initialisation one of the two is called, by the component's own switch.
    virtual void OnEnabled() {}
    virtual void OnDisabled() {}
    /// Each frame, until it throws for the first time.
    virtual void OnUpdating() { SceneComponent::OnUpdate(); }

    bool Initialize();

    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;
    void OnDestroy() override { Dispose(); }

    Engine::DisposableList Disposables;
    Engine::TaskScope Tasks;

private:
    friend class BaseElement;
    bool _isInit = false;
    bool _isError = false;
};

class BaseElement : public BasePart {
public:
    void Init() { _isInit = Initialize(); }

protected:
    void OnInject() override { Init(); }
};

class IBaseWidget {
public:
    virtual ~IBaseWidget() = default;
    /// Lower ones are initialised first.
    virtual int Order() const { return 1; }
    virtual void InitWidget() = 0;
};

class BaseWidget : public BasePart, public IBaseWidget {
public:
    void InitWidget() override { Initialize(); }
};

namespace BaseWidgetUtility {

/// All widgets here and below, inactive ones too, by their order and then as they stand in the tree.
std::vector<IBaseWidget*> InitWidgets(Engine::SceneObject& root);

} // namespace BaseWidgetUtility

/// Disposes every component here and below but `except`, inactive ones too. What fails is reported.
void DisposeTree(Engine::SceneObject& root, const IDisposable* except = nullptr);

} // namespace Quarvel
