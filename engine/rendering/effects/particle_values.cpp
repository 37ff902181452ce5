#include "engine/rendering/effects/particle_values.h"

#include "engine/json/pair.h"

namespace Engine {

namespace {

struct TwoGradients {
    std::optional<Gradient> Min, Max;
    FIELDS(TwoGradients, Min, Max);
};

} // namespace

MinMaxGradient MinMaxGradient::WithAlpha(float alpha) const {
    MinMaxGradient changed = *this;
    changed.Min.AlphaKeys = changed.Max.AlphaKeys = {{alpha, 0}};
    return changed;
}

JsonText WrittenAs<FloatRange>::Save(const FloatRange& range) {
    return {Json::Write(glm::vec2(range.Min, range.Max))};
}

void WrittenAs<FloatRange>::Load(const JsonText& form, FloatRange& range) {
    const glm::vec2 ends = Json::ReadPair(form.Text);
    range = {ends.x, ends.y};
}

JsonText WrittenAs<MinMaxGradient>::Save(const MinMaxGradient& value) {
    return {value.Min == value.Max ? Json::Write(value.Min)
                                   : Json::Write(TwoGradients{value.Min, value.Max})};
}

void WrittenAs<MinMaxGradient>::Load(const JsonText& form, MinMaxGradient& value) {
    const auto two = form.Text.starts_with('{') ? Json::Read<TwoGradients>(form.Text) : TwoGradients{};
    value.Min = two.Min ? *two.Min : Json::Read<Gradient>(form.Text);
    value.Max = two.Max.value_or(value.Min);
}

} // namespace Engine
