#include "app/program.h"

#include <fstream>
#include <iostream>

#include "engine/core/log.h"
#include "engine/json/json.h"
#include "foundation/logging/handler_controller.h"

namespace Quarvel {

void StartLog(const std::string& file) {
    static std::mutex lock;
    static std::ofstream stream;
    if (!file.empty()) {
        stream.open(file);
        if (!stream) throw std::runtime_error("can't write " + file);
    }
    Engine::Log::SetTerminal(false);
    Engine::Log::AddListener([](const Engine::Log::Line& line) {
        std::lock_guard guard(lock);
        stream << line.Text << std::endl;
        if (line.Type != Engine::Log::Kind::Plain) std::cerr << line.Text << std::endl;
    });
}

SettingsContainer LoadSettings() {
    SettingsContainer settings = SettingsContainer::Load();
    if (!settings.MatchShared || !settings.MatchClient || !settings.MatchServer || !settings.Log)
        throw std::runtime_error("the settings are missing; start the program in its own folder");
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
    auto names = [&](Team team) {
        std::vector<std::string_view> list;
        for (const auto& player : data.Players)
            if (player.Team == team) list.push_back(player.Name);
        return fmt::format("{0}", fmt::join(list, ", "));
    };
    Say(fmt::format("{0} against {1}\n", names(Team::Team1), names(Team::Team2)));
}

void TellResult(const ResultData& result, const std::string& file) {
    Say(fmt::format("\n{0} after {1}:{2:02}, {3} to {4}",
                    result.WinnerTeam == Team::Unknown
                        ? "Nobody has won"
                        : fmt::format("{0} has won", Engine::EnumText(result.WinnerTeam)),
                    result.MatchTime / 60, result.MatchTime % 60, result.Team1Score, result.Team2Score));
    Say(fmt::format("{0:<12}{1:<8}{2:>6}{3:>8}{4:>8}", "", "", "beaten", "assists", "deaths"));
    for (const auto& player : result.PlayerResults)
        Say(fmt::format("{0:<12}{1:<8}{2:>6}{3:>8}{4:>8}{5}", player.Name, Engine::EnumText(player.Team),
                        player.Eliminations, player.Assists, player.Deaths,
                        !result.MVPId.empty() && player.PlayerId == result.MVPId ? "  most valuable" : ""));
    if (file.empty()) return;
    std::ofstream stream(file);
    stream << Engine::Json::Indented(Engine::Json::Write(result)) << '\n';
    if (!stream) throw std::runtime_error("can't write " + file);
}

} // namespace Quarvel
