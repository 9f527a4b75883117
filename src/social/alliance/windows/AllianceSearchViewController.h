/*
 * Declares the views that list alliances from a search and from the player's bookmarks. Both start
 * in OnEnable and fill a list from a pattern row, and both keep a little state between a request
 * and its answer.
 */
#pragma once

#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "social/alliance/RequestGuard.h"
#include "social/alliance/windows/AllianceSlotController.h"
#include "social/alliance/windows/LanguageList.h"
#include "social/alliance/windows/Stepper.h"

namespace game {

// Finds alliances by a part of their name.
class AllianceSearchViewController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    // The glory filter starts at 10000, which stands for no limit, so its first real limit is one
    // step up, at 15000.
    static constexpr int MEDAL_STEP = 100, GLORY_STEP = 5000, GLORY_MIN = 10000;

    engine::Bound<engine::InputField> searchInput{this, "searchInput"};
    Part searchButton{this, "searchButton"}, clearButton{this, "clearButton"}, languageButton{this, "languageButton"};
    engine::Bound<Stepper> medalFilter{this, "medalFilter"}, gloryFilter{this, "gloryFilter"};
    engine::Bound<engine::Label> languageLabel{this, "languageLabel"}, resultsLabel{this, "resultsLabel"};
    engine::Bound<engine::Label> foundLabel{this, "foundLabel"};
    Part resultList{this, "resultList"};
    engine::Bound<AllianceSlotController> resultSlot{this, "resultSlot"};
    engine::Bound<LanguageList> languageList{this, "languageList"};

    void OnEnable() override;
    void ClearFilters();

  private:
    void Search();
    void OnFound(const std::vector<Clan2>* alliances, const std::string& searched);
    void SetLanguage(const std::string& name);  // empty: any

    std::string m_language;
    // Held from Search until OnFound, whether the search succeeds or fails.
    RequestGuard m_guard;
    // Set by the first OnEnable, so that later ones leave the handlers and filters as they are.
    bool m_isWired = false;
};

// Alliances that the player has marked, as they are now.
class AllianceBookmarksController : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> bookmarkList{this, "bookmarkList"};
    engine::Bound<AllianceSlotController> bookmarkSlot{this, "bookmarkSlot"};
    engine::Bound<engine::Label> noneLabel{this, "noneLabel"};

    void OnEnable() override;

  private:
    void UpdateUI();
    void OnAnswer();

    // Bookmark requests not yet answered. A new refresh starts only when this is 0.
    int m_answersDue = 0;
};

}  // namespace game
