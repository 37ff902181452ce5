/*
 * Starts a client, brings it into the lobby and offers the moves that lobby tests share. The
 * constructor goes through Restart, so a test body begins with the play key in place. Screens are
 * driven by clicks and waits, whereas amounts and unlocks go straight to the account as cheat
 * commands, followed by Frames so that the client can take them up.
 */
#include "tests/app/lobby/in_lobby.h"

#include <fstream>

#include "design_data/runtime/root_static.h"
#include "engine/scenes/assets.h"

using namespace Engine;
using namespace Quarvel;

InLobby::InLobby() {
    Restart();
}

void InLobby::WaitForLobby() {
    WaitFor("PlayButton/Play");
    Wait(0.4); // the keys slide in
}

void InLobby::Restart() {
    Launch();
    WaitForStart();
    WaitForLobby();
}

void InLobby::RestartWith(const std::function<void(Design::StaticData&)>& change) {
    // The usual root is copied because Root is redirected for the restart and put back afterwards.
    // The new folder links to everything but static_data.json, which is written from the changed
    // copy of the rules.
    const std::filesystem::path usual = Assets::Root(), changed = Folder / "content";
    std::filesystem::create_directory(changed);
    for (const auto& entry : std::filesystem::directory_iterator(usual))
        if (entry.path().filename() != "static_data.json")
            create_symlink(absolute(entry.path()), changed / entry.path().filename());
    Design::StaticData design = Account().Static();
    change(design);
    std::ofstream(changed / "static_data.json") << Design::Serialize(design);
    Assets::Root() = changed;
    Restart();
    Assets::Root() = usual;
}

void InLobby::Use(std::string_view path) {
    WaitFor(path);
    Click(path);
    Wait(0.6);
}

void InLobby::Back(double rest) {
    Hit(KeyCode::Escape);
    Wait(rest);
}

void InLobby::TapThrough(std::string_view window) {
    WaitUntil([&] { return Sees(window); }, window);
    for (int taps = 0; taps < 60 && TryFind(window); taps++) {
        Wait(0.7);
        // The window may have gone during the wait, and the tap would then hit what lies beneath.
        if (TryFind(window)) ClickAt({20, 360});
    }
    WaitUntilGone(window);
}

bool InLobby::IsIn(std::string_view path, StateId state) const {
    return Find<StateComponent>(path).IsIn(state);
}

void InLobby::SetAmount(std::string_view currency, int amount) {
    // Only the difference is booked: from 9 to 0 it withdraws 9, and an equal amount sends no
    // command.
    int lacking = amount - Amount(currency);
    if (lacking > 0) Cheat().AddCurrency(Tests::Id(currency), lacking);
    if (lacking < 0) Cheat().WithdrawCurrency(Tests::Id(currency), -lacking);
    Frames();
}

void InLobby::UnlockAll() {
    Cheat().Playtest();
    Frames();
}

void InLobby::PassTime(std::int64_t seconds) {
    SkippedSeconds += seconds;
    Wait(1.1);
}

void InLobby::Pictures(std::string_view name) {
    Picture(name);
    if (!std::getenv("ALL_SHAPES")) return;
    const std::pair<const char*, glm::ivec2> shapes[] = {
        {"wide", {1680, 720}}, {"square", {1024, 768}}, {"large", {1920, 1080}}};
    for (const auto& [shape, size] : shapes) {
        Display().Resize(size);
        Frames(3);
        Picture(fmt::format("{0}_{1}", name, shape));
    }
    Display().Resize(Screen::UsualSize);
    Frames(3);
}
