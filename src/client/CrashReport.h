#pragma once

namespace client {

// From now on a crash prints what it was, the script's line that ran, and the calls that led there. The program still
// ends by its signal, so that the system keeps its dump.
void ReportCrashes();

void SetScriptLine(int line);

}  // namespace client
