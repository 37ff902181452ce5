/*
 * Evaluates gradients, whose colour and alpha keys are looked up separately, and converts them to
 * and from JSON. Load tells the three written forms apart by their first character; Save writes
 * the keys.
 */
#include "engine/graphics/gradient.h"

#include "engine/json/json.h"

namespace Engine {

namespace {

struct Keys {
    std::vector<GradientColorKey> ColorKeys;
    std::vector<GradientAlphaKey> AlphaKeys;
    FIELDS(Keys, ColorKeys, AlphaKeys);
};

// Needs at least one key. With keys at 0 and 0.5, time 0.2 mixes them at 0.4. The next key is
// strictly later than time and the last one isn't, so the divisor can't be zero; of keys that
// share a time, the last wins there.
template<class Key, class Read>
auto Between(const std::vector<Key>& keys, float time, Read read) {
    auto next = std::ranges::find_if(keys, [&](const Key& key) { return key.Time > time; });
    if (next == keys.begin()) return read(keys.front());
    if (next == keys.end()) return read(keys.back());
    const Key& last = *(next - 1);
    return glm::mix(read(last), read(*next), (time - last.Time) / (next->Time - last.Time));
}

} // namespace

Gradient Gradient::Through(const std::vector<Color>& colors) {
    Gradient gradient;
    for (std::size_t i = 0; i < colors.size(); i++) {
        // Three colours land at 0, 0.5 and 1. The first is set apart because a single colour would
        // divide 0 by 0.
        float time = i == 0 ? 0 : float(i) / float(colors.size() - 1);
        gradient.ColorKeys.push_back({colors[i].WithAlpha(1), time});
        gradient.AlphaKeys.push_back({colors[i].A, time});
    }
    return gradient;
}

Color Gradient::Evaluate(float time) const {
    glm::vec3 rgb = ColorKeys.empty() ? glm::vec3(1)
                                      : Between(ColorKeys, time, [](auto& key) { return key.Color.Rgb(); });
    float alpha = AlphaKeys.empty() ? 1 : Between(AlphaKeys, time, [](auto& key) { return key.Alpha; });
    return glm::vec4(rgb, alpha);
}

JsonText WrittenAs<Gradient>::Save(const Gradient& gradient) {
    return {Json::Write(Keys{gradient.ColorKeys, gradient.AlphaKeys})};
}

void WrittenAs<Gradient>::Load(const JsonText& form, Gradient& gradient) {
    if (form.Text.starts_with('{')) {
        auto keys = Json::Read<Keys>(form.Text);
        gradient = {std::move(keys.ColorKeys), std::move(keys.AlphaKeys)};
    } else if (form.Text.starts_with('[')) {
        gradient = Gradient::Through(Json::Read<std::vector<Color>>(form.Text));
    } else {
        // One key at time 0, which holds everywhere.
        gradient = Gradient::Through({Json::Read<Color>(form.Text)});
    }
}

} // namespace Engine
