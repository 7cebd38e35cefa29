// The game's web service: switches for features of the game, time, saves by account, logs, reports of broken saves and
// the privacy page. The game starts its own instance if its settings contain no address.
#pragma once

#include "service/http_server.h"
#include "service/store.h"

#include <cstdint>
#include <ctime>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

class Form;

struct ServiceSettings {
  std::string folder;             // folder of the databases and "switches.json"
  std::string host = "127.0.0.1"; // accepts connections from this machine only; "0.0.0.0" accepts all
  int port = 0;                   // 0: any free port
  std::string key;                // if set, only games that know it can access saves
  int64_t maxRecordBytes = 0;     // bytes for logs and reports, which anyone can send; 0: no limit
  int workers = 8;
  int64_t (*clock)() = [] { return static_cast<int64_t>(std::time(nullptr)); };
};

// Returns the token that a game sends with requests for a user's saves, to prove that it knows the key.
std::string saveToken(std::string_view key, std::string_view user);

class WebService {
public:
  explicit WebService(ServiceSettings settings);

  // Returns an error message, empty on success. If the data folder can't be opened, the service still sends the time
  // and the feature switches.
  std::string start();
  void stop() { server_.stop(); }
  const std::string& address() const { return server_.address(); }

  HttpResponse handle(HttpRequest request); // thread-safe

  static const char* const DefaultSwitches; // used if there is no "switches.json"

private:
  HttpResponse handlePost(std::string_view page, const Form& form);
  std::string switches();
  bool isAuthorized(const Form& form);
  HttpResponse sendSave(const Form& form);
  HttpResponse storeSave(const Form& form);
  HttpResponse storeLog(const Form& form);
  HttpResponse storeReport(const Form& form);

  const ServiceSettings settings_;
  Store store_;
  std::mutex mutex_; // guards the two members below
  std::string switches_, switchesFileText_;
  HttpServer server_; // last, so that its threads stop before other members are destroyed
};
