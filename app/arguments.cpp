/*
 * Splits the words of a command line into options and positional words and turns texts into
 * numbers, throwing std::invalid_argument, for which main gives exit code 2, at whatever doesn't
 * fit.
 */
#include "app/arguments.h"

#include <algorithm>
#include <stdexcept>

#include <fmt/format.h>

#include "engine/core/parse_number.h"

namespace Quarvel {

Arguments::Arguments(const std::vector<std::string>& words, const std::vector<std::string>& known) {
    for (std::size_t i = 0; i < words.size(); i++) {
        const std::string& word = words[i];
        if (!word.starts_with("-")) {
            Positional.push_back(word);
            continue;
        }
        auto option = std::find_if(known.begin(), known.end(), [&](const std::string& form) {
            // "--seed N" is compared as "--seed". In a form without a blank, find gives npos, and
            // substr then takes it whole.
            return form.substr(0, form.find(' ')) == word;
        });
        if (option == known.end())
            throw std::invalid_argument(fmt::format("there is no option {0} here", word));
        bool hasValue = option->find(' ') != std::string::npos;
        if (hasValue && i + 1 == words.size()) throw std::invalid_argument(word + " needs a value");
        // The value is taken as it stands, even with a dash in front: "--seed -5" stores "-5", and
        // the loop goes on behind it. Given twice, an option keeps its last value.
        _options[word] = hasValue ? words[++i] : "";
    }
}

std::string Arguments::Text(const std::string& option, std::string missing) const {
    auto found = _options.find(option);
    return found == _options.end() ? missing : found->second;
}

std::optional<int> Arguments::Number(const std::string& option) const {
    if (!Has(option)) return {};
    return ToNumber(Text(option));
}

int ToNumber(const std::string& text) {
    if (auto number = Engine::ParseNumber<int>(text)) return *number;
    throw std::invalid_argument(text + " is no whole number");
}

int ToPort(int number) {
    if (number < 1 || number > 65535) throw std::invalid_argument(fmt::format("{0} is no port", number));
    return number;
}

} // namespace Quarvel
