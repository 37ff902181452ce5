/*
 * Holds what commands do around a match: logging, opening output files, loading settings, and
 * telling the line-up and the result on the terminal. A file that can't be opened or written and
 * settings that are missing end in a runtime_error. StartLog and LoadSettings set up state for the
 * whole process, so they belong before the work that logs.
 */
#include "app/program.h"

#include <iostream>

#include "engine/core/log.h"
#include "engine/json/json.h"
#include "engine/scenes/assets.h"
#include "foundation/logging/handler_controller.h"

namespace Quarvel {

std::ofstream OpenFile(const std::string& file) {
    std::ofstream stream;
    // Without a name nothing is opened, and a stream that never tried has no error set. It passes
    // the check below and comes back closed, which TellResult finds out by is_open.
    if (!file.empty()) stream.open(file);
    if (!stream) throw std::runtime_error("can't write " + file);
    return stream;
}

void StartLog(const std::string& file) {
    // Static, because the listener goes on using them after this function has returned.
    static std::mutex lock;
    static std::ofstream stream;
    static std::string last; // what fails again and again is told once
    stream = OpenFile(file);
    Engine::Log::SetTerminal(false);
    Engine::Log::AddListener([](const Engine::Log::Line& line) {
        std::lock_guard guard(lock);
        stream << line.Text << std::endl;
        // Errors A, A, B, A come to the terminal as A, B, A, while the file gets all four. Plain
        // lines in between don't change what counts as the last.
        if (line.Type == Engine::Log::Kind::Plain || line.Text == last) return;
        std::cerr << line.Text << std::endl;
        last = line.Text;
    });
}

SettingsContainer LoadSettings() {
    SettingsContainer settings = SettingsContainer::Load();
    // Callers dereference these members without asking again, so none may be empty once this
    // returns.
    if (!settings.MatchShared || !settings.MatchClient || !settings.MatchServer || !settings.Log)
        throw std::runtime_error("the settings are missing in " + Engine::Assets::Root().string());
    LogHandler::SetSettings(*settings.Log);
    auto controller = std::make_shared<HandlerController>();
    LogHandler::SetController(controller);
    ErrorHandler::Init(controller);
    return settings;
}

void Say(const std::string& line) {
    std::cout << line << std::endl;
}

void TellStart(const StartData& data) {
    for (Team team : {Team::Team1, Team::Team2}) {
        std::vector<std::string_view> names;
        for (const auto& player : data.Players)
            if (player.Team == team) names.push_back(player.Name);
        Say(fmt::format("{0}: {1}", Engine::EnumText(team), fmt::join(names, ", ")));
    }
    Say("");
}

void TellResult(const ResultData& result, std::ofstream file) {
    // The winner's score is told first: 2 to 5, won by Team2, becomes 5 to 2. A draw keeps the
    // order of the teams.
    int own = result.Team1Score, other = result.Team2Score;
    if (result.WinnerTeam == Team::Team2) std::swap(own, other);
    // The time is split into minutes and two-digit seconds, so 125 is told as 2:05.
    Say(fmt::format("\n{0} {1} to {2}, after {3}:{4:02}",
                    result.WinnerTeam == Team::Unknown
                        ? "It is a draw,"
                        : fmt::format("{0} has won", Engine::EnumText(result.WinnerTeam)),
                    own, other, result.MatchTime / 60, result.MatchTime % 60));
    Say(fmt::format("{0:<20}{1:>8}{2:>8}{3:>8}", "", "beaten", "deaths", "damage"));
    for (const auto& player : result.PlayerResults) {
        int damage = 0;
        for (const auto& hero : player.HeroResultData)
            for (const auto& [ability, value] : hero.AbilitiesDamage)
                damage += value;
        Say(fmt::format("{0:<12}{1:<8}{2:>8}{3:>8}{4:>8}{5}", player.Name, Engine::EnumText(player.Team),
                        player.Eliminations, player.Deaths, damage,
                        !result.MVPId.empty() && player.PlayerId == result.MVPId ? "  most valuable" : ""));
    }
    if (!file.is_open()) return;
    file << Engine::Json::Indented(Engine::Json::Write(result)) << std::endl;
    // The endl above has flushed the stream, so a full disk shows here; when the file is closed by
    // its destructor, it would go unnoticed.
    if (!file) throw std::runtime_error("the result can't be written");
}

} // namespace Quarvel
