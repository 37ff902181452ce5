/*
 * Keeps texts in files, one set per key, and guards them with a checksum and a copy. Set and
 * Delete only note a change in memory, where Get looks first; Flush carries the changes to disk
 * and forgets those that succeeded. Get tries the kept file, then its copy, then a plain file
 * without a checksum, and notes in _lost a key whose files exist but can't be used. Flush reads
 * that note to move damaged files aside before it writes new ones.
 */
#include "engine/preferences/preferences.h"

#include <cerrno>
#include <system_error>

#include <fcntl.h>
#include <unistd.h>

#include "engine/core/log.h"

namespace Engine {

namespace {

// Owns a file descriptor and turns failed calls on it into a system_error that names the path. If
// opening fails, the constructor throws and the destructor doesn't run, so no invalid descriptor
// is closed.
class File {
public:
    File(const std::filesystem::path& path, int flags) : _path(path), _file(open(path.c_str(), flags, 0600)) {
        Check(_file);
    }
    ~File() { close(_file); }
    File(const File&) = delete;
    File& operator=(const File&) = delete;

    void Write(std::string_view text) {
        // write may take only part of the text, so the rest is offered again until nothing is
        // left.
        while (!text.empty())
            text.remove_prefix(Check(write(_file, text.data(), text.size())));
    }
    std::string Read() {
        std::string text;
        char part[1 << 16];
        // A count of 0 means the end of the file and ends the loop.
        while (auto count = Check(read(_file, part, sizeof(part))))
            text.append(part, count);
        return text;
    }
    void Sync() { Check(fsync(_file)); }

private:
    ssize_t Check(ssize_t result) const {
        if (result < 0) throw std::system_error(errno, std::generic_category(), _path.string());
        return result;
    }

    std::filesystem::path _path;
    int _file;
};

constexpr std::string_view Kept = ".kept", Copy = ".copy";
/// Early versions kept no checksum with it, and later ones leave it alone.
constexpr std::string_view Plain = ".txt";

std::string ChecksumLine(std::string_view text) {
    std::uint64_t sum = 0xcbf29ce484222325; // FNV-1a
    // unsigned, because a negative char would be sign-extended and flip the upper bits of the sum
    // too.
    for (unsigned char letter : text)
        sum = (sum ^ letter) * 0x100000001b3;
    return fmt::format("{0:016x}\n", sum);
}

std::optional<std::string> Read(const std::filesystem::path& path, const std::string& key) {
    try {
        return File(path, O_RDONLY | O_CLOEXEC).Read();
    } catch (const std::system_error& error) {
        // A missing file is an ordinary answer; other failures are logged, and both give nullopt.
        if (error.code() != std::errc::no_such_file_or_directory)
            Log::Error("Preferences: \"{0}\" can't be read: {1}", key, error.what());
        return std::nullopt;
    }
}

/// Without a sync, the new name could reach the disk before the text does.
void Replace(const std::filesystem::path& path, std::string_view text, bool syncs) {
    // The new file lies in the same folder, so the rename swaps it in as one step. If writing
    // throws, the old file is untouched, and the next try truncates what is left of the new one.
    std::filesystem::path fresh = path;
    fresh += ".new";
    {
        File file(fresh, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC);
        file.Write(text);
        if (syncs) file.Sync();
    }
    std::filesystem::rename(fresh, path);
}

/// Where a damaged file stays when a new text takes its place.
std::filesystem::path Aside(const std::filesystem::path& file, int number) {
    return fmt::format("{0}.damaged{1}", file.string(), number);
}

} // namespace

std::filesystem::path Preferences::FileOf(const std::string& key, std::string_view ending) const {
    std::string name;
    // Slashes and dots are encoded, so a key can't lead out of the folder, and so is the percent
    // sign, which keeps different keys apart: "ui/size" becomes "ui%2fsize".
    for (unsigned char c : key)
        name += std::isalnum(c) || c == '_' || c == '-' ? std::string(1, c) : fmt::format("%{:02x}", c);
    return _folder / name.append(ending);
}

std::optional<std::string> Preferences::Get(const std::string& key) const {
    if (auto change = _changes.find(key); change != _changes.end()) return change->second;
    if (_folder.empty()) return std::nullopt;
    for (std::string_view ending : {Kept, Copy}) {
        std::optional<std::string> file = Read(FileOf(key, ending), key);
        if (!file) continue;
        // Without a line break, find gives npos, and adding 1 wraps to 0: text is then the whole
        // file, and the size test below rejects it.
        std::string text = file->substr(file->find('\n') + 1);
        // For "abc" the file has 16 digits, a line break and 3 letters, 20 bytes in all.
        if (file->size() > text.size() && file->starts_with(ChecksumLine(text))) return text;
        Log::Warning("Preferences: {0} is damaged", FileOf(key, ending).string());
    }
    if (exists(FileOf(key, Kept)) || exists(FileOf(key, Copy))) _lost.insert(key);
    // Flush never writes the plain file, so once a copy exists the plain text is out of date and
    // must not come back.
    return exists(FileOf(key, Copy)) ? std::nullopt : Read(FileOf(key, Plain), key);
}

bool Preferences::HasLost(const std::string& keyStart) const {
    // Keys that begin with keyStart directly follow its place in the sorted set, so looking at the
    // first one is enough.
    auto found = _lost.lower_bound(keyStart);
    return found != _lost.end() && found->starts_with(keyStart);
}

void Preferences::SetAside(const std::string& key) const {
    for (std::string_view ending : {Kept, Copy}) {
        const std::filesystem::path file = FileOf(key, ending);
        if (!exists(file)) continue;
        int number = 1;
        // Takes the first free number, so that files set aside earlier aren't overwritten.
        while (exists(Aside(file, number)))
            number++;
        std::filesystem::rename(file, Aside(file, number));
    }
}

bool Preferences::Flush() {
    // The changes stay in memory, where Get still finds them.
    if (_folder.empty()) return true;
    size_t written = std::erase_if(_changes, [this](const auto& change) {
        const auto& [key, text] = change;
        try {
            std::filesystem::create_directories(_folder);
            if (text) {
                if (_lost.contains(key)) SetAside(key);
                // The kept file is synced before the copy is touched, so a crash while the copy is
                // written leaves a whole text. That is why the copy needs no sync.
                Replace(FileOf(key, Kept), ChecksumLine(*text) + *text, true);
                Replace(FileOf(key, Copy), ChecksumLine(*text) + *text, false);
            } else {
                // The kept file goes last: as long as it is there, a deletion cut short can't
                // bring an older plain text back.
                for (std::string_view ending : {Plain, Copy, Kept}) {
                    std::filesystem::remove(FileOf(key, ending));
                    // remove answers false once no file has that number, which ends the loop.
                    for (int number = 1; std::filesystem::remove(Aside(FileOf(key, ending), number));)
                        number++;
                }
            }
            _lost.erase(key);
            return true;
        } catch (const std::system_error& error) {
            Log::Error("Preferences: \"{0}\" can't be written: {1}", key, error.what());
            return false;
        }
    });
    // Renames and removals are entries of the folder, which needs a sync of its own to make them
    // last.
    bool synced = !written || Log::Guard([&] { File(_folder, O_RDONLY | O_DIRECTORY | O_CLOEXEC).Sync(); });
    return synced && _changes.empty();
}

} // namespace Engine
