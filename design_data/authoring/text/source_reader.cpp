/*
 * Turns the files of a design into records and graphs in two passes. The first declares each
 * file's names with their ids; the second reads the values and the bodies of rules, where a name
 * may come from any file. The second runs only when no file broke off in the first. Each file
 * gathers its mistakes in its own `Words`, where `Attempt` ends just the failed step, and the
 * constructor hands them over together at the end. `_declared` and `Result.Graphs` are matched by
 * index, so both must grow in the same order.
 */
#include "design_data/authoring/text/source_reader.h"

#include <cstring>
#include <set>

#include "design_data/authoring/text/rule_reader.h"
#include "design_data/records/collections.h"
#include "engine/json/json.h"

namespace Quarvel::Design {

using Engine::Field;
using Engine::Shape;
using Engine::Type;
using Engine::TypeOf;

namespace {

/// Reads records from their trees, with names for ids and with short texts for rules and small records.
struct TreeReader {
    /// `names` is what the integers, or a map's keys, are ids of.
    void Read(const JsonTree& json, const Type& type, void* value, std::optional<LinkKind> names = {}) {
        if (type.Shape == Shape::Record) return ReadRecord(json, type, value);
        if (type.Shape == Shape::Map) return ReadMap(json, type, value, names);
        if (type.Shape == Shape::Optional) {
            // A null leaves the optional as it was; any other value is read like one element of a
            // list.
            if (json.Span != "null") Add(json, type, value, names);
        } else if (type.Shape == Shape::List) {
            if (!json.IsArray()) Expected("an array", json);
            // Each element has its own attempt, so a bad one doesn't hide the mistakes in those
            // after it.
            for (const JsonTree& element : json.Children)
                Words.Attempt([&] { Add(element, type, value, names); });
        } else if (names && json.IsText()) {
            *static_cast<int*>(value) = Words.Id(*names, json.Inside());
        } else if (type.Shape == Shape::Enum && json.IsArray()) {
            // Flags are joined with or: names with the values 1 and 4 give 5.
            for (const JsonTree& flag : json.Children)
                *static_cast<int*>(value) |= Scalar<int>(flag, type);
        } else {
            ReadScalar(json.Span, json.Span, type, value);
        }
    }

    template<class T>
    T Scalar(const JsonTree& json, const Type& type = TypeOf<T>) {
        T value{};
        ReadScalar(json.Span, json.Span, type, &value);
        return value;
    }

    const std::vector<JsonTree>& Members(const JsonTree& json) {
        if (!json.IsObject()) Expected("an object", json);
        return json.Children;
    }

    [[noreturn]] void Expected(std::string_view what, const JsonTree& json) {
        Words.Fail(json.Span, fmt::format("expected {0}, found {1}", what,
                                          json.Span.substr(0, json.Children.empty() ? 40 : 1)));
    }

    void UnknownKey(const JsonTree& member, std::string_view owner,
                    const std::vector<std::string_view>& known = {}) {
        Words.Attempt([&] {
            Words.Fail(member.Key, fmt::format("{0} has no \"{1}\"{2}", owner, member.Key,
                                               Suggestion(member.Key, known)));
        });
    }

    // Serves lists and optionals, which have no keys, so the callback that would fill in a key
    // does nothing.
    void Add(const JsonTree& json, const Type& type, void* holder, std::optional<LinkKind> names) {
        type.Add(
            holder, [](void*) {}, [&](void* element) { Read(json, *type.Element, element, names); });
    }

    void ReadRecord(const JsonTree& json, const Type& type, void* record, std::string_view otherKey = {}) {
        const Engine::Record& table = type.Record();
        if (json.IsText()) {
            bool isRoot = &type == &TypeOf<ConditionRoot> || &type == &TypeOf<FormulaRoot> ||
                          &type == &TypeOf<ImpactRoot>;
            // A text for a root is read as its first field; other records give the text to the
            // rule reader.
            if (isRoot) return Read(json, *table.Fields[0].Type, table.Fields[0].In(record));
            return RuleReader(Words, Params).ReadText(json.Inside(), type, record);
        }
        const std::vector<JsonTree>& members = Members(json);
        const KindTable* kinds = KindsOf(type);
        bool isKindRead = true;
        // In the order of the fields: a kind is read before the names that are of it.
        for (const Field& field : table.Fields) {
            const JsonTree* member = json.Member(field.Key);
            if (!member) continue;
            bool isRead = Words.Attempt(
                [&] { Read(*member, *field.Type, field.In(record), KindOfIds(type, record, field)); });
            // Without a known entity type, ids in later fields would be looked up under the wrong
            // kind and give mistakes that aren't there.
            if (!isRead && field.Type == &TypeOf<EntityType>) return;
            if (kinds && &field == kinds->Discriminator) isKindRead = isRead;
        }
        // A kind that failed to read can't tell which keys belong to it, so the form is then asked
        // for without the record.
        RecordForm form = FormOf(type, isKindRead ? record : nullptr);
        for (const JsonTree& member : members)
            if (member.Key != otherKey && std::ranges::count(form.Keys, member.Key) == 0)
                UnknownKey(member, form.Name, form.Keys);
    }

