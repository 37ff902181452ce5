// A player who clicks, drags, types and presses Escape at random, and likes best what he has tried least.
// Many of his clicks are double clicks, and Play and Practice tempt him whenever he sees them. At times he
// does two things at once, or something else comes just before: a day, a reload, an invitation, a match, a
// lost line, a window of another shape or without the focus, a restart.
#pragma once

#include <random>
#include <set>

#include "tests/support/client_player.h"

namespace Tests {

class Monkey : public ClientPlayer {
public:
    enum class Wealth { Poor, Rich, Everything };

    /// Stands in the lobby. The folder may hold the account of an earlier one.
    Monkey(const std::filesystem::path& folder, unsigned seed, Wealth wealth);
    ~Monkey();

    /// Now and then he finds his way back to the ship, and a day passes.
    void Play(int moves);

    /// Error lines, each with the moves that led to it.
    std::vector<std::string> Errors;
    /// What the screen said each time that no way led back to the ship.
    std::vector<std::string> Stuck;
    std::set<std::string> WindowsReached;

private:
    struct Control {
        std::string Path;
        glm::vec2 Place;
    };

    void Move();
    void Happen();
    void ClickTwoAtOnce();
    void ClickSomething();
    void StartMatch();
    void ClickOnceOrTwice(const Control& control);
    void DragSomewhere();
    void ReturnToShip();
    bool IsOnBareShip() const;
    std::vector<Control> Controls() const;
    void Note(std::string move);

    int Roll(int sides) { return static_cast<int>(_dice() % sides); }
    glm::vec2 Anywhere();

    std::mt19937 _dice;
    std::map<std::string, int> _tries;
    std::deque<std::string> _lastMoves;
    int _logListener;
    Engine::Subscription _browser;
};

} // namespace Tests
