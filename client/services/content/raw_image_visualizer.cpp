/*
 * Puts an object on the pivot of the stage for its kind, gives the image that stage's camera
 * texture, and keeps per kind a stack of which image shows which object. Set and Clear change the
 * stack and the current object, and both end in Refresh, which sets the layers of the stacked
 * objects and switches the container on or off.
 */
#include "client/services/content/raw_image_visualizer.h"

#include "engine/rendering/camera.h"
#include "foundation/extensions/collection_extensions.h"
#include "foundation/extensions/scene_extensions.h"

namespace Quarvel {

REGISTER_CONTENT(RawImageVisualizer);

void RawImageVisualizer::Init() {
    // Nothing is current yet, so this switches the containers off until the first Set.
    for (const Data& data : _types)
        data.Refresh();
}

void RawImageVisualizer::Set(Engine::Ui::RawImage& image, Engine::SceneObject& object,
                             RawVisualizeType type) {
    Data* data = Find(type);
    if (!data) return;
    object.MoveTo(*data->Pivot, Engine::Keep::Local);
    Shown shown{&image, &object, object.Layer};
    auto known = std::ranges::find(data->Stack, shown.Image, &Shown::Image);
    (known == data->Stack.end() ? data->Stack.emplace_back() : *known) = shown;
    auto* camera = data->Camera->Find<Engine::Camera>();
    image.Texture = camera ? camera->TargetTexture() : nullptr;
    data->Current = &object;
    data->Refresh();
}

void RawImageVisualizer::Clear(Engine::Ui::RawImage& image, RawVisualizeType type) {
    Data* data = Find(type);
    if (!data) return;
    auto& stack = data->Stack;
    if (auto shown = std::ranges::find(stack, Engine::Ref(&image), &Shown::Image); shown != stack.end()) {
        // The entry is about to leave the stack, where Refresh would no longer reach its object,
        // so the layer is given back here.
        if (shown->Object) GameObjectExtensions::SetLayerRecursively(*shown->Object, shown->Layer);
        // With images A, B and C set in turn, clearing C makes B's object current again, while
        // clearing A leaves C's on show.
        if (shown + 1 == stack.end())
            data->Current = shown == stack.begin() ? nullptr : shown[-1].Object.Get();
        stack.erase(shown);
        if (stack.empty()) data->Current = nullptr;
    }
    data->Refresh();
}

Engine::SceneObject& RawImageVisualizer::GetStateObject(RawVisualizeType type) {
    Data* data = Find(type);
    if (!data) throw std::out_of_range("The visualiser has no kind " + Engine::EnumText(type));
    return *data->State;
}

RawImageVisualizer::Data* RawImageVisualizer::Find(RawVisualizeType type) {
    return CollectionExtensions::FindLast(_types, type, &Data::Type);
}

void RawImageVisualizer::Data::Refresh() const {
    // The last one's page may still be closing, and they stand in the same place.
    for (const Shown& shown : Stack) {
        if (shown.Object)
            GameObjectExtensions::SetLayerRecursively(*shown.Object,
                                                      shown.Object == Current ? Camera->Layer : shown.Layer);
    }
    if (Container) Container->SetActive(static_cast<bool>(Current));
}

} // namespace Quarvel