    void ReadMap(const JsonTree& json, const Type& type, void* map, std::optional<LinkKind> names) {
        // Holds ids, not texts, so a name and the number of the same entity count as one key
        // twice.
        std::set<int> keys;
        for (const JsonTree& member : Members(json)) {
            Words.Attempt([&] {
                int key = 0;
                ReadKey(member.Key, *type.Key, key, names);
                if (!keys.insert(key).second)
                    Words.Fail(member.Key, fmt::format("the key \"{0}\" comes twice", member.Key));
                // The key is copied as an int, so the map's key type must have that size. `names`
                // ends here: it is for the keys, not for the elements.
                type.Add(
                    map, [&](void* place) { std::memcpy(place, &key, sizeof(key)); },
                    [&](void* element) { Read(member, *type.Element, element); });
            });
        }
    }

    // A key such as "12" or "-3" is read as a number even where names are expected. "Fire" is
    // looked up if there are `names`; otherwise it gets quotes and is read as a JSON text, which
    // suits enum keys.
    void ReadKey(std::string_view text, const Type& type, int& key, std::optional<LinkKind> names) {
        bool isNumber = text.find_first_not_of("-0123456789") == text.npos;
        if (names && !isNumber)
            key = Words.Id(*names, text);
        else
            ReadScalar(text, isNumber ? std::string(text) : fmt::format("\"{0}\"", text), type, &key);
    }

    // `at` is the place a mistake points to and `text` is what gets parsed; they differ for a
    // map's key, which may need quotes first.
    void ReadScalar(std::string_view at, std::string_view text, const Type& type, void* value) {
        try {
            // The result is dropped: the call counts only for the exception it may throw, whose
            // message the first handler passes on whole.
            if (type.Enum && text.starts_with('"')) ValueNamed(type.Enum(), text.substr(1, text.size() - 2));
            Engine::Json::Read(text, type, value);
        } catch (const std::invalid_argument& mistake) {
            Words.Fail(at, mistake.what());
        } catch (const Engine::Json::Error& error) {
            std::string_view reason = error.what();
            Words.Fail(at, fmt::format("{0} doesn't fit: {1}", at.substr(0, 40),
                                       reason.substr(reason.find(": ") + 2)));
        }
    }

