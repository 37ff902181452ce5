/*
 * Puts changes of the account document into words: the name of an operation, and a whole change as
 * one line for the log.
 */
#include "meta/engine/change_data.h"

#include <fmt/format.h>

namespace Quarvel::Meta {

std::string ChangeData::CreateNameOperation(ChangeOperation operation) {
    // In the order of ChangeOperation, which indexes it. A value beyond the end gives an empty
    // name.
    static constexpr std::array Names = {"set", "add", "clear", "insert", "remove"};
    auto index = static_cast<std::size_t>(operation);
    return index < Names.size() ? Names[index] : "";
}

std::string ChangeData::ToString() const {
    std::vector<std::string_view> values;
    for (const auto& value : Values)
        values.push_back(value.Text);
    // Setting a.b to 5 reads [a.b]:[value]:[set]:[5].
    return fmt::format("[{0}]:[{1}]:[{2}]:[{3}]", fmt::join(Path, "."), Struct, Operation,
                       fmt::join(values, ", "));
}

std::vector<std::string> ToStrings(std::span<const ChangeData> changes) {
    std::vector<std::string> texts;
    for (const ChangeData& change : changes)
        texts.push_back(change.ToString());
    return texts;
}

} // namespace Quarvel::Meta
