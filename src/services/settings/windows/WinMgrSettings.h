/*
 * Entry points that open, refresh, toggle or query the settings panel and its related windows.
 */
#pragma once

namespace game::WinMgr {

void ShowSettingsWin();
bool IsSettingsWinActive();
void UpdateSettingsWin();
void ShowNotificationsSettingsWin();
void ShowCreditsWin();
void ShowProfileWin();
void ToggleCustomerSupport();
void ShowLinkDeviceWin();

}  // namespace game::WinMgr
