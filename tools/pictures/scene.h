// A scene that shows all parts of the engine together: for looking at it, not for playing.
#pragma once

namespace pictures {

void openTestScene();

} // namespace pictures
