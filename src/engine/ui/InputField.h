#pragma once

#include <functional>
#include <string>

#include "engine/ui/Label.h"
#include "engine/ui/TouchArea.h"

namespace engine {

// A line, or several, that the player types. What stands in it is never read as markup.
class InputField : public Component, public TouchTarget {
  public:
    // Returns the character to insert, or 0 to refuse it. `position` counts bytes of the text so far.
    using Validator = std::function<char32_t(const std::string& text, size_t position, char32_t character)>;

    Ref<Label> label;
    std::string defaultText;  // shown while it is empty
    int characterLimit = 0;   // 0: none
    bool isPassword = false, isMultiline = false;
    Validator onValidate;
    std::function<int(std::string_view)> lengthOf;  // how the limit counts; by default characters
    Event<InputField*>& OnSubmitted() { return m_submitted; }
    Event<InputField*>& OnChanged() { return m_changed; }

    const std::string& Value() const { return m_value; }
    void SetValue(std::string_view text);  // cut to the limit, without asking the validator
    bool IsSelected() const { return m_selected; }
    void Insert(std::string_view utf8);  // as if typed

    InputField() = default;
    InputField(const InputField& other);
    void Awake() override;
    void OnDisable() override;
    void OnCloned(const CloneMap& map) override;
    void LateUpdate(float seconds) override;
    void OnPress(bool pressed) override;
    void OnSelect(bool selected) override;
    bool OnKey(const KeyPress& key) override;
    void OnType(std::string_view text) override;
    void OnSubmit() override;

  private:
    bool FitsLimit(const std::string& text) const;
    bool OnClipboardKey(const KeyPress& key);
    void Replace(size_t from, size_t to, std::string_view by);
    void MoveCursor(size_t to, bool selecting);
    void EraseSelection();
    void Show();
    void ShowCursor();
    Vector2 PlaceOf(size_t byte) const;  // on the baseline, from the text's upper left corner
    size_t ByteAt(Vector2 point) const;

    std::string m_value;
    size_t m_cursor = 0, m_anchor = 0;  // bytes; what lies between is selected
    bool m_selected = false;
    Color m_textColor;
    Ref<Widget> m_caret, m_selection;
    double m_blinkStart = 0;
    Event<InputField*> m_submitted, m_changed;
};

}  // namespace engine
