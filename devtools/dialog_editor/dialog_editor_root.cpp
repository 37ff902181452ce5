/*
 * Runs a dialog editor of three panels, menu, edit and play, of which Show leaves one active.
 * OnStart makes the Session, which owns the files' store, the registry over it, the editing
 * operations and the container, so the actions need OnStart to have run. Edits go to the registry
 * at once, and a change of panel commits them and drops the subscriptions of the rows shown
 * before. Edits that alter a list open its panel again, which builds the rows anew.
 */
#include "devtools/dialog_editor/dialog_editor_root.h"

#include "client/elements/bind_elements_service.h"
#include "client/services/content/content_service.h"
#include "client/services/locale/localization_service.h"
#include "client/view_components/content/content_component.h"
#include "design_data/editor/dialog_editing.h"
#include "design_data/editor/locale_loader.h"
#include "devtools/controls/item_actions.h"
#include "engine/core/log.h"
#include "engine/reactive/property.h"

namespace Quarvel {

REGISTER_CONTENT(DialogEditorRoot);

namespace {

/// Shows the texts as they are now, not as they were packaged.
struct LiveTexts final : ILocalizationService {
    explicit LiveTexts(const ContentCatalog& catalog) : Catalog(catalog) {}

    // A key with no entry is returned as it is, so a missing text can be recognised on the screen.
    std::string Get(const std::string& key) const override {
        return Catalog.Locales.Items.contains(key) ? Catalog.Locales.Items.at(key).Values.Shown(Locale) : key;
    }
    std::string Get(ContentId id, bool) const override {
        const EntityContentData* content = Catalog.Content.GetEntity(id.Id);
        const ContentItem* item = content ? content->Find(ContentType::Locale, id.Prefix) : nullptr;
        return item ? item->Values.Shown(Locale) : id.ToString();
    }

    // A reference, so edits to the catalog show without loading anything again, but the catalog
    // must outlive this.
    const ContentCatalog& Catalog;
    LocaleType Locale = LocaleType::SourceEn;
};

} // namespace

// The order of the members matters. Each is built from those above it, the registry from the store
// and the editing from the registry, and destruction runs backwards, so a running sync and the
// rows' subscriptions go before the things they use.
struct DialogEditorRoot::Session {
    explicit Session(const std::filesystem::path& folder) : Store(folder) {
        Services.AddInjectObject<ILocalizationService>(Texts);
        Services.Make<ContentService>(Services, Registry.Content, nullptr, nullptr);
        Services.Make<BindElementsService>();
    }

