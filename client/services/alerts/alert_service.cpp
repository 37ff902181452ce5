/*
 * Keeps alerts in a tree of dotted paths, where each node holds the active leaves at or below it
 * and derives its count from them. Handles carry just a path and look their node up on each call.
 * Setting or clearing a leaf runs through Spread, which updates the nodes from the top down and
 * notifies their subscribers. Saved alerts also move between two stored sets, the new and the
 * seen, and a seen id ignores further setting until it is refreshed.
 */
#include "client/services/alerts/alert_service.h"

#include "engine/core/log.h"

namespace Quarvel {

namespace {

struct StoredAlert {
    std::string Id;
    int Priority = 0;
    FIELDS(StoredAlert, Id, Priority);
};

} // namespace

const Engine::Observable<AlertData>& AlertObject::Data() const {
    return _service->NodeAt(_id.StringId).Data;
}

void AlertObject::Set(AlertPriority priority) const {
    _service->SetObject(_id.StringId, priority, _save);
    // The alert is set first, because Clear marks as seen just those ids that it finds in
    // _currentIds.
    if (_save && _service->ClearSavedAlertsOnSet) Clear();
}

void AlertObject::Clear() const {
    _service->Clear(_id.StringId, _save);
}

void AlertObject::Remove() const {
    _service->RefreshObject(_id.StringId);
}

const Engine::Observable<AlertData>& AlertViewObject::Data() const {
    return _service->NodeAt(_id.StringId).Data;
}

void AlertViewObject::Clear(bool save) const {
    _service->Clear(_id.StringId, save);
}

AlertService::AlertService(ILocalStorageProvider& storage) : _storage(storage) {
    std::vector<StoredAlert> stored;
    Engine::Log::Guard([&] { stored = storage.LoadData<std::vector<StoredAlert>>("new").value_or(stored); });
    Engine::Log::Guard([&] {
        if (auto seen = storage.LoadData<std::vector<std::string>>("clear"))
            _markIds.insert(seen->begin(), seen->end());
    });
    // These come from storage, so they are set without saving, and _currentIds is filled by hand
    // to keep them in the next Save. One that throws is left out of it.
    for (const StoredAlert& alert : stored) {
        Engine::Log::Guard([&] {
            SetObject(alert.Id, AlertPriority(alert.Priority), false);
            _currentIds[alert.Id] = AlertPriority(alert.Priority);
        });
    }
}

// Makes the nodes that are missing, so a view can subscribe before its alerts exist. For
// ".Heroes.12" the steps are "", "Heroes" and "12", with the ids "", ".Heroes" and ".Heroes.12".
// The leading dot gives all such paths one common node, which an empty id reaches too.
AlertService::Node& AlertService::NodeAt(const std::string& id) {
    Node* node = &_root;
    for (std::size_t from = 0; from <= id.size();) {
        std::size_t to = std::min(id.find('.', from), id.size());
        std::unique_ptr<Node>& child = node->Childs[id.substr(from, to - from)];
        if (!child) child.reset(new Node{id.substr(0, to), node});
        node = child.get();
        from = to + 1;
    }
    return *node;
}

void AlertService::Spread(Node& node, const Node& leaf, std::optional<AlertPriority> priority) {
    // Parents go first; _root itself carries no data.
    if (node.Parent != &_root) Spread(*node.Parent, leaf, priority);
    if (priority)
        node.Sources[&leaf] = *priority;
    else
        node.Sources.erase(&leaf);
    // Counts anew from the sources. Priorities 20, 30 and 30 give 1 at 20, then a restart at 30
    // that ends with a value of 2. No sources leave 0, which is inactive.
    AlertData data;
    for (auto [source, its] : node.Sources) {
        if (!data.IsActive() || its > data.Priority) data = {0, its};
        if (its == data.Priority) data.Value++;
    }
    node.Data.SetAndNotify(data);
}

void AlertService::SetObject(const std::string& id, AlertPriority priority, bool save) {
    if (_markIds.contains(id)) return;
    Node& leaf = NodeAt(id);
    if (!leaf.Childs.empty()) throw std::logic_error("Attempting to set a value for a summing counter");
    leaf.IsObject = true;
    Spread(leaf, leaf, priority);
    if (!save) return;
    _currentIds[id] = priority;
    Save();
}

void AlertService::Clear(const std::string& id, bool save) {
    if (_markIds.contains(id)) return;
    Node& top = NodeAt(id);
    // Collected before the clearing, since Spread notifies subscribers, who may add nodes to the
    // tree.
    std::vector<Node*> leaves;
    auto collect = [&](auto& self, Node& node) -> void {
        if (node.IsObject) return leaves.push_back(&node);
        for (auto& [step, child] : node.Childs)
            self(self, *child);
    };
    collect(collect, top);

    bool isMarked = false;
    for (Node* leaf : leaves) {
        // A group is done once nothing below it is active; a leaf goes on, so its subscribers are
        // notified even if it was off.
        if (!top.IsObject && top.Sources.empty()) break;
        Spread(*leaf, *leaf, std::nullopt);
        if (save && _currentIds.erase(leaf->Id)) isMarked = _markIds.insert(leaf->Id).second;
    }
    if (isMarked) Save();
}

// Just lifts the block on the id: what is active stays active, and what is off waits for the next
// Set.
void AlertService::RefreshObject(const std::string& id) {
    _markIds.erase(id);
    Save();
}

void AlertService::Save() {
    std::vector<StoredAlert> current;
    for (const auto& [id, priority] : _currentIds)
        current.push_back({id, static_cast<int>(priority)});
    _storage.SaveData(current, "new");
    _storage.SaveData(std::vector(_markIds.begin(), _markIds.end()), "clear");
}

} // namespace Quarvel
