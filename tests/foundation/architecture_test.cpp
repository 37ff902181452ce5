// Whether the documents are true. Above all the map in ARCHITECTURE.md: arrows between the folders of the
// house, and between the rooms of some of them, point one way.
#include <gmock/gmock.h>

#include <fstream>

namespace {

using Names = std::vector<std::string>;

bool Contains(const Names& names, const std::string& name) {
    return std::find(names.begin(), names.end(), name) != names.end();
}

// A file that can't be opened gives an empty list and no error. The paths given are relative, so
// the tests have to run from the top folder.
Names Lines(const std::filesystem::path& path) {
    std::ifstream file(path);
    Names lines;
    for (std::string line; std::getline(file, line);)
        lines.push_back(line);
    return lines;
}

/// What stands between backticks.
Names Quoted(const std::string& text) {
    Names names;
    for (std::size_t start = text.find('`'); start != std::string::npos; start = text.find('`', start + 1)) {
        std::size_t end = text.find('`', start + 1);
        if (end == std::string::npos) break;
        names.push_back(text.substr(start + 1, end - start - 1));
        start = end;
    }
    return names;
}

// What ARCHITECTURE.md allows, read from top to bottom: rows of its table say which folders a
// folder may use, list items name the rooms within one.
struct Map {
    std::map<std::string, Names> MayUse; // by folder
    std::map<std::string, Names> Rooms;  // by folder; each uses only those before it

    Map() {
        Names above, text = Lines("ARCHITECTURE.md");
        for (std::size_t i = 0; i < text.size(); i++) {
            const std::string& line = text[i];
            std::size_t end = line.find("/`");
            if (end == std::string::npos) continue;
            if (line.starts_with("| `")) {
                // The search starts before the closing bar, so it finds the bar that opens the
                // last column. The 2 skips that bar and its space, and the length below leaves off
                // the closing space and bar.
                std::size_t column = line.rfind('|', line.size() - 2) + 2;
                std::string folder = line.substr(3, end - 3);
                std::string uses = line.substr(column, line.size() - 2 - column);
                if (uses == "all above" || uses == "libraries") {
                    // Both words give the folders of the rows so far; the folder itself joins them
                    // afterwards and so isn't in its own list. The name of one folder, below,
                    // gives that folder and what it may use itself.
                    MayUse[folder] = above;
                } else if (MayUse.contains(uses)) {
                    MayUse[folder] = MayUse[uses];
                    MayUse[folder].push_back(uses);
                }
                above.push_back(folder);
            } else if (line.starts_with("- `")) {
                std::string folder = line.substr(3, end - 3), rooms = line.substr(end + 2);
                // An item may run on over indented lines; stepping i here keeps the outer loop
                // from reading them again.
                while (text[i + 1].starts_with("  "))
                    rooms += text[++i];
                Rooms[folder] = Quoted(rooms);
            }
        }
    }

    bool Allows(const std::filesystem::path& from, const std::filesystem::path& to) const {
        std::string folder = from.begin()->string(), used = to.begin()->string();
        // A folder the map doesn't know, such as a library's, may be used from everywhere.
        if (folder != used) return !MayUse.contains(used) || Contains(MayUse.at(folder), used);
        if (!Rooms.contains(folder)) return true;
        const Names& rooms = Rooms.at(folder);
        auto place = [&](const auto& path) {
            return std::find(rooms.begin(), rooms.end(), std::next(path.begin())->string());
        };
        // The same room or an earlier one may be used: of rooms a and b, b may use a but not the
        // other way round. A file in no listed room counts as the end, so it may use the rooms
        // while they may not use it.
        return place(to) <= place(from);
    }
};

} // namespace

TEST(Architecture, NoIncludePointsUpwards) {
    const Map map;
    // Pins one known row, since a map read as empty would leave the loops below with nothing to
    // find.
    ASSERT_EQ(map.MayUse.at("simulation"), (Names{"engine", "foundation"}));
    for (const auto& [folder, rooms] : map.Rooms) {
        for (const auto& entry : std::filesystem::directory_iterator(folder)) {
            if (!entry.is_directory()) continue;
            EXPECT_TRUE(Contains(rooms, entry.path().filename())) << entry.path() << " isn't on the map";
        }
    }
    Names wrong;
    for (const auto& [folder, mayUse] : map.MayUse) {
        if (!std::filesystem::is_directory(folder)) continue;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
            const std::filesystem::path& path = entry.path();
            if (path.extension() != ".h" && path.extension() != ".cpp") continue;
            for (const std::string& line : Lines(path)) {
                constexpr std::string_view include = "#include \"";
                if (!line.starts_with(include)) continue;
                std::string used = line.substr(include.size(), line.rfind('"') - include.size());
                if (!map.Allows(path, used)) wrong.push_back(path.string() + " uses " + used);
            }
        }
    }
    EXPECT_THAT(wrong, testing::IsEmpty());
}

TEST(Documents, LinksAndNamesOfSourcesLeadSomewhere) {
    // A name is looked up with a slash before and a line break after it, so json.h matches
    // engine/json/json.h but not the end of a longer file name.
    std::string sources; // one a line
    std::vector<std::filesystem::path> documents;
    for (const auto& top : std::filesystem::directory_iterator(".")) {
        if (top.path().extension() == ".md") documents.push_back(top.path());
        if (!top.is_directory() || top.path() == "./build" || top.path() == "./.git") continue;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(top)) {
            const std::filesystem::path& path = entry.path();
            if (path.extension() == ".md") documents.push_back(path);
            if (path.extension() == ".h" || path.extension() == ".cpp") sources += path.string() + '\n';
        }
    }
    // Guards against a run from another folder, where few documents would be found and the rest
    // would pass.
    ASSERT_GT(documents.size(), 20u);
    Names wrong;
    for (const std::filesystem::path& document : documents) {
        for (const std::string& line : Lines(document)) {
            for (std::size_t at = line.find("]("); at != std::string::npos; at = line.find("](", at + 1)) {
                // Ends at the anchor or the bracket, so the file is checked and the heading within
                // it isn't.
                const std::string link = line.substr(at + 2, line.find_first_of("#)", at) - at - 2);
                const bool isCode = link.find(' ') != std::string::npos; // a lambda
                if (!isCode && !exists(document.parent_path() / link))
                    wrong.push_back(document.string() + " leads to " + link);
            }
            for (const std::string& name : Quoted(line)) {
                const bool isSource = name.ends_with(".h") || name.ends_with(".cpp");
                // A name with a star is a pattern and isn't looked up. Others may be relative to
                // the document or end the path of a collected source.
                if (isSource && name.find('*') == name.npos && !exists(document.parent_path() / name) &&
                    sources.find('/' + name + '\n') == sources.npos)
                    wrong.push_back(document.string() + " names " + name);
            }
        }
    }
    EXPECT_THAT(wrong, testing::IsEmpty());
}
