// Kills the service at random moments: each save that it confirmed must still exist. The environment variable KILLS
// sets the number of kills; 1000 take minutes.
#include "testkit/temp_folder.h"
#include "testkit/within_time.h"
#include "tests/service/client.h"
#include "tests/service/service_process.h"

#include <gtest/gtest.h>

#include <array>
#include <atomic>
#include <chrono>
#include <random>
#include <thread>

using namespace std::chrono_literals;

namespace {

// Player's upload thread writes both counters while the main thread reads them, so they are
// atomic. They outlast a service process: each round goes on counting where the round before
// stopped.
struct Player {
  std::string name;
  // Numbers of the last save that was sent, and of the last one that the service confirmed.
  std::atomic<int> sent = 0, confirmed = 0;

  // The number stands before the 100,000 filler characters, so storedNumber finds it as the first
  // "number" in a reply.
  std::string save() const {
    return engine::formatText(R"({"player":{"number":{0}},"list":"{1}"})", sent.load(), std::string(100000, 'x'));
  }
  void upload(const Client& service) {
    for (;;) {
      // Counted before the request, because the service may store a save and die before it
      // answers. With 7 confirmed and 8 sent, finding either 7 or 8 after the restart is right.
      ++sent;
      const std::string answer =
          service.post("/vantor/save_data.php", {{"fb_uid", name}, {"secret", name}, {"save_data", save()}}).body;
      // This is the loop's only exit: a killed service sends no "success", and the number just
      // sent stays unconfirmed.
      if (answer.find("success") == std::string::npos) return;
      confirmed = sent.load();
    }
  }
  int storedNumber(const Client& service) const {
    const std::string answer = service.post("/vantor/get_save.php", {{"fb_uid", name}, {"secret", name}}).body;
    const std::size_t number = answer.find("number");
    // The reply holds the save as an escaped JSON string, so 6 letters and the 3 characters \":
    // precede the digits. Without a save the result is 0, which equals the counters' starting
    // value.
    return number == std::string::npos ? 0 : std::atoi(answer.c_str() + number + 9); // skips `number\":`
  }
};

TEST(ServiceCrash, KeepsConfirmedSaves) {
  const TempFolder folder("vantor-service-kills");
  const int kills = getenv("KILLS") ? atoi(getenv("KILLS")) : 10;
  std::mt19937 random(getenv("SEED") ? static_cast<uint32_t>(atoi(getenv("SEED"))) : 20260101);
  std::array<Player, 4> players{{{"anna"}, {"bea"}, {"cleo"}, {"dora"}}};
  const auto totalConfirmed = [&] {
    int sum = 0;
    for (const Player& player : players) sum += player.confirmed;
    return sum;
  };
  // All rounds share one folder, so each start reads what the previous kill left behind.
  for (int i = 0; i < kills && !HasFailure(); ++i) {
    ServiceProcess service(folder.path.string());
    ASSERT_FALSE(service.address.empty());
    const Client client(service.address);
    for (Player& player : players) {
      const int stored = player.storedNumber(client);
      EXPECT_GE(stored, player.confirmed) << player.name << " after " << i << " kills";
      EXPECT_LE(stored, player.sent);
    }
    // Taken before the threads start, so that even their first confirmation counts as new. Even
    // rounds wait for one; odd rounds may kill the service before it has confirmed anything.
    const int before = totalConfirmed();
    std::vector<std::thread> threads;
    for (Player& player : players) threads.emplace_back([&] { player.upload(client); });
    while (i % 2 == 0 && totalConfirmed() == before) std::this_thread::yield();
    std::this_thread::sleep_for(std::chrono::microseconds(std::uniform_int_distribution(0, 50'000)(random)));
    // The kill has to come before the joins, because the upload threads run until the service
    // stops answering.
    service.end(SIGKILL);
    for (std::thread& thread : threads) thread.join();
  }
  std::printf("%d kills, %d confirmed saves\n", kills, totalConfirmed());
}

TEST(ServiceProgram, StopsOnSigterm) {
  const TempFolder folder("vantor-service-end");
  ServiceProcess service(folder.path.string());
  ASSERT_FALSE(service.address.empty());
  // The connection stays open without a request: a client that does nothing must not delay the
  // exit.
  const int idleSocket = Client(service.address).connect();
  const auto begun = std::chrono::steady_clock::now();
  EXPECT_EQ(service.end(SIGTERM), 0);
  EXPECT_TRUE(withinTime(std::chrono::steady_clock::now() - begun, 2s));
  close(idleSocket);
}

TEST(ServiceProgram, RejectsInvalidPort) {
  const TempFolder folder("vantor-service-port");
  for (const char* port : {"http", "", "80a", "-1", "65536"}) {
    ServiceProcess service(folder.path.string(), port);
    EXPECT_EQ(service.address, "") << port;
    // Signal 0 sends nothing, so end() just collects the exit code. SIGTERM is for a service that
    // started after all, which would otherwise be waited for without end. Code 1 also differs from
    // the 127 of a program that couldn't be run.
    EXPECT_EQ(service.end(service.address.empty() ? 0 : SIGTERM), 1) << port;
  }
}

TEST(ServiceProgram, ClosesOldestConnectionsWithoutFreeDescriptors) {
  const TempFolder folder("vantor-service-handles");
  // The limit of 40 descriptors applies to the child process only, so this test can still open its
  // 60 sockets.
  ServiceProcess service(folder.path.string(), "0", 40);
  ASSERT_FALSE(service.address.empty());
  const Client client(service.address);
  std::array<int, 60> idleSockets{};
  for (int& socket : idleSockets) socket = client.connect();

  const auto cpuTime = [&] {
    clockid_t clock = 0;
    timespec time{};
    EXPECT_TRUE(clock_getcpuclockid(service.id, &clock) == 0 && clock_gettime(clock, &time) == 0);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
  };
  const auto before = cpuTime();
  std::this_thread::sleep_for(1s);
  // A loop that retries a failing accept without pause would use nearly the whole second.
  EXPECT_TRUE(withinTime(cpuTime() - before, 100ms)) << "CPU time while out of file descriptors";

  EXPECT_EQ(client.post("/vantor/save_data.php", {{"fb_uid", "anna"}, {"save_data", R"({"player":{}})"}}).body,
            R"({"status":"success"})");
  const auto isClosed = [](int socket) {
    char byte = 0;
    // Zero means that the service closed the connection; an open one without data gives -1 at
    // once.
    return recv(socket, &byte, 1, MSG_DONTWAIT) == 0;
  };
  EXPECT_TRUE(isClosed(idleSockets.front()));
  EXPECT_TRUE(isClosed(idleSockets[30])) << "idle connections must be closed before their timeout";
  EXPECT_FALSE(isClosed(idleSockets.back()));
  for (const int socket : idleSockets) close(socket);
}

} // namespace
