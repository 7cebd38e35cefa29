// Denial-of-service attacks by anonymous clients, while a player saves and loads.
#include "engine/base/log.h"
#include "service/web_service.h"
#include "testkit/within_time.h"
#include "tests/service/client.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <filesystem>
#include <thread>

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

namespace {

// Number of requests that are waiting before the player's. Sanitizers make each of them several times slower, so that
// the player's client could time out (20 s) on a busy machine.
#ifdef __SANITIZE_ADDRESS__
constexpr int kQueue = 20;
#else
constexpr int kQueue = 200;
#endif

constexpr const char* kSaveHeader = "POST /vantor/save_data.php HTTP/1.1\r\nContent-Length: {0}\r\n\r\n";

std::string repeated(std::string_view part, std::size_t bytes) {
  std::string text;
  while (text.size() < bytes) text += part;
  return text;
}

// Requests that are repeated during the whole attack, each on its own connection.
struct Attack {
  const char* name;
  int clients;
  std::string bytes;
  bool keepsOpen = false;            // keeps all connections open; otherwise each ends with its response
  bool slow = false;                 // sends single bytes, one every 20 ms
  int parallelConnections = 8;       // parallel connections, each with a thread
  int uploads = 10;                  // saves that the player uploads during the attack
  Clock::duration maxMedian = 100ms; // limit for the median duration of the player's requests
};

std::vector<Attack> attacks() {
  const auto post = [](const char* page, const std::string& form) {
    return engine::formatText("POST /vantor/{0} HTTP/1.1\r\nContent-Length: {1}\r\n\r\n{2}", page, form.size(), form);
  };
  const std::string begin = R"({"player":{},"list":)";
  const std::string brackets = begin + repeated("[", 1 << 20), numbers = begin + "[" + repeated("1,", 1 << 20) + "1]}";
  return {
      {"opens silent connections", 600, "", true},
      {"a byte now and then", 60, "POST /vantor/save_data.php HTTP/1.1\r\n", true, true},
      {"never finishes the body", 200, engine::formatText(kSaveHeader, 2000000) + repeated("x", 300000), true},
      {"announces an oversized body", 20, engine::formatText(kSaveHeader, "99999999999999999999") + "x"},
      {"sends an endless header", 20, "GET /vantor/time_android.php HTTP/1.1\r\n" + repeated("a: b\r\n", 100000)},
      {"sends thousands of form fields", 10, post("log.php", repeated("a&", 1 << 20))},
      {"requests 1600 overlapping ranges", 10,
       "POST /vantor/get_save.php HTTP/1.1\r\nRange: bytes=0-" + repeated(",0-", 1600) +
           "\r\nContent-Length: 9\r\n\r\nfb_uid=u1"},
      {"long log records", 10, post("log.php", "log_type=x&text=" + repeated("x", 4000))},
      {"long reports", 10, post("error_data_log.php", "save_data=" + repeated("x", 250000))},
      {"a save of nested brackets", 10, post("save_data.php", "fb_uid=u2&save_data=" + brackets)},
      {"a save with a million numbers", 10, post("save_data.php", "fb_uid=u2&save_data=" + numbers)},
      {.name = "short requests that compare a long save",
       .clients = kQueue,
       .bytes = post("save_data.php", R"(fb_uid=u3&known=none&save_data={"player":{}})"),
       .parallelConnections = kQueue,
       .uploads = 2,
       .maxMedian = 2500ms},
      {"never reads the response", 200, post("get_save.php", "fb_uid=u1"), true},
      {"random binary data", 20, repeated(std::string_view("\0\xff\r\n", 4), 20000)},
  };
}

class Attackers {
public:
  Attackers(const Client& service, const Attack& attack) : service_(service), attack_(attack) {
    const int threads = std::min(attack.clients, attack.parallelConnections);
    for (int i = 0; i < threads; ++i)
      threads_.emplace_back(
          [this, count = attack.clients / threads] { attack_.keepsOpen ? holdConnections(count) : sendRepeatedly(); });
  }
  ~Attackers() {
    over_ = true;
    for (std::thread& thread : threads_) thread.join();
  }
  std::size_t longestAnswer() const { return longestAnswer_; }

private:
  // Connects and sends the attack's bytes. Waits first, so that eight threads together send at most 125 MB/s.
  int connect() const {
    std::this_thread::sleep_for(std::chrono::microseconds(attack_.bytes.size() / 15));
    const int socket = service_.connect();
    if (!attack_.slow) Client::send(socket, attack_.bytes);
    return socket;
  }

