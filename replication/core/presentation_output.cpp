/*
 * Hands received records to entities and components, and tells the bound views their values when
 * match time reaches them. Read fills the fields, then Notice trims a component that nobody looks
 * at or lists one that has views. Update walks that list and takes off whatever has nothing left
 * to show. Views may bind others while they are being told, so EachView and Update go by index and
 * Restore over a copy.
 */
#include "replication/core/presentation_output.h"

#include <fmt/format.h>

#include "foundation/logging/module_logs.h"

namespace Quarvel {

namespace {

// The destructor also runs when Read throws. It writes false, not the earlier value.
struct SetWhileHere {
    SetWhileHere(bool& flag, bool value) : Flag(flag) { Flag = value; }
    ~SetWhileHere() { Flag = false; }
    bool& Flag;
};

} // namespace

void PresentationComponent::Register(ISyncOutputComponent& view) {
    Engine::Ref<ISyncOutputComponent> known = &view;
    // Erasing moves later views forward, and a running EachView would skip one, so empty places
    // wait until nobody is visiting.
    if (_visits == 0) std::erase(_views, nullptr);
    if (std::ranges::find(_views, known) == _views.end()) _views.push_back(known);
    // Subscribe may run the view's own code, so known is tested again before each field.
    for (std::size_t i = 0; i < _fields.size() && known; i++)
        _fields[i]->Subscribe(*view.Fields[i]);
}

void PresentationComponent::Unregister(ISyncOutputComponent& view) {
    auto place = std::ranges::find(_views, &view, &Engine::Ref<ISyncOutputComponent>::Get);
    // The place is emptied, not erased, to keep the indexes of a running EachView valid.
    if (place != _views.end()) *place = {};
}

bool PresentationComponent::HasViews() const {
    return std::ranges::any_of(_views, &Engine::Ref<ISyncOutputComponent>::Get);
}

void PresentationComponent::EachView(int field, Engine::FunctionRef<void(ISyncField& view)> visit) {
    _visits++;
    // The size is read anew each time, so a view registered during a visit is reached in the same
    // round.
    for (std::size_t i = 0; i < _views.size(); i++)
        if (ISyncOutputComponent* view = _views[i].Get()) visit(*view->Fields[field]);
    _visits--;
}

int PresentationComponent::MarkAsSet() {
    Entity.Output().Notice(*this);
    return Entity.Output().LogicTime;
}

int PresentationComponent::EntityId() const {
    return Entity.Id();
}

PresentationComponent& PresentationEntity::Component(int typeId) {
    // Throws std::out_of_range for an id outside the array.
    auto& component = _components.at(typeId);
    if (!component) component = std::make_unique<PresentationComponent>(typeId, *this);
    return *component;
}

void PresentationEntity::EachField(void (PresentationField::*call)()) {
    for (auto& component : _components) {
        if (!component) continue;
        for (PresentationField* field : component->Fields())
            (field->*call)();
    }
}

void PresentationEntity::SetClearCacheTime(int time, bool bit) {
    // An old bit must not look like another jump. After headers at 100 with false and 150 with
    // true, ClearTime is 150; a late one at 120 with false is ignored, where it would otherwise
    // set ClearTime back to 120.
    if (time < _headerTime) return;
    _headerTime = time;
    if (bit != _clearCacheTimeBit) ClearTime = time;
    _clearCacheTimeBit = bit;
}

PresentationEntity& PresentationOutput::Entity(int networkId) {
    auto& entity = _entities[networkId];
    if (!entity) entity = std::make_unique<PresentationEntity>(networkId, *this);
    return *entity;
}

void PresentationOutput::Read(DatagramReader& reader) {
    const SetWhileHere restoring(_isRestoring, reader.Type == BufferType::Restore);
    PresentationEntity* entity = nullptr;
    while (int type = reader.Read(Frame::Type)) {
        if (type == EntityHeader) {
            entity = &Entity(reader.Read(_widths.EntityId));
            entity->SetClearCacheTime(reader.Time, reader.Read(Frame::ClearCacheTimeBit));
            continue;
        }
        if (!entity) throw std::runtime_error("a component's record without an entity");
        if (!IsOutputType(type)) continue; // taken as a record without fields
        PresentationComponent& component = entity->Component(type);
        for (PresentationField* field : component.Fields())
            field->Read(reader);
        // Comes after the fields are read, because without views it trims what they have just
        // taken in.
        Notice(component);
    }
}

void PresentationOutput::ClearCacheValues() {
    for (auto& [id, entity] : _entities)
        entity->EachField(&PresentationField::ClearCacheValues);
}

void PresentationOutput::Notice(PresentationComponent& component) {
    if (!component.HasViews()) {
        for (PresentationField* field : component.Fields())
            field->Trim(_time);
    } else if (!std::exchange(component.IsListed, true)) {
        _active.push_back(&component);
        _isSorted = false;
    }
}

void PresentationOutput::Update(int time) {
    _time = time;
    PlayoutTime playout{time, time - _removeTime};
    // What is due in one frame comes in the same order however it has arrived.
    if (!std::exchange(_isSorted, true))
        std::ranges::sort(_active, {}, [](const PresentationComponent* component) {
            return std::pair(component->EntityId(), component->Type());
        });
    std::size_t count = _active.size(); // views may bind others meanwhile
    // Components listed meanwhile lie beyond count and are not updated before the next call. An
    // index survives the growth of the vector, an iterator might not.
    for (std::size_t i = 0; i < count; i++) {
        PresentationComponent& component = *_active[i];
        playout.ClearTime = component.Entity.ClearTime;
        if (!component.HasViews()) continue;
        for (PresentationField* field : component.Fields())
            field->Update(playout);
    }
    std::erase_if(_active, [](PresentationComponent* component) {
        // The flag has to follow the removal, or Notice would take the component for listed and
        // not add it again.
        component->IsListed =
            component->HasViews() && std::ranges::any_of(component->Fields(), &PresentationField::HasSamples);
        return !component->IsListed;
    });
}

void PresentationOutput::Restore() {
    const SetWhileHere restoring(_isRestoring, true);
    std::vector<PresentationEntity*> entities; // views may bind themselves to others meanwhile
    for (auto& [id, entity] : _entities)
        entities.push_back(entity.get());
    for (PresentationEntity* entity : entities) {
        entity->ClearTime = 0;
        entity->EachField(&PresentationField::Restore);
    }
}

void PresentationOutput::Bind(int networkId, ISyncOutputComponent* view) {
    if (!CanBind(networkId, view)) return;
    PresentationComponent& component = Entity(networkId).Component(view->Type);
    // Registering first makes HasViews true, so Notice lists the component instead of trimming its
    // waiting samples.
    component.Register(*view);
    Notice(component);
}

void PresentationOutput::Unbind(int networkId, ISyncOutputComponent* view) {
    if (CanBind(networkId, view)) Entity(networkId).Component(view->Type).Unregister(*view);
}

bool PresentationOutput::CanBind(int networkId, const ISyncOutputComponent* view) const {
    if (!view)
        RealtimeHandlerUtility::Error(
            fmt::format("Null IViewComponentRoot for component id = {0}", networkId));
    else if (_isClosed)
        RealtimeHandlerUtility::Error(
            fmt::format("Error TryCreatePresentationObject. Get object id = {0} before dispose", networkId));
    return view && !_isClosed;
}

} // namespace Quarvel
