/*
 * Flattens the trees of all running canvases into one list from back to front, which drawing reads
 * forwards and the search for a pointer's target backwards. Graphics rebuilds this list on each
 * call. Gather passes the surroundings down by value, so what one branch changes doesn't reach its
 * siblings.
 */
#include "engine/ui/interface.h"

#include "engine/graphics/screen.h"
#include "engine/input/input.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/canvas.h"

namespace Engine::Ui {

namespace {

Affine ToParent(const SceneObject& object) {
    Affine map{{object.LocalScale.x, 0}, {0, object.LocalScale.y}, object.LocalPosition};
    // A unit quaternion whose w is 1 doesn't turn anything, so the products are skipped.
    if (object.LocalRotation.w != 1) {
        map.Right = object.LocalRotation * glm::vec3(map.Right, 0);
        map.Up = object.LocalRotation * glm::vec3(map.Up, 0);
    }
    return map;
}

bool IsHit(const Interface::Item& item, glm::vec2 point) {
    const Surroundings& around = item.Surroundings;
    // The clip is compared in screen pixels, Covers in local space. Back divides by the area,
    // which isn't zero for items that Gather lists.
    return item.Graphic->Hit && around.TakesPointers && around.Clip.Contains(point) &&
           item.Graphic->Covers(around.ToScreen.Back(point));
}

} // namespace

Interface& MainInterface() {
    static Interface& interface = *new Interface;
    return interface;
}

Interface::Interface() {
    _subscriptions.push_back(MainInput().Polled.Subscribe([this] { Pointers.Update(); }));
    _subscriptions.push_back(MainLoop().On(Phase::LateUpdate, [this] { Settle(); }));
    _subscriptions.push_back(MainScreen().OnResize.Subscribe([this] { Settle(); }));
}

void Interface::Settle() {
    // Canvases are fitted first, so that the layouts work with the current screen size.
    for (Canvas* canvas : _canvases)
        canvas->FitScreen();
    Rect::UpdateLayouts();
}

const std::vector<Interface::Item>& Interface::Graphics() {
    _items.clear();
    for (Canvas* canvas : _canvases) {
        // A canvas within another is reached through its root; starting from it too would list its
        // graphics twice.
        if (canvas->IsRoot()) Gather(canvas->GetRect(), {});
    }
    auto order = [](const Item& item) { return item.Surroundings.SortingOrder; };
    // A stable sort keeps the order of the tree among equals: orders 0, 5, 0 become 0, 0, 5 with
    // the two zeros as they were.
    if (!std::ranges::is_sorted(_items, {}, order)) std::ranges::stable_sort(_items, {}, order);
    return _items;
}

void Interface::Gather(const Rect& rect, Surroundings surroundings) {
    if (rect.IsHidden) return;
    surroundings.ToScreen = surroundings.ToScreen * ToParent(rect.Object());
    // All controls have their say before a graphic is listed, so their order on the object doesn't
    // decide whether it is affected.
    for (const Control* control : rect.Controls())
        control->Surround(surroundings);
    // A transparent object stays in the list while it takes pointers. Otherwise the return leaves
    // out everything below it as well.
    const bool isNoticed = surroundings.Alpha > 0 || surroundings.TakesPointers;
    if (surroundings.ToScreen.Area() == 0 || !isNoticed) return;
    for (Control* control : rect.Controls()) {
        if (control->IsGraphic()) _items.push_back({static_cast<Graphic*>(control), surroundings});
    }
    // This comes after the object's own graphics are listed, so a mask clips its children but not
    // its own image.
    for (const Control* control : rect.Controls())
        control->SurroundChildren(surroundings);
    for (const Rect* child : rect.Children())
        Gather(*child, surroundings);
}

Pointers::Target Interface::TargetAt(glm::vec2 point) {
    if (!Box{{}, MainScreen().Size()}.Contains(point)) return {};
    const std::vector<Item>& items = Graphics();
    // The first hit from the end is the topmost. It ends the search even when it isn't
    // interactable, and so blocks what lies beneath.
    for (auto item = items.rbegin(); item != items.rend(); item++) {
        if (IsHit(*item, point)) return {&item->Graphic->Object(), item->Surroundings.IsInteractable};
    }
    return {};
}

std::vector<SceneObject*> Interface::RaycastMouse() {
    std::vector<SceneObject*> objects;
    for (const Item& item : Graphics()) {
        if (IsHit(item, MainInput().MousePosition())) objects.push_back(&item.Graphic->Object());
    }
    std::ranges::reverse(objects);
    return objects;
}

} // namespace Engine::Ui
