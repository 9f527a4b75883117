#pragma once

namespace client {

// From now on a crash prints its signal, the script's current line and the call stack. The program still ends by the
// signal, so that the system writes its core dump.
void ReportCrashes();

void SetScriptLine(int line);

}  // namespace client
