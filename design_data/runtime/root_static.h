// From the document to the tree that the game reads.
#pragma once

#include "design_data/records/static_data.h"

namespace Quarvel::Design {

/// Makes a record of the document ready to be read: what a record's kind doesn't use is cleared, and a rule
/// of kind 0 inside another record is absent. Ids are not checked.
StaticData Load(StaticData document);
/// Throws Engine::Json::Error, with the place, for a text that is no such document.
StaticData Load(std::string_view text);

/// The compact text that is packaged and sent.
std::string Serialize(const StaticData& document);
/// The packaged text, content/static_data.json. Throws when there is none.
std::string ReadPackagedDocument();

/// The design data of a running game, for client and server alike. It can be given a newer document.
class RootStatic {
public:
    RootStatic() = default;
    explicit RootStatic(std::string_view text) { Init(text); }
    RootStatic(const RootStatic&) = delete;

    /// The same object for the root's whole life, and so are its sections.
    const StaticData& Data() const { return _data; }

    /// Entities that were handed out before stay readable, and settings that the new document lacks stay as
    /// they were. A text that can't be read changes nothing.
    void Init(std::string_view text);
    void Init(StaticData document);

    /// The last document, with all that loading has dropped.
    std::string GetSerializeData() const { return Serialize(_document); }

private:
    StaticData _document;
    StaticData _data;
    std::deque<StaticData> _retired;
};

} // namespace Quarvel::Design
