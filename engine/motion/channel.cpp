/*
 * Resolves a name on a scene object to a pair of functions that read and write up to four floats,
 * whichever component holds them. A name is sought first in a fixed table, then, with a leading
 * underscore, among shader values, and last among the fields of the components. Assignment reads
 * and checks its words at once and gives back a call for later; fields that aren't made of numbers
 * go through JSON there. The functions hold bare pointers and references, so Target has to be
 * checked before each use.
 */
#include "engine/motion/channel.h"

#include <fmt/format.h>

#include "engine/json/json.h"
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/rendering/effects/sprite_renderer.h"
#include "engine/ui/canvas.h"

namespace Engine {
namespace {

using Value = glm::vec4;

[[noreturn]] void ThrowLacking(const SceneObject& object, std::string_view what) {
    throw std::runtime_error(fmt::format("{} has no {}", object.Name, what));
}

bool IsOfInterface(const SceneObject& object) {
    return object.Find<Ui::Rect>() || object.Find<Ui::Control>();
}

/// One of its numbers.
Channel Part(const Channel& whole, int index) {
    // [=] copies the whole channel, so a part outlives the temporary that it is made from. Set
    // reads all the numbers anew and replaces one: 5 for X at (1, 2, 3) writes (5, 2, 3).
    auto set = [=](const Value& part) {
        Value value = whole.Get();
        value[index] = part.x;
        whole.Set(value);
    };
    return {whole.Target, 1, [=] { return Value(whole.Get()[index]); }, set, whole.IsAngle};
}

// ---- where it is

Value SignedEuler(const glm::quat& rotation) {
    glm::vec3 angles = Math::ToEuler(rotation);
    return {Math::DeltaAngle(0, angles.x), Math::DeltaAngle(0, angles.y), Math::DeltaAngle(0, angles.z), 0};
}

// The captured references bind to the object's own member, not to these parameters, so they hold
// after the return, but only while the object lives.
Channel Of3(SceneObject& object, glm::vec3& value) {
    return {&object, 3, [&] { return Value(value, 0); }, [&](const Value& to) { value = to; }};
}

// The target is the rect and not the object, since it is the rect's pointer that the functions
// follow.
Channel OfRect(SceneObject& object, glm::vec2 (Ui::Rect::*get)() const, void (Ui::Rect::*set)(glm::vec2)) {
    if (!IsOfInterface(object)) ThrowLacking(object, "Rect");
    Ui::Rect* rect = &Ui::Rect::Of(object);
    return {rect, 2, [=] { return Value((rect->*get)(), 0, 0); }, [=](const Value& to) { (rect->*set)(to); }};
}

Channel Position(SceneObject& object) {
    if (!IsOfInterface(object)) return Of3(object, object.LocalPosition);
    Ui::Rect* rect = &Ui::Rect::Of(object);
    return {rect, 3, [=] { return Value(rect->AnchoredPosition3D(), 0); },
            [=](const Value& to) { rect->SetAnchoredPosition3D(to); }};
}

Channel WorldPosition(SceneObject& object) {
    return {&object, 3, [&] { return Value(object.Position(), 0); },
            [&](const Value& to) { object.SetPosition(to); }};
}

// The last argument marks the numbers as angles, which lets a tween take the shortest way. They
// pass through a quaternion, so Get may give other angles than were set, for the same rotation.
Channel Rotation(SceneObject& object) {
    return {&object, 3, [&] { return SignedEuler(object.LocalRotation); },
            [&](const Value& to) { object.LocalRotation = Math::FromEuler(to); }, true};
}

Channel WorldRotation(SceneObject& object) {
    return {&object, 3, [&] { return SignedEuler(object.Rotation()); },
            [&](const Value& to) { object.SetRotation(Math::FromEuler(to)); }, true};
}

// A tween from 0 to 1 passes through fractions, and switches the object at 0.5.
Channel Active(SceneObject& object) {
    return {&object, 1, [&] { return Value(object.IsActiveSelf()); },
            [&](const Value& to) { object.SetActive(to.x >= 0.5f); }};
}

// ---- how it looks

Channel OfColor(SceneComponent& holder, Color& color) {
    return {&holder, 4, [&] { return Value(color); }, [&](const Value& to) { color = to; }};
}

Channel ShaderValue(SceneObject& object, std::string name) {
    auto* renderer = object.Find<Renderer>();
    if (!renderer) ThrowLacking(object, name == "_Color" ? "colour" : name);
    // An override counts before the material's own value. Set writes only overrides, so a material
    // shared with other objects keeps its value.
    auto get = [=]() -> Value {
        if (renderer->Overrides.Has(name) || !renderer->SharedMaterial())
            return renderer->Overrides.GetVector(name);
        return renderer->SharedMaterial()->GetColor(name);
    };
    return {renderer, 4, get, [=](const Value& to) { renderer->Overrides.SetVector(name, to); }};
}

Channel MainColor(SceneObject& object) {
    if (auto* graphic = object.Find<Ui::Graphic>()) return OfColor(*graphic, graphic->Color);
    if (auto* sprite = object.Find<SpriteRenderer>()) return OfColor(*sprite, sprite->Color);
    if (auto* particles = object.Find<ParticleSystem>()) {
        // StartColor is read at 0 alone, but replaced as a whole by one colour.
        return {particles, 4, [=] { return Value(particles->StartColor.Evaluate(0)); },
                [=](const Value& to) { particles->StartColor = Color(to); }};
    }
    return ShaderValue(object, "_Color");
}

// Looking the channel up already adds a group where there is none, also when a tween only checks
// it. Values are clamped, so an ease that overshoots stops at 0 or 1.
Channel OfGroup(SceneObject& object, float Ui::CanvasGroup::*member) {
    if (!IsOfInterface(object)) ThrowLacking(object, "Rect");
    auto* group = object.Find<Ui::CanvasGroup>();
    if (!group) group = &object.Add<Ui::CanvasGroup>();
    return {group, 1, [=] { return Value(group->*member); },
            [=](const Value& to) { group->*member = Math::Clamp01(to.x); }};
}

// In an interface this is the group's value, while "Opacity" stays with the object's own colour;
// elsewhere both are the colour's fourth number.
Channel Alpha(SceneObject& object) {
    return IsOfInterface(object) ? OfGroup(object, &Ui::CanvasGroup::Alpha) : Part(MainColor(object), 3);
}

// ---- by name

Channel Scale(SceneObject& object) {
    return Of3(object, object.LocalScale);
}
Channel Shift(SceneObject& object) {
    return OfRect(object, &Ui::Rect::Shift, &Ui::Rect::SetShift);
}
Channel Size(SceneObject& object) {
    return OfRect(object, &Ui::Rect::SizeDelta, &Ui::Rect::SetSizeDelta);
}

struct NamedChannel {
    std::string_view Name;
    Channel (*Make)(SceneObject&);
    int PartIndex = -1;
};

// clang-format off
constexpr NamedChannel NamedChannels[] = {
    {"Position", Position}, {"X", Position, 0}, {"Y", Position, 1}, {"Z", Position, 2},
    {"LocalPosition", [](SceneObject& object) { return Of3(object, object.LocalPosition); }},
    {"WorldPosition", WorldPosition},
    {"Shift", Shift}, {"ShiftX", Shift, 0}, {"ShiftY", Shift, 1},
    {"Rotation", Rotation}, {"Pitch", Rotation, 0}, {"Yaw", Rotation, 1}, {"Angle", Rotation, 2},
    {"WorldRotation", WorldRotation},
    {"Scale", Scale}, {"ScaleX", Scale, 0}, {"ScaleY", Scale, 1}, {"ScaleZ", Scale, 2},
    {"Size", Size}, {"Width", Size, 0}, {"Height", Size, 1},
    {"AnchorMin", [](SceneObject& object) { return OfRect(object, &Ui::Rect::AnchorMin, &Ui::Rect::SetAnchorMin); }},
    {"AnchorMax", [](SceneObject& object) { return OfRect(object, &Ui::Rect::AnchorMax, &Ui::Rect::SetAnchorMax); }},
    {"Pivot", [](SceneObject& object) { return OfRect(object, &Ui::Rect::Pivot, &Ui::Rect::SetPivot); }},
    {"Color", MainColor}, {"Opacity", MainColor, 3}, {"Alpha", Alpha},
    {"Grey", [](SceneObject& object) { return OfGroup(object, &Ui::CanvasGroup::Grey); }},
    {"Active", Active},
};
// clang-format on

/// An authored field of a component.
struct FieldPlace {
    SceneComponent* Holder;
    const Engine::Field* Field;

