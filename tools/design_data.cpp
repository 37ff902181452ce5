// The designer's tool; without words it lists its verbs. See design_data/README.md.
#include <iostream>

#include "design_data/editor/designer_tool.h"
#include "engine/scenes/assets.h"

int main(int count, char** words) {
    return Quarvel::RunDesignerTool(Engine::Assets::Root(), {words + 1, words + count}, std::cout);
}
