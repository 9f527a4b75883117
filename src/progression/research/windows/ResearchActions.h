#pragma once

#include <functional>
#include <optional>
#include <string>
#include <utility>

#include "config/tags/TagEnum.h"

namespace game {

class ResearchHelper;

// What the player can do with running research: the same in the windows of the library and the armory, and on the page
// of a capstone. Each asks first where something is lost or paid.
namespace ResearchActions {

using Action = std::function<void()>;

// Offers speed-ups or crowns for running research, and collects research that is done.
void Finish(ResearchHelper& researcher, bool firstSlot);
void BuyThrough(ResearchHelper& researcher, bool firstSlot);  // only for crowns
struct FinishCaption {
    std::string text;
    bool isSpeedUp = false;  // it leads to the choice of speed-ups; else it is a price
};
FinishCaption GetFinishCaption(const ResearchHelper& researcher, bool firstSlot);

void AskToCancel(ResearchHelper& researcher, bool firstSlot);
// The same question for research of any other kind. running: what it is about, none once it has ended.
struct Cancellable {
    std::string name;
    bool isRefundFull;
    std::pair<TagEnum, int> refund;
};
void AskToCancel(std::function<std::optional<Cancellable>()> running, Action cancel);
void OfferSecondSlot(ResearchHelper& researcher);

}  // namespace ResearchActions
}  // namespace game
