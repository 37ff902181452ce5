// The badges of the interface: marks that tell the player where something new, free or upgradable waits. An
// alert is set on a leaf of a tree of paths, and every node above it counts the leaves of the highest
// priority.
//
//     AlertObject cards = alerts.Create(RoomType::Heroes, heroId, "upgrade");
//     cards.Change(canUpgrade, AlertPriority::Upgrade);
//     alerts.CreateView(RoomType::Heroes).Data().Subscribe(...);
#pragma once

#include <set>

#include <fmt/format.h>

#include "engine/core/ordered_map.h"
#include "engine/reactive/property.h"
#include "foundation/storage/local_storage_provider.h"

namespace Quarvel {

enum class AlertPriority {
    SecondaryUpgrade = 10,
    Upgrade = 20,
    New = 30,
    Free = 40,
    Online = 50,
    None = 2147483647
};
ENUM_NAMES(AlertPriority, SecondaryUpgrade, Upgrade, New, Free, Online, None);

/// Steps that many paths have.
enum class AlertType { Container = 1, NewContainer, SocialNetwork, Cosmetics, Invites, Online };
ENUM_NAMES(AlertType, Container, NewContainer, SocialNetwork, Cosmetics, Invites, Online);

/// What a node shows. Its subscribers hear of every change below it, also of one that leaves this as it is.
struct AlertData {
    int Value = 0;
    AlertPriority Priority{}; ///< of an active one
    bool IsActive() const { return Value > 0; }
};

/// A path as one text, with a dot before each step: ".Heroes.12.NewContainer".
struct AlertId {
    std::string StringId;

    /// A step is a text, a number, an enum's value or a list of texts.
    template<class... Steps>
    static AlertId Of(const Steps&... steps) {
        AlertId id;
        (id.Add(steps), ...);
        return id;
    }

private:
    template<class Step>
    void Add(const Step& step) {
        if constexpr (std::is_enum_v<Step>) {
            StringId += "." + Engine::EnumText(step);
        } else if constexpr (std::is_same_v<Step, std::vector<std::string>>) {
            for (const std::string& text : step)
                Add(text);
        } else {
            StringId += fmt::format(".{0}", step);
        }
    }
};

class AlertService;

/// A cheap handle of one alert. A saved one is still there after a restart, and once cleared it stays off.
class AlertObject {
public:
    AlertObject(AlertService& service, AlertId id, bool save)
        : _service(&service), _id(std::move(id)), _save(save) {}

    const Engine::Observable<AlertData>& Data() const;
    /// Throws when there are alerts below this one.
    void Set(AlertPriority priority) const;
    void Clear() const;
    void Change(bool active, AlertPriority priority) const { active ? Set(priority) : Clear(); }
    /// Forgets that the player has seen a saved alert, so that it can be set again.
    void Remove() const;

private:
    AlertService* _service;
    AlertId _id;
    bool _save;
};

/// A cheap handle of a node, with all that is below it.
class AlertViewObject {
public:
    AlertViewObject(AlertService& service, AlertId id) : _service(&service), _id(std::move(id)) {}

    const std::string& StringId() const { return _id.StringId; }
    const Engine::Observable<AlertData>& Data() const;
    void Clear(bool save) const;

private:
    AlertService* _service;
    AlertId _id;
};

class AlertService {
public:
    /// The saved alerts that are still new are active from here on.
    explicit AlertService(ILocalStorageProvider& storage);

    /// While set, a saved alert counts as seen as soon as it is set: a new player's first things aren't news.
    bool ClearSavedAlertsOnSet = false;

    template<class... Steps>
    AlertObject Create(const Steps&... steps) {
        return {*this, AlertId::Of(steps...), false};
    }
    template<class... Steps>
    AlertObject CreateSaved(const Steps&... steps) {
        return {*this, AlertId::Of(steps...), true};
    }
    template<class... Steps>
    AlertViewObject CreateView(const Steps&... steps) {
        return {*this, AlertId::Of(steps...)};
    }

private:
    friend AlertObject;
    friend AlertViewObject;

    struct Node {
        std::string Id;
        Node* Parent = nullptr;
        Engine::OrderedMap<std::string, std::unique_ptr<Node>> Childs;
        bool IsObject = false;
        std::map<const Node*, AlertPriority> Sources; ///< the active leaves here and below
        Engine::Property<AlertData> Data;
    };

    Node& NodeAt(const std::string& id);
    void SetObject(const std::string& id, AlertPriority priority, bool save);
    void Clear(const std::string& id, bool save);
    void RefreshObject(const std::string& id);
    /// Sets the leaf, or clears it, in all nodes from the top down to itself.
    void Spread(Node& node, const Node& leaf, std::optional<AlertPriority> priority);
    void Save();

    ILocalStorageProvider& _storage;
    Node _root;
    Engine::OrderedMap<std::string, AlertPriority> _currentIds; ///< saved, and still new
    std::set<std::string> _markIds;                             ///< saved, and seen
};

/// Whom the badges below an object are about: they take its id as a step of their path.
class IAlertContext {
public:
    virtual ~IAlertContext() = default;
    virtual const Engine::Observable<std::optional<std::string>>& Id() const = 0;
};

} // namespace Quarvel
