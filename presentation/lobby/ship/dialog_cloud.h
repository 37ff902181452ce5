// The cloud over a speaker's head: a line that types itself out, with an emoji beside it.
#pragma once

#include "client/view_components/states/state_drivers.h"
#include "client/view_components/tutorial/message_cloud_view.h"

namespace Quarvel {

class EmojiView final : public Engine::SceneComponent {
public:
    void SetData(int emojiId);
    void Show();
    void SetOrientation(bool left);

private:
    Engine::Ref<StateComponent> _state;
    Engine::Ref<ContentComponent> _content;
    Engine::Ref<EntityToStateMappingSettings> _settings;
    std::string _stateName;
    FIELDS(EmojiView, _state, _content, _settings);
};

class DialogMessageCloudView final : public Engine::SceneComponent {
public:
    /// As a line begins, and when it stands whole.
    Engine::Event<> OnShowStart, OnShowFinish;

    void SetData(int slideId, int emojiId);
    void SetOrientation(bool left);
    /// `newText`: it is open already, and its speaker goes on.
    void Show(bool newText);
    /// The line stands whole at once.
    void Skip();
    void Hide(bool immediately);

private:
    void OnCreate() override { Hide(true); }
    void OnDestroy() override { _showing.Drop(); }
    Engine::Task<> Type(bool newText);

    Engine::Ref<MessageCloudView> _messageCloudView;
    Engine::Ref<EmojiView> _emojiView;
    Engine::Ref<StateComponent> _state;
    FIELDS(DialogMessageCloudView, _messageCloudView, _emojiView, _state);

    Engine::Task<> _showing;
    int _slideId = 0;
    bool _leftOrientation = false;
};

} // namespace Quarvel
