// A player as everybody sees him: name, level, avatar, background and league. Its template is
// Gui/Player/Card.
#pragma once

#include "client/elements/base_element.h"

#include <string>

namespace Quarvel {

namespace Design {
struct League;
}
class ContentComponent;
class LocaleComponent;
class StateComponent;
struct StartPlayerData;

class OnlineIndicator final : public BaseElement {
public:
    void SetData(bool isOnline);

private:
    Engine::Ref<StateComponent> _state;
    FIELDS(OnlineIndicator, _state);
};

class PlayerCardView final : public BaseElement {
public:
    void SetData(const StartPlayerData& data, bool isLocal);
    /// Keeps name, level and league those of the player himself.
    [[nodiscard]] Engine::Subscription FollowLocalPlayer();
    /// Shown as it is written, whatever tags it holds.
    void SetName(const std::string& name);
    void SetLevel(int level);
    void SetIsLocal(bool isLocal);
    void SetAvatar(int avatarId);
    void SetBackground(int backgroundId);
    /// One below all leagues leaves the league as it is.
    void SetRating(int rating);
    /// Nothing happens on a card without the mark.
    void SetOnlineStatus(bool isOnline);
    /// Null below all leagues.
    const Design::League* FindLeagueByRating(int rating) const;

private:
    Engine::Ref<LocaleComponent> _nameLabel, _levelLabel;
    Engine::Ref<ContentComponent> _avatarContent, _backgroundContent, _leagueContent;
    Engine::Ref<StateComponent> _state;
    Engine::Ref<OnlineIndicator> _onlineIndicator;
    FIELDS(PlayerCardView, _nameLabel, _avatarContent, _backgroundContent, _leagueContent, _levelLabel,
           _state, _onlineIndicator);
};

} // namespace Quarvel
