#include "service/web_service.h"

#include "engine/async/task.h"
#include "engine/base/codecs.h"
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/net/http.h"

#include <gtest/gtest.h>

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <thread>

using namespace engine;
using namespace std::chrono_literals;
using Result = Reply::Result;

namespace {

class Service : public testing::Test {
protected:
  std::string folder = testing::TempDir() + "vantor-service-" + std::to_string(getpid());
  std::unique_ptr<WebService> service;

  void SetUp() override {
    std::filesystem::remove_all(folder);
    open({});
  }
  void TearDown() override {
    service.reset();
    std::filesystem::remove_all(folder);
  }
  void open(std::string key) {
    service.reset();
    service = std::make_unique<WebService>(ServiceSettings{.data = folder, .key = std::move(key)});
    ASSERT_EQ(service->start(), "");
  }

  Reply ask(std::string_view path, std::vector<std::pair<std::string, std::string>> fields = {},
            Request::Method method = Request::Method::Post, float seconds = 10) {
    const Task<Reply> reply = request(
        {.method = method, .url = service->address() + std::string(path), .fields = fields, .seconds = seconds});
    for (int i = 0; i < 20000 && !reply.done(); ++i) {
      beginFrame(0.001f, 0.001f);
      resumeWaits();
      std::this_thread::sleep_for(1ms);
    }
    return reply.value() ? *reply.value() : Reply{};
  }
  std::string save(const std::string& text, const std::string& token = "") {
    return ask("/vantor/save_data.php", {{"fb_uid", "u1"}, {"save_data", text}, {"devid", "d"}, {"token", token}}).body;
  }
  std::string load(const std::string& token = "") {
    return ask("/vantor/get_save.php", {{"fb_uid", "u1"}, {"token", token}}).body;
  }
};

constexpr const char* kDone = R"({"status":"success"})";
constexpr const char* kRefused = R"({"status":"refused"})";

TEST_F(Service, TellsConfigurationTimeAndPrivacy) {
  EXPECT_EQ(parseJson(ask("/vantor/info_android.php", {{"ver", "1"}}).body).find("freeReselect")->integer, 3);
  service->setConfig(R"({"banAd":true})");
  EXPECT_EQ(ask("/vantor/info_ios.php").body, R"({"banAd":true})");

  service->setTimeOffset(5000);
  const auto told = parseLong(ask("/vantor/time_android.php", {{"ver", "1"}}, Request::Method::Get).body);
  ASSERT_TRUE(told);
  EXPECT_NEAR(static_cast<double>(*told), static_cast<double>(std::time(nullptr) + 5000), 2);

  EXPECT_TRUE(ask("/vantor/privacy.html", {}, Request::Method::Get).body.find("<h1>") != std::string::npos);
}

TEST_F(Service, KeepsTheNewestSaveOfAnAccount) {
  EXPECT_EQ(load(), R"({"status":"none"})");
  // As long as a player's record gets, with all that a form has to escape.
  const std::string text = R"({"player":{"name":"&=+%\"夜"},"list":")" + std::string(300000, 'x') + "\"}";
  EXPECT_EQ(save(R"({"player":{}})"), kDone);
  EXPECT_EQ(save(text), kDone);
  for (const char* bad : {"", "null", "[]", "{}", R"({"player":1})", R"({"player":{})"}) EXPECT_EQ(save(bad), kRefused);
  open({}); // it survives a new start
  EXPECT_EQ(parseJson(load()).find("jsonstr")->text, text);
  EXPECT_EQ(ask("/vantor/get_save.php").body, kRefused);
}

// Two devices share an account, and neither knows what the other has sent.
TEST_F(Service, ReplacesOnlyTheSavesThatItIsTold) {
  const auto put = [&](const std::string& text, const std::string& known) {
    return ask("/vantor/save_data.php", {{"fb_uid", "u1"}, {"save_data", text}, {"known", known}}).body;
  };
  const std::string first = R"({"player":{"a":1}})", second = R"({"player":{"a":2}})";
  EXPECT_EQ(put(first, "none"), kDone);
  EXPECT_EQ(put(first, "none"), kDone) << "it has only not heard of the success";
  EXPECT_EQ(put(second, "none"), R"({"status":"changed"})");
  EXPECT_EQ(put(second, sha256(second) + "," + sha256(first)), kDone);
  EXPECT_EQ(put(first, ""), kDone) << "whoever doesn't ask replaces all";
}

