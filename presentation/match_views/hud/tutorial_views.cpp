// What only the tutorial's match has: its line to the slides, and objects whose look a rule of the design
// decides.
#include "client/gui/tutorial_service.h"
#include "client/services/locale/localization_service.h"
#include "client/view_components/states/state_component.h"
#include "foundation/contracts/team_helper.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/hud/bot_bar.h"
#include "presentation/models/shared_models_helper.h"

namespace Quarvel {

using namespace Engine;

/// Lends the slides the match's input and tells them how each step has ended. The match logs no hits on the
/// dummies, so it makes them up from their health.
class TutorialViewOutputComponent final : public MatchView {
public:
    TutorialViewOutputComponent() : MatchView(Target::LocalPlayer) {
        _tutorial.On<"IsConditionFrameCompleted">([this](bool isSuccess) {
            if (_slides) _slides->SetCompleteTutorial(isSuccess);
        });
        _tutorial.On<"Bots">([this](const auto& bots) {
            if (!bots) return;
            for (int id : *bots)
                AddBot(id);
        });
    }

private:
    struct Bot {
        Watch<IHpOutputComponent> Health;
        Watch<IEnabledStateOutputComponent> State;
        Ref<SceneObject> Bar;
        int OldValue = 0;
    };

    void Init() override {
        // The level can be played without the client around it.
        const auto* service = TryUse<TutorialService>();
        _slides = service ? service->Match : nullptr;
        if (_slides) _slides->SetInput(&Facade().Input());
        Join(UpdateGroup::OtherLogic, [this] { ReportHits(); });
    }

    void OnDisposing() override {
        if (_slides) std::exchange(_slides, nullptr)->SetInput(nullptr);
        for (const auto& entry : _bots)
            Facade().Events.UnbindTargetEntity(entry.first);
        _bindings.Dispose();
        _bots.clear();
    }

    void AddBot(int id) {
        auto [bot, isNew] = _bots.try_emplace(id);
        if (!isNew) return;
        MatchFacade& facade = Facade();
        facade.Helper.BindTeam(id, TeamHelper::GetEnemyTeam(facade.GetLocalPlayerTeam()));
        if (BaseEntityView* view = facade.CurrentTarget.GetTarget(id))
            facade.Events.BindTargetEntity(id, &view->Object());
        bot->second.Bar = &facade.Entities.Instantiate(id, *_botBar);
        if (auto* bar = bot->second.Bar->Find<IBotBar>())
            bar->ShowBot(Use<ILocalizationService>().Get(_botLocaleValue));
        _bindings += BindTo(id, bot->second.Health);
        _bindings += BindTo(id, bot->second.State);
        bot->second.OldValue = bot->second.Health.Last<"Hp">();
    }

    void ReportHits() {
        for (auto& [id, bot] : _bots) {
            // A broken object is switched off before its last loss is sent.
            int hp = bot.State.Last<"IsEnabled">() ? bot.Health.Last<"Hp">() : 0;
            const int before = std::exchange(bot.OldValue, hp);
            if (hp >= before) continue;
            Facade().Events.DamageEvent(EntityNetworkId(), id, before - hp, hp < 1);
            if (_slides) _slides->SetChangeHp();
            if (hp < 1) bot.Bar->SetActive(false);
        }
    }

    std::string _botLocaleValue = "bot_locale_name";
    Ref<SceneObject> _botBar;
    FIELDS(TutorialViewOutputComponent, _botLocaleValue, _botBar);
    Watch<ITutorialOutputComponent> _tutorial{*this};
    ITutorialMatchProvider* _slides = nullptr;
    std::map<int, Bot> _bots;
    DisposableList _bindings;
};
REGISTER_CONTENT(TutorialViewOutputComponent);

/// On a panel that lies over the guide.
class CoversGuide final : public BaseElement {
    void OnEnabled() override { Tell(true); }
    void OnDisabled() override { Tell(false); }
    void Tell(bool isCovered) const {
        const auto* service = TryUse<TutorialService>();
        if (service && service->Match) service->Match->SetCovered(isCovered);
    }
};
REGISTER_CONTENT(CoversGuide);

/// On an object of the player's side, or of nobody's. Until he plays freely, its state is the ClientState
/// that the formula of a client state element gives.
class TutorialViewObjectComponent final : public MatchView {
    void Init() override {
        const auto* service = TryUse<TutorialService>();
        if (!service || service->FreePlay().Peek()) return;
        const NetworkIdHelper& helper = Facade().Helper;
        const int id = EntityNetworkId();
        const bool hasSide = helper.IsPlayer(id) || helper.TryGetOwnerPlayerNetworkId(id, false);
        if (hasSide && !Facade().IsAllied(id)) return;
        const auto& meta = Use<SharedModelsHelper>();
        const Design::ClientStateElement* element =
            meta.Static.ClientElementStatic.ClientStateElements.Find(_id);
        if (!element) return;
        Disposables += Following(
            [value = meta.Reactive.GetReactiveFormula(element->StateId)] { return WholeValue(value->Get()); },
            [this](int state) { _state->SetValue(static_cast<ClientState>(state)); });
    }

    int _id = 0;
    Ref<StateComponent> _state;
    FIELDS(TutorialViewObjectComponent, _id, _state);
};
REGISTER_CONTENT(TutorialViewObjectComponent);

} // namespace Quarvel
