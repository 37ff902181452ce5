/*
 * Emits, moves and draws short-lived particles in the local space of a rectangle. Play starts the
 * emission clock and sends out the burst; OnUpdate then ages and moves what lives, removes what is
 * over and emits what the rate asks for. An empty _time stops only the emission, while living
 * particles go on. Draw and Positions both go through PlaceOf, so an attractor changes where a
 * particle is shown, not its simulated position.
 */
#include "engine/ui/particle_image.h"

#include "engine/math/numbers.h"
#include "engine/random/random.h"
#include "engine/time/frame_loop.h"

namespace Engine::Ui {

REGISTER_CONTENT(ParticleImage);

void ParticleImage::Play() {
    _time = _owed = 0;
    Emit(Burst);
}

void ParticleImage::Clear() {
    Stop();
    _particles.clear();
}

void ParticleImage::OnEnable() {
    Graphic::OnEnable();
    if (PlaysOnEnable) Play();
}

void ParticleImage::OnDisable() {
    Clear();
    Graphic::OnDisable();
}

void ParticleImage::Emit(int count) {
    auto between = [](glm::vec2 range) { return Random::Range(range.x, range.y); };
    Box box = GetRect().LocalBox();
    for (int i = 0; i < count; i++) {
        float angle = glm::radians(between(Direction));
        _particles.push_back({.Position = {between({box.Min.x, box.Max.x}), between({box.Min.y, box.Max.y})},
                              .Velocity = between(Speed) * glm::vec2(std::sin(angle), std::cos(angle)),
                              .Lifetime = between(Lifetime),
                              .Size = between(Size),
                              .Spin = between(Spin)});
        if (!Colors.empty())
            _particles.back().Color = Colors[Random::Range(0, static_cast<int>(Colors.size()))];
    }
}

void ParticleImage::OnUpdate() {
    const FrameClock& clock = MainLoop().Clock;
    auto seconds = static_cast<float>(std::min(clock.RealDeltaTime, clock.MaximumDeltaTime));
    for (Particle& particle : _particles) {
        particle.Age += seconds;
        particle.Velocity.y -= Gravity * seconds;
        // The exponential makes drag independent of the frame's length: two steps of 0.01 slow a
        // particle as much as one of 0.02.
        particle.Velocity *= std::exp(-Drag * seconds);
        particle.Position += particle.Velocity * seconds;
    }
    std::size_t ended =
        std::erase_if(_particles, [](const Particle& particle) { return particle.Age >= particle.Lifetime; });
    if (_time) {
        // The fraction stays owed for the next frame: at a rate of 30, a frame of 0.05 seconds
        // owes 1.5, so one particle starts and 0.5 is kept.
        _owed += Rate * seconds;
        Emit(static_cast<int>(_owed));
        _owed -= std::floor(_owed);
        *_time += seconds;
        // Without a rate nothing comes after the burst, so an emission that doesn't loop stops at
        // its first update.
        if (Loops ? *_time >= Duration : *_time >= Duration || Rate <= 0) Loops ? Play() : Stop();
    }
    // Comes last and needs only a count, since the calls may play or clear this very image and so
    // change _particles.
    while (ended-- > 0)
        Invoke(OnParticleEnd);
}

glm::vec2 ParticleImage::PlaceOf(const Particle& particle) const {
    if (!Attractor) return particle.Position;
    const auto* rect = Attractor->Find<Rect>();
    glm::vec2 target =
        GetRect().ScreenToLocal(rect ? rect->ScreenBox().Center() : glm::vec2(Attractor->Position()));
    // With AttractedFrom at 0.35, a particle at 0.675 of its life has a pull of 0.5, and the cube
    // puts it an eighth of the way to the target.
    float pull = Math::Clamp01((particle.Age / particle.Lifetime - AttractedFrom) / (1 - AttractedFrom));
    return glm::mix(particle.Position, target, pull * pull * pull);
}

std::vector<glm::vec2> ParticleImage::Positions() const {
    std::vector<glm::vec2> positions;
    for (const Particle& particle : _particles)
        positions.push_back(GetRect().ToScreen()(PlaceOf(particle)));
    return positions;
}

void ParticleImage::Draw(Painter& painter) {
    const Affine toScreen = painter.Here.ToScreen;
    for (const Particle& particle : _particles) {
        float life = particle.Age / particle.Lifetime, angle = glm::radians(particle.Spin * particle.Age);
        float size = particle.Size * (SizeOverLifetime.Keys.empty() ? 1 : SizeOverLifetime.Evaluate(life));
        glm::vec2 right(std::cos(angle), std::sin(angle));
        painter.Here.ToScreen = toScreen * Affine{right, {-right.y, right.x}, PlaceOf(particle)};
        Box box = Box::Around({}, glm::vec2(size));
        Brush brush{.Tint = Color * particle.Color * ColorOverLifetime.Evaluate(life)};
        if (Texture)
            painter.DrawPicture(*Texture, {{0, 0}, {1, 1}}, {}, box, brush);
        else if (Sprite)
            painter.DrawSprite(*Sprite, box, brush);
        else
            painter.DrawFigure({.Form = Form::Circle}, box, brush);
    }
}

} // namespace Engine::Ui
