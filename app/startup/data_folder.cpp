/*
 * Finds the folder for the player's data and claims it for this process. The constructor makes the
 * folder, locks a file in it and then checks the free space, in that order; the lock lasts as long
 * as the object holds it. Usual only works out a path and makes nothing.
 */
#include "app/startup/data_folder.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <unistd.h>

#include <chrono>
#include <stdexcept>
#include <thread>

namespace Quarvel {

namespace {

using namespace std::chrono_literals;

// 1048576 bytes, which is one MiB.
constexpr std::uintmax_t BytesForProgress = 1 << 20;
/// A client that was just closed has the folder until its process is gone.
constexpr auto PatienceWithTheLast = 3s;

/// The system takes the lock back from a client that is killed.
Engine::Subscription Lock(const std::filesystem::path& folder) {
    // O_CLOEXEC keeps the descriptor from programs started by this one, which could otherwise hold
    // the lock after this process has ended.
    int file = open((folder / "lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);
    if (file < 0) throw std::runtime_error("can't write to " + folder.string());
    // Owns the descriptor from here on, so it is also closed when the wait below throws. Closing
    // it gives up the lock.
    Engine::Subscription lock = Engine::OnRelease([file] { close(file); });
    const auto end = std::chrono::steady_clock::now() + PatienceWithTheLast;
    // LOCK_NB makes each try return at once, so this tries about every 50 ms for 3 seconds, and at
    // least once.
    while (flock(file, LOCK_EX | LOCK_NB) != 0) {
        if (std::chrono::steady_clock::now() > end)
            throw std::runtime_error("the game is open in another window already, on " + folder.string() +
                                     "; --data names another folder");
        std::this_thread::sleep_for(50ms);
    }
    return lock;
}

std::filesystem::path FolderFrom(const char* variable) {
    const char* value = std::getenv(variable);
    std::filesystem::path folder = value ? value : "";
    // Unset, empty and relative values all give an empty path: "data" is ignored, "/data" is
    // taken.
    return folder.is_absolute() ? folder : "";
}

std::filesystem::path Home() {
    if (std::filesystem::path home = FolderFrom("HOME"); !home.empty()) return home;
    // The account's entry serves when HOME is of no use.
    const passwd* account = getpwuid(getuid());
    if (!account || account->pw_dir[0] != '/')
        throw std::runtime_error("you have no home folder; --data names one for your progress");
    return account->pw_dir;
}

} // namespace

DataFolder::DataFolder(std::filesystem::path path) : _path(std::move(path)) {
    std::filesystem::create_directories(_path);
    _lock = Lock(_path);
    if (std::filesystem::space(_path).available < BytesForProgress)
        throw std::runtime_error("there is no room for your progress in " + _path.string());
}

std::filesystem::path DataFolder::Usual() {
    std::filesystem::path base = FolderFrom("XDG_DATA_HOME");
    // Home is asked only when XDG_DATA_HOME gives nothing, so a user without a home can still have
    // a folder. A HOME of /home/me gives /home/me/.local/share/quarvel.
    return (base.empty() ? Home() / ".local/share" : base) / "quarvel";
}

} // namespace Quarvel