    // "Image.Top" looks for Top in the first Image only; a bare "Top" takes the first component
    // that has such a field. Computed fields are passed over.
    static FieldPlace Of(SceneObject& object, std::string_view name) {
        size_t dot = name.find('.');
        SceneComponent* named = dot == name.npos ? nullptr : &ComponentNamed(object, name.substr(0, dot));
        for (const auto& component : object.Components()) {
            if (named && named != component.get()) continue;
            auto* field = component->TypeInfo().Fields->Record().Find(named ? name.substr(dot + 1) : name);
            if (field && !field->Compute) return {component.get(), field};
        }
        ThrowLacking(object, name);
    }

    void* In(Referable& component) const { return Field->In(Holder->TypeInfo().FieldsIn(component)); }
    // Channels and JSON write straight into the field's memory, so a control has to be told
    // afterwards.
    void Written() const {
        if (auto* control = dynamic_cast<Ui::Control*>(Holder)) control->OnFieldsWritten();
    }

    template<class T>
    std::optional<Channel> As(int width) const {
        if (Field->Type != &TypeOf<T>) return {};
        auto* numbers = static_cast<float*>(In(*Holder));
        auto get = [=] {
            Value value(0);
            std::copy_n(numbers, width, &value.x);
            return value;
        };
        // The place is copied along, since the one in TryChannel is a temporary.
        return Channel{Holder, width, get, [=, *this](const Value& to) {
                           std::copy_n(&to.x, width, numbers);
                           Written();
                       }};
    }

