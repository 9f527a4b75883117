/*
 * Simulates and draws particle effects and builds them from XML. ReadEffect turns each emitter
 * element into settings and a child object that carries a ParticleEmitter. From then on Update
 * drives Advance, which first moves the living particles through Move and then adds those that are
 * due; Draw turns the survivors into rotated quads. Play, Stop and their like act on one emitter
 * and, on request, on those of the objects below it. Pictures come from one shared collection,
 * which must be set before effects are read.
 */
#include "engine/graphics/Particles.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <pugixml.hpp>
#include <random>
#include <utility>

#include "engine/Files.h"
#include "engine/Report.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Renderer.h"

namespace engine {
namespace {

// Each emitter takes this collection over when it is read, so a later change affects only effects
// read afterwards.
SpriteCollectionPtr s_particlePictures;

// For looks only: no rule ever draws from this.
float Pick(Range range) {
    static std::minstd_rand source;
    // The top 24 of its 31 bits. std::uniform_real_distribution would take two logarithms for each number.
    const float share = static_cast<float>(source() >> 7) * 0x1p-24f;
    return range.from + (range.to - range.from) * share;
}

// Visits the object's own emitters, then the whole tree below it. Calls made from here pass false
// for withChildren, or deeper emitters would be reached several times.
template <class Call>
void ForEachEmitter(const SceneObject& object, const Call& call) {
    for (const auto& component : object.Components())
        if (auto* emitter = dynamic_cast<ParticleEmitter*>(component.get())) call(*emitter);
    for (const SceneObject* child : object.Children()) ForEachEmitter(*child, call);
}

}  // namespace

ParticleEmitter::ParticleEmitter(ParticleSettings settings) : m_settings(std::move(settings)) {}

void ParticleEmitter::SetPictures(SpriteCollectionPtr collection) {
    s_particlePictures = std::move(collection);
}

// Covers everything below this object but not other emitters on the same object; the static
// functions reach those as well.
template <class Call>
void ParticleEmitter::ForEachChild(Call call) const {
    for (const SceneObject* child : Object().Children()) ForEachEmitter(*child, call);
}

void ParticleEmitter::PlayAll(const SceneObject& effect) {
    ForEachEmitter(effect, [](ParticleEmitter& emitter) { emitter.Play(false); });
}

void ParticleEmitter::StopAll(const SceneObject& effect) {
    ForEachEmitter(effect, [](ParticleEmitter& emitter) { emitter.Stop(false); });
}

void ParticleEmitter::ClearAll(const SceneObject& effect) {
    ForEachEmitter(effect, [](ParticleEmitter& emitter) { emitter.Clear(false); });
}

// Restarts the clock but keeps particles that are still alive. With a delay, the burst is left to
// Advance, which adds it when the delay has passed.
void ParticleEmitter::Play(bool withChildren) {
    m_playing = true;
    m_time = m_owed = 0;
    if (m_settings.delay <= 0) Add(m_settings.burst);
    if (withChildren) ForEachChild([](ParticleEmitter& child) { child.Play(false); });
}

void ParticleEmitter::Stop(bool withChildren) {
    // Clearing m_resumes too keeps an effect that is stopped while hidden from starting again when
    // it is shown.
    m_playing = m_resumes = false;
    if (withChildren) ForEachChild([](ParticleEmitter& child) { child.Stop(false); });
}

void ParticleEmitter::Clear(bool withChildren) {
    m_particles.clear();
    if (withChildren) ForEachChild([](ParticleEmitter& child) { child.Clear(false); });
}

void ParticleEmitter::Emit(int count) {
    Add(count);
}

void ParticleEmitter::Simulate(float seconds, bool withChildren) {
    // Long spans are cut into steps so that motion and emission come out much as they would over
    // ordinary frames: 0.05 seconds become one step of 0.0333 and one of 0.0167. Zero or less does
    // nothing.
    constexpr float STEP = 1.0f / 30;
    for (float left = seconds; left > 0; left -= STEP) Advance(std::min(left, STEP));
    if (withChildren) ForEachChild([seconds](ParticleEmitter& child) { child.Simulate(seconds, false); });
}

bool ParticleEmitter::IsAlive(bool withChildren) const {
    // An emitter still waiting for its delay counts as alive, because it is playing.
    if (m_playing || !m_particles.empty()) return true;
    bool alive = false;
    if (withChildren) ForEachChild([&alive](const ParticleEmitter& child) { alive |= child.IsAlive(false); });
    return alive;
}

float ParticleEmitter::TotalSeconds(bool withChildren) const {
    // The last particle may appear at the very end of emission and live longest: a delay of 0.5, a
    // duration of 1 and a life of 1..2 give 3.5 seconds. The larger end is taken because a range
    // may be given backwards.
    float total = m_settings.loops
                      ? std::numeric_limits<float>::infinity()
                      : m_settings.delay + m_settings.duration + std::max(m_settings.life.from, m_settings.life.to);
    if (withChildren) {
        ForEachChild([&total](const ParticleEmitter& child) { total = std::max(total, child.TotalSeconds(false)); });
    }
    return total;
}

void ParticleEmitter::Add(int count) {
    // What exceeds the limit is dropped, not postponed. With no room left the count is zero or
    // negative and the loop doesn't run.
    count = std::min(count, m_settings.most - Count());
    // Particles that follow store positions relative to the object, and Move and Draw add its
    // position. The others store world positions and stay where they were emitted.
    const Vector2 origin = m_settings.follows || !HasObject() ? Vector2{} : Object().Position().XY();
    for (int i = 0; i < count; ++i) {
        Particle particle{};
        const float x = Pick({-m_settings.area.x, m_settings.area.x});
        const float y = Pick({-m_settings.area.y, m_settings.area.y});
        particle.position = origin + Vector2{x, y};
        const float direction = Pick(m_settings.direction) * DEG_TO_RAD;
        particle.velocity = Vector2{std::cos(direction), std::sin(direction)} * Pick(m_settings.speed);
        // Never zero, because Draw divides by it.
        particle.life = std::max(0.01f, Pick(m_settings.life));
        particle.size = Pick(m_settings.size);
        particle.rotation = Pick(m_settings.rotation);
        particle.spin = Pick(m_settings.spin);
        const auto frames = static_cast<float>(m_settings.frames.size());
        if (frames > 0)
            particle.frame = m_settings.frames[static_cast<size_t>(std::min(Pick({0, frames}), frames - 1))];
        m_particles.push_back(particle);
    }
}

void ParticleEmitter::Advance(float seconds) {
    // Comes before emission, so that new particles aren't aged by the step that creates them, and
    // before the return, so that those left after a stop live out their time.
    Move(seconds);
    if (!m_playing) return;
    const float before = m_time - m_settings.delay;
    m_time += seconds;
    const float now = m_time - m_settings.delay;
    if (now < 0) return;
    // True only in the step that crosses the end of the delay. Without a delay Play has already
    // added the burst.
    if (before < 0 && m_settings.delay > 0) Add(m_settings.burst);
    // Carries fractions over, so that low rates work at any frame rate: at 20 a second and steps
    // of 1/30, 0.667 emits none, then 1.333 emits one and leaves 0.333.
    m_owed += m_settings.rate * seconds;
    const int due = RoundTowardZero(m_owed);
    m_owed -= static_cast<float>(due);
    Add(due);
    if (now < m_settings.duration) return;
    if (m_settings.loops) {
        // Goes back to the end of the delay, not to zero, and keeps the excess: with a delay of 1
        // and a duration of 2, a time of 3.02 becomes 1.02. The delay is thus waited for only
        // once, and the burst has to be added here.
        m_time -= m_settings.duration;
        Add(m_settings.burst);
    } else {
        m_playing = false;
    }
}

void ParticleEmitter::Move(float seconds) {
    // A drag of 0.5 over 0.1 seconds keeps 0.95 of the speed. The lower limit keeps a long step
    // with strong drag from reversing the motion.
    const float kept = std::max(0.0f, 1 - m_settings.drag * seconds);
    for (Particle& particle : m_particles) {
        particle.age += seconds;
        particle.velocity = particle.velocity * kept + m_settings.gravity * seconds;
        particle.position += particle.velocity * seconds;
        particle.rotation += particle.spin * seconds;
    }
    // Leaves only ages below the life, so the share of life in Draw stays below 1. It must precede
    // the area, which reads the first particle.
    std::erase_if(m_particles, [](const Particle& particle) { return particle.age >= particle.life; });
    if (m_particles.empty()) {
        m_area = {};
        return;
    }
    constexpr float REACH = 64;  // more than half of any particle's picture
    Vector2 low = m_particles[0].position, high = low;
    for (const Particle& particle : m_particles) {
        low = {std::min(low.x, particle.position.x), std::min(low.y, particle.position.y)};
        high = {std::max(high.x, particle.position.x), std::max(high.y, particle.position.y)};
    }
    const Vector2 origin = m_settings.follows ? Object().Position().XY() : Vector2{};
    // Surrounds the particles' centres by REACH on each side: x from -10 to 30 with the origin at
    // 0 gives a left edge of -74 and a width of 168.
    m_area = {origin.x + low.x - REACH, origin.y + low.y - REACH, high.x - low.x + 2 * REACH,
              high.y - low.y + 2 * REACH};
}

void ParticleEmitter::Update(float seconds) {
    if (m_playing || !m_particles.empty()) Advance(seconds);
}

void ParticleEmitter::OnEnable() {
    Drawable::OnEnable();
    // Starts from the beginning, delay included, and clears the flag so that it works once.
    if (std::exchange(m_resumes, false)) Play(false);
}

void ParticleEmitter::OnDisable() {
    Drawable::OnDisable();
    // Has to be read before m_playing is cleared. An effect that doesn't loop stays ended after
    // being hidden.
    m_resumes = m_playing && m_settings.loops;
    m_playing = false;
    m_particles.clear();
}

void ParticleEmitter::Draw() {
    if (!m_settings.collection) return;
    const Vector2 origin = m_settings.follows ? Object().Position().XY() : Vector2{};
    const float scale = Object().LossyScale().x;
    for (const Particle& particle : m_particles) {
        const SpriteFrame& frame = m_settings.collection->Frame(particle.frame);
        const float age = particle.age / particle.life;
        // Size is a factor of the picture's own size and changes over the life: size 2 with an end
        // size of 0.5 is 1.5 at half the life. The 0.5 is there because corners are measured from
        // the centre.
        const float half = particle.size * Lerp(1.0f, m_settings.endSize, age) * scale * 0.5f;
        const float angle = particle.rotation * DEG_TO_RAD, c = std::cos(angle) * half, s = std::sin(angle) * half;
        // The picture's half axes after rotation. At 90 degrees with half at 0.5, a 20 by 10
        // picture gets x = (0, 10) and y = (-5, 0), so its width points up.
        const Vector2 x{frame.size.x * c, frame.size.x * s}, y{-frame.size.y * s, frame.size.y * c};
        const Vector2 at = origin + particle.position;
        const Color32 color = Lerp(m_settings.startColor, m_settings.endColor, age);
        const Rect& uv = frame.uv;
        const std::array<Vertex, 4> corners{
            Vertex{at - x - y, {uv.x, uv.y}, color}, Vertex{at + x - y, {uv.XMax(), uv.y}, color},
            Vertex{at + x + y, {uv.XMax(), uv.YMax()}, color}, Vertex{at - x + y, {uv.x, uv.YMax()}, color}};
        Renderer::DrawQuads(m_settings.collection->TextureOf(frame), corners,
                            m_settings.additive ? Blend::Additive : Blend::Normal);
    }
}

// --- effect files

namespace {

// "3" or "1..4"
Range ReadRange(const pugi::xml_node& node, const char* name, Range fallback) {
    const std::string text = node.attribute(name).value();
    if (text.empty()) return fallback;
    // For "1..4" the first number ends before the second dot and gives 1, and the second is read
    // after both dots and gives 4. A single number serves as both ends.
    const size_t dots = text.find("..");
    const float from = std::strtof(text.c_str(), nullptr);
    return {from, dots == std::string::npos ? from : std::strtof(text.c_str() + dots + 2, nullptr)};
}

Vector2 ReadPair(const pugi::xml_node& node, const char* name) {
    const std::string text = node.attribute(name).value();
    const size_t comma = text.find(',');
    // Without a comma the result is zero on both axes, even if there is one number.
    if (comma == std::string::npos) return {};
    return {std::strtof(text.c_str(), nullptr), std::strtof(text.c_str() + comma + 1, nullptr)};
}

// "RRGGBB" or "RRGGBBAA"
Color ReadColor(const pugi::xml_node& node, const char* name, Color fallback) {
    const std::string text = node.attribute(name).value();
    if (text.size() != 6 && text.size() != 8) return fallback;
    // Six digits get full alpha appended: "FF8000" is read as FF8000FF and gives 1, about 0.5, 0
    // and 1.
    const auto value =
        static_cast<uint32_t>(std::strtoul(text.size() == 6 ? (text + "FF").c_str() : text.c_str(), nullptr, 16));
    const auto channel = [value](int shift) { return static_cast<float>(value >> shift & 255) / 255; };
    return {channel(24), channel(16), channel(8), channel(0)};
}

ParticleSettings ReadEmitter(const pugi::xml_node& node, const std::string& place) {
    ParticleSettings s;
    s.collection = s_particlePictures;
    std::string names = node.attribute("pictures").value();
    while (!names.empty()) {
        const size_t space = names.find(' ');
        const std::string name = names.substr(0, space);
        const int frame = s.collection ? s.collection->FindFrame(name) : -1;
        if (frame >= 0)
            s.frames.push_back(frame);
        else if (s.collection && s.collection->FrameCount())
            Report(Severity::Error, place + ": there is no picture \"" + name + "\"");
        names = space == std::string::npos ? "" : names.substr(space + 1);
    }
    s.additive = node.attribute("additive").as_bool();
    s.loops = node.attribute("loops").as_bool();
    s.follows = node.attribute("follows").as_bool();
    // Kept above zero, so that a looping emitter doesn't begin a new round in every step however
    // short.
    s.duration = std::max(0.01f, node.attribute("duration").as_float(s.duration));
    s.delay = node.attribute("delay").as_float();
    s.rate = node.attribute("rate").as_float();
    s.burst = node.attribute("burst").as_int();
    s.most = std::clamp(node.attribute("most").as_int(s.most), 0, 10000);
    s.life = ReadRange(node, "life", s.life);
    s.speed = ReadRange(node, "speed", s.speed);
    s.direction = ReadRange(node, "direction", s.direction);
    s.size = ReadRange(node, "size", s.size);
    s.endSize = node.attribute("endSize").as_float(s.endSize);
    s.rotation = ReadRange(node, "rotation", s.rotation);
    s.spin = ReadRange(node, "spin", s.spin);
    s.gravity = ReadPair(node, "gravity");
    s.drag = node.attribute("drag").as_float();
    s.area = ReadPair(node, "area");
    s.startColor = ReadColor(node, "color", s.startColor);
    // Relies on the start colour having been read: by default a particle fades out in its own
    // colour.
    s.endColor = ReadColor(node, "endColor", s.startColor.WithAlpha(0));
    return s;
}

}  // namespace

SceneObject* ParticleEmitter::LoadEffect(const std::string& path, const std::string& name) {
    std::string text;
    // A file that can't be read still gives an inactive object, only without emitters.
    return ReadFile(path, text) ? ReadEffect(text, path, name) : SceneObject::CreateInactive(name);
}

SceneObject* ParticleEmitter::ReadEffect(std::string_view text, const std::string& path, const std::string& name) {
    SceneObject* effect = SceneObject::CreateInactive(name);
    pugi::xml_document document;
    // The size is passed because a string_view needn't end in a null character.
    const auto result = document.load_buffer(text.data(), text.size(), pugi::parse_default & ~pugi::parse_doctype);
    if (!result || !document.child("effect")) {
        Report(Severity::Error, path + ": " + (result ? "expected an <effect>" : result.description()));
        return effect;
    }
    for (const pugi::xml_node& node : document.child("effect").children("emitter")) {
        const std::string child = node.attribute("name").as_string("emitter");
        SceneObject* object = SceneObject::Create(child, effect);
        // The place names file and emitter, so that a report about a missing picture can be traced
        // to its source.
        object->AddComponent<ParticleEmitter>(ReadEmitter(node, path + ", emitter \"" + child + "\""));
    }
    return effect;
}

}  // namespace engine
