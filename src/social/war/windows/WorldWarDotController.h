#pragma once

#include "engine/Task.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "social/war/WorldWarDotData.h"

namespace game {

class WorldWarWinController;

// The sign of a territory: the template `dotInfo` of the war's map. Its lengths are the map's.
class WarDotInfo : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;

    engine::Bound<engine::Label> label{this, "Label"};  // the participant's name
    Part textContainer{this, "textContainer"}, spriteContainer{this, "spriteContainer"};
    engine::Bound<engine::Image> sprite{this, "sprite"};  // the base
    Part starSlotsContainer{this, "starSlotsContainer"}, starsContainer{this, "starsContainer"};
    engine::BoundList<engine::Image> starSlots{this, "slot_"}, stars{this, "star_"};
    engine::Bound<engine::Label> levelLabel{this, "LevelLabel"};  // the rank on its side
    engine::Bound<engine::Image> levelSprite{this, "LevelSprite"};
    engine::Bound<engine::Image> donationSprite{this, "DonationSprite"};
    engine::Bound<engine::Image> strongholdDonationSprite{this, "StrongholdDonationSprite"};
    Part spyContainer{this, "SpyContainer"}, spyAnim{this, "SpyAnim"};
    Part notifPanel{this, "notifPanel"};          // the player may spy here
    Part spiedContainer{this, "SpiedContainer"};  // somebody has spied here
};

// A territory of the war's map, with the base of the participant who stands there. New stars appear one by one.
class WorldWarDotController final : public engine::Component {
  public:
    static inline bool isSelecting = false;  // one is still rising: taps wait

    void Init(engine::SceneObject& info, WorldWarWinController& window);
    void Reset();  // nobody stands there
    void SetPlayer(WorldWarDot participant);
    WorldWarDotData* GetDot() const { return m_dot.get(); }

    void InitUI();
    void UpdateUI();
    void UpdateZoomVisibility(float alpha);

    // --- selection
    void Select();
    void Unselect();
    void UpdateSword();  // whether the selected base can be attacked
    void RecommendedOn();
    void RecommendedOff();
    bool IsRecommended() const;

    // --- stars
    void PlayUpdateSequence();
    void OnDisable() override;

  private:
    using Effect = engine::Ref<engine::SceneObject>;

    void OnTap();
    void ShowTeamColor();
    void ShowName();
    void InitStars();
    void UpdateStars();
    void InitSprite();
    void UpdateSprite();
    void ShowPicture(int32_t stars);
    void UpdateDonationSigns();
    void UpdateSpyIcons();
    void Raise(bool isRaised);
    engine::Task UpdateSequence();

    // Whether a looping effect still belongs to this dot, visible or not.
    bool IsOwnEffect(const Effect& effect) const;
    void ShowEffect(Effect& effect, TagEnum tag);
    void HideEffect(const Effect& effect);
    void PlayStarBurst(const engine::SceneObject& star);
    void PlayDamage() const;  // if the last star has damaged the base
    engine::SceneObject* PlayAtMap(TagEnum tag, engine::Vector3 place, engine::SceneObject& below) const;

    engine::Ref<WorldWarWinController> m_window;
    engine::Ref<WarDotInfo> m_info;
    WorldWarDot m_dot;
    int32_t m_currentStarCount = 0;  // that are drawn
    bool m_playingSequence = false, m_spriteInit = false, hasBeenSelected = false;
    Effect m_selectParticle, m_recommendedParticle, m_smokeParticle, m_damageSmokeParticle;
};

}  // namespace game
