#pragma once

#include <cstdint>
#include <string>

#include "engine/Math.h"

// The machine that the program runs on. Main thread only.
namespace engine::Device {

enum class Network : uint8_t { None, Local, Mobile };

std::string Model();
std::string Name();
std::string OperatingSystem();
int SystemMemoryMegabytes();
int GraphicsMemoryMegabytes();
int ProcessorCount();
float Dpi();                   // 0 when the screen doesn't tell
Vector2 ScreenSize();          // pixels of what is drawn on
std::string SystemLanguage();  // as in "en-US"

// The kind of network that is available. A server on this device needs none, so SetLocalServer(true) overrides it.
Network Reachability();
void SetLocalServer(bool local);

// The screen goes dark after a while unless it is kept on.
void SetKeepScreenOn(bool on);
bool KeepsScreenOn();

bool IsMemoryLow();  // the whole machine's

// Where everything that must survive is kept. Set it before anything is read; it exists afterwards.
void SetDataFolder(const std::string& path);
const std::string& DataFolder();

// Opens http and https addresses in the browser. False, and reported, for anything else.
bool OpenWebPage(const std::string& url);
// Opens a new mail in the mail program, for the player to finish and send.
bool ComposeMail(const std::string& address, const std::string& subject, const std::string& body);

}  // namespace engine::Device
