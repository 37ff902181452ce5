/*
 * Reads hand-written JSON strictly and lays it out again for people. A file's object is split into
 * raw member texts, each of which is handed to a callback that can parse it with Read; whatever is
 * thrown on the way is logged with file and key, and the next member still gets its turn. Writing
 * goes the other way, from members to compact JSON to indented text.
 */
#include "design_data/storage/authored_json.h"

#include "engine/core/log.h"
#include "engine/core/text_files.h"
#include "engine/scenes/assets.h"

namespace Quarvel::AuthoredJson {

namespace {

namespace fs = std::filesystem;
using Engine::JsonText;

class StrictContext final : public Engine::Json::Context {
    void Follow(std::string_view text, const Engine::ReferenceType& type, void* reference) override {
        // An empty text is allowed and leaves the reference untouched.
        if (!text.empty() && !type.Lead(reference, Engine::Assets::Load(text)))
            throw std::runtime_error(fmt::format("\"{0}\" leads to no {1}", text, type.TargetName()));
    }
    void OnUnknownKey(const std::string& place) override { throw std::runtime_error(place + " is unknown"); }
};

// Builds the one-line form first and breaks it up only if depth is left, it is longer than room
// and there are members. Scalars come back exactly as they were written.
std::string LayOut(const JsonText& json, int depth, std::size_t indent, std::size_t room) {
    constexpr std::size_t Width = 120;
    bool isObject = json.Text.starts_with('{');
    if (!isObject && !json.Text.starts_with('[')) return json.Text;
    JsonMembers members;
    if (isObject) {
        members = Engine::Json::Read<JsonMembers>(json.Text);
    } else {
        for (JsonText& element : Engine::Json::Read<std::vector<JsonText>>(json.Text))
            members.emplace_back("", std::move(element));
    }
    auto join = [&](int innerDepth, const std::string& between) {
        std::vector<std::string> parts;
        for (const auto& [key, value] : members) {
            std::string head = isObject ? Engine::Json::Write(key) + ": " : "";
            // Takes off the deeper indent of 2, a comma and the key. At indent 0 a head of 6
            // characters leaves 120 - 9 = 111. The min keeps the unsigned difference from wrapping
            // when the head alone is too wide.
            std::size_t left = Width - std::min(Width, indent + 3 + head.size());
            parts.push_back(head + LayOut(value, innerDepth, indent + 2, left));
        }
        return fmt::format("{0}", fmt::join(parts, between));
    };
    // Depth 0 makes everything nested stay on one line too, whatever its length.
    std::string line = json.Text.front() + join(0, ", ") + json.Text.back();
    if (depth <= 0 || line.size() <= room || members.empty()) return line;
    std::string margin = "\n" + std::string(indent, ' ');
    return json.Text.front() + margin + "  " + join(depth - 1, "," + margin + "  ") + margin +
           json.Text.back();
}

} // namespace

std::string ReadFile(const fs::path& file) {
    if (auto text = Engine::ReadText(file)) return *std::move(text);
    throw std::runtime_error("there is no file " + file.string());
}

std::vector<std::string> FilesIn(const fs::path& root, const std::string& folder) {
    std::vector<std::string> files;
    // With an error code, a folder that can't be opened gives an empty list instead of an
    // exception.
    std::error_code missing;
    for (const auto& entry : fs::recursive_directory_iterator(root / folder, missing)) {
        if (entry.path().extension() == ".json")
            files.push_back(folder / entry.path().lexically_relative(root / folder));
    }
    // Directory order is unspecified; sorting makes the result repeatable.
    std::ranges::sort(files);
    return files;
}

void Read(const JsonText& json, const Engine::Type& type, void* value) {
    StrictContext context;
    Engine::Json::Read(json.Text, type, value, &context);
}

void At(const std::string& place, Engine::FunctionRef<void()> body) {
    try {
        body();
    } catch (const std::exception& reason) {
        Engine::Log::Error("{0}: {1}", place, reason.what());
    }
}

void EachMember(const fs::path& file, Engine::FunctionRef<void(const std::string&, const JsonText&)> body) {
    At(file.string(), [&] {
        // The inner At catches what a member throws, so the outer one reports only a file that
        // can't be read or parsed.
        for (const auto& member : Engine::Json::Read<JsonMembers>(ReadFile(file)))
            At(file.string() + ", " + member.first, [&] { body(member.first, member.second); });
    });
}

std::string LaidOut(const JsonMembers& members, int depth) {
    // A room of 0 makes the outermost object break whenever depth is above 0. With depth 1,
    // members a = [1,2] and b = {} give four lines: the brace, "a": [1, 2], then "b": {} and the
    // closing brace.
    return LayOut({Engine::Json::Write(members)}, depth, 0, 0) + "\n";
}

} // namespace Quarvel::AuthoredJson
