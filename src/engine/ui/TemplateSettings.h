#pragma once

namespace engine {

class TemplateAttributes;

// Implemented by components that templates add with `with=`, to read their settings from the same line. The line's
// children exist by then.
class TemplateSettings {
  public:
    virtual ~TemplateSettings() = default;
    virtual void ReadSettings(const TemplateAttributes& attributes) = 0;
};

}  // namespace engine
