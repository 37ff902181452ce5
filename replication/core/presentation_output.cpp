#include "replication/core/presentation_output.h"

#include "foundation/logging/module_logs.h"

namespace Quarvel {

void PresentationComponent::Register(ISyncOutputComponent* view) {
    if (std::find(_views.begin(), _views.end(), view) == _views.end()) {
        _views.push_back(view);
        _viewCount++;
    }
    Subscribe(view);
}

void PresentationComponent::Unregister(ISyncOutputComponent* view) {
    auto place = std::find(_views.begin(), _views.end(), view);
    if (place == _views.end()) return;
    _viewCount--;
    if (_visits > 0)
        *place = nullptr;
    else
        _views.erase(place);
}

void PresentationComponent::EachView(Engine::FunctionRef<void(ISyncOutputComponent* view)> visit) {
    _visits++;
    for (std::size_t i = 0; i < _views.size(); i++)
        if (_views[i]) visit(_views[i]);
    if (--_visits == 0) std::erase(_views, nullptr);
}

int PresentationComponent::MarkAsSet() {
    Entity->Output().Notice(*this);
    return Entity->Output().LogicTime;
}

int PresentationComponent::EntityId() const {
    return Entity->Id();
}

PresentationComponent& PresentationEntity::Component(int typeId) {
    auto& component = _components.at(typeId);
    if (!component) {
        component = MakePresentationReader(typeId);
        component->Entity = this;
    }
    return *component;
}

void PresentationEntity::SetClearCacheTime(int time, bool bit) {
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
    PresentationEntity* entity = nullptr;
    while (int type = reader.Read(Frame::Type)) {
        if (type == EntityHeader) {
            entity = &Entity(reader.Read(_widths.EntityId));
            entity->SetClearCacheTime(reader.Time, reader.Read(Frame::ClearCacheTimeBit));
            continue;
        }
        if (!entity) throw std::runtime_error("a component's record without an entity");
        PresentationComponent& component = entity->Component(type);
        component.Read(reader);
        Notice(component);
    }
}

void PresentationOutput::ClearCacheValues() {
    for (auto& [id, entity] : _entities)
        entity->EachComponent([](PresentationComponent& component) { component.ClearCacheValues(); });
}

void PresentationOutput::Notice(PresentationComponent& component) {
    if (!component.HasViews()) component.Trim(_time);
    if (!component.HasViews() || component.IsListed) return;
    component.IsListed = true;
    _active.push_back(&component);
}

void PresentationOutput::Update(int time) {
    _time = time;
    PlayoutTime playout{time, time - _removeTime};
    std::size_t count = _active.size(); // views may bind others meanwhile
    for (std::size_t i = 0; i < count; i++) {
        PresentationComponent& component = *_active[i];
        playout.ClearTime = component.Entity->ClearTime;
        if (component.HasViews()) component.Update(playout);
    }
    std::erase_if(_active, [](PresentationComponent* component) {
        component->IsListed = component->HasViews() && component->HasSamples();
        return !component->IsListed;
    });
}

void PresentationOutput::Restore() {
    std::vector<PresentationEntity*> entities; // views may bind themselves to others meanwhile
    for (auto& [id, entity] : _entities)
        entities.push_back(entity.get());
    for (PresentationEntity* entity : entities) {
        entity->ClearTime = 0;
        entity->EachComponent([](PresentationComponent& component) { component.Restore(); });
    }
}

void PresentationOutput::Bind(int networkId, int typeId, ISyncOutputComponent* view) {
    if (!CanBind(networkId, view)) return;
    PresentationComponent& component = Entity(networkId).Component(typeId);
    component.Register(view);
    Notice(component);
}

void PresentationOutput::Unbind(int networkId, int typeId, ISyncOutputComponent* view) {
    if (CanBind(networkId, view)) Entity(networkId).Component(typeId).Unregister(view);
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

void PresentationOutput::SetCount(int networkId, int typeId, FieldName field, int count) {
    Entity(networkId).Component(typeId).SetCount(field, count);
}

} // namespace Quarvel
