/*
 * Splits a line into words once, in the constructor, then hands them out through a position that
 * only moves forward. The Try methods and Accept leave the position alone when the word doesn't
 * fit, so a caller can test one reading after another. Next, Number and ExpectEnd throw instead.
 */
#include "engine/motion/words.h"

#include <fmt/format.h>

#include "engine/core/parse_number.h"

namespace Engine {

Words::Words(std::string_view line) {
    for (size_t start; (start = line.find_first_not_of(' ')) != line.npos;) {
        bool isQuoted = line[start] == '\'';
        line.remove_prefix(start + isQuoted);
        // A quote that isn't closed runs to the end of the line; two quotes in a row give an empty
        // word.
        size_t end = std::min(line.find(isQuoted ? '\'' : ' '), line.size());
        _words.emplace_back(line.substr(0, end));
        line.remove_prefix(std::min(end + 1, line.size()));
    }
}

std::string Words::Next() {
    if (AtEnd()) throw std::runtime_error("it ends too early");
    return _words[_next++];
}

bool Words::Accept(std::string_view word) {
    if (AtEnd() || Peek() != word) return false;
    _next++;
    return true;
}

std::optional<float> Words::TryNumber() {
    auto number = ParseNumber<float>(Peek());
    if (number) _next++;
    return number;
}

float Words::Number() {
    if (auto number = TryNumber()) return *number;
    // At the end of the line Next throws its own message first.
    throw std::runtime_error(Next() + " is no number");
}

std::vector<std::string> Words::Rest() {
    return {_words.begin() + std::exchange(_next, _words.size()), _words.end()};
}

void Words::ExpectEnd() const {
    if (!AtEnd()) throw std::runtime_error(fmt::format("{} means nothing here", Peek()));
}

SceneObject* Words::Find(std::string_view path, SceneObject& here) {
    // The top of the file is no longer known where a copy is used.
    if (!path.starts_with('.'))
        throw std::runtime_error(fmt::format("{} is no path that starts with a dot", path));
    bool isOptional = path.ends_with('?');
    // For .Arm? the lookup is for .Arm; the question mark only decides whether null may be
    // returned.
    SceneObject* object = here.FindByPath(path.substr(0, path.size() - isOptional));
    if (!object && !isOptional) throw std::runtime_error(fmt::format("there is no {}", path));
    return object;
}

std::string Joined(std::span<const std::string> words, std::string_view between) {
    return fmt::format("{}", fmt::join(words, between));
}

} // namespace Engine
