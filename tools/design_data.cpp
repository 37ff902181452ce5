// The designer's tool. See design_data/README.md.
//
//     build/play/tools_design_data convert      makes content/static_data.json of content/Design
#include "design_data/authoring/converter.h"
#include "engine/scenes/assets.h"

using namespace Quarvel;

int main(int count, char** words) {
    if (count != 2 || std::string_view(words[1]) != "convert") {
        fmt::print(stderr, "usage: {0} convert\n", words[0]);
        return 2;
    }
    try {
        Design::ConvertToFile(Design::SourceFolder(), Engine::Assets::Root() / "static_data.json");
    } catch (const std::exception& error) {
        fmt::print(stderr, "{0}\n", error.what());
        return 1;
    }
}
