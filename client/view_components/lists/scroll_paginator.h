// Turns the pages of a scroll view that holds a grid, and says which of how many is shown.
#pragma once

#include "client/elements/base_element.h"
#include "engine/reactive/property.h"

namespace Engine::Ui {
class Grid;
class Rect;
class ScrollView;
} // namespace Engine::Ui

namespace Quarvel {

class LocaleComponent;
class StateComponent;

/// Its states, in three groups: "Default", "Shown"; "OnePage", "SeveralPages"; "FirstPage", "OtherPage",
/// "LastPage". The first page is the top, or the right end.
class ScrollPaginator final : public BaseElement {
public:
    int ItemsOnPageCount() const;
    const Engine::Observable<int>& CurrentPage() const { return _currentPage; }
    void SetData(int itemsCount, int startPage);
    /// Pages that don't exist are ignored.
    void MakeOffset(int offset) { SetPage(_currentPage.Peek() + offset, false); }

private:
    void OnEnabled() override;
    void SetPage(int page, bool force);

    Engine::Ref<Engine::Ui::ScrollView> _scrollView;
    Engine::Ref<Engine::Ui::Grid> _grid;
    bool _isVertical = false;
    Engine::Ref<StateComponent> _state;
    Engine::Ref<LocaleComponent> _locale;
    int _totalPagesCount = 0;
    Engine::Property<int> _currentPage;
    FIELDS(ScrollPaginator, _scrollView, _grid, _isVertical, _state, _locale);
    ACTIONS(ScrollPaginator, MakeOffset);
};

/// Lays everything below a rectangle out in each frame, changed or not.
class ForceLayoutRebuilder final : public Engine::SceneComponent {
    void OnUpdate() override;

    Engine::Ref<Engine::Ui::Rect> _root;
    FIELDS(ForceLayoutRebuilder, _root);
};

} // namespace Quarvel
