// The program vantor-service, which runs the web service without the game. kHelp describes its arguments.
#include "engine/base/text.h"
#include "service/web_service.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <string_view>

namespace {

// main() fills the {0} near the end with WebService::DefaultSwitches, so the help shows the same
// switches that the service uses without a file.
constexpr const char* kHelp = R"(vantor-service [FOLDER [PORT [HOST]]]

Stores the saves of Vantor's players and sends the time and the remote switches to their games.

FOLDER  folder for its files, default "service-data"
PORT    default 8080
HOST    address to listen on, default 127.0.0.1: serves this machine only, for example a public HTTPS proxy on it

VANTOR_SERVICE_KEY (environment variable): only games with this "serviceKey" in their settings can access saves. Without
it, only 127.0.0.1 and localhost are accepted as HOST. Set it behind a proxy, too, because the service sees every client
of the proxy as local.

The proxy should buffer whole requests before forwarding them, and limit the request rate per address: every game
contains the key, so anyone could fill the disk with new accounts.

FOLDER/service.db     the saves (SQLite)
FOLDER/records.db     what games report (SQLite): "logs" of player actions, "reports" of unreadable saves; kept for
                      30 days, new ones are refused beyond 4 GB
FOLDER/switches.json  the remote switches, read again after each change. Default without the file:
                      {0}
)";

} // namespace

// Checks the arguments and the key before it creates the service. Returns 0 after a signal and 1
// on errors.
int main(int count, char** arguments) {
  if (count > 1 && std::string_view(arguments[1]).starts_with('-')) {
    std::fputs(engine::formatText(kHelp, WebService::DefaultSwitches).c_str(), stdout);
    // The comparison becomes the exit code: 0 for "--help", 1 for any other option, which prints
    // the help as well.
    return std::string_view(arguments[1]) != "--help";
  }
  // The shift needs 64 bits: 4 << 30 is 4294967296, too large for a 32-bit int. The help text
  // names this limit, too.
  ServiceSettings settings{.folder = "service-data", .port = 8080, .maxRecordBytes = int64_t{4} << 30};
  if (count > 1) settings.folder = arguments[1];
  // Text that isn't a number becomes -1, which the range check rejects. The default 8080 passes
  // it, so arguments[2] exists whenever the error message prints it.
  if (count > 2) settings.port = engine::parseInt(arguments[2]).value_or(-1);
  if (settings.port < 0 || settings.port > 65535) {
    std::fprintf(stderr, "vantor-service: invalid port \"%s\", expected 0 to 65535\n", arguments[2]);
    return 1;
  }
  if (count > 3) settings.host = arguments[3];
  // A variable that is set but empty counts as no key.
  if (const char* key = std::getenv("VANTOR_SERVICE_KEY")) settings.key = key;
  if (settings.key.empty() && settings.host != "127.0.0.1" && settings.host != "localhost") {
    std::fprintf(stderr, "vantor-service: set VANTOR_SERVICE_KEY to listen on other hosts: without it, anyone could "
                         "read and replace all saves\n");
    return 1;
  }

  sigset_t signals; // blocked before any thread starts, so that only sigwait() receives them
  sigemptyset(&signals);
  sigaddset(&signals, SIGINT);
  sigaddset(&signals, SIGTERM);
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);

  WebService service(settings);
  // An unusable data folder ends the program, too, although the server is already listening by
  // then. Its destructor stops the threads.
  if (const std::string problem = service.start(); !problem.empty()) {
    std::fprintf(stderr, "vantor-service: %s\n", problem.c_str());
    return 1;
  }
  std::printf("Vantor's web service: %s\n", service.address().c_str());
  // Output to a pipe or file is buffered, and sigwait() blocks next, so a reader wouldn't see the
  // address without this.
  std::fflush(stdout);
  int signal = 0;
  sigwait(&signals, &signal);
  service.stop();
  return 0;
}
