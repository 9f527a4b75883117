/*
 * Adds up the threat of the attacker's troops and spells and moves the silo through its states as
 * the total passes two thresholds. A troop or spell is matched to a ThreatType from the
 * configuration, which turns population, mercenary value or level into a number; UpdateThreatLevel
 * adds it and CheckThresholdReached compares the total. The state machine's ticks handle idling,
 * battle and reloading, while the threshold states are requested from the threat side.
 * GetThreatValueByEntityId works out a similar value from a kind, level and tag list, without a
 * live entity.
 */
#include "battle/defences/ThreatHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/defences/DefenceRules.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/tactics/SpellConfig.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVarsTagLists.h"
#include "core/log/DBG.h"
#include "core/text/TextFormat.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/Display.h"
#include "ui/overlays/BubbleText.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

namespace {

// By ThreatHelper::State.
constexpr const char* SILO_DISPLAY_SUFFIXES[] = {"", "_idle", "_hatch_closed", "_warning", "_active", "_hatch_open"};

// These mercenaries bring their threat in their level configuration, so no ThreatType or
// multiplier applies. A missing configuration counts as 0.
float ThreatOfAirMercenary(TagEnum troop, int level) {
    const auto config = TroopConfig::GetLevelConfig(troop, level);
    return config ? static_cast<float>(config->threatValue) : 0;
}

// Spells share the one entry under the spell tag, scaled by their popValue. A missing entry or a
// null spell gives 0.
float ThreatOfTactic(const ThreatHelperConfig& config, const SpellConfig* spell) {
    const ThreatType* type = config.threatLevelsByType.Find(TagEnum::spell);
    return type && spell ? type->multiplier * static_cast<float>(spell->popValue) : 0;
}

// Returns the types whose tag is present and whose exclude tags are all absent. The pointers lead
// into the configuration and own nothing.
std::vector<const ThreatType*> FindThreatTypes(const ThreatHelperConfig& config, const ThreatType::HasTag& hasTag) {
    std::vector<const ThreatType*> types;
    for (const auto& [tag, type] : config.threatLevelsByType)
        if (hasTag(tag) && !type.IsExcluded(hasTag)) types.push_back(&type);
    return types;
}

const ThreatType* FindThreatTypeByTags(const ThreatHelperConfig& config, TagEnum kind, int level,
                                       const BXmlNode& tags) {
    if (level < 1 || !tags.HasChildren()) {
        DBG::Log("Troops need a level and their tags to get their threatType", DBG::WARN);
        return nullptr;
    }
    std::vector<TagEnum> listed;
    for (const BXmlNode& tag : tags.FindChildren("tag")) listed.push_back(Util::BXmlTagEnumNoEdit(tag, "value"));
    // The tag list says coalition_troop where the threat types are looked up under coalition, so
    // the second tag is added to let them match.
    if (std::ranges::count(listed, TagEnum::coalition_troop) > 0) listed.push_back(TagEnum::coalition);
    const auto hasTag = [&listed](TagEnum tag) { return std::ranges::count(listed, tag) > 0; };
    const auto levelConfig = TroopConfig::GetLevelConfig(kind, level);
    // Stealth troops and decoys have no threat type, so they end here without a warning.
    if ((levelConfig && levelConfig->stealth) || hasTag(TagEnum::decoy_troop)) return nullptr;

    const auto types = FindThreatTypes(config, hasTag);
    // Several matches are acceptable if they would give the same threat. Two popValue types with
    // multiplier 2 return the first; if one had multiplier 3, the result would be null. The lambda
    // reads types[0], so it may run only after the check for an empty list.
    const auto isLikeFirst = [&types](const ThreatType* type) {
        return type->flat == types[0]->flat && type->multiplier == types[0]->multiplier &&
               type->sourceType == types[0]->sourceType;
    };
    if (types.empty())
        DBG::Log("No corresponding threatType is found. Make sure threattypes in tower_silo.xml are set correctly.",
                 DBG::WARN);
    else if (std::ranges::all_of(types, isLikeFirst))
        return types.front();
    else
        DBG::Log(
            "{0} different kinds of threatType found on {1}. Make sure all tags in tower_silo.xm are setup so that "
            "there are excludes when necessary.",
            DBG::WARN, DBG::Main, types.size(), kind);
    return nullptr;
}

}  // namespace

