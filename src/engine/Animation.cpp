/*
 * Reads animation clips from XML and plays them on a scene object and its children. A clip holds
 * tracks, each a property of one object with timed keys, and markers that are reported by name.
 * Play sets the state and the first pose; after that AdvanceAll, given the elapsed seconds, moves
 * each enabled Animation on through Advance, which applies the pose, reports markers and, at the
 * end, starts the next queued clip and calls the finish callback. The list of enabled animations
 * is shared by all of them and kept by OnEnable and OnDisable.
 */
#include "engine/Animation.h"

#include <algorithm>
#include <pugixml.hpp>

#include "engine/Files.h"
#include "engine/Report.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Tintable.h"

namespace engine {
namespace {

using Property = AnimationClip::Property;

constexpr std::pair<const char*, Property> PROPERTY_NAMES[] = {
    {"x", Property::X},           {"y", Property::Y},
    {"z", Property::Z},           {"rotation", Property::Rotation},
    {"scale", Property::Scale},   {"scaleX", Property::ScaleX},
    {"scaleY", Property::ScaleY}, {"alpha", Property::Alpha},
    {"active", Property::Active},
};

// "0:1 0.3:0": times with their values, in order
bool ReadKeys(const char* text, std::vector<AnimationClip::Key>& keys) {
    // For "0:1 0.3:0" the first round reads time 0, steps over the colon, reads value 1 and skips
    // the blank; the second adds {0.3, 0}. Success means at least one key in ascending order,
    // which ValueAt relies on.
    while (*text) {
        char* end = nullptr;
        const float time = std::strtof(text, &end);
        if (end == text || *end != ':') return false;
        text = end + 1;
        const float value = std::strtof(text, &end);
        // Equal times are allowed and make a jump: with "0:0 1:0 1:5" the value is 0 until just
        // before 1 and 5 from then on.
        if (end == text || (!keys.empty() && time < keys.back().time)) return false;
        keys.push_back({time, value});
        for (text = end; *text == ' '; ++text) {
        }
    }
    return !keys.empty();
}

AnimationClipPtr ReadClip(const pugi::xml_node& node, const std::string& path) {
    auto clip = std::make_shared<AnimationClip>();
    clip->name = node.attribute("name").value();
    clip->length = node.attribute("length").as_float();
    clip->loops = node.attribute("loops").as_bool();
    for (const pugi::xml_node& entry : node.children("track")) {
        const std::string name = entry.attribute("property").value();
        const auto* known = std::find_if(std::begin(PROPERTY_NAMES), std::end(PROPERTY_NAMES),
                                         [&name](const auto& property) { return name == property.first; });
        AnimationClip::Track track{entry.attribute("path").value(), Property::X, {}};
        // A bad track is reported and left out, along with keys read before the mistake; the rest
        // of the clip still loads.
        if (known == std::end(PROPERTY_NAMES) || !ReadKeys(entry.attribute("keys").value(), track.keys)) {
            Report(Severity::Error,
                   path + ", clip \"" + clip->name + "\": expected a track with property and keys=\"time:value …\"");
            continue;
        }
        track.property = known->second;
        // A key past the stated length extends the clip, so 0.5 with a last key at 0.8 becomes
        // 0.8. Markers don't extend it.
        clip->length = std::max(clip->length, track.keys.back().time);
        clip->tracks.push_back(std::move(track));
    }
    for (const pugi::xml_node& entry : node.children("event")) {
        clip->markers.push_back({entry.attribute("time").as_float(), entry.attribute("name").value()});
    }
    return clip;
}

// Before the first key its value holds, after the last key that one's. In between, the later key
// is strictly later than the time and the earlier one is not, so the division is never by zero.
float ValueAt(const std::vector<AnimationClip::Key>& keys, float time) {
    const auto after = std::find_if(keys.begin(), keys.end(), [time](const auto& key) { return key.time > time; });
    if (after == keys.begin()) return keys.front().value;
    if (after == keys.end()) return keys.back().value;
    const auto before = after - 1;
    const float share = (time - before->time) / (after->time - before->time);
    // Eases in and out instead of moving evenly: a quarter of the way, share 0.25 becomes 0.0625 *
    // 2.5 = 0.15625.
    return Lerp(before->value, after->value, share * share * (3 - 2 * share));
}

void SetProperty(SceneObject& object, Property property, float value) {
    // Both vectors are read first and written back below, so a track for one axis leaves the
    // others as they were.
    Vector3 position = object.LocalPosition(), scale = object.LocalScale();
    switch (property) {
        case Property::X:
            position.x = value;
            break;
        case Property::Y:
            position.y = value;
            break;
        case Property::Z:
            position.z = value;
            break;
        case Property::Rotation:
            object.SetLocalEulerAngles({0, 0, value});
            break;
        case Property::Scale:
            scale = {value, value, value};
            break;
        case Property::ScaleX:
            scale.x = value;
            break;
        case Property::ScaleY:
            scale.y = value;
            break;
        case Property::Alpha:
            if (auto* tintable = object.GetComponent<Tintable>()) tintable->SetAlpha(value);
            break;
        case Property::Active:
            // Values between keys are eased, so from 0 to 1 the object switches on halfway between
            // the two.
            object.SetActive(value >= 0.5f);
            break;
    }
    object.SetLocalPosition(position);
    object.SetLocalScale(scale);
}

std::vector<Animation*>& LiveAnimations() {
    // Never destroyed, so an Animation disabled while the program shuts down still finds the list.
    static auto* animations = new std::vector<Animation*>;
    return *animations;
}

}  // namespace

std::vector<AnimationClipPtr> AnimationClip::Load(const std::string& path) {
    std::vector<AnimationClipPtr> clips;
    std::string text;
    if (!ReadFile(path, text)) return clips;
    pugi::xml_document document;
    const auto result = document.load_buffer(text.data(), text.size());
    // A parse error doesn't end the load: clips that were read before it are still returned.
    if (!result) Report(Severity::Error, path + ": " + result.description());
    for (const pugi::xml_node& node : document.child("clips").children("clip")) clips.push_back(ReadClip(node, path));
    return clips;
}

void Animation::AddClip(AnimationClipPtr clip) {
    m_clips.push_back(std::move(clip));
}

// The first clip of that name wins. The pointer holds only while m_clips keeps the clip.
const AnimationClip* Animation::Find(std::string_view name) const {
    for (const auto& clip : m_clips) {
        if (clip->name == name) return clip.get();
    }
    return nullptr;
}

// Replaces the running clip without calling its finish callback, and leaves the queue alone. An
// unknown name still counts as playing, so the next Advance ends it and calls finished; a caller
// that waits for it isn't left hanging.
void Animation::Play(std::string_view name, std::function<void()> finished, float speed) {
    const AnimationClip* clip = Find(name);
    if (!clip)
        Report(Severity::Warning, "There is no animation clip \"" + std::string(name) + "\" for \"" + Name() + "\"");
    m_current = name;
    m_finished = std::move(finished);
    m_speed = speed;
    // Backward play starts at the end of the clip and runs down to 0.
    m_time = clip && speed < 0 ? clip->length : 0;
    m_playing = true;
    if (clip) Apply(*clip, m_time);
}

// A looping clip doesn't end by itself, so names queued behind it wait until another clip is
// played and ends.
void Animation::Queue(std::string_view name) {
    if (m_playing)
        m_queue.emplace_back(name);
    else
        Play(name);
}

// Drops the finish callback without calling it. Pose and time stay where they are.
void Animation::Stop() {
    m_playing = false;
    m_queue.clear();
    m_finished = nullptr;
}

void Animation::Rewind() {
    m_time = 0;
    if (const AnimationClip* clip = Find(m_current)) Apply(*clip, 0);
}

// Poses the objects without touching the playback state, so a clip that is playing overwrites the
// properties it shares at its next step.
void Animation::Sample(std::string_view name, float time) {
    if (const AnimationClip* clip = Find(name)) Apply(*clip, time);
}

float Animation::NormalizedTime() const {
    const AnimationClip* clip = Find(m_current);
    // A missing or zero-length clip counts as finished, which also avoids dividing by zero.
    return clip && clip->length > 0 ? m_time / clip->length : 1;
}

void Animation::Apply(const AnimationClip& clip, float time) {
    // Tracks apply in the order of the file, so a "scaleX" after a "scale" wins on its axis. A
    // path without an object is passed over.
    for (const auto& track : clip.tracks) {
        SceneObject* object = track.path.empty() ? &Object() : Object().FindChild(track.path);
        if (object) SetProperty(*object, track.property, ValueAt(track.keys, time));
    }
}

void Animation::PassMarkers(const AnimationClip& clip, float from, float to) {
    if (!m_onMarker) return;
    for (const auto& marker : clip.markers) {
        // The start of the step counts and its end doesn't, so a marker on the border of two steps
        // is reported once: at 0.5, it belongs to the step from 0.5 to 1, not to that from 0 to
        // 0.5.
        const bool passed =
            m_speed >= 0 ? marker.time >= from && marker.time < to : marker.time <= from && marker.time > to;
        if (passed) m_onMarker(marker.name);
    }
}

void Animation::Advance(float seconds) {
    if (!m_playing) return;
    // Holds a share of the clip instead of the bare pointer from Find, so it outlives a marker
    // callback that changes m_clips.
    const AnimationClipPtr clip = [this]() -> AnimationClipPtr {
        for (const auto& entry : m_clips) {
            if (entry->name == m_current) return entry;
        }
        return nullptr;
    }();
    if (clip) {
        const float before = m_time;
        m_time += seconds * m_speed;
        const bool ended = m_speed < 0 ? m_time <= 0 : m_time >= clip->length;
        // Adding the length first serves both directions: with length 2, a time of 2.3 becomes 0.3
        // and -0.1 becomes 1.9. A looping clip of length 0 goes to the clamp, as fmod needs a
        // divisor other than 0.
        if (clip->loops && ended && clip->length > 0)
            m_time = std::fmod(m_time + clip->length, clip->length);
        else
            m_time = std::clamp(m_time, 0.0f, clip->length);
        Apply(*clip, m_time);
        // On the last step the range reaches beyond the end, or a marker exactly at the length, or
        // at 0 when playing backward, would be left out.
        PassMarkers(*clip, before, !ended ? m_time : m_speed < 0 ? -1 : clip->length + 1);
        // A marker callback may have called Stop, and then neither the queue nor the finish
        // callback may run.
        if (!ended || clip->loops || !m_playing) return;
    }
    m_playing = false;
    // Taken out before Play replaces m_finished. It is called last, so a clip it starts itself
    // takes precedence over the queued one.
    const auto finished = std::exchange(m_finished, nullptr);
    if (!m_queue.empty()) {
        const std::string next = m_queue.front();
        m_queue.erase(m_queue.begin());
        Play(next);
    }
    if (finished) finished();
}

void Animation::OnEnable() {
    LiveAnimations().push_back(this);
}
void Animation::OnDisable() {
    auto& animations = LiveAnimations();
    // The slot is emptied, not erased: AdvanceAll may be walking the list, and erasing would shift
    // an entry past its index.
    std::replace(animations.begin(), animations.end(), this, static_cast<Animation*>(nullptr));
}

void Animation::AdvanceAll(float seconds) {
    auto& animations = LiveAnimations();
    // Goes by index because a callback may enable an Animation, and the added entry can move the
    // vector's storage. Such newcomers are advanced in the same pass; emptied slots are removed
    // after it.
    for (size_t i = 0; i < animations.size(); ++i) {
        if (Animation* animation = animations[i]) animation->Advance(seconds);
    }
    std::erase(animations, nullptr);
}

}  // namespace engine
