// The web service on its own, for whoever hosts it: "vantor-service [FOLDER [PORT [HOST]]]". With VANTOR_SERVICE_KEY in
// the environment, saves are open only to those who bring their token; without it only this machine is served.
#include "service/web_service.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>

int main(int count, char** words) {
  ServiceSettings settings{.data = "service-data", .port = 8080};
  if (count > 1) settings.data = words[1];
  if (count > 2) settings.port = std::atoi(words[2]);
  if (count > 3) settings.host = words[3];
  if (const char* key = std::getenv("VANTOR_SERVICE_KEY")) settings.key = key;
  if (settings.key.empty() && settings.host != "127.0.0.1" && settings.host != "localhost") {
    std::fprintf(stderr, "vantor-service: without VANTOR_SERVICE_KEY everybody could take and replace all saves\n");
    return 1;
  }

  sigset_t ends; // blocked before the first thread is made
  sigemptyset(&ends);
  sigaddset(&ends, SIGINT);
  sigaddset(&ends, SIGTERM);
  pthread_sigmask(SIG_BLOCK, &ends, nullptr);

  WebService service(settings);
  if (const std::string problem = service.start(); !problem.empty()) {
    std::fprintf(stderr, "vantor-service: %s\n", problem.c_str());
    return 1;
  }
  std::printf("Vantor's web service: %s\n", service.address().c_str());
  std::fflush(stdout);
  int signal = 0;
  sigwait(&ends, &signal);
  service.stop();
  return 0;
}
