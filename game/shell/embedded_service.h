// The web service that the game starts for itself when the settings name none, so that everything works out of the box.
#pragma once

struct EmbeddedService {
  static void Open(); // URLS lead to it, or to the one of the settings, from now on
  static void Close();
};
