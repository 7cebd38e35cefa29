#include "game/start/app.h"

int main() { return App::Run({.version = VANTOR_VERSION}); }