    std::optional<Channel> AsChannel() const {
        for (auto& channel : {As<float>(1), As<glm::vec2>(2), As<glm::vec3>(3), As<Value>(4), As<Color>(4)}) {
            if (channel) return channel;
        }
        if (Field->Type != &TypeOf<std::optional<Color>>) return {};
        // A colour that isn't set reads as white, so a tween starts from there, and the first Set
        // gives it a value.
        auto* color = static_cast<std::optional<Color>*>(In(*Holder));
        return Channel{Holder, 4, [=] { return Value(color->value_or(Color::White)); },
                       [=](const Value& to) { *color = to; }};
    }
};

// An empty result means a field that exists but isn't made of numbers; an unknown name throws. As
// the table comes first, a field named "Color" is reached only with its component in front, as in
// "Image.Color".
std::optional<Channel> TryChannel(SceneObject& object, std::string_view name) {
    if (auto* named = std::ranges::find(NamedChannels, name, &NamedChannel::Name);
        named != std::end(NamedChannels))
        return named->PartIndex < 0 ? named->Make(object) : Part(named->Make(object), named->PartIndex);
    if (name.starts_with('_')) return ShaderValue(object, std::string(name));
    return FieldPlace::Of(object, name).AsChannel();
}

/// Values in a line may name assets, and nothing else.
class AssetsByPath final : public Json::Context {
    void Follow(std::string_view text, const ReferenceType& type, void* reference) override {
        if (!type.Lead(reference, text.empty() ? nullptr : Assets::Load(text)) && !text.empty())
            throw std::runtime_error(fmt::format("{} leads to no {}", text, type.TargetName()));
    }
    void OnUnknownKey(const std::string& place) override { throw std::runtime_error(place + " is unknown"); }
};

/// The words as JSON that the field takes: as they stand, as one text, or as a list of texts.
std::string FittingJson(const FieldPlace& place, const std::vector<std::string>& words) {
    // The trial goes into a fresh component, so the real one stays untouched by forms that fail
    // halfway.
    std::unique_ptr<Referable> scratch = place.Holder->TypeInfo().Make();
    // For the word Bold these are Bold, "Bold" and ["Bold"]. The bare form comes first, so that 5
    // can be read as a number before it is tried as text.
    std::vector<std::string> forms{Joined(words), Json::Write(Joined(words)), Json::Write(words)};
    if (place.Field->Type->Shape == Shape::List) forms.erase(forms.begin() + 1);
    std::string mistake;
    for (const std::string& form : forms) {
        try {
            AssetsByPath assets;
            Json::Read(form, *place.Field->Type, place.In(*scratch), &assets);
            return form;
        } catch (const std::exception& reason) {
            // Index 1 is the text form, or the list form once the text form has been erased; its
            // error is the one reported.
            if (&form == &forms[1]) mistake = reason.what();
        }
    }
    throw std::runtime_error(mistake);
}

} // namespace

Amount Amount::Read(Words& words) {
    // A number after the colour replaces its alpha: "#FF0000 0.5" has an alpha of 0.5.
    if (words.Peek().starts_with('#')) {
        std::string text = words.Next();
        auto color = Color::FromHex(text);
        if (!color) throw std::runtime_error(text + " is no colour");
        return {color->WithAlpha(words.TryNumber().value_or(color->A)), 4};
    }
    if (words.Accept("true")) return {Value(1), 1};
    if (words.Accept("false")) return {Value(0), 1};
    Amount amount{Value(words.Number()), 1};
    // Count is tested first, so a fifth number stays unread for the caller to reject. "1 2" leaves
    // (1, 2, 1, 1) with Count 2, and Over uses just the first two.
    for (std::optional<float> number; amount.Count < 4 && (number = words.TryNumber());)
        amount.Numbers[amount.Count++] = *number;
    return amount;
}

// On a base of (1, 2, 3, 0), "5" gives 5 throughout and "5 6" gives (5, 6, 3, 0).
glm::vec4 Amount::Over(glm::vec4 base) const {
    if (Count == 1) return Value(Numbers.x);
    std::copy_n(&Numbers.x, Count, &base.x);
    return base;
}

Channel Channel::Of(SceneObject& object, std::string_view name) {
    if (auto channel = TryChannel(object, name)) return *channel;
    throw std::runtime_error(fmt::format("{} can be set, but not moved", name));
}

void Channel::Check(const Amount& amount) const {
    if (amount.Count > Width) throw std::runtime_error(fmt::format("it takes {} number(s)", Width));
}

std::function<void()> Assignment(SceneObject& object, std::string_view name, Words& words) {
    if (auto channel = TryChannel(object, name)) {
        Amount amount = Amount::Read(words);
        words.ExpectEnd();
        channel->Check(amount);
        // Get runs with the call, so numbers that weren't given keep what the object has then.
        return [channel = *channel, amount] {
            if (channel.Target) channel.Set(amount.Over(channel.Get()));
        };
    }
    FieldPlace place = FieldPlace::Of(object, name);
    // FittingJson runs now, for its errors; the text is read again at each call. The place holds a
    // bare pointer, so it is used only after the Ref shows that the holder is still there.
    return [place, holder = Ref(place.Holder), json = FittingJson(place, words.Rest())] {
        if (!holder) return;
        AssetsByPath assets;
        Json::Read(json, *place.Field->Type, place.In(*holder), &assets);
        place.Written();
    };
}

SceneComponent& ComponentNamed(SceneObject& object, std::string_view type) {
    for (const auto& component : object.Components()) {
        if (component->TypeInfo().Name == type) return *component;
    }
    ThrowLacking(object, type);
}

} // namespace Engine
