// The web service that runs inside the game if the settings contain no address, so that the game works without any
// setup.
#pragma once

struct EmbeddedService {
  static void Open(); // sets URLS::Domain to the configured service or to this one
  static void Close();
};
