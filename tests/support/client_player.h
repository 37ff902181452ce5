// A player before the whole client, on the packaged content and a data folder. He skips the tutorial, unless
// Adjust says otherwise.
#pragma once

#include "app/startup/reloader_manager.h"
#include "design_data/records/lobby.h"
#include "tests/support/player.h"

namespace Tests {

class ClientPlayer : public Player {
public:
    explicit ClientPlayer(std::filesystem::path folder) : Folder(std::move(folder)) {}
    ~ClientPlayer() { Quit(); }

    /// Quits the one that runs, and starts the program anew.
    void Launch();
    void Quit();
    /// Agrees to the terms if he is asked, and waits for the first scene.
    void WaitForStart();
    /// Until the client has started anew.
    void Reload();
    /// From the lobby, until the loading screen has gone.
    void EnterMatch();
    /// From the whole ship, by a click on its title, until its screen is shown. He sits through the dialogs
    /// that wait in there.
    void EnterRoom(Quarvel::RoomType room);
    bool IsInMatch() const;
    /// Before its end, by the settings.
    void QuitMatch();
    /// Waits for the match to end, and clicks through its result until the screen has gone.
    void LeaveResult();

    template<class T>
    T& Get() const {
        return Client->Services().Resolve<T>();
    }
    /// Of "Currency.Coins" or "Counter.Matches"; `Tests::Id` knows the names.
    int Amount(std::string_view currencyOrCounter) const;

    /// From now on the calendar follows his clock, from a Tuesday at noon.
    void OwnCalendar();
    /// Is added to his own calendar.
    std::int64_t SkippedSeconds = 0;
    /// The matches that this process hosts last so long, for as long as he lives.
    void ShortenMatches(int seconds);

    const std::filesystem::path Folder;
    /// The packaged set that is laid over the usual settings at each start, and what is changed after that.
    std::string SettingsName;
    std::function<void(Quarvel::SettingsContainer&)> Adjust;
    std::optional<Quarvel::ReloaderManager> Client;

private:
    Engine::Subscription _calendar, _matchTime;
};

} // namespace Tests