    FileDesignStore Store;
    EditorDataProcessor Registry{Store.Workspace, &Store};
    DialogEditing Editing{Registry};
    LiveTexts Texts{Store.Workspace.Catalog};
    DependencyManager Services;
    Engine::Property<int> CurrentSlide;
    Engine::DisposableList Rows; ///< what the items of the shown list listen to
    Engine::Task<> Sync;
};

DialogEditorRoot::DialogEditorRoot() = default;
// Defined here because the unique_ptr can delete a Session only where its type is complete.
DialogEditorRoot::~DialogEditorRoot() = default;

void DialogEditorRoot::OnStart() {
    _session =
        std::make_unique<Session>(ContentFolder.empty() ? Engine::Assets::Root().string() : ContentFolder);
    _session->Services.SetInjectSceneObject(Object());
    BaseWidgetUtility::InitWidgets(Object());
    PickList languages;
    for (auto [value, name] : DescribeEnum(LocaleType{}).Names)
        languages.emplace_back(name, value);
    _locales->SetItems(languages, 0, [this](int id) {
        // Changes the language that Texts gives, not LocaleIndex, in which slides are edited. The
        // current slide is then set again, so that the preview takes its text anew.
        _session->Texts.Locale = static_cast<LocaleType>(id);
        ShowSlide(_session->CurrentSlide.Get());
    });
    ShowMenu();
}

void DialogEditorRoot::OnDestroy() {
    // There is no session if the object goes before it has started. The registry is called
    // directly, since Commit would report a failure on a label that may be going too.
    if (_session) Engine::Log::Guard([&] { _session->Registry.Commit(); });
}

void DialogEditorRoot::Commit() {
    if (!Engine::Log::Guard([&] { _session->Registry.Commit(); })) _status->SetText("Not saved: see the log");
}

void DialogEditorRoot::Show(const Engine::Ref<Engine::SceneObject>& panel) {
    // Cleared before the commit, so that a failure reported by it stays visible. The old rows'
    // subscriptions go before the caller fills its lists and adds new ones.
    _status->SetText("");
    Commit();
    _session->Rows.Dispose();
    for (const auto& each : {_menu, _edit, _play})
        each->SetActive(each == panel);
}

void DialogEditorRoot::Close() {
    _play->IsActiveSelf() ? OpenDialog(_dialogId) : ShowMenu();
}

void DialogEditorRoot::ShowMenu() {
    Show(_menu);
    _dialogs->SetData(_session->Editing.Dialogs(), [this](int id, ItemView& view) {
        view.GetItemComponent<Engine::Ui::Label>("./Label").SetText(_session->Registry.NameOf(id));
        auto& actions = view.GetItemComponent<ItemActions>().Actions;
        actions["Open"] = [this, id] { OpenDialog(id); };
        actions["Delete"] = [this, id] {
            // Made before the deletion, so that it can count the errors this causes. Any error is
            // taken as a refusal, and the menu stays as it is; otherwise the list is rebuilt from
            // within one of its own items, which works because ItemActions runs a copy of the
            // action.
            ErrorCount errors;
            _session->Editing.DeleteDialog(id);
            errors.Value > 0 ? _status->SetText("A career needs this dialog") : ShowMenu();
        };
    });
}

void DialogEditorRoot::CreateNewDialog() {
    if (_session->Editing.CreateNewDialog(_newName->Text()) == 0)
        return _status->SetText("It needs a new name of letters and digits");
    ShowMenu();
}

void DialogEditorRoot::OpenDialog(int id) {
    _dialogId = id;
    std::vector<int> slides = _session->Editing.Slides(id);
    Show(_edit);
    // Show has just cleared the status, so a text in it now comes from a failed commit and takes
    // precedence over the dialog's name.
    _status->SetText(_status->Text().empty() ? _session->Registry.NameOf(id) : _status->Text());
    _slides->SetData(slides, [this](int slide, ItemView& view) { BindSlide(slide, view); });
}

void DialogEditorRoot::BindSlide(int id, ItemView& view) {
    DialogEditing& editing = _session->Editing;
    view.GetItemComponent<ComboBox>("./Speaker")
        .SetItems(editing.Speakers(), editing.SpeakerOf(id),
                  [&editing, id](int to) { editing.SetSpeaker(id, to); });
    view.GetItemComponent<ComboBox>("./Emoji").SetItems(editing.Emojis(), editing.EmojiOf(id),
                                                        [&editing, id](int to) { editing.SetEmoji(id, to); });
    auto& field = view.GetItemComponent<InputFieldComponent>("./Text");
    // Set before the subscription, so that filling the field does not count as an edit. The
    // subscription goes into Rows because a field used again for another slide would otherwise
    // still write to this one.
    field.SetText(editing.TextOf(id, LocaleIndex));
    _session->Rows += field.OnValueChange.Subscribe(
        [this, id](const std::string& text) { _session->Editing.SetText(id, LocaleIndex, text); });

    // Turns an editing method into a handler for this slide. It opens the dialog again afterwards,
    // since the order or number of slides may have changed.
    auto does = [this, id](void (DialogEditing::*change)(int, int)) {
        return [this, id, change] {
            (_session->Editing.*change)(_dialogId, id);
            OpenDialog(_dialogId);
        };
    };
    view.GetItemComponent<ItemActions>().Actions = {{"Up", does(&DialogEditing::Up)},
                                                    {"Down", does(&DialogEditing::Down)},
                                                    {"Delete", does(&DialogEditing::DeleteSlide)}};
}

void DialogEditorRoot::CreateNewSlide() {
    _session->Editing.CreateNewSlide(_dialogId);
    OpenDialog(_dialogId);
}

void DialogEditorRoot::Save() {
    _session->Registry.SaveObject(_dialogId);
    // Set before the commit, so that a failure replaces it.
    _status->SetText("Saved");
    Commit();
}

void DialogEditorRoot::Play() {
    // StartOver takes the first slide with at(0), which throws if there is none.
    if (_session->Editing.Slides(_dialogId).empty()) return _status->SetText("There is no slide to show");
    Show(_play);
    StartOver();
    _speakers->SetData(
        _session->Editing.SlidesBySpeaker(_dialogId), [this](const auto& speaker, ItemView& view) {
            view.GetItemComponent<ContentComponent>().SetValue(speaker.first);
            Engine::Ref bubble = &view.GetItemComponent<ContentComponent>("./Bubble");
            // A speaker's bubble is active only during that speaker's slides: with slides 4 and 9
            // it shows at 9 and hides at 7. The ids are copied into the handler, which outlives
            // this binding.
            _session->Rows += _session->CurrentSlide.Subscribe([bubble, slides = speaker.second](int slide) {
                bool isOwn = std::ranges::count(slides, slide) > 0;
                bubble->Object().SetActive(isOwn);
                if (isOwn) bubble->SetValue(slide);
            });
        });
}

void DialogEditorRoot::ShowSlide(int id) {
    _session->CurrentSlide.Set(0); // so that the same slide is shown anew, too
    _session->CurrentSlide.Set(id);
}

void DialogEditorRoot::StartOver() {
    ShowSlide(_session->Editing.Slides(_dialogId).at(_currentSlide = 0));
}

void DialogEditorRoot::Next() {
    std::vector<int> slides = _session->Editing.Slides(_dialogId);
    // On the last slide nothing happens: with three slides and index 2, 3 < 3 is false. Adding to
    // the index instead of subtracting from the size keeps an empty list from wrapping around.
    if (_currentSlide + 1 < slides.size()) ShowSlide(slides[++_currentSlide]);
}

void DialogEditorRoot::Sync(bool isImport) {
    // One sync at a time: a request made while another runs is ignored, since assigning a new task
    // would drop the running one.
    if (!_session->Sync || _session->Sync.Done()) _session->Sync = RunSync(isImport);
}

Engine::Task<> DialogEditorRoot::RunSync(bool isImport) {
    _status->SetText("Waiting for the translators' service");
    auto sync =
        (isImport ? LocaleLoader::Import : LocaleLoader::Export)(_session->Registry, GridlyMetaType::Dialogs);
    bool isDone = co_await sync;
    _status->SetText(isDone ? "Done" : "It has failed: see the log");
    // Runs after a failed sync too, and last, so that its own failure replaces the result shown.
    Commit();
}

} // namespace Quarvel
