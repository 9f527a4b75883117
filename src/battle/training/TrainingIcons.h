#pragma once

#include <vector>

namespace game {

struct ActionIconData;

// The action icons that all army buildings share. Each is added only while it applies.
namespace TrainingIcons {

void AddFinishAll(std::vector<ActionIconData>& list, const char* classification);  // a literal, for analytics
void AskToFinishAll(const char* classification);                                   // the question behind that icon
void AddRetrain(std::vector<ActionIconData>& list);

}  // namespace TrainingIcons
}  // namespace game
