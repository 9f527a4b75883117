#pragma once

#include <string>
#include <vector>

namespace engine {

class SceneObject;

// The active labels below an object whose text has no room: it had to shrink until it is hard to read, or reaches out
// of what it stands in. A line for each, with its place and its text. For tests and scenarios.
std::vector<std::string> FindCrampedTexts(const SceneObject& below);

}  // namespace engine
