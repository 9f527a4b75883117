#pragma once

#include <map>
#include <set>

#include "engine/ui/TemplateText.h"
#include "engine/ui/Templates.h"

namespace engine {

// Styles, parts and widgets of all files read so far, and how objects are made of them. For Templates alone.
class TemplateBuilder {
  public:
    // Takes in a file's styles and parts, and gives its widgets.
    std::vector<TemplateNode> Read(std::string_view text, const std::string& file);
    SceneObject* Build(const TemplateNode& node, SceneObject* parent);

    std::function<bool(const std::string& name, std::string& text, std::string& path)> readFile;
    std::map<std::string, Templates::KindBuilder, std::less<>>* extraKinds = nullptr;

  private:
    struct Kind;
    static const std::map<std::string, Kind, std::less<>>& Kinds();

    TemplateNode Expand(const TemplateNode& node, int depth) const;
    void ApplyStyle(const std::string& name, const TemplateNode& user, TemplateAttributes& attributes, int depth) const;
    void AddPart(SceneObject& object, const TemplateNode& from, const char* kind, const char* name, std::string text,
                 std::vector<std::pair<std::string, std::string>> attributes, std::vector<std::string> styles = {});
    void AddParts(SceneObject& object, const TemplateNode& node, const TemplateAttributes& attributes);

    std::map<std::string, TemplateNode, std::less<>> m_styles, m_parts;
    std::set<std::string> m_included;
};

}  // namespace engine
