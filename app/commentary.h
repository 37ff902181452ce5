// Tells a match in lines for people: who beats whom, and how the fight for the point or the gems goes.
#pragma once

#include "app/match_views.h"

namespace Quarvel {

class Commentary {
public:
    using Speaker = std::function<void(const std::string& line)>;

    /// Speaks as long as it lives.
    Commentary(MatchViews& views, Speaker speaker);

private:
    void Hear(const MatchResultLog& line);
    void Update();
    void TellHeal(int healer, const std::vector<int>& healed);
    void TellFall(int victim, const std::vector<int>& winners);
    void TellPoint(MatchViews::Point& point);
    void TellGems(Watch<IGemGrabModeOutputComponent>& gems);
    void Say(const std::string& text);
    std::string NameOf(int playerNetworkId) const;
    std::vector<std::string> NamesWithout(int self, const std::vector<int>& playerNetworkIds) const;

    MatchViews& _views;
    Speaker _speaker;
    Engine::Subscription _log, _frame;

    // Of this frame, by the player's network id
    std::map<int, std::vector<int>> _falls; // who had a part in it, the last hit first
    std::map<int, std::vector<int>> _heals; // whom he has healed
    std::map<int, int> _combos;             // how many he has beaten in a row

    std::pair<Team, int> _lead;    // who holds the point, and the last mark that his score has passed
    Team _richest = Team::Unknown; // who has enough gems to win
};

} // namespace Quarvel
