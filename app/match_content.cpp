#include "app/match_content.h"

#include <fstream>

#include "engine/json/json.h"

namespace Quarvel {

namespace Assets = Engine::Assets;

namespace {

template<class T>
const T& Need(const char* path) {
    if (const T* asset = Assets::Load<T>(path)) return *asset;
    throw std::runtime_error(fmt::format("{0} is missing in {1}", path, Assets::Root().string()));
}

} // namespace

MatchContent MatchContent::Load() {
    return {Need<CoreConfigLogicStorage>("Data/Levels"),
            Need<CoreConfigPresentationStorage>("Data/Templates")};
}

StartData ReadStartData(const std::string& file) {
    std::filesystem::path path = file;
    if (file.empty()) path = Assets::Root() / "Matches" / "Arena.json";
    std::ifstream stream(path);
    if (!stream) throw std::runtime_error("can't read " + path.string());
    std::string text{std::istreambuf_iterator<char>(stream), {}};
    StartData data;
    try {
        data = Engine::Json::Read<StartData>(text);
    } catch (const Engine::Json::Error& error) {
        throw std::runtime_error(path.string() + ": " + error.what());
    }
    if (data.Players.empty()) throw std::runtime_error(path.string() + " has no players");
    return data;
}

} // namespace Quarvel
