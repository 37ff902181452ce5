/*
 * Drives timed meta logic from a frame callback. Each frame publishes the current meta time first
 * and then runs the updaters, those that are only meta just while IsUpdate is on. One updater
 * watches the conditions and times of the design's refreshes and executes those that are due. The
 * other follows each hero's career node, and queues the hero once the node's conditions hold; its
 * commands run in Update, not in the handlers.
 */
#include "presentation/models/meta_time_logic.h"

#include <ctime>

#include "meta/rules/numbers.h"
#include "presentation/models/following.h"

namespace Quarvel {

int WholeValue(double value) {
    // Only positive infinity is singled out; negative infinity and NaN are left to Truncate.
    return value == std::numeric_limits<double>::infinity() ? std::numeric_limits<int>::min()
                                                            : Meta::Truncate(value);
}

MetaTimeLogic::MetaTimeLogic(IEngineCallsProvider& provider, const Meta::MetaQueries& mechanics)
    : _mechanics(mechanics), _now(mechanics.GetCurrentTime()),
      _frame(provider.Register([this] { Update(); })) {}

void MetaTimeLogic::RegisterUpdater(std::shared_ptr<IMetaTimeUpdater> updater, bool isOnlyMeta) {
    (isOnlyMeta ? _metaUpdaters : _allUpdaters).push_back(std::move(updater));
}

void MetaTimeLogic::Start() {
    // Reaches only the updaters registered so far; a later one is never started here. The braces
    // copy both lists, so Start may register more without disturbing the loop.
    for (const auto& updaters : {_metaUpdaters, _allUpdaters})
        for (const auto& updater : updaters)
            updater->Start();
}

void MetaTimeLogic::Dispose() {
    // The frame goes first, so that no update comes while the lists are being emptied.
    _frame = {};
    _metaUpdaters.clear();
    _allUpdaters.clear();
}

void MetaTimeLogic::Update() {
    _now.Set(_mechanics.GetCurrentTime());
    // Over copies: a command may lead to anything.
    for (const auto& updater : std::vector(_allUpdaters))
        updater->Update();
    // Read after the first loop, so a change that an updater makes to it counts in this same
    // frame.
    if (!IsUpdate) return;
    for (const auto& updater : std::vector(_metaUpdaters))
        updater->Update();
}

TimeUpdater::TimeUpdater(const Meta::ClientMetaFacade& facade, const Meta::LogicObserverCreator& reactive)
    : _facade(facade) {
    const Design::TimeStatic& design = facade.Static().TimeStatic;
    for (int id : design.TimeSettings->RefreshData) {
        const Design::TimeRefreshData* data = design.TimeRefreshData.Find(id);
        if (!data) continue;
        // Held by pointer because the handler below keeps a reference to it, which has to survive
        // the growth of the vector.
        Refresh& refresh = *_refreshes.emplace_back(std::make_unique<Refresh>());
        refresh.Id = id;
        refresh.Condition = reactive.GetReactiveCondition(data->RefreshCondition);
        refresh.OnCondition = refresh.Condition->Subscribe([&refresh, &reactive, data](bool holds) {
            auto context = ControllersContext::Of(EntityType::TimeRefreshData, refresh.Id);
            refresh.Time = holds ? reactive.GetReactiveFormula(data->TimeFormula, context) : nullptr;
        });
    }
}

void TimeUpdater::Update() {
    std::int64_t now = _facade.Mechanics().GetCurrentTime();
    // A clock at 950,000 after 1,000,000 is more than 43,200 seconds back, so all refreshes that
    // have a time run, whatever their NextTry. _latest then follows the clock down, so this
    // happens once. At 960,000 nothing is forced and _latest stays, so small steps back add up.
    const bool isSetBack = now < _latest - HalfADay;
    _latest = isSetBack ? now : std::max(_latest, now);
    for (const auto& refresh : _refreshes) {
        if (!refresh->Time) continue;
        const bool isDue = WholeValue(refresh->Time->Peek()) <= now && now >= refresh->NextTry;
        if (!isDue && !isSetBack) continue;
        // One that fails stays due, and would fail again in each frame.
        if (!_facade.Commands().ExecuteTimeRefresh(refresh->Id)) refresh->NextTry = now + SecondsBetweenTries;
    }
}

IAnalyticTracker::Values TimeUpdater::TrackValues() {
    // Captures the facade itself and not this updater, and reads the clock when the value is asked
    // for. If the conversion fails, the text is empty.
    auto localTime = [&facade = _facade] {
        std::time_t now = facade.Mechanics().GetCurrentTime();
        std::tm local{};
        char text[40] = "";
        if (localtime_r(&now, &local)) std::strftime(text, sizeof text, "%FT%T%z", &local);
        return AnalyticObject(std::string(text));
    };
    return {{AnalyticStaticParam::LocalTime, localTime}};
}

void CareerNodesUpdater::Start() {
    for (const auto& entry : _facade.Static().HeroesStatic.HeroCollection)
        Follow(entry.first);
}

void CareerNodesUpdater::Follow(int heroId) {
    const Meta::QuestData* current = _facade.State().QuestsState->CurrentCareerQuests.Find(heroId);
    // Taken once, at the start: the quest that the hero already has must not be generated again
    // for the node where he stands.
    int givenQuestId = current ? current->Id : -1;
    _disposables += Following(
        [this, heroId, counterId = _facade.Mechanics().GetCounterId(CounterLabelType::CareerNode)] {
            // Null for a hero who isn't owned; reading it through the property lets the node be
            // noticed once he is.
            const auto& hero = _facade.State().HeroesState->HeroCollection.GetProperty(heroId).Get();
            return hero ? ShownCounter(*hero, counterId) : std::nullopt;
        },
        [this, heroId, givenQuestId](std::optional<std::int64_t> nodeId) {
            const auto& nodes = _facade.Static().QuestStatic.CareerCollection;
            const Design::CareerNode* node = nodeId ? nodes.Find(static_cast<int>(*nodeId)) : nullptr;
            // Replaces the subscription for the hero's former node, which can then no longer queue
            // him.
            if (node && node->QuestId != givenQuestId) _waiting[heroId] = QueueWhenReady(heroId, *node);
        });
}

Engine::Subscription CareerNodesUpdater::QueueWhenReady(int heroId, const Design::CareerNode& node) {
    auto context = ControllersContext::Of(EntityType::CareerNode, node.Id);
    auto isAvailable = _reactive.GetReactiveCondition(node.IsAvailable, context);
    auto hasSpeakers =
        _reactive.GetReactiveCondition(_facade.Static().QuestStatic.Settings->CheckDialogSpeakers, context);
    return Following([=] { return isAvailable->Get() && hasSpeakers->Get(); },
                     [this, heroId](bool isReady) {
                         if (isReady) _queue.push_back(heroId);
                     });
}

void CareerNodesUpdater::Update() {
    // The queue is emptied before the first command, so a hero whom a command queues waits for the
    // next frame and doesn't change the list being walked.
    for (int heroId : std::exchange(_queue, {}))
        _facade.Commands().GenerateCareerQuest(heroId);
}

} // namespace Quarvel
