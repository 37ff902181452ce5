/*
 * Plays one match in this process, from its start record to its result. Options that contradict
 * each other are refused before anything is loaded, and the result file is opened before the match
 * begins. MatchRun does the playing and sends its news to the terminal.
 */
#include "app/commands.h"
#include "app/match_run.h"
#include "app/program.h"
#include "engine/random/random.h"

namespace Quarvel {

namespace {

MatchRoad ToRoad(const std::string& name) {
    // Compares with the names of the enumerators, so these are what the user types.
    for (MatchRoad road : {MatchRoad::local, MatchRoad::loopback, MatchRoad::udp})
        if (Engine::EnumText(road) == name) return road;
    throw std::invalid_argument(name + " is no transport: local, loopback, udp");
}

} // namespace

int MatchCommand(const std::vector<std::string>& words) {
    Arguments arguments(
        words, {"--start FILE", "--seed N", "--fast", "--transport ROAD", "--result FILE", "-logFile FILE"});
    if (!arguments.Positional.empty())
        throw std::invalid_argument(arguments.Positional[0] + " means nothing here");
    MatchRoad road = ToRoad(arguments.Text("--transport", "local"));
    bool isFast = arguments.Has("--fast");
    if (isFast && road == MatchRoad::udp)
        throw std::invalid_argument("sockets take real time: --fast doesn't go with --transport udp");
    // Comes before the settings, the record and the match, so that whatever these draw follows
    // from the seed.
    if (auto seed = arguments.Number("--seed")) Engine::Random::Seed(*seed);
    StartLog(arguments.Text("-logFile"));
    std::ofstream resultFile = OpenFile(arguments.Text("--result"));
    SettingsContainer settings = LoadSettings();
    StartData data = ReadStartData(arguments.Text("--start"));

    // With --fast each frame is as long as one fixed step.
    if (isFast) Engine::MainLoop().FrameLength = settings.MatchShared->FixedTime;
    MatchContent content = MatchContent::Load();
    MatchRun run(settings, content);
    Engine::Subscription news = run.OnNews.Subscribe(Say);
    TellStart(data);
    TellResult(RunUntilEnd(run.Play(data, road), !isFast), std::move(resultFile));
    Say("\nThere is more to play: ./play --help");
    return 0;
}

} // namespace Quarvel
