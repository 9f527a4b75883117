/*
 * Changes the look of buttons by swapping sprites. The colour functions and EnableButton end in
 * ShowButtonColor, and the "Other" pair also changes the button's picture through ShowButtonFace.
 * Whether the button takes clicks is not touched.
 */
#include "ui/toolkit/UtilButtons.h"

#include "engine/ui/Button.h"
#include "ui/toolkit/ExtensionsWidgets.h"

namespace game::Util {
namespace {

struct ButtonSprites {
    const char *normal, *pressed;
};
// Grey has the same sprite twice, so pressing such a button shows no change.
constexpr ButtonSprites BUTTON_SPRITES[] = {
    // by ButtonColor
    {"ButtonGreen", "ButtonGreenDOWN"}, {"ButtonDkBlue", "ButtonDkBlueDOWN"}, {"ButtonRed", "ButtonRedDOWN"},
    {"ButtonAqua", "ButtonAquaDOWN"},   {"ButtonDEAD", "ButtonDEAD"},
};

void ShowButtonColor(engine::Button* button, ButtonColor color) {
    if (!button) return;
    const ButtonSprites& sprites = BUTTON_SPRITES[static_cast<size_t>(color)];
    button->SetNormalSprite(sprites.normal);
    // Hovering keeps the normal look; otherwise the sprite of an earlier colour could return under
    // the pointer.
    button->hoverSprite = sprites.normal;
    button->pressedSprite = sprites.pressed;
}

void ShowButtonFace(engine::Button* button, const char* imageId) {
    if (button) Extensions::SetUISpriteNameUsingXmlId(button->target.Get(), imageId);
}

}  // namespace

void GreenOutButton(engine::Button* button) {
    ShowButtonColor(button, ButtonColor::Green);
}
void BlueOutButton(engine::Button* button) {
    ShowButtonColor(button, ButtonColor::Blue);
}
void RedOutButton(engine::Button* button) {
    ShowButtonColor(button, ButtonColor::Red);
}
void AquaOutButton(engine::Button* button) {
    ShowButtonColor(button, ButtonColor::Aqua);
}
void GrayOutButton(engine::Button* button) {
    ShowButtonColor(button, ButtonColor::Grey);
}

void BlueOutOtherButton(engine::Button* button) {
    ShowButtonFace(button, "button_other");
    BlueOutButton(button);
    // Sets the disabled look to blue as well, which ShowButtonColor leaves alone.
    if (button) button->disabledSprite = BUTTON_SPRITES[static_cast<size_t>(ButtonColor::Blue)].normal;
}

void GrayOutOtherButton(engine::Button* button) {
    ShowButtonFace(button, "button_dead");
    GrayOutButton(button);
}

void EnableButton(engine::Button* button, bool enabled) {
    EnableButton(button, enabled, ButtonColor::Green);
}

void EnableButton(engine::Button* button, bool enabled, ButtonColor color) {
    // Grey is the look of a disabled button, so enabling with it leaves the present sprites as
    // they are. Disabling gives grey whatever the colour.
    if (enabled && color == ButtonColor::Grey) return;
    ShowButtonColor(button, enabled ? color : ButtonColor::Grey);
}

void EnableAquaButton(engine::Button* button, bool enabled) {
    EnableButton(button, enabled, ButtonColor::Aqua);
}

void EnableOtherButton(engine::Button* button, bool enabled) {
    // Each branch sets both picture and colour, so switching back and forth leaves neither behind.
    enabled ? BlueOutOtherButton(button) : GrayOutOtherButton(button);
}

}  // namespace game::Util
