/*
 * Divides items into pages by the grid's constraint count and scrolls to one page at a time.
 * SetData must come first, since SetPage turns down whatever lies outside the page count; without
 * items nothing else changes.
 */
#include "client/view_components/lists/scroll_paginator.h"

#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(ScrollPaginator);
REGISTER_CONTENT(ForceLayoutRebuilder);

int ScrollPaginator::ItemsOnPageCount() const {
    return std::max(_grid->ConstraintCount(), 1);
}

void ScrollPaginator::OnEnabled() {
    _state->PlayState("Default");
}

void ScrollPaginator::SetData(int itemsCount, int startPage) {
    // Rounds up: 10 items at 4 on a page give (10 + 3) / 4 = 3 pages.
    _totalPagesCount = (itemsCount + ItemsOnPageCount() - 1) / ItemsOnPageCount();
    if (_totalPagesCount <= 0) return;
    SetPage(std::clamp(startPage, 0, _totalPagesCount - 1), true);
    _state->SetValue("Shown");
    _state->SetValue(_totalPagesCount == 1 ? "OnePage" : "SeveralPages");
}

void ScrollPaginator::SetPage(int page, bool force) {
    int last = _totalPagesCount - 1;
    if (page < 0 || page > last || (page == _currentPage.Peek() && !force)) return;
    _state->SetValue(page == 0 ? "FirstPage" : page == last ? "LastPage" : "OtherPage");
    _scrollView->StopMovement();
    // Page 0 is handled apart, so a single page doesn't divide by zero. Of three pages, page 1
    // gives 0.5 and page 2 gives position 0.
    const float turned = page == 0 ? 0 : static_cast<float>(page) / last;
    _scrollView->SetNormalizedPosition(_isVertical ? Ui::Y : Ui::X, 1 - turned);
    _currentPage.Set(page);
    _locale->SetValues(page + 1, _totalPagesCount);
}

void ForceLayoutRebuilder::OnUpdate() {
    if (_root) _root->RebuildLayout();
}

} // namespace Quarvel
