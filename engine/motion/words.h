// A line of content, read word by word. 'Single quotes' make one word of several.
#pragma once

#include <span>

#include "engine/scenes/scene_object.h"

namespace Engine {

/// Whatever doesn't find the word that it needs throws, and says what is wrong.
class Words {
public:
    explicit Words(std::string_view line);

    bool AtEnd() const { return _next == _words.size(); }
    /// Empty at the end.
    std::string_view Peek() const { return AtEnd() ? std::string_view() : _words[_next]; }
    std::string Next();
    /// Takes the next word if it is this one.
    bool Accept(std::string_view word);
    std::optional<float> TryNumber();
    float Number();
    template<class Enum>
    std::optional<Enum> TryName() {
        const EnumName* name = DescribeEnum(Enum{}).Find(Peek());
        if (name == nullptr) return {};
        _next++;
        return static_cast<Enum>(name->Value);
    }
    /// Those that are left.
    std::vector<std::string> Rest();
    void ExpectEnd() const;

    bool AtPath() const { return Peek().starts_with('.'); }
    /// The object at a path that starts from `here`. A path that ends in "?" may lead nowhere: then null.
    SceneObject* Object(SceneObject& here) { return Find(Next(), here); }
    static SceneObject* Find(std::string_view path, SceneObject& here);

private:
    std::vector<std::string> _words;
    std::size_t _next = 0;
};

std::string Joined(std::span<const std::string> words, std::string_view between = " ");

} // namespace Engine
