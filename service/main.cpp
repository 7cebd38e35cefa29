// The web service on its own, for whoever hosts it: see kHelp.
#include "engine/base/text.h"
#include "service/web_service.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <string_view>

namespace {

constexpr const char* kHelp = R"(vantor-service [FOLDER [PORT [HOST]]]

Keeps the saves of Vantor's players, and tells their games the time and the remote switches.

FOLDER  what it keeps; without one "service-data"
PORT    without one 8080
HOST    without one 127.0.0.1: only this machine is served, and a proxy on it that speaks https with the world

VANTOR_SERVICE_KEY in the environment: saves are open only to games whose settings hold it as "serviceKey". Without it
the service starts for no HOST but this machine. Behind a proxy it needs the key all the same: whoever reaches the proxy
looks like this machine.

The proxy should take requests whole before it hands them on, and limit their rate for each address: every game holds
the key, so anybody can fill the disk with new accounts.

FOLDER/service.db     the saves, for sqlite3
FOLDER/records.db     what the games report: "logs" of what players do, "reports" of saves that can't be read; they stay
                      30 days, and beyond 4 GB no new ones are taken
FOLDER/switches.json  the remote switches; they may change at any time. Without the file:
                      {0}
)";

} // namespace

int main(int count, char** words) {
  if (count > 1 && std::string_view(words[1]).starts_with('-')) {
    std::fputs(engine::formatText(kHelp, WebService::DefaultSwitches).c_str(), stdout);
    return std::string_view(words[1]) != "--help";
  }
  ServiceSettings settings{.folder = "service-data", .port = 8080, .maxRecordBytes = int64_t{4} << 30};
  if (count > 1) settings.folder = words[1];
  if (count > 2) settings.port = engine::parseInt(words[2]).value_or(-1);
  if (settings.port < 0 || settings.port > 65535) {
    std::fprintf(stderr, "vantor-service: the port is a number up to 65535, and \"%s\" is none\n", words[2]);
    return 1;
  }
  if (count > 3) settings.host = words[3];
  if (const char* key = std::getenv("VANTOR_SERVICE_KEY")) settings.key = key;
  if (settings.key.empty() && settings.host != "127.0.0.1" && settings.host != "localhost") {
    std::fprintf(stderr, "vantor-service: without VANTOR_SERVICE_KEY everybody could take and replace all saves\n");
    return 1;
  }

  sigset_t signals; // blocked before the first thread is made
  sigemptyset(&signals);
  sigaddset(&signals, SIGINT);
  sigaddset(&signals, SIGTERM);
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);

  WebService service(settings);
  if (const std::string problem = service.start(); !problem.empty()) {
    std::fprintf(stderr, "vantor-service: %s\n", problem.c_str());
    return 1;
  }
  std::printf("Vantor's web service: %s\n", service.address().c_str());
  std::fflush(stdout);
  int signal = 0;
  sigwait(&signals, &signal);
  service.stop();
  return 0;
}
