/*
 * Shows the first stars and hides the rest; a count above the number of stars shows them all, and
 * 0 or less none.
 */
#include "game/ui/widgets/ui_star.h"

SCRIPT(UIStar)

void UIStar::SetStar(int count) {
  for (std::size_t i = 0; i < stars.size(); ++i) stars[i].setActive(static_cast<int>(i) < count);
}
