/*
 * Turns a design document into the tree that the game reads, and swaps in a newer one while the
 * game runs. Text is parsed, its records are cleaned, and the cosmetics caches are built last.
 * RootStatic then fills in settings that the new tree lacks, sets the old tree aside and keeps the
 * uncleaned document for serializing.
 */
#include "design_data/runtime/root_static.h"

#include "design_data/records/kinds.h"
#include "design_data/runtime/cosmetics_static_extension.h"
#include "engine/core/text_files.h"
#include "engine/json/json.h"
#include "engine/scenes/assets.h"

namespace Quarvel::Design {

using Engine::Field;
using Engine::Shape;
using Engine::Type;

static void LoadRecord(const Type& type, void* record) {
    ClearForeignFields(type, record);
    for (const Field& field : type.Record().Fields) {
        if (!IsOperand(field)) continue;
        // Null means that the rule is absent already, so there is no kind to ask for.
        const void* rule = Held(*field.Type, field.In(record));
        if (rule && KindsOf(*field.Type->Element)->CodeOf(rule) == 0) field.Type->Clear(field.In(record));
    }
}

StaticData Load(StaticData document) {
    EachRecord(Engine::TypeOf<StaticData>, &document,
               [](const Type& type, void* record) { LoadRecord(type, record); });
    // The caches have to be built from cleaned records, so this follows the walk.
    CosmeticsStaticExtension::InitCosmeticsCaches(document);
    return document;
}

StaticData Load(std::string_view text) {
    return Load(Engine::Json::Read<StaticData>(text));
}

std::string Serialize(const StaticData& document) {
    return Engine::Json::Write(document, Engine::Json::Defaults::LeaveOut);
}

std::string ReadPackagedDocument() {
    std::filesystem::path path = Engine::Assets::Root() / "static_data.json";
    if (auto text = Engine::ReadText(path)) return *std::move(text);
    throw std::runtime_error(fmt::format("The design data {0} can't be read", path.string()));
}

static void KeepAbsentSettings(const StaticData& before, StaticData& now) {
    for (const Field& section : StaticData::DescribeRecord().Fields) {
        for (const Field& field : section.Type->Record().Fields) {
            void* settings = field.In(section.In(&now));
            // Only optional fields that stand directly in a section are carried over, not those
            // deeper down.
            if (field.Type->Shape == Shape::Optional && !Held(*field.Type, settings))
                Engine::CopyValue(*field.Type, field.In(section.In(&before)), settings, [](auto&, void*) {});
        }
    }
}

void RootStatic::Init(std::string_view text) {
    Init(Engine::Json::Read<StaticData>(text));
}

void RootStatic::Init(StaticData document) {
    StaticData data = Load(document);
    // Reads the old tree, so it has to come before the exchange.
    KeepAbsentSettings(_data, data);
    // Moving the old tree leaves what its containers hold on the heap at the same addresses, and a
    // deque doesn't move earlier trees when it grows. Each call adds one tree and none is dropped.
    _retired.push_back(std::exchange(_data, std::move(data)));
    _document = std::move(document);
}

} // namespace Quarvel::Design
