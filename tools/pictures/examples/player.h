// Creates a player for the examples, who has passed some missions and owns a few items of each kind.
#pragma once

namespace pictures {

void createPlayer(int nextMission = 3); // replaces the player's data; all missions before `nextMission` are passed

} // namespace pictures
