#pragma once

namespace engine {

class TemplateAttributes;

// For a component that templates name with `with=`: it takes its settings from the same line. What stands below the
// line is built by then.
class TemplateSettings {
  public:
    virtual ~TemplateSettings() = default;
    virtual void ReadSettings(const TemplateAttributes& attributes) = 0;
};

}  // namespace engine
