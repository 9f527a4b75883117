/*
 * Reads the sound settings from XML into plain records: clips for events and streams for music.
 * AudioConfig::GetByXml walks both lists and lets each record read its own node, keeping the order
 * of the document. Attributes that are left out get their defaults here, so later code needn't
 * check for them.
 */
#include "presentation/audio/AudioConfig.h"

#include <algorithm>

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/log/DBG.h"

namespace game {
namespace {

// Items between commas, without any blanks.
std::vector<std::string> SplitSoundList(std::string_view text) {
    // Starts with one item, so there is always at least one: "a, b" gives "a" and "b", "a,,b" has
    // an empty item in the middle, and an empty text gives one empty item. Blanks within a name
    // are dropped too.
    std::vector<std::string> items(1);
    for (const char c : text) {
        if (c == ',')
            items.emplace_back();
        else if (c != ' ')
            items.back() += c;
    }
    return items;
}

AudioCurve ReadAudioCurve(const BXmlNode& node, std::string_view attribute) {
    static constexpr std::pair<std::string_view, AudioCurve> NAMES[] = {
        {"None", AudioCurve::None}, {"Linear", AudioCurve::Linear}, {"Exponential", AudioCurve::Exponential}};
    const std::string_view name = node.FindAttributeValue(attribute);
    // The fallback for a name that isn't found; the error is logged and reading goes on.
    AudioCurve curve = AudioCurve::None;
    if (!RVGUtil::FindEnumName(NAMES, name, curve))
        DBG::Log("The audio stream \"{0}\" has no {1}, \"{2}\": expected None, Linear or Exponential.", DBG::ERROR,
                 DBG::Main, node.FindAttributeValue("tag"), attribute, name);
    return curve;
}

}  // namespace

AudioClipConfig AudioClipConfig::GetByXml(const BXmlNode& node) {
    AudioClipConfig clip;
    clip.tag = Util::BXmlTagEnumNoEdit(node, "tag");
    clip.action = node.FindAttributeValue("action");
    clip.files = SplitSoundList(node.FindAttributeValue("files"));
    for (const std::string& level : SplitSoundList(node.FindAttributeValue("levels")))
        if (!level.empty()) clip.levels.push_back(Util::ParseInt(level, 0));
    // A clip without levels belongs to level 0, so the list is never empty. Empty items were
    // skipped above, because an empty text still splits into one.
    if (clip.levels.empty()) clip.levels.push_back(0);
    clip.volume = Util::BXmlFloat(node, "volume", 1);
    clip.randomVolume = Util::BXmlFloat(node, "randomVolume", 0);
    clip.randomPitch = Util::BXmlFloat(node, "randomPitch", 0);
    clip.delay = Util::BXmlFloat(node, "delay", 0);
    clip.limit = Util::BXmlInt(node, "limit", GlobalVars::DEFAULT_AUDIO_CLIP_LIMIT);
    // The default is set in milliseconds while the field is in seconds: 50 would become 0.05.
    clip.interval = Util::BXmlFloat(node, "interval", GlobalVars::AUDIO_STACKING_THRESHOLD_MS * 0.001f);
    clip.loop = Util::BXmlBool(node, "loop", false);
    return clip;
}

AudioStreamConfig AudioStreamConfig::GetByXml(const BXmlNode& node) {
    AudioStreamConfig stream;
    stream.tag = Util::BXmlTagEnumNoEdit(node, "tag");
    stream.file = node.FindAttributeValue("file");
    stream.volume = Util::BXmlFloat(node, "volume", 1);
    stream.fadeInTime = Util::BXmlFloat(node, "fadeIn", 0);
    stream.fadeOutTime = Util::BXmlFloat(node, "fadeOut", 0);
    stream.fadeInCurve = ReadAudioCurve(node, "fadeInCurve");
    stream.fadeOutCurve = ReadAudioCurve(node, "fadeOutCurve");
    stream.loop = Util::BXmlBool(node, "loop", false);
    return stream;
}

AudioConfig AudioConfig::GetByXml(const BXmlNode& node) {
    AudioConfig config;
    for (const BXmlNode& clip : node.FindChild("AudioClips").FindChildren("AudioClip"))
        config.audioClips.push_back(AudioClipConfig::GetByXml(clip));
    for (const BXmlNode& stream : node.FindChild("AudioStreams").FindChildren("AudioStream"))
        config.audioStreams.push_back(AudioStreamConfig::GetByXml(stream));
    return config;
}

}  // namespace game
