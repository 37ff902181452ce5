/*
 * Turns a match result into two teams seen from the player's side and shows them as rows of
 * statistics. The model's Init sorts players and scores into allies and enemies and looks up each
 * one's last hero; the dialog then fills a list per team and links the squads. Each row keeps a
 * pointer to the model, through which it sends invites, so the model must outlive the rows. Rows
 * of other human players also follow the friend collections for as long as their subscriptions
 * last.
 */
#include "presentation/match_end/result/match_result_dialog.h"

#include "client/gui/window_view.h"
#include "client/services/locale/localization_service.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/lists/container_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "meta/logic/client_meta_facade.h"
#include "network/social/social_service.h"
#include "presentation/lobby/friends/other_player_view.h"
#include "presentation/match_end/end_match_view.h"
#include "presentation/models/player_model.h"

namespace Quarvel {

using namespace Engine;

/// One player's row.
class ResultMatchItemView final : public BaseElement {
public:
    void SetData(MatchResultDialogModel& model, const MatchResultDialogModel::Player& player) {
        _model = &model;
        _playerId = player.PlayerId;
        bool isLocal = _playerId == model.MyPlayer;
        _state->SetValue(isLocal ? "LocalPlayer" : "NonLocalPlayer");
        _groupMVP->SetActive(_playerId == model.MVPPlayer);
        // His own name comes from the live player model, so a change of it reaches the row; the
        // others keep the name in the result.
        if (isLocal)
            Disposables +=
                Use<PlayerModel>().Name.Subscribe([this](const std::string& name) { SetName(name); });
        else
            SetName(player.Name);
        if (isLocal || player.IsBot)
            _state->SetValue("HideInvite");
        else
            FollowFriendship();

        _avatar->SetValue(player.AvatarId);
        // A player without an entry, such as when the start data is missing, shows his own avatar
        // instead of a hero.
        auto looks = model.Looks.find(_playerId);
        _state->SetValue(looks != model.Looks.end() ? "HeroFace" : "OwnFace");
        if (looks != model.Looks.end()) _hero->SetValue(looks->second);
        int finalBlows = 0;
        // Final blows are recorded per hero: one who made 2 with the first and 3 with the second
        // shows 5.
        for (const auto& hero : player.HeroResultData)
            finalBlows += hero.FinalHits;
        _labelFinalBlows->SetValue(finalBlows);
        _labelKills->SetValue(player.Eliminations);
        _labelAssists->SetValue(player.Assists);
        _labelDeaths->SetValue(player.Deaths);
    }

    void SendFriendInvite() {
        // The row changes at once, without waiting for the request; later changes of the
        // collections refresh it again.
        _state->SetValue("InviteSent");
        _model->SendFriendInvite(_playerId);
    }

private:
    void SetName(const std::string& name) {
        _labelName->SetValue(ShownName(Use<ILocalizationService>(), name));
    }

    void FollowFriendship() {
        _state->SetValue("ShowInvite");
        const Meta::FriendsState& friends = *Use<Meta::ClientMetaFacade>().State().FriendsState;
        // The count passed in is ignored: what matters is whether this player is in the
        // collections. Friendship is asked first, so a friend's invite stays hidden even if one to
        // him is still listed as sent.
        auto refresh = [this, &friends](int) {
            if (friends.FriendCollection.Contains(_playerId))
                _state->SetValue("HideInvite");
            else
                _state->SetValue(friends.SentInviteCollection.Contains(_playerId) ? "InviteSent"
                                                                                  : "InviteNotSent");
        };
        // Either collection can change alone, so both are followed. The lambda holds a reference
        // to the friends state, which must outlive these subscriptions.
        Disposables += friends.FriendCollection.Shown().Count().Subscribe(refresh);
        Disposables += friends.SentInviteCollection.Shown().Count().Subscribe(refresh);
    }

