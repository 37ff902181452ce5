/*
 * Builds all dialogs from the design once, in the constructor, and afterwards only hands out
 * copies of them. Each slide is resolved to the id of its speaker, and the speakers are gathered
 * per dialog.
 */
#include "presentation/models/dialogs_model.h"

#include "engine/core/log.h"

namespace Quarvel {

namespace {

constexpr int UnsetSlide = -1;

int SpeakerOf(const Design::Slide& slide, const std::map<int, std::string>& techNames) {
    // A slide without a speaker is treated as one of type None, and so ends at the error line with
    // speaker 0.
    SpeakerType type = slide.Speaker ? slide.Speaker->Type : SpeakerType::None;
    if (type == SpeakerType::HeroSpeaker) return slide.Speaker->HeroId;
    if (type == SpeakerType::NpcSpeaker) return slide.Speaker->NpcId;
    Engine::Log::Error("{2} is unsupported speaker type. Invalid slide: {0}, Id = {1}",
                       techNames.contains(slide.Id) ? techNames.at(slide.Id) : std::to_string(slide.Id),
                       slide.Id, Engine::EnumText(type));
    return 0;
}

} // namespace

DialogsModel::DialogsModel(const Design::DialogStatic& design, const std::map<int, std::string>& techNames) {
    for (const auto& [id, dialog] : design.Dialogs) {
        // Stored before the slides are checked, so a dialog with unset slides is still found by
        // its id, with room and pivots but no slides or speakers.
        DialogModel& model = _dialogs[id] = {.Id = dialog.Id, .Room = dialog.Room, .Pivots = dialog.Pivots};
        if (std::ranges::count(dialog.Slides, UnsetSlide) > 0) {
            Engine::Log::Error("Dialog with id={0} has uninitialized slides.", id);
            continue;
        }
        for (int slideId : dialog.Slides) {
            const Design::Slide& slide = design.Slides.at(slideId);
            int speaker = SpeakerOf(slide, techNames);
            model.Slides.push_back({slide.Id, speaker, slide.Emoji});
            // Slides spoken by 5, 7 and 5 give the speakers 5 and 7.
            if (std::ranges::count(model.Speakers, speaker) == 0) model.Speakers.push_back(speaker);
        }
    }
}

DialogModel DialogsModel::GetDialog(int id) const {
    if (_dialogs.contains(id)) return _dialogs.at(id);
    Engine::Log::Error("Dialog with id = {0} doesn't exist", id);
    return {};
}

} // namespace Quarvel
