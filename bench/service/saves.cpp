// Measures how many large saves per second the service receives from and returns to 10,000 players, and how much memory
// it needs.
#include "game/shell/local_storage.h"
#include "testkit/late_game_record.h"
#include "testkit/temp_folder.h"
#include "tests/service/client.h"
#include "tests/service/service_process.h"

#include <atomic>
#include <chrono>
#include <cstdio>
#include <fstream>
#include <thread>

namespace {

constexpr int kPlayers = 10000, kThreads = 8;
constexpr double kMinPerSecond = 100; // saves per second; 100,000 players who each play half an hour a day need 35
constexpr double kMaxMemory = 100;    // MB

// Sends one request for each player and returns the number of requests per second.
template<class SendRequest> double measure(SendRequest&& sendRequest) {
  const auto begun = std::chrono::steady_clock::now();
  std::atomic<int> next = 0;
  std::vector<std::thread> threads;
  for (int i = 0; i < kThreads; ++i)
    threads.emplace_back([&] {
      for (int player; (player = next++) < kPlayers;)
        if (sendRequest("fb_uid=player" + std::to_string(player)).find("success") == std::string::npos)
          std::puts("short: a request failed");
    });
  for (std::thread& thread : threads) thread.join();
  return kPlayers / std::chrono::duration<double>(std::chrono::steady_clock::now() - begun).count();
}

// Returns the largest memory use of a process so far, in MB.
double memoryOf(int process) {
  std::ifstream status("/proc/" + std::to_string(process) + "/status");
  for (std::string word; status >> word;)
    if (word == "VmHWM:" && status >> word) return std::stod(word) / 1024;
  return 0;
}

void printResult(const char* name, double value, double goal, bool isReached) {
  std::printf("%s%s %.0f %.0f\n", isReached ? "" : "short: ", name, value, goal);
}

} // namespace

int main() {
  const TempFolder folder("vantor-bench-service");
  // LateGameRecord() contains the device id, which is stored in LocalStorage.
  LocalStorage::SetFolder((folder.path / "localstorage").string());
  XResource::CacheTableFolder("content/tables");
  const std::string record = engine::toJson(*LateGameRecord()), save = '&' + Client::form({{"save_data", record}});
  std::printf("%d saves of %zu KB each\n", kPlayers, record.size() >> 10);

  const ServiceProcess service(folder.path.string());
  const Client client(service.address);
  const auto upload = [&](const std::string& user) {
    return client.postForm("/vantor/save_data.php", user + save).body;
  };
  const auto download = [&](const std::string& user) { return client.postForm("/vantor/get_save.php", user).body; };
  for (const char* name : {"first-uploads", "uploads"}) {
    const double uploads = measure(upload);
    printResult(name, uploads, kMinPerSecond, uploads >= kMinPerSecond);
  }
  const double downloads = measure(download);
  printResult("downloads", downloads, kMinPerSecond, downloads >= kMinPerSecond);
  const double memory = memoryOf(service.id);
  printResult("memory", memory, kMaxMemory, memory <= kMaxMemory);
}
