// The story dialogs of the ship, with who speaks in them. They never change.
#pragma once

#include "design_data/records/dialogs.h"

namespace Quarvel {

struct SlideModel {
    int Id = 0;
    int SpeakerId = 0; // a hero or another character
    int EmojiId = 0;
};

struct DialogModel {
    int Id = 0;
    int Room = 0;
    std::vector<int> Speakers; // in the order of their first lines
    std::vector<SlideModel> Slides;
    std::vector<int> Pivots;
};

class DialogsModel {
public:
    /// The names of entities serve only its error lines.
    explicit DialogsModel(const Design::DialogStatic& design,
                          const std::map<int, std::string>& techNames = {});

    /// For an unknown id it logs an error and gives an empty one.
    DialogModel GetDialog(int id) const;

private:
    std::map<int, DialogModel> _dialogs;
};

} // namespace Quarvel