// Whether the disk is full or the file damaged: the time and the configuration need neither.
TEST_F(Service, GoesOnWithoutItsDatabase) {
  service.reset();
  std::filesystem::remove_all(folder);
  std::ofstream(folder) << "no folder";
  service = std::make_unique<WebService>(ServiceSettings{.data = folder});
  EXPECT_NE(service->start(), "");
  EXPECT_TRUE(parseLong(ask("/vantor/time_android.php", {}, Request::Method::Get).body));
  EXPECT_EQ(ask("/vantor/save_data.php", {{"fb_uid", "u1"}, {"save_data", R"({"player":{}})"}}).status, 500);
  std::filesystem::remove(folder);
  EXPECT_EQ(save(R"({"player":{}})"), kDone);
}

TEST_F(Service, WithAKeyOpensSavesToTheirOwnerOnly) {
  open("secret");
  const std::string token = saveToken("secret", "u1");
  EXPECT_EQ(save(R"({"player":{}})", token), kDone);
  EXPECT_EQ(save(R"({"player":{}})", saveToken("secret", "u2")), kRefused);
  EXPECT_EQ(load(), kRefused);
  EXPECT_NE(load(token), kRefused);
}

// They connect and say nothing, as phones in a tunnel do.
TEST_F(Service, SilentClientsHoldNobodyUp) {
  const int port = parseInt(service->address().substr(service->address().rfind(':') + 1)).value_or(0);
  std::vector<int> clients;
  for (int i = 0; i < 20; ++i) {
    const int client = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in to{.sin_family = AF_INET, .sin_port = htons(static_cast<uint16_t>(port)), .sin_addr = {}};
    to.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    ASSERT_EQ(connect(client, reinterpret_cast<sockaddr*>(&to), sizeof to), 0);
    clients.push_back(client);
  }
  const auto begun = std::chrono::steady_clock::now();
  EXPECT_EQ(load(), R"({"status":"none"})");
  EXPECT_LT(std::chrono::steady_clock::now() - begun, std::chrono::seconds(1));
  service->stop();
  EXPECT_LT(std::chrono::steady_clock::now() - begun, std::chrono::seconds(5));
  for (const int client : clients) close(client);
}

TEST_F(Service, RemembersWhatItWasAsked) {
  ask("/vantor/log.php", {{"key", "reg"}, {"b", "1 & 2"}, {"a", ""}});
  ask("/vantor/error_data_log.php", {{"save_data", "{bro"}, {"devid", "d"}});
  const std::vector<WebService::Asked> asked = service->asked();
  ASSERT_EQ(asked.size(), 2u);
  using Fields = std::vector<std::pair<std::string, std::string>>;
  EXPECT_EQ(asked[0].fields, (Fields{{"key", "reg"}, {"b", "1 & 2"}, {"a", ""}}));
  EXPECT_EQ(asked[1].number, 2);
  EXPECT_FALSE(std::filesystem::is_empty(folder + "/errors"));
}

TEST_F(Service, FailsAsScriptedAndThenGoesOn) {
  const std::string path = "/vantor/info_android.php";
  const struct {
    WebService::Fault fault;
    Result result;
    int status;
  } cases[] = {
      {{.status = 503}, Result::Refused, 503},       {{.body = "<html>"}, Result::Success, 200},
      {{.hangUp = true}, Result::NoConnection, 200}, {{.delay = 5}, Result::TimedOut, 0},
      {{.silent = true}, Result::TimedOut, 0},       {{}, Result::Success, 200},
  };
  for (const auto& expected : cases) service->fail(path, expected.fault);
  for (const auto& expected : cases) {
    const Reply reply = ask(path, {}, Request::Method::Post, 0.3f);
    EXPECT_EQ(reply.result, expected.result) << reply.error;
    EXPECT_EQ(reply.status, expected.status);
  }
  const auto begin = std::chrono::steady_clock::now();
  service->stop(); // although two requests are still waiting
  EXPECT_LT(std::chrono::steady_clock::now() - begin, 2s);
}

} // namespace
