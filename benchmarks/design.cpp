// How long the packaged design takes to load and to convert, and what damaged copies of it do.
#include <functional>

#include "benchmarks/measure.h"
#include "design_data/authoring/converter.h"
#include "design_data/runtime/root_static.h"
#include "engine/json/json.h"
#include "tests/support/mutations.h"

using namespace Quarvel::Design;

namespace {

/// A crash or a hang shows by itself.
template<class Refusal>
void ReportDamaged(const std::string& what, int count, const std::function<void()>& read) {
    // What throws nothing counts as read: of 10000 runs with 9000 refused and 10 failed otherwise,
    // the first figure is 990.
    int refused = 0, otherwise = 0;
    for (int i = 0; i < count; i++) {
        try {
            read();
        } catch (const Refusal& refusal) {
            // A refusal names its place when its message holds a colon and a space. One without
            // counts among the failures but isn't printed, unlike other exceptions.
            bool hasPlace = std::string_view(refusal.what()).find(": ") != std::string_view::npos;
            (hasPlace ? refused : otherwise)++;
        } catch (const std::exception& error) {
            fmt::print(stderr, "{0}\n", error.what());
            otherwise++;
        }
    }
    fmt::print("damaged-{0}-read {1} {0}\n", what, count - refused - otherwise);
    fmt::print("damaged-{0}-refused {1} {0}\n", what, refused);
    fmt::print("damaged-{0}-failed-without-place {1} {0}\n", what, otherwise);
}

} // namespace

int main() {
    std::string document = ReadPackagedDocument();
    // The second argument divides the nanoseconds of a run, so 1e6 gives milliseconds.
    Report("load", Measure(20, 1e6, [&] { RootStatic root(document); }), "ms");
    Report("convert", Measure(5, 1e6, [] { Serialize(Convert(ReadSource())); }), "ms");
    Report("names", Measure(5, 1e6, [] { ReadNames(); }), "ms");

    Engine::Random::Generator random(1);
    ReportDamaged<Engine::Json::Error>("documents", 10000, [&] { Load(Tests::Mutated(document, random)); });

    const SourceFiles packaged = ReadSourceFiles(SourceFolder());
    ReportDamaged<SourceError>("sources", 3000, [&] {
        // Each run damages a fresh copy, so that damage doesn't add up and the files are read from
        // the disk only once.
        SourceFiles files = packaged;
        std::string& text = std::next(files.begin(), random.Next(static_cast<int>(files.size())))->second;
        text = Tests::Mutated(text, random);
        // Counts as read only if what the converter makes of the damaged files loads, too.
        Load(Serialize(Convert(ReadSource(files))));
    });
}
