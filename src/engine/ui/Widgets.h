#pragma once

// Every widget that a controller can have as a field. For the sources of windows.
#include "engine/ui/Button.h"
#include "engine/ui/Grid.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/ProgressBar.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TouchArea.h"