// --- configuration

ThreatType ThreatType::GetByXml(const BXmlNode& node) {
    const std::string_view source = node.FindAttributeValue("source");
    ThreatType type;
    // A source text that isn't listed becomes Invalid, for which GetThreat returns 0.
    type.sourceType = source == "popValue"     ? SourceType::PopValue
                      : source == "mercValue"  ? SourceType::MercValue
                      : source == "troopLevel" ? SourceType::TroopLevel
                      : source == "max"        ? SourceType::General
                                               : SourceType::Invalid;
    type.multiplier = Util::BXmlFloat(node, "multiplier", 0);
    if (type.sourceType == SourceType::General) type.flat = Util::BXmlFloat(node, "flat", 0);
    // Descendants at any depth are searched, and nodes without a type tag are passed over.
    for (const BXmlNode& exclude : node.AllDescendents())
        if (const TagEnum tag = Util::BXmlTagEnumNoEdit(exclude, "type"); tag != TagEnum::NULL_TAG)
            type.excludeTags.push_back(tag);
    return type;
}

bool ThreatType::IsExcluded(const HasTag& hasTag) const {
    return std::ranges::any_of(excludeTags, hasTag);
}

float ThreatType::GetThreat(TagEnum troop, int level) const {
    // Here flat is a lower bound. With multiplier 2 and flat 15, level 5 gives max(10, 15) = 15
    // and level 10 gives 20.
    if (sourceType == SourceType::General) return std::max(multiplier * static_cast<float>(level), flat);
    if (sourceType == SourceType::TroopLevel) return multiplier * static_cast<float>(level);
    // The remaining sources need the troop's level configuration. Invalid is turned into null so
    // that it leaves through the same zero result. A popValue of 4 with multiplier 1.5 gives 6.
    const auto config = sourceType == SourceType::Invalid ? nullptr : TroopConfig::GetLevelConfig(troop, level);
    if (!config) return 0;
    return multiplier * static_cast<float>(sourceType == SourceType::PopValue ? config->popValue : config->mercValue);
}

ThreatHelperConfig::ThreatHelperConfig(const BXmlNode& node)
    : warningThreshold(Util::BXmlInt(node, "warningThreshold", 0)),
      activeThreshold(Util::BXmlInt(node, "activeThreshold", 0)),
      reloadAnimTime(Util::BXmlFloat(node, "reloadAnimTime", 0)) {
    for (const BXmlNode& type : node.FindChildren("threatType"))
        threatLevelsByType.Set(Util::BXmlTagEnumNoEdit(type, "type"), ThreatType::GetByXml(type));
}

const ThreatHelperConfig& ThreatHelper::Config() const {
    return *ec.c->threatHelperConfig;
}

// The settings come from the tower_silo entity's configuration, so the result doesn't depend on a
// silo standing in the world. The value is the configured one, untouched by the owner's threshold
// bonus.
float ThreatHelper::GetThreatValueByEntityId(TagEnum kind, int level, const BXmlNode& tags) {
    const EntityConfig* silo = EntityConfig::Get(TagEnum::tower_silo);
    const ThreatHelperConfig* config = silo ? silo->threatHelperConfig.Get() : nullptr;
    const SpellConfig* spell = SpellConfig::Get(kind);
    if (!config || (!spell && !TroopConfig::ValidateType(kind))) {
        DBG::Log("ThreatType collection is NULL", DBG::WARN);
        return 0;
    }
    // Spells are settled first, because the steps below look up troop data and tags.
    if (spell) {
        if (spell->contributesThreat && config->threatLevelsByType.ContainsKey(TagEnum::spell))
            return ThreatOfTactic(*config, spell);
        DBG::Log("Unable to find threat value for {0}", DBG::WARN, DBG::Main, kind);
        return 0;
    }
    // Air mercenaries skip the tag matching, as they do in FindAndUpdateThreatLevel_Troop.
    if (Util::IsStrongholdAirMerc(kind)) return ThreatOfAirMercenary(kind, level);
    const ThreatType* type = FindThreatTypeByTags(*config, kind, level, tags);
    if (type && type->sourceType == ThreatType::SourceType::Invalid)
        DBG::Log("Invalid threat type for {0}", DBG::WARN, DBG::Main, kind);
    return type ? type->GetThreat(kind, level) : 0;
}

