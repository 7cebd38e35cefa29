// The game's web service: remote switches, the time, saves by account, log records, reports of broken saves and the
// privacy page. The game starts one for itself when it is given no address.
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
  std::string folder;             // folder of what it keeps, and of its "switches.json"
  std::string host = "127.0.0.1"; // this machine alone; "0.0.0.0" for everybody
  int port = 0;                   // 0: any free one
  std::string key;                // when set, saves are open only to games that know it
  int64_t maxRecordBytes = 0;     // bytes of what nobody signs: logs and reports; 0: as far as the disk goes
  int workers = 8;
  int64_t (*clock)() = [] { return static_cast<int64_t>(std::time(nullptr)); };
};

// What a game that knows the key sends with each request for a user's saves.
std::string saveToken(std::string_view key, std::string_view user);

class WebService {
public:
  explicit WebService(ServiceSettings settings);

  // An empty text, or what stands in the way. Without its folder it still tells the time and the switches.
  std::string start();
  void stop() { server_.stop(); }
  const std::string& address() const { return server_.address(); }

  HttpResponse handle(HttpRequest request); // from any thread

  static const char* const DefaultSwitches; // without a file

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
  std::mutex mutex_; // of the two texts
  std::string switches_, switchesFile_;
  HttpServer server_; // ends first
};
