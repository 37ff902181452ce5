/*
 * Adverts are played out as yes-or-no questions in a view, or succeed at once where the settings
 * ask for none. Load announces the ids as started, then settles them in order as finished or
 * failed through the provider's events. GetReward hands out an item with its own copy of the
 * settings; its Show pays the reward and reports the close.
 */
#include "foundation/plugins/dummies/dummy_advertising.h"

#include "engine/scenes/assets.h"
#include "engine/scenes/scene.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

namespace {

/// The view stays until it is answered or the task is dropped.
Engine::Task<bool> AskDeveloper(std::string viewPath, std::string question) {
    auto* original = Engine::Assets::Load<Engine::SceneObject>(viewPath);
    if (!Engine::As<IDummyView>(original)) throw std::runtime_error("There is no dummy view " + viewPath);
    Engine::SceneObject& view = Engine::Instantiate(*original);
    // Tied to this coroutine's frame, so the view goes both after an answer and when the task is
    // dropped.
    Engine::Subscription removal = Engine::DestroyOnRelease(view);
    Engine::Scenes::KeepAcrossLoads(view);
    Engine::Signal<bool> answer;
    view.Find<IDummyView>()->Init(question, [answer](bool isYes) { answer.Complete(isYes); });
    co_return co_await answer;
}

class DummyRewardItem final : public IAdRewardItem {
public:
    explicit DummyRewardItem(DummyAdvertisingProvider::Settings settings) : _settings(std::move(settings)) {}

    std::optional<IError> Error() const override { return {}; }
    void SetGetReward(Reward callback) override { _reward = std::move(callback); }
    void Show(std::function<void(bool)> closeCallback) override {
        _shows.Start(Watch(std::move(closeCallback)));
    }

private:
    Engine::Task<> Watch(std::function<void(bool)> close) {
        bool isWatched = true;
        if (_settings.RewardView)
            isWatched = co_await AskDeveloper(_settings.ViewPath, "Получить награду за рекламу");
        // The reward comes before the close. Without RewardView the calls are _reward("test_type",
        // 10), then close(true).
        if (isWatched && _reward) _reward("test_type", 10);
        close(isWatched);
    }

    DummyAdvertisingProvider::Settings _settings;
    Reward _reward;
    Engine::TaskScope _shows;
};

} // namespace

std::unique_ptr<IAdRewardItem> DummyAdvertisingProvider::GetReward(const std::string&) {
    return std::make_unique<DummyRewardItem>(_settings);
}

Engine::Task<> DummyAdvertisingProvider::Load(std::vector<std::string> ids) {
    for (const std::string& id : ids)
        OnStartLoad(id);
    // One frame passes so that no outcome arrives inside InitItems.
    co_await Engine::MainLoop().NextFrame();
    for (const std::string& id : ids) {
        bool isLoaded = true;
        if (_settings.CheckLoad)
            isLoaded = co_await AskDeveloper(_settings.ViewPath, "Загрузить рекламу id = " + id);
        if (isLoaded)
            OnFinishLoad(id);
        else
            OnError(id, ErrorHandler::Create("Эмуляция ошибки загрузки"));
    }
}

} // namespace Quarvel
