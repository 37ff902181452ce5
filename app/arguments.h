// The words of a command line behind the command.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Quarvel {

class Arguments {
public:
    /// `known` has the command's options, those with a value written as "--seed N". Other words are
    /// positional. Throws on an unknown option and on one that lacks its value.
    Arguments(const std::vector<std::string>& words, const std::vector<std::string>& known);

    bool Has(const std::string& option) const { return _options.contains(option); }
    std::string Text(const std::string& option, std::string missing = {}) const;
    /// Throws when it is no whole number.
    std::optional<int> Number(const std::string& option) const;

    std::vector<std::string> Positional;

private:
    std::map<std::string, std::string> _options;
};

/// Throws when it is no whole number.
int ToNumber(const std::string& text);
/// Throws when it is none.
int ToPort(int number);

} // namespace Quarvel