  void sendRepeatedly() {
    while (!over_) {
      const int socket = connect();
      longestAnswer_ = std::max<std::size_t>(longestAnswer_, Client::receive(socket).size());
      close(socket);
    }
  }

  // Keeps all connections open, and reopens those that the server closes.
  void holdConnections(int count) const {
    std::vector<int> sockets(static_cast<std::size_t>(count), -1);
    for (std::size_t at = 0; !over_; ++at) {
      const std::string_view next =
          attack_.slow ? std::string_view(attack_.bytes).substr(at % attack_.bytes.size(), 1) : "";
      for (int& socket : sockets) {
        if (socket >= 0 && (next.empty() || Client::send(socket, next))) continue;
        close(std::exchange(socket, -1));
        if (!over_) socket = connect();
      }
      std::this_thread::sleep_for(20ms);
    }
    for (const int socket : sockets) close(socket);
  }

  const Client service_;
  const Attack attack_;
  std::atomic<bool> over_ = false;
  std::atomic<std::size_t> longestAnswer_ = 0;
  std::vector<std::thread> threads_;
};

TEST(ServiceAttacks, PlayerCanStillSaveAndLoad) {
  const std::string folder = testing::TempDir() + "vantor-attacks-" + std::to_string(getpid());
  engine::logToConsole(false);
  WebService service({.folder = folder});
  ASSERT_EQ(service.start(), "");
  const Client player(service.address());
  const auto saveOf = [](std::size_t bytes) { return R"({"player":{},"list":")" + std::string(bytes, 'x') + "\"}"; };
  const auto upload = [&](const char* user, const std::string& save) {
    return player.post("/vantor/save_data.php", {{"fb_uid", user}, {"save_data", save}}).body ==
           R"({"status":"success"})";
  };
  ASSERT_TRUE(upload("u3", saveOf(1500000)));
  const std::string save = saveOf(100000);
  for (const Attack& attack : attacks()) {
    SCOPED_TRACE(attack.name);
    const Attackers crowd(player, attack);
    std::this_thread::sleep_for(200ms);
    std::vector<Clock::duration> times;
    for (int i = 0; i < attack.uploads; ++i) {
      const auto begun = Clock::now();
      EXPECT_TRUE(upload("u1", save));
      times.push_back(Clock::now() - begun);
      const auto loadBegun = Clock::now();
      EXPECT_GT(player.post("/vantor/get_save.php", {{"fb_uid", "u1"}}).body.size(), save.size());
      times.push_back(Clock::now() - loadBegun);
    }
    std::ranges::sort(times);
    // The median, because single requests may be slow on a busy machine.
    EXPECT_TRUE(withinTime(times[times.size() / 2], attack.maxMedian));
    EXPECT_LT(crowd.longestAnswer(), 2 * save.size());
  }
  const Attackers silent(player, {.clients = 100, .keepsOpen = true});
  std::this_thread::sleep_for(100ms);
  const auto begun = Clock::now();
  service.stop();
  EXPECT_TRUE(withinTime(Clock::now() - begun, 2s));
  std::filesystem::remove_all(folder);
  engine::logToConsole(true);
}

// The client is still sending when the server refuses the request. A reset connection could lose the response.
TEST(HttpServer, RefusesRequestWithoutReset) {
  HttpServer server([](const HttpRequest&) { return HttpResponse{}; }, 1);
  ASSERT_EQ(server.start("127.0.0.1", 0), "");
  const Client client(server.address());
  for (const auto& [head, status] : {std::pair{"POST / HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\n", "411"},
                                     {"POST / HTTP/1.1\r\nContent-Length: 8388608\r\n\r\n", "413"},
                                     {"POST /", "431"}}) {
    const int socket = client.connect();
    EXPECT_TRUE(Client::send(socket, head + std::string(8u << 20, 'x'))) << status;
    EXPECT_EQ(Client::receive(socket).substr(9, 3), status);
    close(socket);
  }
}

TEST(HttpServer, ClosesIncompleteRequestAfterTimeout) {
  HttpServer server([](const HttpRequest&) { return HttpResponse{}; }, 1);
  ASSERT_EQ(server.start("127.0.0.1", 0), "");
  const Client client(server.address());
  const int socket = client.connect();
  const auto begun = Clock::now();
  while (Client::send(socket, "x") && Clock::now() - begun < 15s) std::this_thread::sleep_for(100ms);
  EXPECT_GT(Clock::now() - begun, 9s);
  EXPECT_TRUE(withinTime(Clock::now() - begun, 12s));
  close(socket);
}

} // namespace
