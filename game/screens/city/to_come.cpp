// Windows that the city's street leads to and that are not built yet: nothing opens.
#include "game/screens/activities/ui_sweep.h"

void UISweep::Show(int, EDifficult) {}