    Vocabulary& Words;
    std::span<const GraphParam> Params;
};

/// Shared rules are named by nothing that is stored, so their ids follow from their names.
int IdOfRuleName(std::string_view name) {
    // A 32-bit FNV-1a hash, which relies on unsigned arithmetic wrapping around. Changing any step
    // gives new ids to all rules that have none stored.
    std::uint32_t hash = 2166136261;
    for (unsigned char c : name)
        hash = (hash ^ c) * 16777619;
    // The id lies between 100000000 and 999999999, so it fits an int. An empty name leaves
    // 2166136261, whose remainder is 366136261, which gives 466136261.
    return static_cast<int>(100000000 + hash % 900000000);
}

// A node names its kind but not its language, so the kinds of the three languages are searched and
// the first match wins. `Expected` never returns, so no path ends without a result.
ControllerType LanguageOfNode(TreeReader& reader, const JsonTree& node) {
    const JsonTree* kind = node.Member("template_id");
    if (!kind) reader.Expected("a node with a \"template_id\"", node);
    for (auto language : {ControllerType::Impact, ControllerType::Formula, ControllerType::Condition})
        for (const KindTable::Row& row : KindsOf(NodeTypeOf(language))->Rows)
            if (kind->IsText() && row.Name == kind->Inside()) return language;
    reader.Expected("the name of a kind of node", *kind);
}

} // namespace

std::string FileOfSection(const Field& section) {
    return fmt::format("{0}.jsonc", section.Name.substr(0, section.Name.rfind("Static")));
}

bool IsGraphSection(const Field& section) {
    return section.Type == &TypeOf<ControllerElementsStatic>;
}

SourceReader::SourceReader(const SourceFiles& files, Read what) {
    // First all names, so that anything may name anything.
    bool areNamesKnown = true;
    for (const auto& [path, text] : files) {
        // `Files` is a deque, so the pointers to files and into their trees that `_declared` takes
        // stay good while more files are added.
        File& file = Files.emplace_back(File{{Result.Names, {path.generic_string(), text}}});
        // `&=` doesn't short-circuit, so each file's names are tried even after another file has
        // failed.
        areNamesKnown &= file.Words.Attempt([&] { DeclareNames(file, path); });
    }
    // With names missing, correct links would be reported as unknown. A file that broke off may
    // also have added a graph without its entry in `_declared`, and the indexes would no longer
    // match.
    if (areNamesKnown && what == Read::All) ReadRecords();

    std::vector<std::string> mistakes;
    for (File& file : Files)
        std::ranges::move(file.Words.Mistakes, std::back_inserter(mistakes));
    Refuse(mistakes);
}

void SourceReader::DeclareNames(File& file, const std::filesystem::path& path) {
    if (path.extension() == ".rules") return DeclareRules(file);
    file.Tree = ParseJsonTree(file.Words.File);
    for (const Field& section : StaticData::DescribeRecord().Fields)
        if (path == FileOfSection(section)) file.Section = &section;
    if (path == DropdownsFile)
        DeclareDropdowns(file);
    else if (!file.Section)
        file.Words.Fail(file.Tree.Span, "the design has no section of this file's name");
    else if (IsGraphSection(*file.Section))
        DeclareGraphs(file);
    else
        DeclareEntities(file);
}

void SourceReader::ReadRecords() {
    for (File& file : Files)
        if (file.Section && !IsGraphSection(*file.Section))
            file.Words.Attempt([&] {
                TreeReader{file.Words}.Read(file.Tree, *file.Section->Type, file.Section->In(&Result.Data));
            });
    for (std::size_t i = 0; i < _declared.size(); i++)
        _declared[i].In->Words.Attempt([&] { ReadGraph(_declared[i], Result.Graphs[i]); });
}

// When an id is refused, the mistake is noted and the name is declared again with a spare id,
// counted down from the largest int. If two names claim 7, the second gets 2147483647 and links to
// it still resolve. The noted mistake keeps such a result from being used.
void SourceReader::Declare(File& file, LinkKind kind, std::string_view name, int id) {
    try {
        Result.Names.Add(kind, std::string(name), id);
    } catch (const std::invalid_argument& error) {
        file.Words.Attempt([&] { file.Words.Fail(name, error.what()); });
        // The links to it aren't to blame, so that they find something.
        try {
            Result.Names.Add(kind, std::string(name), _spareId--);
        } catch (const std::invalid_argument&) {
            // It is the name that is wrong, or taken.
        }
    }
}

void SourceReader::DeclareDropdowns(File& file) {
    TreeReader reader{file.Words};
    for (const JsonTree& list : reader.Members(file.Tree)) {
        const Engine::EnumName* kind = DescribeEnum(DropdownType{}).Find(list.Key);
        if (!kind) {
            reader.UnknownKey(list, "The interface");
            continue;
        }
        for (const JsonTree& entry : reader.Members(list))
            Declare(file, static_cast<DropdownType>(kind->Value), entry.Key, reader.Scalar<int>(entry));
    }
}

void SourceReader::DeclareEntities(File& file) {
    TreeReader reader{file.Words};
    for (const Collection& collection : Collections()) {
        const JsonTree* entities = file.Tree.Member(collection.Member->Key);
        if (collection.Section != file.Section || !entities) continue;
        for (const JsonTree& entity : reader.Members(*entities)) {
            const JsonTree* id = entity.Member("id");
            // An entity without an id is declared under 0; its record is read only in the second
            // pass.
            Declare(file, collection.Kind, entity.Key, id ? reader.Scalar<int>(*id) : 0);
        }
    }
}

Graph& SourceReader::DeclareGraph(File& file, ControllerType language, std::string_view name, int id) {
    Declare(file, language, name, id);
    // The result isn't used. The lookup has to follow `Declare`, as the name must be known by
    // then.
    file.Words.Id(language, name);
    return Result.Graphs.emplace_back(Graph{language, id, std::string(name), file.Words.File.Place(name)});
}

// A rule is its language, a name, parameters in brackets if it has any, an equals sign unless it
// is an impact, and a body. The body is only parsed here, not resolved, since it may use names
// declared further on. A mistake in the grammar breaks off the rest of the file.
void SourceReader::DeclareRules(File& file) {
    Tokens tokens(file.Words.File, file.Words.File.Text);
    while (!tokens.AtEnd()) {
        const Engine::EnumName* word = DescribeEnum(ControllerType{}).Find(tokens.Peek().Text);
        if (!word) tokens.Unexpected("condition, formula or impact");
        tokens.Next();
        auto language = static_cast<ControllerType>(word->Value);
        std::string_view name = tokens.Name();
        if (RuleReader::IsKind(NodeTypeOf(language), name))
            file.Words.Fail(name, fmt::format("{0} is a word of the language", name));
        Graph& graph = DeclareGraph(file, language, name, IdOfRuleName(name));

        if (tokens.Take("(")) {
            do {
                // Parameters are numbered from 1, as the size is taken before the new one is
                // added.
                GraphParam& param =
                    graph.Params.emplace_back(GraphParam{static_cast<int>(graph.Params.size()) + 1});
                // In "(Window a, b c, d)" the first is told by its word and the second by a name
                // that follows a name; the third has neither and keeps the default type.
                if (tokens.Take("Window")) {
                    param.Type = ParamType::Window;
                } else if (tokens.Peek(1).Type == Token::Kind::Name) {
                    param.Type = ParamType::Link;
                    param.EntityType = file.Words.KindNamed(tokens.Name());
                }
                param.Description = tokens.Name();
            } while (tokens.Take(","));
            tokens.Expect(")");
        }
        if (language != ControllerType::Impact) tokens.Expect("=");
        _declared.push_back(
            {&file, language == ControllerType::Impact ? ParseBlock(tokens) : ParseExpression(tokens)});
    }
}

void SourceReader::DeclareGraphs(File& file) {
    TreeReader reader{file.Words};
    for (const JsonTree& list : reader.Members(file.Tree)) {
        const Field* member = file.Section->Type->Record().Find(list.Key);
        if (!member) {
            reader.UnknownKey(list, file.Section->Name);
            continue;
        }
        auto language = std::get<ControllerType>(*KindOfLink(*member->Type->Key));
        for (const JsonTree& json : reader.Members(list)) {
            for (const JsonTree& part : reader.Members(json))
                if (part.Key != "id" && part.Key != "params" && part.Key != "nodes")
                    reader.UnknownKey(part, "A graph");
            const JsonTree* id = json.Member("id");
            Graph& graph =
                DeclareGraph(file, language, json.Key, id ? reader.Scalar<int>(*id) : IdOfRuleName(json.Key));
            if (const JsonTree* params = json.Member("params"))
                reader.Read(*params, TypeOf<decltype(graph.Params)>, &graph.Params);
            // Points into the file's tree. It is null when the graph has no "nodes", and the graph
            // then stays empty.
            _declared.push_back({&file, {}, json.Member("nodes")});
        }
    }
}

void SourceReader::ReadGraph(const Declared& declared, Graph& graph) {
    if (declared.Body) {
        // A written rule becomes a graph of one node, whose record the whole phrase fills.
        Rule& rule = graph.Nodes.emplace_back(GraphNode{RuleOf(graph.Type)}).Rule;
        RuleReader(declared.In->Words, graph.Params)
            .Read(declared.Body, NodeTypeOf(graph.Type), NodeOf(rule));
    }
    if (!declared.Nodes) return;
    TreeReader reader{declared.In->Words, graph.Params};
    if (!declared.Nodes->IsArray()) reader.Expected("an array", *declared.Nodes);
    for (const JsonTree& json : declared.Nodes->Children) {
        ControllerType language = LanguageOfNode(reader, json);
        GraphNode& node = graph.Nodes.emplace_back(GraphNode{RuleOf(language)});
        // "ports" isn't a field of the record but is read just below, so it mustn't be reported as
        // unknown.
        reader.ReadRecord(json, NodeTypeOf(language), NodeOf(node.Rule), "ports");
        if (const JsonTree* ports = json.Member("ports"))
            for (const JsonTree& port : reader.Members(*ports))
                reader.Read(port, TypeOf<std::vector<int>>, &node.Ports[std::string(port.Key)]);
    }
}

} // namespace Quarvel::Design
