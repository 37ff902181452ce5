// Texts that outlive the program, under keys of any characters. Each key has a file of its own in one folder,
// so that saving a small value next to one of many megabytes stays cheap. That file, KEY.kept, begins with
// the text's checksum; where it is damaged, its copy KEY.copy serves, and where both are, the text is
// missing. The next text doesn't replace them then: they stay as KEY.kept.damaged1 and KEY.copy.damaged1,
// until the key is deleted.
#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <string>

namespace Engine {

class Preferences {
public:
    /// Without a folder nothing outlives the object.
    explicit Preferences(std::filesystem::path folder) : _folder(std::move(folder)) {}

    std::optional<std::string> Get(const std::string& key) const;
    /// A text was asked for whose key begins so, and is damaged with its copy. A new text ends that.
    bool HasLost(const std::string& keyStart) const;
    void Set(const std::string& key, std::string text) { _changes[key] = std::move(text); }
    void Delete(const std::string& key) { _changes[key] = std::nullopt; }

    /// Brings all changes to disk. After a crash each key holds its old or its new text, never a part of one.
    /// A change that the disk refuses is logged and kept for the next flush, and the answer is false; the
    /// other keys are written all the same.
    bool Flush();

private:
    std::filesystem::path FileOf(const std::string& key, std::string_view ending) const;
    void SetAside(const std::string& key) const;

    std::filesystem::path _folder;
    std::map<std::string, std::optional<std::string>> _changes; // not on disk yet; none: deleted
    mutable std::set<std::string> _lost;
};

} // namespace Engine
