#pragma once

namespace game {

// A restart ends a request without its completion, and the next login carries it out (ServerSaves). What it has changed
// comes with the login's reply. LateAnswers.cpp lists what the player hears of.
void TellLateAnswers();  // once the city shows

}  // namespace game
