// A player for the pictures: three nights are behind him, and some of everything is his.
#pragma once

namespace pictures {

void createPlayer(int night = 3); // the night that he is at; his record begins anew

} // namespace pictures
