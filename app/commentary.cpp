/*
 * Turns what happens in a match into lines for a speaker. Log lines are gathered by player while a
 * frame runs, and told together in its LateUpdate, so that several hits on one victim make one
 * sentence. The state of the point and of the gems is read in the same update and compared with
 * what was seen before, so that a line comes with a change and not with each frame.
 */
#include "app/commentary.h"

#include "engine/time/frame_loop.h"
#include "foundation/contracts/match_result_log.h"

namespace Quarvel {

namespace {

constexpr int ScoreStep = 25; // between two lines about the score
constexpr int RemarkableCombo = 3;

} // namespace

// Both handlers hold the address of this object, so it has to stay where it was made.
Commentary::Commentary(MatchViews& views, Speaker speaker)
    : _views(views), _speaker(std::move(speaker)),
      _log(views.OnLog.Subscribe([this](const MatchResultLog& line) { Hear(line); })),
      _frame(Engine::MainLoop().On(Engine::Phase::LateUpdate, [this] { Update(); })) {}

void Commentary::Hear(const MatchResultLog& line) {
    switch (line.LogType) {
    case MatchLogType::FinishHit:
        // The finisher goes to the front and the others to the back, so TellFall finds him first
        // in whichever order the lines come. An elimination by 2 and a finish by 5 give {5, 2}.
        _falls[line.TargetId].insert(_falls[line.TargetId].begin(), line.OwnerId);
        break;
    case MatchLogType::Elimination:
        _falls[line.TargetId].push_back(line.OwnerId);
        break;
    case MatchLogType::Heal:
        _heals[line.OwnerId].push_back(line.TargetId);
        break;
    case MatchLogType::EliminationCombo:
        // A later count replaces the earlier one: 3 and 4 within a frame are told as 4.
        _combos[line.OwnerId] = line.Count;
        break;
    default:
        break;
    }
}

/// By now everything that happened in this frame has been heard.
void Commentary::Update() {
    // The exchange empties the map before anything is told, so each event is told once.
    for (const auto& [healer, healed] : std::exchange(_heals, {}))
        TellHeal(healer, healed);
    for (const auto& [victim, winners] : std::exchange(_falls, {}))
        TellFall(victim, winners);
    for (auto [player, count] : std::exchange(_combos, {}))
        if (count >= RemarkableCombo) Say(fmt::format("{0} has beaten {1} in a row", NameOf(player), count));
    if (!_views.Points.empty()) TellPoint(_views.Points.begin()->second);
    if (!_views.GemSpawners.empty()) TellGems(_views.GemSpawners.begin()->second);
}

void Commentary::TellHeal(int healer, const std::vector<int>& healed) {
    std::vector<std::string> names = NamesWithout(healer, healed);
    if (!names.empty()) Say(fmt::format("{0} heals {1}", NameOf(healer), fmt::join(names, ", ")));
}

// Winners A, B and C of victim V give "A beats V, helped by B, C". Where nobody else is known to
// have had a part, V just falls.
void Commentary::TellFall(int victim, const std::vector<int>& winners) {
    std::vector<std::string> names = NamesWithout(victim, winners);
    if (names.empty()) return Say(NameOf(victim) + " falls");
    std::string text = fmt::format("{0} beats {1}", names[0], NameOf(victim));
    names.erase(names.begin());
    if (!names.empty()) text += fmt::format(", helped by {0}", fmt::join(names, ", "));
    Say(text);
}

void Commentary::TellPoint(MatchViews::Point& point) {
    Team owner = point.State.Last<"OwnerTeam">();
    int own = point.State.Last<"Team1CaptureScore">(), other = point.State.Last<"Team2CaptureScore">();
    if (owner == Team::Team2) std::swap(own, other);
    // A score of 60 gives mark 60 / 25 = 2, so the same owner is heard of again at 75.
    std::pair lead(owner, own / ScoreStep);
    // Without an owner the last lead is kept. A team that gets the point back at the same mark
    // isn't told again, and at another mark it "holds" the point.
    if (owner == Team::Unknown || lead == _lead) return;
    // The first owner seen may have points already. It took the point earlier, so "takes" would be
    // wrong.
    bool cameLate = _lead.first == Team::Unknown && own > 0;
    Say(fmt::format("{0} {1} the point, {2} to {3}", Engine::EnumText(owner),
                    owner == _lead.first || cameLate ? "holds" : "takes", own, other));
    _lead = lead;
}

void Commentary::TellGems(Watch<IGemGrabModeOutputComponent>& gems) {
    Team richest = gems.Last<"DominatingTeam">();
    // Unknown is remembered, too, before the return: a team that loses its lead and wins it back
    // is told again.
    if (std::exchange(_richest, richest) == richest || richest == Team::Unknown) return;
    int own = gems.Last<"Team1Score">(), other = gems.Last<"Team2Score">();
    if (richest == Team::Team2) std::swap(own, other);
    Say(fmt::format("{0} has {1} gems to {2} and wins if it keeps them for {3:.0f} seconds",
                    Engine::EnumText(richest), own, other, gems.Last<"TimeToWin">()));
}

void Commentary::Say(const std::string& text) {
    // The time is in milliseconds: 125000 gives 125 seconds and "2:05".
    int seconds = _views.Time() / 1000;
    _speaker(fmt::format("{0}:{1:02}  {2}", seconds / 60, seconds % 60, text));
}

std::string Commentary::NameOf(int playerNetworkId) const {
    auto player = _views.Players.find(playerNetworkId);
    return player == _views.Players.end() ? "somebody" : player->second.Name;
}

/// Of the other players, each once.
std::vector<std::string> Commentary::NamesWithout(int self, const std::vector<int>& playerNetworkIds) const {
    // Keeps the order in which the ids first come, which TellFall needs for its finisher. Ids
    // without a known player are dropped.
    std::vector<int> others;
    for (int id : playerNetworkIds)
        if (id != self && _views.Players.contains(id) && !std::ranges::count(others, id))
            others.push_back(id);
    std::vector<std::string> names;
    for (int id : others)
        names.push_back(NameOf(id));
    return names;
}

} // namespace Quarvel
