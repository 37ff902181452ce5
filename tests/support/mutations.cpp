#include "tests/support/mutations.h"

namespace Tests {

std::string Mutated(std::string text, Engine::Random::Generator& random) {
    static constexpr std::string_view Signs = "{}[]()\",:.-=0 aZ\\\n\xD1";
    static constexpr std::array Values = {"0",  "-1",   "7",    "2147483648", "1e400",   "0.5",     "null",
                                          "{}", "[[]]", "\"\"", "9737664",    "9950450", "16305084"};
    auto below = [&](std::size_t count) {
        return static_cast<std::size_t>(random.Next(static_cast<int>(count)));
    };
    for (int changes = random.Next(1, 4); changes > 0 && !text.empty(); changes--) {
        std::size_t at = below(text.size());
        std::size_t number = text.find_first_of("0123456789", at);
        std::size_t comma = text.find(',', at), nextComma = text.find(',', comma + 1);
        int way = random.Next(10);
        if (way < 5 && number != text.npos)
            text.replace(number, text.find_first_not_of("0123456789", number) - number,
                         Values[below(Values.size())]);
        else if (way < 7 && comma != text.npos && nextComma != text.npos)
            text.replace(comma, nextComma - comma,
                         way == 5
                             ? ""
                             : text.substr(comma, nextComma - comma) + text.substr(comma, nextComma - comma));
        else if (way == 7)
            text[at] = Signs[below(Signs.size())];
        else if (way == 8)
            text.erase(at, below(40));
        else
            text.insert(at, text.substr(below(text.size()), below(200)));
    }
    return text;
}

} // namespace Tests
