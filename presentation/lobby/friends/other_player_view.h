// One player in a list: his card, what he is doing, and the keys that apply to him. The template says which
// keys those are; content/Gui/Friends/Player.json is the base of all.
#pragma once

#include "client/elements/base_element.h"
#include "network/social/player_info.h"

namespace Quarvel {

class ILocalizationService;
class PlayerCardView;
class StateComponent;
class TimeComponent;
class TooltipTemplateComponent;

/// What a player is called on the screen, also while he has no name.
std::string ShownName(const ILocalizationService& texts, const std::string& name);

struct ActionsTarget {
    std::string PlayerId, PlayerName;
    std::function<void()> OnClick; ///< after each action; may be empty
};

/// The keys for one player, whose actions a Model carries out.
template<class Model>
class IOtherPlayerActionsView {
public:
    virtual ~IOtherPlayerActionsView() = default;
    /// The model must stay until the view is disposed.
    virtual void SetData(ActionsTarget target, Model& model) = 0;
};

class OtherPlayerView final : public BaseElement {
public:
    /// Where the keys stand.
    enum class LogicViewType { None, Tooltip, Static };
    friend ENUM_NAMES(LogicViewType, None, Tooltip, Static);

    // These follow his profile; the last two give him keys.
    void SetData(const std::string& playerId) { Follow(playerId, {}); }
    template<class Model>
    void SetData(const std::string& playerId, Model& model) {
        Follow(playerId, BinderOf(model));
    }
    void SetDataFromWidget(const std::string& playerId);

    // These show a profile once, such as that of a match's result.
    void SetCardData(const PlayerProfileData& data);
    void SetCardDataWithLogic(const PlayerProfileData& data, const std::string& playerId);

    void SetIsReady(const Engine::Observable<bool>& isReady);
    /// In place of an earlier player's.
    void SetRichStatus(const std::string& playerId);

    void Dispose() override;

private:
    /// Finds the keys on an object and hands them their player.
    using Binder = std::function<void(Engine::SceneObject&, ActionsTarget)>;

    template<class Model>
    static Binder BinderOf(Model& model) {
        return [&model](Engine::SceneObject& holder, ActionsTarget target) {
            auto* keys = holder.Find<IOtherPlayerActionsView<Model>>();
            if (keys == nullptr) throw std::logic_error(holder.Path() + " has no actions for this list");
            keys->SetData(std::move(target), model);
        };
    }
    void Follow(const std::string& playerId, Binder binder);
    void BindActions(const std::string& playerId, const std::string& name, const Binder& binder);
    void SetName(const std::string& name);

    Engine::Ref<PlayerCardView> _playerCard;
    Engine::Ref<StateComponent> _state, _statusState;
    LogicViewType _type = LogicViewType::None;
    Engine::Ref<TimeComponent> _lastOnlineTime;
    Engine::Ref<Engine::SceneObject> _logicView;
    Engine::Ref<TooltipTemplateComponent> _tooltip;
    Engine::DisposableList _statusDisposables;
    FIELDS(OtherPlayerView, _playerCard, _state, _statusState, _type, _lastOnlineTime, _logicView, _tooltip);
};

} // namespace Quarvel
