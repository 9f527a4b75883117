/*
 * Edits one UTF-8 string and shows it through a label, a caret and a selection mark. Cursor and
 * anchor are byte offsets into the value; the selection lies between them, and equal offsets mean
 * there is none. Typing, pasting and erasing change the value through Replace, then Show hands the
 * text to the label and ShowCursor places the marks by the label's glyphs. Listeners are told
 * after that, so they find value and label in step. Awake has to find the label and make the marks
 * before anything shows.
 */
#include "engine/ui/InputField.h"

#include <algorithm>
#include <cmath>

#include "engine/Clipboard.h"
#include "engine/Clock.h"
#include "engine/ui/Image.h"
#include "engine/ui/Touches.h"

namespace engine {
namespace {

constexpr std::string_view PASSWORD_DOT = "\xE2\x80\xA2";

// Bytes of the form 10xxxxxx continue a character; any other byte starts one.
bool IsInsideCharacter(char byte) {
    return (static_cast<unsigned char>(byte) & 0xC0) == 0x80;
}
// Steps over whole characters and stays put at the end. In "aé", three bytes long, 1 leads to 3,
// and PreviousCharacter leads from 3 back to 1.
size_t NextCharacter(const std::string& text, size_t at) {
    if (at < text.size()) ++at;
    while (at < text.size() && IsInsideCharacter(text[at])) ++at;
    return at;
}
size_t PreviousCharacter(const std::string& text, size_t at) {
    if (at > 0) --at;
    while (at > 0 && IsInsideCharacter(text[at])) --at;
    return at;
}
int CountCharacters(std::string_view text) {
    return static_cast<int>(std::count_if(text.begin(), text.end(), [](char c) { return !IsInsideCharacter(c); }));
}

// Needs exactly one whole character, not an empty view. The shift strips the length bits off the
// first byte: C3 A9 gives 3, then 3 << 6 | 0x29, which is E9.
char32_t DecodeCharacter(std::string_view character) {
    const auto first = static_cast<unsigned char>(character[0]);
    char32_t code = first < 0x80 ? first : first & (0x7F >> character.size());
    for (const char byte : character.substr(1)) code = code << 6 | (static_cast<unsigned char>(byte) & 0x3F);
    return code;
}

void AppendCharacter(std::string& text, char32_t code) {
    const auto add = [&text](char32_t byte) { text += static_cast<char>(byte); };
    if (code < 0x80) {
        add(code);
    } else if (code < 0x800) {
        add(0xC0 | code >> 6);
        add(0x80 | (code & 0x3F));
    } else if (code < 0x10000) {
        add(0xE0 | code >> 12);
        add(0x80 | (code >> 6 & 0x3F));
        add(0x80 | (code & 0x3F));
    } else {
        add(0xF0 | code >> 18);
        add(0x80 | (code >> 12 & 0x3F));
        add(0x80 | (code >> 6 & 0x3F));
        add(0x80 | (code & 0x3F));
    }
}

// The mark becomes a sibling of the label, so its rectangle is in the parent's coordinates. It
// starts inactive until ShowCursor turns it on, and ignoreLayout keeps an arrangement from moving
// it.
Widget* AddMark(Label& label, const char* name, Color color) {
    SceneObject* object = SceneObject::CreateInactive(name, label.Object().Parent());
    object->SetLayer(label.Object().Layer());
    auto* mark = object->AddComponent<TextureView>();
    mark->SetTexture(Texture::White());
    mark->SetColor(color);
    mark->ignoreLayout = true;
    return mark;
}

}  // namespace

// Members not listed start at their defaults, among them marks, text colour and listeners; the
// copy's own Awake sets up the first two.
InputField::InputField(const InputField& other)
    : Component(other),
      label(other.label),
      defaultText(other.defaultText),
      characterLimit(other.characterLimit),
      isPassword(other.isPassword),
      isMultiline(other.isMultiline),
      onValidate(other.onValidate),
      lengthOf(other.lengthOf),
      m_value(other.m_value) {}

void InputField::OnCloned(const CloneMap& map) {
    // Until here the copied pointer still refers to the original's label.
    label = map(label);
}

void InputField::Awake() {
    Object().GetOrAddComponent<TouchArea>();
    if (!label) label = Object().GetComponentInChildren<Label>(true);
    if (!label) return;
    label->SetMarkup(false);
    // Has to be read before Show, which writes a paler colour to the label while the value is
    // empty.
    m_textColor = label->GetColor();
    m_selection = AddMark(*label, "selection", {0.35f, 0.62f, 0.9f, 0.4f});
    m_caret = AddMark(*label, "caret", m_textColor);
    if (Widget* field = label->ParentWidget())  // the text begins at its left, wherever layout puts that
        field->OnInvalidated().AddOnce(Callback<Widget*>{this, [this](Widget*) { ShowCursor(); }});
    Show();
}

void InputField::OnDisable() {
    if (m_selected) Touches::Select(nullptr);
}

// --- text

bool InputField::FitsLimit(const std::string& text) const {
    return characterLimit <= 0 || (lengthOf ? lengthOf(text) : CountCharacters(text)) <= characterLimit;
}

// Drops whole characters from the end until the limit is met: "abcde" with a limit of 3 becomes
// "abc". The character filter and onValidate are not applied here. Listeners hear of it only if
// the value differs.
void InputField::SetValue(std::string_view text) {
    std::string value(text);
    while (!FitsLimit(value)) value.resize(PreviousCharacter(value, value.size()));
    const bool changed = value != m_value;
    m_value = std::move(value);
    m_cursor = m_anchor = m_value.size();
    Show();
    if (changed) m_changed(this);
}

// Changes only value and cursor; callers do Show and m_changed. Both offsets must be character
// starts, with from not beyond to.
void InputField::Replace(size_t from, size_t to, std::string_view by) {
    m_value.replace(from, to - from, by);
    m_cursor = m_anchor = from + by.size();
}

void InputField::EraseSelection() {
    Replace(std::min(m_cursor, m_anchor), std::max(m_cursor, m_anchor), {});
}

// Takes the text one character at a time, so what fits is kept: "defg" typed after "abc" with a
// limit of 5 gives "abcde". The selection goes first, even if nothing typed is accepted. Listeners
// are told once at the end, and not at all if the text came out the same.
void InputField::Insert(std::string_view utf8) {
    const std::string before = m_value;
    if (m_cursor != m_anchor) EraseSelection();
    const std::string typed(utf8);
    for (size_t at = 0; at < typed.size();) {
        const size_t next = NextCharacter(typed, at);
        char32_t code = DecodeCharacter(std::string_view(typed).substr(at, next - at));
        at = next;
        if (code < ' ' && !(isMultiline && code == '\n')) continue;
        // The callback sees the value with the earlier characters already in it; it may swap the
        // character or refuse it with 0.
        if (onValidate) code = onValidate(m_value, m_cursor, code);
        if (code == 0) continue;
        std::string character;
        AppendCharacter(character, code);
        std::string longer = m_value;
        longer.insert(m_cursor, character);
        if (FitsLimit(longer)) Replace(m_cursor, m_cursor, character);
    }
    Show();
    if (m_value != before) m_changed(this);
}

// --- keys and touches

void InputField::OnType(std::string_view text) {
    Insert(text);
}

void InputField::OnSubmit() {
    // Deselects before telling listeners, so a field that one of them selects stays selected.
    Touches::Select(nullptr);
    m_submitted(this);
}

// Leaving the anchor behind is what extends a selection. Restarting the blink keeps the caret
// visible while it moves.
void InputField::MoveCursor(size_t to, bool selecting) {
    m_cursor = to;
    if (!selecting) m_anchor = to;
    m_blinkStart = Clock::RealTime();
    ShowCursor();
}

bool InputField::OnClipboardKey(const KeyPress& key) {
    const auto isControl = [&key](char letter) { return key.control && key.key == static_cast<Key>(letter); };
    if (isControl('V')) {
        constexpr size_t LONGEST_PASTE = 10'000;  // bytes; no field takes more
        std::string text = ClipboardText().substr(0, LONGEST_PASTE);
        if (!isMultiline) {
            // A copied line may bring its end, which would be a blank that nobody sees behind a password's dots.
            text.resize(text.find_last_not_of("\r\n") + 1);
            // Insert would drop the breaks and join the words. "a\r\nb" becomes "a b", as Insert
            // still drops the "\r".
            std::ranges::replace(text, '\n', ' ');
        }
        Insert(text);
        return true;
    }
    // A password is not copied, and without a selection the clipboard keeps what it has.
    if (isPassword || m_cursor == m_anchor || (!isControl('C') && !isControl('X'))) return false;
    const size_t from = std::min(m_cursor, m_anchor), to = std::max(m_cursor, m_anchor);
    CopyToClipboard(m_value.substr(from, to - from));
    if (isControl('C')) return true;
    EraseSelection();
    Show();
    // Needs no comparison: the selection wasn't empty, so the text did change.
    m_changed(this);
    return true;
}

bool InputField::OnKey(const KeyPress& key) {
    // A selection takes precedence over the given range. Backspace at the start gets an empty
    // range, which changes nothing and tells nobody.
    const auto erase = [this](size_t from, size_t to) {
        const std::string before = m_value;
        m_cursor != m_anchor ? EraseSelection() : Replace(from, to, {});
        Show();
        if (m_value != before) m_changed(this);
    };
    switch (key.key) {
        case Key::Backspace:
            erase(PreviousCharacter(m_value, m_cursor), m_cursor);
            return true;
        case Key::Delete:
            erase(m_cursor, NextCharacter(m_value, m_cursor));
            return true;
        case Key::Left:
            MoveCursor(PreviousCharacter(m_value, m_cursor), key.shift);
            return true;
        case Key::Right:
            MoveCursor(NextCharacter(m_value, m_cursor), key.shift);
            return true;
        case Key::Home:
            MoveCursor(0, key.shift);
            return true;
        case Key::End:
            MoveCursor(m_value.size(), key.shift);
            return true;
        case Key::Enter:
            if (!isMultiline) return false;  // it submits
            Insert("\n");
            return true;
        default:
            if (OnClipboardKey(key)) return true;
            if (!key.control || key.key != static_cast<Key>('A')) return false;
            // The anchor is set first, and selecting with true leaves it there while the cursor
            // goes to the end.
            m_anchor = 0;
            MoveCursor(m_value.size(), true);
            return true;
    }
}

void InputField::OnPress(bool pressed) {
    if (pressed && label) MoveCursor(ByteAt(Touches::Point()), false);
}

void InputField::OnSelect(bool selected) {
    m_selected = selected;
    selected ? Input::StartTextInput() : Input::StopTextInput();
    m_blinkStart = Clock::RealTime();
    Show();
}

// --- looks

void InputField::Show() {
    if (!label || !m_caret) return;             // before it is first active, the label's own colour isn't known yet
    const bool showsDefault = m_value.empty();  // also with the cursor in it: it tells what to type
    std::string text = showsDefault ? defaultText : m_value;
    if (isPassword && !showsDefault) {
        text.clear();
        // One dot per character, not per byte, which PlaceOf counts on.
        for (int i = CountCharacters(m_value); i > 0; --i) text += PASSWORD_DOT;
    }
    label->SetText(text);
    label->SetColor(showsDefault ? m_textColor.WithAlpha(m_textColor.a * 0.5f) : m_textColor);
    ShowCursor();
}

// Turns an offset in the value into one in the shown text, then takes the first glyph at or after
// it. With a password, byte 3 of "aé" is two dots in. Beyond the last glyph it is that glyph's
// right end; without glyphs, the start of the first line.
Vector2 InputField::PlaceOf(size_t byte) const {
    const TextBlock& block = label->Block();
    const size_t shown = isPassword ? static_cast<size_t>(CountCharacters(std::string_view(m_value).substr(0, byte))) *
                                          PASSWORD_DOT.size()
                                    : byte;
    Vector2 end{0, block.lines.empty() ? 0 : block.lines.front().baseline};
    for (const TextGlyph& glyph : block.glyphs) {
        if (glyph.source >= shown) return glyph.position;
        end = glyph.position + Vector2{glyph.advance, 0};
    }
    return end;
}

// Measures the point against each character start and the end. Height counts twentyfold, so the
// nearest line wins before the nearest character: 5 off in height weighs as much as 100 sideways.
// An empty value gives 0.
size_t InputField::ByteAt(Vector2 point) const {
    const Vector2 local = label->Object().InverseTransformPoint(point).XY() - label->TextOrigin();
    const float height = LineHeight(label->FontSize());
    size_t best = m_value.size();
    float nearest = 1e9f;
    for (size_t at = 0;; at = NextCharacter(m_value, at)) {
        const Vector2 place = PlaceOf(at);
        const float distance = std::abs(place.x - local.x) + std::abs(place.y + height * 0.3f - local.y) * 20;
        if (distance < nearest) {
            nearest = distance;
            best = at;
        }
        if (at >= m_value.size()) return best;
    }
}

void InputField::ShowCursor() {
    if (!label || !m_caret || !m_selection) return;
    m_caret->Object().SetActive(m_selected);
    m_selection->Object().SetActive(m_selected && m_cursor != m_anchor);
    const auto* field = label->GetOverflow() == Label::Overflow::Free ? label->ParentWidget() : nullptr;
    if (field) {
        const Rect room = field->LocalRect();
        // Scrolls the text so that the caret stays in view: a cursor at 230 in a room of 200 moves
        // the label 33 to the left. Once deselected, it returns to its beginning.
        const float beyond = m_selected ? std::max(PlaceOf(m_cursor).x + 3 - room.width, 0.0f) : 0;
        label->Object().SetLocalPosition({room.x - beyond, room.Center().y});
    }
    if (!m_selected) return;
    const float size = label->FontSize();
    // Read after the label may have moved, or the marks would stand where the text was before.
    const Vector3 origin = label->Object().LocalPosition() + Vector3{label->TextOrigin()};
    const Vector2 cursor = PlaceOf(m_cursor), anchor = PlaceOf(m_anchor);
    m_caret->SetRect({origin.x + cursor.x - 1, origin.y + cursor.y - size * 0.25f, 2, size * 1.15f});
    const float from = std::min(cursor.x, anchor.x), to = std::max(cursor.x, anchor.x);
    m_selection->SetRect({origin.x + from, origin.y + cursor.y - size * 0.25f, to - from, size * 1.15f});
    // One rectangle can cover only one line, so a selection across lines shows no mark although it
    // still holds.
    m_selection->Object().SetActive(m_cursor != m_anchor && cursor.y == anchor.y);
}

// Blinks through alpha alone, leaving the caret's object active: visible for 0.55 of each unit of
// time since the last move.
void InputField::LateUpdate(float) {
    if (!m_selected || !m_caret) return;
    const bool shown = std::fmod(Clock::RealTime() - m_blinkStart, 1.0) < 0.55;
    m_caret->SetColor(m_textColor.WithAlpha(shown ? m_textColor.a : 0));
}

}  // namespace engine
