// A test scene that uses all parts of the engine together.
#pragma once

namespace pictures {

void openTestScene();

} // namespace pictures
