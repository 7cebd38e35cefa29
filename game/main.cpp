/*
 * Passes the build's version to App::Run, whose result becomes the exit code.
 */
#include "game/start/app.h"

int main() { return App::Run({.appVersion = VANTOR_VERSION}); }
