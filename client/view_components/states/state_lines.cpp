/*
 * Parses the lines of a state and adds what they mean to its transitions. Read takes lists apart
 * recursively down to single lines, ReadLine picks a reader by the first word, and the reader adds
 * to the state that _state points to. Read therefore sets _state before any line is parsed. An
 * exception from a reader ends only its own line and goes to the reporter.
 */
#include "client/view_components/states/state_lines.h"

#include <fmt/format.h>

namespace Quarvel {

using namespace Engine;

namespace {

class Instant final : public Transition {
public:
    explicit Instant(std::function<void()> action) : _action(std::move(action)) {}
    // The hold is dropped on return, so nobody waits for an instant change.
    void Execute(bool, Hold) override { _action(); }

private:
    std::function<void()> _action;
};

} // namespace

void StateLines::Read(const JsonText& lines, VisualState& state, Reporter report) {
    _state = &state;
    if (lines.Text.starts_with('[')) {
        for (const JsonText& line : Json::Read<std::vector<JsonText>>(lines.Text))
            Read(line, state, report);
        return;
    }
    try {
        Words words(Json::Read<std::string>(lines.Text));
        if (!words.AtEnd()) ReadLine(words);
    } catch (const std::exception& reason) {
        report(fmt::format("the state {0}, {1}: {2}", state.Id, lines.Text, reason.what()));
    }
}

void StateLines::ReadLine(Words& words) {
    if (words.AtPath()) return ReadValue(words);
    std::string verb = words.Next();
    if (verb == "on" || verb == "off") return ReadSwitch(words, false, verb == "on");
    if (verb == "unlock" || verb == "lock") return ReadSwitch(words, true, verb == "unlock");

    // A new verb needs an entry here and a reader with this signature. The switch verbs stay
    // outside the table because their reader also takes flags.
    constexpr std::pair<std::string_view, void (StateLines::*)(Words&)> verbs[] = {
        {"text", &StateLines::ReadText},
        {"rect", &StateLines::ReadRect},
        {"play", &StateLines::ReadPlay},
        {"camera", &StateLines::ReadCamera},
        {"visualizer", &StateLines::ReadVisualizer},
        {"signal", &StateLines::ReadSignal},
        {"await", &StateLines::ReadAwait},
        {"sound", &StateLines::ReadSound},
        {"music", &StateLines::ReadMusic},
        {"call", &StateLines::ReadCall}};
    for (auto [name, read] : verbs) {
        if (name == verb) return (this->*read)(words);
    }
    throw std::runtime_error(verb + " is neither a path nor a verb");
}

void StateLines::Add(std::function<void()> action) {
    _state->Transitions.push_back(std::make_unique<Instant>(std::move(action)));
}

} // namespace Quarvel