    Ref<LocaleComponent> _labelName, _labelFinalBlows, _labelKills, _labelAssists, _labelDeaths;
    Ref<ContentComponent> _avatar, _hero;
    Ref<SceneObject> _groupMVP;
    Ref<StateComponent> _state;
    FIELDS(ResultMatchItemView, _labelName, _labelFinalBlows, _labelKills, _labelAssists, _labelDeaths,
           _avatar, _hero, _groupMVP, _state);
    ACTIONS(ResultMatchItemView, SendFriendInvite);

    MatchResultDialogModel* _model = nullptr;
    std::string _playerId;
};
REGISTER_CONTENT(ResultMatchItemView);

class MatchResultDialog final : public BaseDialog<MatchResultDialogModel> {
    using Player = MatchResultDialogModel::Player;

    void OnIniting() override {
        ShowTeam(Model().Allies, *_allies, _allyLinks);
        ShowTeam(Model().Enemies, *_enemies, _enemyLinks);
        State().SetValue(Model().GameModeType);
        _scoresAlly->SetValue(Model().AllyScores);
        _scoresEnemy->SetValue(Model().EnemyScores);
    }

    void ShowTeam(const std::vector<Player>& team, ContainerComponent& rows,
                  const std::vector<Ref<StateComponent>>& links) {
        // One squad id per player, in the order of the rows, so that links and rows agree. With
        // three players and five links the list is padded to five; with more players than links
        // the surplus is cut.
        std::vector<std::string> squads;
        for (const Player& player : team)
            squads.push_back(player.SquadId);
        squads.resize(links.size()); // also those that a larger team has used before
        SetLinks(squads, links);
        rows.SetData(team, [this](const Player& player, ItemView& row) {
            row.GetItemComponent<ResultMatchItemView>().SetData(Model(), player);
        });
    }

    Ref<ContainerComponent> _allies, _enemies;
    Ref<LocaleComponent> _scoresAlly, _scoresEnemy;
    std::vector<Ref<StateComponent>> _allyLinks, _enemyLinks;
    FIELDS_OF(MatchResultDialog, BaseView, _allies, _enemies, _scoresAlly, _scoresEnemy, _allyLinks,
              _enemyLinks);
};
REGISTER_CONTENT(MatchResultDialog);
REGISTER_WINDOW(MatchResultDialogModel, "Gui/Dialogs/MatchResultDialog");

void MatchResultDialogModel::Init(const ResultContainer& data) {
    const ResultData& result = data.Result;
    const Player* me = result.GetData(data.PlayerId);
    // If the player isn't in the result, this is false and the second team takes the allies'
    // place, with no row marked as his.
    bool isFirstTeam = me && me->Team == Team::Team1;
    MyPlayer = me ? me->PlayerId : "";
    // The model can be filled more than once, and the loop below only adds, so what an earlier
    // match left must go first.
    Allies = Enemies = {};
    Looks = {};
    // A player is an ally if both comparisons agree: for someone of the second team isFirstTeam is
    // false, so a Team1 player gives true against false and is an enemy, while a Team2 player
    // gives false against false and is an ally.
    for (const Player& player : result.PlayerResults) {
        ((player.Team == Team::Team1) == isFirstTeam ? Allies : Enemies).push_back(player);
        const StartHeroData* hero = data.Meta ? LastHero(data.Meta->StartData(), player) : nullptr;
        // A skin is preferred to the hero's plain look; a SkinId of 0 means there is none.
        if (hero) Looks[player.PlayerId] = hero->SkinId != 0 ? hero->SkinId : hero->Id;
    }

    Type = result.Type;
    MVPPlayer = result.MVPId;
    GameModeType = result.GameModeType;
    // The scores turn with the teams: at 3 to 1 for the first team, a player of the second sees 1
    // for his side and 3 for the other.
    AllyScores = isFirstTeam ? result.Team1Score : result.Team2Score;
    EnemyScores = isFirstTeam ? result.Team2Score : result.Team1Score;
}

void MatchResultDialogModel::SendFriendInvite(const std::string& playerId) {
    Use<SocialService>().Friends().SendInvite(playerId);
}

} // namespace Quarvel
