// Turns the names in a file into ids, and remembers where each stood, so that it can be renamed there.
#pragma once

#include "design_data/authoring/names.h"
#include "design_data/authoring/text/tokens.h"

namespace Quarvel::Design {

struct Mention {
    std::string_view At;
    LinkKind Kind;
    int Id;
};

struct Vocabulary {
    bool Knows(LinkKind kind, std::string_view name) const { return Names.IdOf(kind, name) != 0; }
    /// Throws for an unknown name, and suggests a like one.
    int Id(LinkKind kind, std::string_view name);
    /// Throws for what is no kind of entity.
    EntityType KindNamed(std::string_view name) const;
    /// Notes a mistake, so that the reading can go on and tell the others, too.
    bool Attempt(Engine::FunctionRef<void()> read);
    [[noreturn]] void Fail(std::string_view at, std::string_view message) const { File.Fail(at, message); }

    const NameTable& Names;
    SourceText File;
    std::vector<Mention> Mentions;
    std::vector<std::string> Mistakes;
};

} // namespace Quarvel::Design
