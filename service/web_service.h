// The game's web service: remote configuration, the time, saves by account, log records, reports of broken saves and
// the privacy page. The game starts one for itself when it is given no address; tests script its faults.
#pragma once

#include <cstdint>
#include <ctime>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct ServiceSettings {
  std::string data;               // folder of what it keeps
  std::string host = "127.0.0.1"; // this machine alone; "0.0.0.0" for everybody
  int port = 0;                   // 0: any free one
  std::string key;                // when set, saves are open only to those who bring their token
  int64_t (*clock)() = [] { return static_cast<int64_t>(std::time(nullptr)); };
};

// What opens an account's saves on a service with that key.
std::string saveToken(std::string_view key, std::string_view user);

class WebService {
public:
  explicit WebService(ServiceSettings settings);
  ~WebService();
  WebService(const WebService&) = delete;

  // An empty text, or what stands in the way. Without its folder it still tells the time and the configuration.
  std::string start();
  void stop();
  const std::string& address() const; // "http://127.0.0.1:PORT"; empty when it doesn't listen

  void setConfig(std::string json);
  void setTimeOffset(int64_t seconds); // what it says against its clock

  // What happens to the next requests of a path instead of, or before, the right answer.
  struct Fault {
    float delay = 0;
    int status = 0;                  // 0: the right one
    std::optional<std::string> body; // instead of the right one
    bool hangUp = false;             // in the middle of the answer
    bool silent = false;             // no answer at all
  };
  void fail(std::string_view path, Fault fault, int times = 1);

  struct Asked {
    int number = 0;     // from 1 on
    double seconds = 0; // since the start
    std::string path;
    std::vector<std::pair<std::string, std::string>> fields; // in the order in which they came; long ones are cut
  };
  std::vector<Asked> asked() const; // the last thousand

private:
  struct Running;
  std::unique_ptr<Running> running_;
};
