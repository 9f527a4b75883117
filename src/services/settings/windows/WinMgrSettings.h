#pragma once

namespace game::WinMgr {

void ShowSettingsWin();
bool IsSettingsWinActive();
void UpdateSettingsWin();
void ShowNotificationsSettingsWin();
void ShowCreditsWin();
void ToggleCustomerSupport();
void ShowLinkDeviceWin();

}  // namespace game::WinMgr
