// The part of RuleReader that fills any record by its table of kinds.
#include <cstring>

#include "design_data/authoring/text/rule_reader.h"
#include "design_data/records/collections.h"
#include "engine/core/parse_number.h"

namespace Quarvel::Design {

using Engine::Field;
using Engine::Shape;
using Engine::Type;
using Engine::TypeOf;
using Form = Phrase::Form;

// A leading number is taken off before parsing when the type has an amount field, so "100 Coins"
// is read as the count 100 and then the phrase Coins. With no number the count stays an empty
// view, and the later tests look at that.
void RuleReader::ReadText(std::string_view text, const Type& type, void* record) {
    Tokens tokens(_words.File, text);
    const Field* amount = type.Record().Find("amount");
    std::string_view count;
    if (amount && tokens.Peek().Type == Token::Kind::Number) count = tokens.Next().Text;
    if (!count.empty()) Read({Form::Number, count}, *amount->Type, amount->In(record));
    Read(&type == &TypeOf<ImpactNode> ? ParseStatements(tokens) : ParseExpression(tokens), type, record);
    // Whether an amount is allowed depends on the kind of the record, so this check has to wait
    // until Read has filled it.
    if (RecordForm form = FormOf(type, record); !count.empty() && !std::ranges::count(form.Keys, "amount"))
        _words.Fail(count, fmt::format("{0} has no \"amount\"", form.Name));
    if (!tokens.AtEnd()) tokens.Unexpected("the end");
}

// The type picks the way to fill the value, and the order of the tests matters. Rule nodes are
// records too, so they come before Shape::Record, and links written as bare names come before
// plain integers. The branches below Fits rely on the form it has checked.
void RuleReader::Read(const Phrase& phrase, const Type& type, void* value) {
    std::optional<LinkKind> link = KindOfLink(type);
    auto readInto = [&](const Phrase& part) {
        type.Add(
            value, [](void*) {}, [&](void* element) { Read(part, *type.Element, element); });
    };
    if (&type == &TypeOf<ConditionNode>) {
        *static_cast<ConditionNode*>(value) = Condition(phrase);
    } else if (&type == &TypeOf<FormulaNode>) {
        *static_cast<FormulaNode*>(value) = Formula(phrase);
    } else if (&type == &TypeOf<ImpactNode>) {
        *static_cast<ImpactNode*>(value) = Impact(phrase);
    } else if (type.Shape == Shape::Record) {
        ReadRecord(phrase, type, value);
    } else if (type.Shape == Shape::Optional) {
        readInto(phrase);
    } else if (link && phrase.Shape == Form::Name) {
        // The one way to hand a window to a shared condition: the node then holds which parameter it is.
        int parameter = *link == LinkKind(DropdownType::WindowId) ? ParameterOf(phrase) : 0;
        *static_cast<int*>(value) = parameter ? parameter : _words.Id(*link, phrase.At);
    } else if (type.Shape == Shape::Integer && type.Size == sizeof(int)) {
        *static_cast<int*>(value) = Whole(phrase);
    } else if (!Fits(phrase, type)) {
        Expected("another kind of value", phrase);
    } else if (type.Shape == Shape::List) {
        std::ranges::for_each(phrase.Parts, readInto);
    } else if (type.Shape == Shape::Enum) {
        auto number = static_cast<int>(type.Enum().Find(phrase.At)->Value);
        std::memcpy(value, &number, sizeof(number));
    } else if (type.Shape == Shape::Bool) {
        *static_cast<bool*>(value) = phrase.At == "true";
    } else if (type.Shape == Shape::Text) {
        *static_cast<std::string*>(value) = phrase.At.substr(1, phrase.At.size() - 2);
    } else if (std::optional<double> number = ConstantOf(phrase); !number) {
        // Fits lets through members and both kinds of minus, so phrases without a constant value,
        // such as this.Name or 5 - 2, are caught here.
        Expected("a number", phrase);
    } else if (type.Size == sizeof(float)) {
        *static_cast<float*>(value) = static_cast<float>(*number);
    } else {
        *static_cast<double*>(value) = *number;
    }
}

bool RuleReader::Fits(const Phrase& phrase, const Type& type) const {
    bool isName = phrase.Shape == Form::Name;
    if (std::optional<LinkKind> link = KindOfLink(type))
        return isName && (_words.Knows(*link, phrase.At) ||
                          (*link == LinkKind(DropdownType::WindowId) && ParameterOf(phrase)));
    switch (type.Shape) {
    case Shape::Optional:
        return Fits(phrase, *type.Element);
    case Shape::Record:
        // An impact takes a block and nothing else, and the other records take whatever is not a
        // block. A condition field and a formula field therefore look alike here, and the order of
        // fields in a row decides between them.
        return (&type == &TypeOf<ImpactNode>) == (phrase.Shape == Form::Block);
    case Shape::List:
        return phrase.Shape == Form::List;
    case Shape::Enum:
        return isName && type.Enum().Find(phrase.At);
    case Shape::Bool:
        return isName && (phrase.At == "true" || phrase.At == "false");
    case Shape::Text:
        return phrase.Shape == Form::Quoted;
    case Shape::Integer:
    case Shape::Float:
        return phrase.Shape == Form::Number || phrase.Shape == Form::Member || phrase.Is("-");
    default:
        return false;
    }
}

/// The kinds of a language go without its name: ConditionHero is Hero, DeltaPurposeFormula is DeltaPurpose.
static const KindTable::Row* RowNamed(const Type& type, std::string_view name) {
    // Both word orders are tried: in the language Formula, Cost matches FormulaCost and
    // CostFormula. For a record that is not a rule node the prefix is empty, and both strings are
    // the plain name. The type must have a table of kinds.
    std::string_view language = IsRuleNode(type) ? type.Record().Name : "";
    language = language.substr(0, language.find("Node"));
    std::string before = fmt::format("{0}{1}", language, name), after = fmt::format("{1}{0}", language, name);
    for (const KindTable::Row& row : KindsOf(type)->Rows)
        if (row.Name == before || row.Name == after) return &row;
    return nullptr;
}

bool RuleReader::IsKind(const Type& type, std::string_view name) {
    return RowNamed(type, name) != nullptr;
}

// The kind is written first, then the arguments in their order. One without a key takes the next
// field it fits, and a field passed over can then be reached by key alone. With an enum, a number
// and a text as fields, Kind(5, "a") skips the enum, puts 5 in the number and "a" in the text. A
// key does not move the place where the search goes on.
void RuleReader::ReadKind(const Phrase& call, const Type& type, void* record) {
    const KindTable& kinds = *KindsOf(type);
    const KindTable::Row* row = RowNamed(type, call.At);
    if (!row) _words.Fail(call.At, fmt::format("{0} means nothing here", call.At));
    std::memcpy(kinds.Discriminator->In(record), &row->Code, sizeof(row->Code));

    auto next = row->Fields.begin();
    for (const Phrase& argument : call.Parts) {
        const Field* field = nullptr;
        if (argument.Key.empty()) {
            next = std::find_if(next, row->Fields.end(),
                                [&](const Field* other) { return Fits(argument, *other->Type); });
            if (next == row->Fields.end())
                _words.Fail(argument.At, fmt::format("{0} has no use for {1} here", call.At, argument.At));
            field = *next++;
        } else {
            field = type.Record().Find(argument.Key);
            if (!field || field == kinds.Discriminator || !kinds.Uses(row, *field))
                _words.Fail(argument.Key, fmt::format("{0} has no \"{1}\"", call.At, argument.Key));
        }
        Read(argument, *field->Type, field->In(record));
        // A calculated id also sets the type of the id, so the text need not say it. A record with
        // calculate_id must have entity_id_type as well.
        if (field->Key == "calculate_id")
            *static_cast<EntityIdType*>(type.Record().Find("entity_id_type")->In(record)) =
                EntityIdType::Calculate;
    }
}

void RuleReader::ReadRecord(const Phrase& phrase, const Type& type, void* record) {
    if (&type == &TypeOf<LinkEntity>) {
        IndexEntity entity = EntityOf(phrase);
        *static_cast<LinkEntity*>(record) = {entity.Kind, entity.Id};
        return;
    }
    // The collection stores one kind for all its ids. The first part sets it and the later ones
    // must match, so [Hero.A, Hero.B] is read, but a second part of another kind fails. An empty
    // list leaves the record as it was.
    if (&type == &TypeOf<LinkEntityCollection> && phrase.Shape == Form::List) {
        auto& links = *static_cast<LinkEntityCollection*>(record);
        for (const Phrase& part : phrase.Parts) {
            IndexEntity entity = EntityOf(part);
            if (!links.Entities.empty() && entity.Kind != links.EntityType)
                Expected("entities of one kind", part);
            links.EntityType = entity.Kind;
            links.Entities.push_back(entity.Id);
        }
        return;
    }
    const KindTable* kinds = KindsOf(type);
    if (!kinds) Expected("an object", phrase);
    // A kind may be named without brackets, and its name wins over an entity called the same. The
    // test of kinds above must come first, because RowNamed reads the table.
    if (phrase.Shape == Form::Call || RowNamed(type, phrase.At)) return ReadKind(phrase, type, record);

    // An entity alone chooses the kind that begins with a link to it.
    std::optional<LinkKind> said;
    if (phrase.Shape == Form::Member) said = _words.KindNamed(phrase.Parts[0].At);
    if (said && &type == &TypeOf<TutorialContext>) {
        IndexEntity entity = EntityOf(phrase);
        *static_cast<TutorialContext*>(record) = {TutorialContextType::EntityTutorialContext,
                                                  LinkEntity{entity.Kind, entity.Id}};
        return;
    }
    // The first row that matches wins. Kind.Name asks for a row whose first field links to that
    // kind, a bare name for one whose first link knows the name. The kind and the link are all
    // that is written, so an amount from ReadText stays.
    for (const KindTable::Row& row : kinds->Rows) {
        std::optional<LinkKind> link = row.Fields.empty() ? std::nullopt : KindOfLink(*row.Fields[0]->Type);
        if (!link || (said ? said != link : phrase.Shape != Form::Name || !_words.Knows(*link, phrase.At)))
            continue;
        std::memcpy(kinds->Discriminator->In(record), &row.Code, sizeof(row.Code));
        *static_cast<int*>(row.Fields[0]->In(record)) = _words.Id(*link, phrase.At);
        return;
    }
    _words.Fail(phrase.At, fmt::format("{0} makes no {1}", phrase.At, type.Record().Name));
}

IndexEntity RuleReader::EntityOf(const Phrase& phrase) {
    if (phrase.Shape != Form::Member || phrase.Parts[0].Shape != Form::Name) Expected("Kind.Name", phrase);
    EntityType kind = _words.KindNamed(phrase.Parts[0].At);
    return {kind, _words.Id(kind, phrase.At)};
}

// No value means that the phrase is not a constant, which some callers accept; a number that
// cannot be parsed fails at once. A minus counts when it stands right before a number: -5 has a
// value, 0 - 5 has none.
std::optional<double> RuleReader::ConstantOf(const Phrase& phrase) {
    if (phrase.Is("-") && phrase.Parts.size() == 1 && phrase.Parts[0].Shape == Form::Number)
        return -*ConstantOf(phrase.Parts[0]);
    if (phrase.Shape == Form::Member) {
        std::string_view owner = phrase.Parts[0].At;
        if (owner == "this" || owner == "temp") return {};
        return owner == "Window" ? _words.Id(DropdownType::WindowId, phrase.At) : EntityOf(phrase).Id;
    }
    if (phrase.Shape != Form::Number) return {};
    auto number = Engine::ParseNumber<double>(phrase.At);
    if (!number) Expected("a number", phrase);
    return number;
}

int RuleReader::Whole(const Phrase& phrase) {
    std::optional<double> number = ConstantOf(phrase);
    // The bound is tested on the absolute value, so whole numbers from -2147483647 to 2147483647
    // pass, while 2.5, 2147483648 and -2147483648 fail. This keeps the cast below within the range
    // of int.
    if (!number || *number != std::trunc(*number) || std::abs(*number) > std::numeric_limits<int>::max())
        Expected("a whole number or Kind.Name", phrase);
    return static_cast<int>(*number);
}

void RuleReader::Expected(std::string_view what, const Phrase& phrase) const {
    _words.Fail(phrase.At, fmt::format("expected {0}, found {1}", what, phrase.At));
}

} // namespace Quarvel::Design
