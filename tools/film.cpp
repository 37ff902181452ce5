// Plays a moment of a match as told and draws it, so that levels, heroes and effects can be looked at:
//
//     tools_film RECORD HERO FOLDER STEP...
//     tools_film Barrels 3101 build/pictures put:-6,4 face:6,4 hold:3,2,4 calm wait:1 shot:enemy
//
// The record is one of content/Matches, or a path without its ".json". Players are counted as there: 0 is the
// one at the screen, 3 to 5 are his enemies. Without steps it lists them.
#include <filesystem>

#include "engine/core/log.h"
#include "engine/input/key_code.h"
#include "engine/input/simulated_input.h"
#include "tests/app/staged_match.h"

using namespace Tests;

namespace {

struct Film {
    StagedMatch& Match;
    std::filesystem::path Folder;
    bool IsFighting = false; ///< while pictures are taken of a fight, it goes on

    void Shoot(const std::string& name) { Match.Player.Picture().SavePng(Folder / (name + ".png")); }

    void Row(int pictures, int frames) {
        for (int i = 0; i < pictures; i++) {
            Shoot(fmt::format("row{0:02}", i));
            for (int frame = 0; frame < frames; frame++)
                IsFighting ? Match.Fight() : Match.Player.Frames();
        }
    }

    /// Until the match is over.
    void Fight(float seconds) {
        IsFighting = true;
        const auto& state = Match.Facade().Match().State();
        for (int i = 0; i < 60 * seconds && state.Peek() != Quarvel::MatchState::Finished; i++)
            Match.Fight();
    }

    /// Without a time it stays down.
    void Press(const std::string& name, float seconds) {
        const Engine::EnumName* key = DescribeEnum(Engine::KeyCode()).Find(name);
        if (!key) throw std::runtime_error("there is no key " + name);
        const auto code = Engine::KeyCode(key->Value);
        seconds > 0 ? Match.Player.Hold(code, seconds) : Engine::Simulate::Press(code);
    }
};

/// The words of a step, and the same as numbers.
struct Arguments {
    std::vector<std::string> Words;

    explicit Arguments(std::string_view text) {
        for (size_t end = 0; end != text.npos; text.remove_prefix(std::min(end + 1, text.size())))
            Words.emplace_back(text.substr(0, end = text.find(',')));
    }
    std::string Word(size_t i) const { return i < Words.size() ? Words[i] : ""; }
    float operator[](size_t i) const { return std::strtof(Word(i).c_str(), nullptr); }
    int Int(size_t i) const { return int((*this)[i]); }
};

struct Step {
    std::string_view Name, Takes;
    void (*Do)(Film& film, const Arguments& told);
};

constexpr Step steps[] = {
    {"put", "x,z",
     [](Film& film, auto& told) {
         film.Match.Hold(Me, {told[0], told[1]});
     }},
    {"go", "", [](Film& film, auto&) { film.Match.LetGo(Me); }},
    {"face", "x,z",
     [](Film& film, auto& told) {
         film.Match.Face({told[0], told[1]});
     }},
    {"hold", "player,x,z",
     [](Film& film, auto& told) {
         film.Match.Hold(told.Int(0), {told[1], told[2]});
     }},
    {"free", "player", [](Film& film, auto& told) { film.Match.LetGo(told.Int(0)); }},
    {"calm", "", [](Film& film, auto&) { film.Match.CalmBots(); }},
    {"use", "player,ability",
     [](Film& film, auto& told) { film.Match.UseAbility(told.Int(0), told.Int(1)); }},
    {"hurt", "player,damage",
     [](Film& film, auto& told) { film.Match.Hurt(film.Match.HeroOf(told.Int(0)), Nobody, told.Int(1)); }},
    {"kill", "player", [](Film& film, auto& told) { film.Match.Kill(told.Int(0), Me); }},
    {"down", "player,seconds", [](Film& film, auto& told) { film.Match.KnockDown(told.Int(0), told[1]); }},
    {"strike", "x,z", [](Film& film, auto& told) { film.Match.Strike({told[0], told[1]}); }},
    {"taunt", "player", [](Film& film, auto& told) { film.Match.Taunt(told.Int(0)); }},
    {"key", "name,seconds", [](Film& film, auto& told) { film.Press(told.Word(0), told[1]); }},
    {"fight", "seconds", [](Film& film, auto& told) { film.Fight(told[0]); }},
    {"wait", "seconds", [](Film& film, auto& told) { film.Match.Player.Wait(told[0]); }},
    {"shot", "name", [](Film& film, auto& told) { film.Shoot(told.Word(0)); }},
    {"row", "pictures,frames", [](Film& film, auto& told) { film.Row(told.Int(0), told.Int(1)); }},
};

} // namespace

int main(int argc, char** argv) {
    if (argc < 5) {
        fmt::print("usage: tools_film RECORD HERO FOLDER STEP...\n");
        for (const Step& step : steps)
            fmt::print("  {0}{1}{2}\n", step.Name, step.Takes.empty() ? "" : ":", step.Takes);
        return 2;
    }
    Engine::Log::SetTerminal(false);
    StagedMatch match(argv[1], std::atoi(argv[2]));
    match.Player.WarmUp();
    match.WaitForSpawn();
    Film film{match, argv[3]};
    std::filesystem::create_directories(film.Folder);
    for (const std::string_view text : std::span(argv + 4, argc - 4)) {
        const std::string_view name = text.substr(0, text.find(':'));
        const Step* step = std::ranges::find(steps, name, &Step::Name);
        if (step == std::end(steps)) throw std::runtime_error(fmt::format("there is no step {0}", name));
        film.IsFighting &= name == "shot" || name == "row";
        step->Do(film, Arguments(text.substr(std::min(name.size() + 1, text.size()))));
        match.Player.Frames(5);
    }
}
