#include "design_data/authoring/text/vocabulary.h"

#include "foundation/extensions/string_extensions.h"

namespace Quarvel::Design {

int Vocabulary::Id(LinkKind kind, std::string_view name) {
    if (int id = Names.IdOf(kind, name)) {
        Mentions.push_back({name, kind, id});
        return id;
    }
    std::string advice;
    double best = 0.6;
    for (const auto& [other, id] : Names.Of(kind)) {
        double similarity = StringExtensions::CalculateSimilarity(name, other);
        if (similarity <= best) continue;
        best = similarity;
        advice = fmt::format("; is {0} meant?", other);
    }
    Fail(name, fmt::format("there is no {0} named {1}{2}", KindText(kind), name, advice));
}

EntityType Vocabulary::KindNamed(std::string_view name) const {
    const Engine::EnumName* kind = DescribeEnum(EntityType{}).Find(name);
    if (!kind || kind->Value == 0) Fail(name, fmt::format("{0} is no kind of entity", name));
    return static_cast<EntityType>(kind->Value);
}

} // namespace Quarvel::Design
