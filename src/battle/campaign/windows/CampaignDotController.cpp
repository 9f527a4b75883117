/*
 * Draws the dots of a campaign's map and the roads between them. Init sets what stays fixed, such
 * as place, name and picture, while UpdateUI asks CampaignMgr for the progress and can be repeated
 * after each change. A road keeps references to its two dot controllers and reads their configs,
 * so the dots must be initialised before it.
 */
#include "battle/campaign/windows/CampaignDotController.h"

#include "battle/campaign/CampaignMgr.h"
#include "content/texts/LocMgr.h"
#include "engine/ui/Templates.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<CampaignDotController> s_campaignDot("CampaignDotController");
const engine::TemplateComponent<CampaignEdgeController> s_campaignEdge("CampaignEdgeController");

struct DotLook {
    engine::Color picture, text;
    float fontSize;
};
constexpr DotLook CONQUERED_DOT{{0.596f, 0.773f, 1}, {0.78f, 0.87f, 1}, 16};
constexpr DotLook REACHABLE_DOT{{1, 1, 1}, {1, 0.988f, 0.835f}, 20};
constexpr DotLook LOCKED_DOT{{1, 0.647f, 0.549f}, {1, 0.8f, 0.502f}, 16};

}  // namespace

void CampaignDotController::Init(const CampaignDotConfig& dot) {
    constexpr float PING_SECONDS = 1.2f;
    m_dot = dot;
    Object().SetName(std::to_string(dot.id));
    Object().SetLocalPosition(dot.position);
    label->SetText(LocMgr::Get(dot.displayNameID));
    sprite->SetSpriteName(dot.spriteName);
    // The share runs from 0 to 1, so in each round the ping grows from 0.7 to 1.7 of its size
    // while it fades out.
    engine::Tween::Run(pingSprite, "ping", PING_SECONDS, [ping = pingSprite.Get()](float share) {
        ping->Object().SetLocalScale(0.7f + share);
        ping->SetAlpha(1 - share);
    }).Loop();
}

void CampaignDotController::UpdateUI() {
    // A dot that can't be attacked is drawn as conquered, so it never shows a lock or a ping. It
    // gets no stars either, since these also need canAttack.
    const bool isConquered = !m_dot.canAttack || CampaignMgr::IsConquered(m_dot.id);
    const bool isNext = !isConquered && CampaignMgr::CanBeReached(m_dot);
    const DotLook& look = isConquered ? CONQUERED_DOT : isNext ? REACHABLE_DOT : LOCKED_DOT;
    sprite->SetColor(look.picture);
    label->SetColor(look.text);
    label->SetFontSize(look.fontSize);
    Util::SetActive(pingSprite, isNext);
    lockSprite->SetActive(!isConquered && !isNext);
    starsContainer->SetActive(isConquered && m_dot.canAttack);
    const int32_t won = m_dot.GetStarCount();
    // With 3 stars won, the pictures 0 to 2 are full and the rest empty. std::cmp_less compares
    // the unsigned index with the signed count correctly.
    for (size_t i = 0; i < stars.size(); ++i) stars[i]->SetSpriteName(std::cmp_less(i, won) ? "star" : "star_empty");
}

// Places the road at the midpoint, turns it and sets its width to the distance. For a way of (100,
// 100) that is an angle of 45 degrees and a width of about 141.
void CampaignEdgeController::Init(CampaignDotController& from, CampaignDotController& to) {
    a = &from;
    b = &to;
    const engine::Vector3 start = from.GetDot().position, way = to.GetDot().position - start;
    Object().SetName("Edge" + from.Name() + "-" + to.Name());
    Object().SetLocalPosition(start + way / 2);
    Object().SetLocalEulerAngles({0, 0, std::atan2(way.y, way.x) / engine::DEG_TO_RAD});
    GetComponent<engine::Widget>()->SetWidth(way.Length());
}

void CampaignEdgeController::UpdateUI() {
    constexpr engine::Color OPEN{0, 0.6f, 1}, CLOSED{0.66f, 0.66f, 0.66f};
    // A road counts as open only if both of its ends can be reached.
    const bool isOpen = CampaignMgr::CanBeReached(a->GetDot()) && CampaignMgr::CanBeReached(b->GetDot());
    GetComponent<engine::Widget>()->SetColor(isOpen ? OPEN : CLOSED);
}

}  // namespace game
