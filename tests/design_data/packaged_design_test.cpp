// The design that the game comes with.
#include <gmock/gmock.h>

#include "design_data/authoring/converter.h"
#include "design_data/authoring/gaps.h"
#include "design_data/runtime/root_static.h"

using namespace Quarvel;
using namespace Quarvel::Design;

namespace {

// Holds the packaged static data to the designers' source: converting that source must reproduce
// the document exactly and leave no gaps.
TEST(PackagedDesign, TheDocumentIsWhatItsSourceConvertsTo) {
    StaticData converted = Convert(ReadSource());
    EXPECT_TRUE(Serialize(converted) == ReadPackagedDocument())
        << "content/static_data.json is stale: run tools_design_data convert";
    // Loading the converted data directly and loading it by way of its serialised text must end in
    // the same data.
    EXPECT_TRUE(Serialize(Load(converted)) == Serialize(Load(Serialize(converted))));
}

TEST(PackagedDesign, HasNoGaps) {
    Source source = ReadSource();
    EXPECT_THAT(FindGaps(Convert(source), source), testing::IsEmpty());
}

} // namespace
