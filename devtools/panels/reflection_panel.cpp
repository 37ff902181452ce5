/*
 * Builds a line for each operation, with an editor for each parameter chosen by its type. An
 * editor ends up as a function that gives the argument as JSON, or none. A click collects these in
 * order, calls the operation and, if that succeeds, runs the panel's callback.
 */
#include "devtools/panels/reflection_panel.h"

#include "devtools/controls/combo_box.h"
#include "engine/core/log.h"
#include "engine/scenes/scene.h"
#include "engine/ui/text_field.h"
#include "foundation/extensions/string_extensions.h"

namespace Quarvel {

using namespace Engine;
using StringExtensions::ToLower;

// One line of the panel. Init must run before StartCommand, as it fills in the operation and its
// editors.
class UniversalReflectionLine final : public SceneComponent, public Injectable {
public:
    void Init(Operation operation, std::function<void()> callback) {
        _method = std::move(operation);
        _callback = std::move(callback);
        Object().Name = _method.Name;
        _nameCommand->SetText(_method.Name);
        for (const OperationParameter& parameter : _method.Parameters)
            _args.push_back(MakeEditor(parameter));
    }

    void StartCommand() {
        std::vector<OperationArgument> arguments;
        try {
            for (const Editor& editor : _args)
                arguments.push_back(editor());
        } catch (const std::exception& reason) {
            // Only editors that succeeded have added an argument, so the count is the index of the
            // one that threw: after two arguments it is parameter 2, the third.
            const std::string& field = _method.Parameters[arguments.size()].Name;
            return Log::Exception(std::invalid_argument(
                fmt::format("{0}, {1}: {2}. Некорректные данные", _method.Name, field, reason.what())));
        }
        if (Log::Guard([&] { _method.Call(arguments); }) && _callback) _callback();
    }

private:
    using Editor = std::function<OperationArgument()>;

    Editor MakeEditor(const OperationParameter& parameter) {
        const Type& type = *parameter.Type;
        // Until an entry is picked an enum gives none, and the operation then receives the default
        // value of the type.
        if (type.Shape == Shape::Enum) return MakeDropdown(parameter, PickListOf(type.Enum()), {});
        // Such a parameter gets no visible editor, and the operation receives its type's default.
        if (!IsConvertibleFromText(type)) return [] { return OperationArgument(); };
        if (!parameter.Valid) {
            Ref input = AddEditor(*_sampleArg, parameter).FindInTree<Ui::TextField>(Inactive::Include);
            input->Placeholder->Find<Ui::Label>()->SetText(parameter.Name);
            // The text is read and converted at the click, so wrong input shows up only then.
            return [input, &type] { return ConvertArgument(input->Text(), type); };
        }
        PickList ids = parameter.Valid();
        if (ids.empty()) Log::Warning("No valid property");
        // Sorted before the first entry is taken as the initial value. "Gold" with 7 and "bread"
        // with 3 become bread, Gold, and 3 is sent if nothing is picked. An empty list sends 0.
        std::ranges::stable_sort(ids, {}, [](const auto& id) { return ToLower(id.first); });
        return MakeDropdown(parameter, ids, ids.empty() ? 0 : ids[0].second);
    }

    /// It shows the first entry, and gives `initial` until one is picked.
    Editor MakeDropdown(const OperationParameter& parameter, PickList items, std::optional<int> initial) {
        // Shared by the box's handler, which writes the pick, and the returned editor, which reads
        // it after this method has ended.
        auto value = std::make_shared<std::optional<int>>(initial);
        // Read before the items are moved into the box.
        const int shown = items.empty() ? 0 : items[0].second;
        auto* box = AddEditor(*_sampleDropdownArg, parameter).FindInTree<ComboBox>(Inactive::Include);
        box->SetItems(std::move(items), shown, [value](int id) { *value = id; });
        box->FitWidth();
        return [value] { return *value ? OperationArgument(std::to_string(**value)) : std::nullopt; };
    }

    SceneObject& AddEditor(const SceneObject& sample, const OperationParameter& parameter) {
        SceneObject& editor = Instantiate(sample, _containerArgs.Get());
        editor.Name = parameter.Name;
        editor.FindChild("Label")->Find<Ui::Label>()->SetText(parameter.Name);
        // The copy is made at run time, so its components are given their services here.
        Services().SetInjectSceneObject(editor);
        return editor;
    }

    Operation _method;
    std::function<void()> _callback;
    // One for each parameter and in the same order, which StartCommand needs to name the field
    // that failed.
    std::vector<Editor> _args;

    Ref<Ui::Label> _nameCommand;
    Ref<SceneObject> _sampleArg, _sampleDropdownArg, _containerArgs;
    FIELDS(UniversalReflectionLine, _nameCommand, _sampleArg, _sampleDropdownArg, _containerArgs);
    ACTIONS(UniversalReflectionLine, StartCommand);
};
REGISTER_CONTENT(UniversalReflectionLine);
REGISTER_CONTENT(UniversalReflectionPanel);

void UniversalReflectionPanel::Init(const OperationList& operations, std::function<void()> callback) {
    // Later calls return before SetData, so the existing lines and what was entered in them stay.
    if (std::exchange(_isInitialized, true)) return;
    _container->SetData(operations.Sorted(), [callback](const Operation& operation, ItemView& view) {
        view.GetItemComponent<UniversalReflectionLine>().Init(operation, callback);
    });
}

void UniversalReflectionPanel::OnSearchInputChanged(const std::string& text) {
    // An empty search is found in each text, so clearing the field brings back each line that has
    // a label.
    auto matches = [wanted = ToLower(text)](const Ui::Label* label) {
        return ToLower(label->PlainText()).find(wanted) != std::string::npos;
    };
    // The labels of the editors count as well, so a search can also find a line by the name of a
    // parameter.
    for (const auto& line : _container->Object().Children())
        line->SetActive(std::ranges::any_of(line->FindAllInTree<Ui::Label>(Inactive::SkipBelow), matches));
    // Back to the start of the list, as the lines that are left may be fewer than those scrolled
    // past.
    _container->Container().SetAnchoredPosition({_container->Container().AnchoredPosition().x, 0});
}

} // namespace Quarvel
