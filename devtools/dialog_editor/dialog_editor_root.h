// The scene "DialogEditor", in which a writer makes, orders and previews dialogs. It works on the files of
// the content, and has a container of its own, so it needs nothing of a running client.
#pragma once

#include "client/view_components/input/field_component.h"
#include "design_data/storage/content_id.h"
#include "devtools/controls/combo_box.h"

namespace Quarvel {

class DialogEditorRoot final : public Engine::SceneComponent {
public:
    DialogEditorRoot();
    ~DialogEditorRoot() override;

    /// Before it starts. Empty: the packaged content.
    std::string ContentFolder;

    // The menu
    void CreateNewDialog();
    void Export() { Sync(false); }
    void Import() { Sync(true); }
    // One dialog
    void CreateNewSlide();
    void Save();
    void Play();
    // Its preview
    void Next();
    void StartOver();
    /// From the preview to the dialog, and from there to the menu.
    void Close();
    ACTIONS(DialogEditorRoot, CreateNewDialog, Export, Import, CreateNewSlide, Save, Play, Next, StartOver,
            Close);

private:
    struct Session;

    void OnStart() override;
    void OnDestroy() override;
    void Show(const Engine::Ref<Engine::SceneObject>& panel);
    void ShowMenu();
    void OpenDialog(int id);
    void BindSlide(int id, ItemView& view);
    void ShowSlide(int id);
    void Sync(bool isImport);
    Engine::Task<> RunSync(bool isImport);
    /// Writes what has changed. A failure is told on the screen, too.
    void Commit();

    std::unique_ptr<Session> _session;
    int _dialogId = 0;
    std::size_t _currentSlide = 0;

    Engine::Ref<Engine::SceneObject> _menu, _edit, _play;
    Engine::Ref<ContainerComponent> _dialogs, _slides, _speakers;
    Engine::Ref<InputFieldComponent> _newName;
    Engine::Ref<ComboBox> _locales;
    Engine::Ref<Engine::Ui::Label> _status;
    LocaleType LocaleIndex = LocaleType::SourceEn; ///< the language that is edited
    FIELDS(DialogEditorRoot, ContentFolder, _menu, _edit, _play, _dialogs, _slides, _speakers, _newName,
           _locales, _status, LocaleIndex);
};

} // namespace Quarvel
