/*
 * Finds authored content by type and id, and makes scene objects ready for use. The constructor
 * indexes the JSON text of each item without reading it; Find reads an item at the first request
 * and keeps the result, so later requests get the same pointer. Objects that are instantiated here
 * get their dependencies and then their widgets initialised. Showing objects in raw images is
 * passed on to a visualiser that has to be bound beforehand.
 */
#include "client/services/content/content_service.h"

#include "client/elements/base_element.h"
#include "design_data/storage/scriptable_storage.h"
#include "engine/core/log.h"
#include "engine/scenes/names.h"
#include "foundation/pools/cache_table.h"

namespace Quarvel {

using Engine::SceneObject;
using Engine::Ui::Sprite;

ContentService::ContentService(DependencyManager& manager, const ScriptableContentStorage& content,
                               const ScriptableStorage* storage, const ICacheProvider* cacheProvider)
    : _manager(manager), _storage(storage), _cacheProvider(cacheProvider),
      _perkParams(content.AllPerkParams()) {
    // The containers are moved into the map under their own ids, and of two with the same id the
    // later one stays.
    for (MatchParamContainer& container : content.AllParams())
        _params[container.Id] = std::move(container);
    for (ContentType type : AllContentTypes)
        if (type != ContentType::Locale) Index(content, type);
}

ContentService::ContentService(DependencyManager& manager)
    : ContentService(manager, Packaged::Catalog().Content, &ScriptableStorage::Load(),
                     Engine::Assets::Load<ICacheProvider>("Data/CacheTable")) {}

// Duplicates are reported in either case, but resolved differently. If two owners define the same
// colour, the first stays; if they define the same sprite, the second replaces it.
void ContentService::Index(const ScriptableContentStorage& content, ContentType type) {
    for (const EntityContentData* owner : content.Owners()) {
        for (const ContentItem& item : owner->Items[type]) {
            ContentId id{owner->EntityId, item.ContentId};
            // For a key that exists already, this leaves the item untouched and returns it, which
            // lets the lines below choose between keeping and replacing.
            auto [entry, isNew] = _items.try_emplace({type, id});
            if (!isNew && type != ContentType::Sprite) {
                Engine::Log::Error("Entities already contain entityId {0} and contentId {1}", id.Id,
                                   id.Prefix);
                continue;
            }
            if (!isNew) Engine::Log::Error("contentId id = {0} already exist", id.ToString());
            // File and owner are stored beside the text, because the text is read only later and
            // its origin is needed then.
            entry->second = {item.Value.Text, item.File + ", " + owner->Name};
        }
    }
}

void ContentService::LoadAll() {
    // The pointers are dropped here; the call is for its effect of reading each item and keeping
    // the value.
    for (const auto& [key, item] : _items)
        Find(key.first, key.second);
}

void* ContentService::Find(ContentType type, ContentId id) {
    auto found = _items.find({type, id});
    if (found == _items.end()) return nullptr;
    Item& item = found->second;
    // The value has three states: not set means not read yet, null means read without a result,
    // and otherwise it points to the content.
    if (!item.Value) {
        // Null is set before reading, so an item that fails to read counts as read. Later calls
        // return null and don't try again.
        item.Value = nullptr;
        if (item.Json != "null") AuthoredJson::At(item.Place, [&] { item.Value = Read(type, item.Json); });
    }
    return *item.Value;
}

template<class T>
static T* ReadAsset(const std::string& json) {
    // The pointer is not added to the values that this service owns, unlike the result of
    // ReadValue.
    return AuthoredJson::Read<Engine::Ref<T>>({json}).Get();
}

// The type is lost in the return value, so a caller must cast to just the type that belongs to the
// case: SceneObject for Template, Engine::Color for Color. Another type, even a base class, would
// be undefined behaviour.
void* ContentService::Read(ContentType type, const std::string& json) {
    switch (type) {
    case ContentType::Sprite:
        return ReadSprite(json);
    case ContentType::Template:
        return ReadAsset<SceneObject>(json);
    case ContentType::Texture:
        return ReadAsset<Engine::Texture>(json);
    case ContentType::Color:
        return ReadValue<Engine::Color>(json);
    case ContentType::VideoClip:
        return ReadAsset<Engine::Ui::VideoClip>(json);
    case ContentType::Gradient:
        return ReadValue<Engine::Gradient>(json);
    default:
        return nullptr;
    }
}

template<class T>
T* ContentService::ReadValue(const std::string& json) {
    auto value = std::make_shared<T>();
    AuthoredJson::Read({Engine::ReplaceNames(json)}, Engine::TypeOf<T>, value.get());
    // The shared pointer keeps the value alive as long as the list holds it. Each value has its
    // own allocation, so its address stays the same when the list grows.
    _values.push_back(value);
    return value.get();
}

/// The path of a sprite or a texture, the name of a glyph, one layer, or a list of layers.
Sprite* ContentService::ReadSprite(const std::string& json) {
    // The shorter forms are rewritten step by step into this one. The text "Star", quotes
    // included, becomes {"Border":2,"Glyph":"Star"}, then the same in square brackets, and is at
    // last read as the Layers of one sprite.
    if (json.starts_with('[')) return ReadValue<Sprite>(R"({"Layers":)" + json + "}");
    if (json.starts_with('{')) return ReadSprite("[" + json + "]");
    // The tests for brackets and braces must come first. A layer such as {"Glyph":"Star"} has no
    // slash either and would otherwise be taken for a glyph's name.
    if (json.find('/') == json.npos) return ReadSprite(R"({"Border":2,"Glyph":)" + json + "}");
    // A path may lead to a sprite or a texture. Only a sprite passes the cast; for anything else a
    // new sprite is made around the path.
    if (auto* sprite = dynamic_cast<Sprite*>(ReadAsset<Engine::Asset>(json))) return sprite;
    return ReadValue<Sprite>(R"({"Texture":)" + json + "}");
}

Engine::Asset* ContentService::LoadAsset(ContentId id) {
    auto* asset = Engine::Assets::Load<Engine::Asset>("Configs/" + Build(id));
    // The error is only logged and null is returned, so the caller has to check the result.
    if (!asset) Engine::Log::Error("No config id = {0} path = Configs/{0}", Build(id));
    return asset;
}

SceneObject& ContentService::Instantiate(const SceneObject& original, SceneObject* parent) {
    SceneObject& copy = Engine::Instantiate(original, parent);
    Prepare(copy);
    return copy;
}

void ContentService::Prepare(SceneObject& copy) {
    // Injection comes first, so that the widgets have their dependencies when they are
    // initialised.
    _manager.SetInjectSceneObject(copy);
    BaseWidgetUtility::InitWidgets(copy);
}

const ScriptableStorage& ContentService::Storage() const {
    // The constructor accepts a null storage. The logic configs, presentation configs and tooltip
    // base all come through here, so without a storage they throw as well.
    if (!_storage) throw std::logic_error("this content service has no storage");
    return *_storage;
}

const CoreConfigLogicStorage& ContentService::LogicConfigs() const {
    return Storage().LogicConfigs();
}

const CoreConfigPresentationStorage& ContentService::PresentationConfigs() const {
    return Storage().PresentationConfigs();
}

SceneObject& ContentService::TooltipBase() const {
    return Storage().TooltipBase();
}

MatchParamContainer ContentService::GetParamContainer(int entityId) const {
    if (auto found = _params.find(entityId); found != _params.end()) return found->second;
    Engine::Log::Error("no params id = {0}", entityId);
    // An unknown entity gets a container that carries only its id, so callers needn't handle a
    // missing one.
    return {entityId};
}

std::optional<int> ContentService::TryGetPerkParam(int perkId) const {
    // Unlike GetParamContainer, a missing entry is not reported here; an empty result is an
    // ordinary answer.
    auto found = _perkParams.find(perkId);
    return found == _perkParams.end() ? std::nullopt : std::optional(found->second);
}

std::vector<std::pair<ContentId, int>> ContentService::GetCorePoolSizes() const {
    std::vector<std::pair<ContentId, int>> sizes;
    // The provider is optional, and without it there are simply no pools to fill.
    if (!_cacheProvider) return sizes;
    for (const auto& pool : _cacheProvider->GetCorePoolSizes())
        sizes.emplace_back(ContentId{pool.ItemId, pool.ContentPrefix}, pool.Count);
    return sizes;
}

void ContentService::BindRawImageVisualizer(RawImageVisualizer& visualizer) {
    // Only the address is kept, so the visualiser must be unbound before it goes.
    _rawImageVisualizer = &visualizer;
    visualizer.Init();
}

void ContentService::UnbindRawImageVisualizer() {
    _rawImageVisualizer = nullptr;
}

void ContentService::ShowObjectInRawImage(Engine::Ui::RawImage& image, SceneObject& object,
                                          RawVisualizeType type) {
    // A visualiser must be bound by now, as there is no check for null.
    _rawImageVisualizer->Set(image, object, type);
}

void ContentService::HideObjectInRawImage(Engine::Ui::RawImage& image, RawVisualizeType type) {
    // At the client's end the visualiser may go before the views.
    if (_rawImageVisualizer) _rawImageVisualizer->Clear(image, type);
}

SceneObject& ContentService::GetRawImageStateObject(RawVisualizeType type) const {
    return _rawImageVisualizer->GetStateObject(type);
}

void ContentService::Dispose() {
    // This destroys the scene object that carries the visualiser. One that was unbound before is
    // left alone.
    if (_rawImageVisualizer) Engine::Destroy(_rawImageVisualizer->Object());
}

} // namespace Quarvel