// --- states

void ThreatHelper::InitOnceOnCreateNew() {
    using enum StateMachine2::StateAction;
    // These states change nothing but the picture, whose suffix follows the state.
    for (State state : {IDLE_STATE, MAIN_BATTLE_STATE, ACTIVE_THRESHOLD_REACHED})
        m_stateMachine.Register(state, ON_ENTER, [this] { UpdateSecondaryDisplay(); });
    // INACTIVE lasts until the first tick, which gives the silo its idle picture by entering
    // IDLE_STATE.
    m_stateMachine.Register(INACTIVE, ON_TICK, [this] { m_stateMachine.NextState(IDLE_STATE); });
    m_stateMachine.Register(IDLE_STATE, ON_TICK, [this] {
        if (!Main::IsAtPeacefulHome()) m_stateMachine.NextState(MAIN_BATTLE_STATE);
    });
    m_stateMachine.Register(WARNING_THRESHOLD_REACHED, ON_ENTER, [this] {
        UpdateSecondaryDisplay();
        AudioMgr::Play(ec, AudioClipAction::Activate);
    });
    m_stateMachine.Register(RELOAD, ON_ENTER, [this] {
        // The reload timer starts from zero on each entry, so an earlier reload can't shorten this
        // one.
        m_sigmaDelta = 0;
        UpdateSecondaryDisplay();
    });
    m_stateMachine.Register(RELOAD, ON_TICK, [this] { ReloadTick(); });
}

void ThreatHelper::Reset() {
    // Setting both states directly drops any change still pending from before.
    m_stateMachine.currentState = m_stateMachine.nextState = INACTIVE;
    m_threatLevel = 0;
    hasReachedWarningThreshold = hasReachedActiveThreshold = false;
    // Factor 1 restores the configured thresholds until ApplyLibraryDependentStats applies the
    // owner's bonus.
    SetThresholds(1);
}

void ThreatHelper::ApplyLibraryDependentStats() {
    // The bonus is a percentage taken off both thresholds. A bonus of 15 gives a factor of 0.85,
    // so a threshold of 200 becomes 170 and is reached with less threat.
    SetThresholds(static_cast<float>(100 - OwnerTotal(TagEnum::TECH_TOWER_SILO_THREAT_REDUCTION_BONUS)) / 100);
}

// The factor is applied to the configured values, not to the current ones, so repeated calls don't
// compound.
void ThreatHelper::SetThresholds(float factor) {
    m_warningThreshold = static_cast<float>(Config().warningThreshold) * factor;
    m_activeThreshold = static_cast<float>(Config().activeThreshold) * factor;
}

void ThreatHelper::SimTick() {
    // While the building is out of action the machine stands still, and so does a running reload.
    if (!Defence::IsOutOfAction(ec)) m_stateMachine.Tick();
}

void ThreatHelper::ReloadTick() {
    m_sigmaDelta += Main::FIXED_UPDATE_TIME;
    // After the reload time the silo returns to the active state; the threat total plays no part
    // in this.
    if (m_sigmaDelta > Config().reloadAnimTime) m_stateMachine.NextState(ACTIVE_THRESHOLD_REACHED);
}

void ThreatHelper::UpdateSecondaryDisplay() {
    // During an upgrade the current picture is left alone.
    if (!ec.display || ec.IsUpgrading()) return;
    // The state's number selects the suffix, so SILO_DISPLAY_SUFFIXES must keep the order of the
    // State enum. Level 0 has no pictures of its own and borrows the idle one of level 1.
    const std::string state = ec.GetLevel() == 0 ? "level_1_idle"
                                                 : "level_" + std::to_string(ec.GetLevel()) +
                                                       SILO_DISPLAY_SUFFIXES[m_stateMachine.currentState];
    if (ec.display->HasSecondaryState(state))
        ec.display->ChangeSecondaryState(state);
    else
        ec.display->RemoveCurrentState("secondary");
}

