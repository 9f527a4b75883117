/*
 * Lets an entity share its definition's tag list until the first change, and turns names into
 * tags. A TagConfig reads the list from nodes, and a Tag reads through a pointer to that list.
 * AddTag and RemoveTag go through OnBeforeChangeTag, which moves the pointer to a private copy, so
 * the definition stays as it was; Reset moves it back. The name functions put a name together and
 * look it up in the tables of TagNames, which StaticInit can make ahead of the first lookup.
 */
#include "config/tags/Tag.h"

#include "config/bxml/UtilBXml.h"
#include "config/tags/TagConfig.h"
#include "config/tags/TagNames.h"
#include "core/log/DBG.h"
#include "core/log/Errors.h"
#include "core/text/TextLetters.h"

namespace game {
namespace {

TagList ReadTagList(const BXmlNodeIterator& nodes) {
    TagList tags;
    tags.Reserve(static_cast<size_t>(nodes.Count()));
    // Nothing is filtered out here, so the list has one entry per node, in the nodes' order.
    for (const BXmlNode& node : nodes) tags.Add(Util::BXmlTagEnumNoEdit(node, "value"));
    return tags;
}

constexpr std::string_view EXPERTISE_DAMAGE_TEMPLATE = "EXPERTISE_{0}_DAMAGE_BONUS";
constexpr std::string_view EXPERTISE_HP_TEMPLATE = "EXPERTISE_{0}_HP_BONUS";
constexpr std::string_view EXPERTISE_NATION_DAMAGE_TEMPLATE = "EXPERTISE_{0}_{1}_DAMAGE_BONUS";
constexpr std::string_view EXPERTISE_NATION_HP_TEMPLATE = "EXPERTISE_{0}_{1}_HP_BONUS";

TagEnum BuildExpertiseTag(TagEnum unitType, TagEnum nation, std::string_view general, std::string_view national) {
    const std::string unit = ToUpperLetters(ToText(unitType));
    // The general template has no {1}, so a DEFAULT nation leaves no trace in the name. A name
    // that no tag has is logged and gives NULL_TAG.
    return Tag::GetTagFromString(TextFormat::Format(nation == TagEnum::DEFAULT ? general : national, unit, nation));
}

}  // namespace

TagEnum Tag::BuildExpertiseDamageTag(TagEnum unitType, TagEnum nation) {
    return BuildExpertiseTag(unitType, nation, EXPERTISE_DAMAGE_TEMPLATE, EXPERTISE_NATION_DAMAGE_TEMPLATE);
}

TagEnum Tag::BuildExpertiseHPTag(TagEnum unitType, TagEnum nation) {
    return BuildExpertiseTag(unitType, nation, EXPERTISE_HP_TEMPLATE, EXPERTISE_NATION_HP_TEMPLATE);
}

void Tag::StaticInit() {
    TagNames::Init();
}

TagEnum Tag::FindByParts(std::initializer_list<std::string_view> parts) {
    // Keeps its capacity between calls, one buffer per thread, so that joining the parts soon
    // stops allocating.
    thread_local std::string name;
    name.clear();
    for (const std::string_view part : parts) name += part;
    return GetTagFromString(name, true);
}

TagEnum Tag::GetTagFromString(std::string_view strtag, bool squelchErrors) {
    TagEnum tag = TagEnum::NULL_TAG;
    if (!TagNames::Find(strtag, tag) && !squelchErrors)
        DBG::Log("Missing tag lookup: " + std::string(strtag), DBG::ERROR);
    return tag;
}

TagConfig::TagConfig(const BXmlNodeIterator& nodes) : tags(ReadTagList(nodes)) {}

// The list's address is taken from m_config, since the parameter has been moved from by then. This
// relies on m_config being declared before tags, and on a config that isn't null.
Tag::Tag(const engine::Referable& ec, std::shared_ptr<const TagConfig> config)
    : ec(ec), m_config(std::move(config)), tags(&m_config->tags) {}

void Tag::AddTag(TagEnum tagValue) {
    OnBeforeChangeTag();
    if (!HasTag(tagValue)) m_modifiedTags->Add(tagValue);
}

void Tag::RemoveTag(TagEnum tagValue) {
    // Checked before the copy is made, so a failed removal leaves the entity on the shared list.
    if (!HasTag(tagValue)) throw InvalidOperationError("Missing tag: " + ToText(tagValue));
    OnBeforeChangeTag();
    m_modifiedTags->Remove(tagValue);
}

void Tag::OnBeforeChangeTag() {
    // Only the first change since construction or Reset copies; later ones keep working on the
    // same list.
    if (!m_modifiedTags) m_modifiedTags = std::make_unique<TagList>(*tags);
    tags = m_modifiedTags.get();
}

void Tag::Reset() {
    // Moved back before the copy is destroyed, so the pointer doesn't dangle. References from an
    // earlier GetTags to the copy end here.
    tags = &m_config->tags;
    m_modifiedTags.reset();
}

std::string ToText(const Tag& component) {
    std::string text;
    for (TagEnum tag : component.GetTags()) {
        if (!text.empty()) text += ", ";
        text += ToText(tag);
    }
    return text;
}

}  // namespace game
