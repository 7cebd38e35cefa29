// Vantor.
#include "game/shell/app.h"

int main() { return App::Run({.version = VANTOR_VERSION}); }