void ThreatHelper::FireThreatText() const {
    constexpr engine::Color RED{1, 0, 0, 1}, YELLOW{1, 1, 0, 1};
    BubbleText::Fire(TextFormat::Format("Threat: {0}", m_threatLevel), ec,
                     hasReachedActiveThreshold    ? RED
                     : hasReachedWarningThreshold ? YELLOW
                                                  : BubbleText::DEFAULT_COLOR);
}

// --- threat

const ThreatType* ThreatHelper::GetThreatTypeForTroop(const EntityController& troop) const {
    if (troop.IsStealth() || troop.IsDecoy()) return nullptr;
    const TagEnum summoner = troop.GetSummoningEntity();
    // A summoned troop is judged by its summoner, not by its own tags: a coalition as summoner
    // leads to the coalition type, and another one to event_troop. Mercenaries and generals are
    // matched by tags even if summoned.
    if (summoner != TagEnum::NULL_TAG && !troop.HasTag(TagEnum::mercenary) && !troop.IsGeneral()) {
        const bool isOfCoalition = std::ranges::count(GlobalVars::coalitions, summoner) > 0;
        return Config().threatLevelsByType.Find(isOfCoalition ? TagEnum::coalition : TagEnum::event_troop);
    }
    const auto types = FindThreatTypes(Config(), [&troop](TagEnum tag) { return troop.HasTag(tag); });
    // Exactly one type must match. Unlike in FindThreatTypeByTags, two matches with equal numbers
    // also count as ambiguous and give null.
    if (types.size() == 1) return types.front();
    DBG::Log(
        "There seems to be a troop that can contribute more than 1 amount of threat. Or no corresponding tag is found. "
        "Make sure all tags in missile_silo.xml are setup so that there are excludes when necessary {0}",
        DBG::WARN, DBG::Main, troop.entityId);
    return nullptr;
}

void ThreatHelper::FindAndUpdateThreatLevel_Troop(const EntityController& troop) {
    // This comes before the mercenary test, so a stealthy air mercenary adds nothing either.
    if (troop.IsStealth()) return;
    const bool isAirMercenary = Util::IsStrongholdAirMerc(troop.entityId);
    const ThreatType* type = isAirMercenary ? nullptr : GetThreatTypeForTroop(troop);
    // Without a type, only an air mercenary goes on, since its threat comes from its level
    // configuration.
    if (!type && !isAirMercenary) return;
    const float threat = type ? type->GetThreat(troop.entityId, troop.GetLevel())
                              : ThreatOfAirMercenary(troop.entityId, troop.GetLevel());
    // A threat of zero is logged instead of added, as it points to a gap in the configuration.
    if (threat > 0)
        UpdateThreatLevel(threat);
    else
        DBG::Log("Unable to find threat for {0}", DBG::WARN, DBG::Main, troop.entityId);
}

void ThreatHelper::FindAndUpdateThreatLevel_Spell(TagEnum spell) {
    // An unknown spell yields 0 through ThreatOfTactic and ends in the log.
    if (const float threat = ThreatOfTactic(Config(), SpellConfig::Get(spell)); threat > 0)
        UpdateThreatLevel(threat);
    else
        DBG::Log("Unable to find threat level for {0}", DBG::WARN, DBG::Main, spell);
}

void ThreatHelper::UpdateThreatLevel(float delta) {
    m_threatLevel += delta;
    CheckThresholdReached();
}

void ThreatHelper::CheckThresholdReached() {
    // The active threshold is final until Reset: later threat still raises the total but requests
    // no more states.
    if (hasReachedActiveThreshold) return;
    // The higher stage is tested first, so one large addition can skip the warning. With
    // thresholds of 50 and 100, going from 40 to 110 leads straight to active and leaves the
    // warning flag false. Meeting a threshold exactly counts as reaching it.
    if (m_threatLevel >= m_activeThreshold) {
        hasReachedActiveThreshold = true;
        m_stateMachine.NextState(ACTIVE_THRESHOLD_REACHED);
    } else if (m_threatLevel >= m_warningThreshold) {
        hasReachedWarningThreshold = true;
        m_stateMachine.NextState(WARNING_THRESHOLD_REACHED);
    }
}

REGISTER_HELPER(ThreatHelper, ThreatHelperConfig);

}  // namespace game
