#include "gui/editors/signal_editor.h"
#include "support/panel_test.h"

