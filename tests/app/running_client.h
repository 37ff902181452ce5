// The whole client, on the packaged content and a data folder of its own, with a player before it.
#pragma once

#include <gmock/gmock.h>

#include "app/startup/reloader_manager.h"
#include "tests/support/player.h"

class RunningClient : public testing::Test, public Tests::Player {
protected:
    RunningClient();
    ~RunningClient() override;

    /// Quits the one that runs, and starts the program anew.
    void Launch();
    void Quit();
    /// Agrees to the terms if he is asked, and waits for the first scene.
    void WaitForStart();
    /// From the lobby, until the loading screen has gone.
    void EnterMatch();

    template<class T>
    T& Get() const {
        return Client->Services().Resolve<T>();
    }

    const std::filesystem::path Folder;
    /// Laid over the packaged settings at each start.
    std::function<void(Quarvel::SettingsContainer&)> Adjust;
    /// The calendar starts on a Tuesday at noon and follows the player's clock; this much is added.
    std::int64_t SkippedSeconds = 0;
    std::optional<Quarvel::ReloaderManager> Client;

private:
    Engine::Subscription _calendar;
};
