// A player for the examples, with some passed missions and a few of all kinds of items.
#pragma once

namespace pictures {

void createPlayer(int nextMission = 3); // replaces the player's record; `nextMission` is the next mission

} // namespace pictures
