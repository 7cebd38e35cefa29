/*
 * Runs WebService inside the test process, on a folder of its own, and talks to it over HTTP, so
 * that the tests see what a client sees. The fixture starts each test with an empty folder, and a
 * further call of open restarts the service on the files that are there. The helpers for forms
 * return raw replies, which the tests compare with fixed JSON texts. Where a reply can't show
 * enough, tests read or change the files in the folder while the service runs, for example to make
 * log records look a month old.
 */
#include "service/web_service.h"

#include "engine/base/codecs.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "service/form.h"
#include "tests/service/client.h"

#include <gtest/gtest.h>

#include <ctime>
#include <filesystem>
#include <fstream>

using namespace engine;

namespace {

class WebServiceTest : public testing::Test {
protected:
  // The process id keeps test programs that run at the same time apart. Tests within one process
  // share the path, so it's emptied before and after each of them.
  std::string folder = testing::TempDir() + "vantor-service-" + std::to_string(getpid());
  std::unique_ptr<WebService> service;

  void SetUp() override {
    std::filesystem::remove_all(folder);
    open({.folder = folder});
  }
  void TearDown() override {
    service.reset();
    std::filesystem::remove_all(folder);
  }
  void open(const ServiceSettings& settings) {
    // Ends the old service first; otherwise the new one would be built while the old one still had
    // the same folder open. The ASSERT below leaves only this method, so a test that called it
    // goes on after a failed start.
    service.reset();
    service = std::make_unique<WebService>(settings);
    ASSERT_EQ(service->start(), "");
  }

  using Fields = std::vector<std::pair<std::string, std::string>>;
  // Asks for the address on each request, so it stays right after a restart.
  Client::Reply postForm(const std::string& page, const Fields& fields = {}) const {
    return Client(service->address()).post("/vantor/" + page, fields);
  }
  std::string get(const std::string& page) const { return Client(service->address()).get("/vantor/" + page).body; }
  // Saves as player "u1". `proof`: additional fields, such as a token or secret.
  std::string save(const std::string& text, Fields proof = {}) const {
    proof.insert(proof.end(), {{"fb_uid", "u1"}, {"save_data", text}, {"devid", "d"}});
    return postForm("save_data.php", proof).body;
  }
  std::string load(Fields proof = {}) const {
    proof.emplace_back("fb_uid", "u1");
    return postForm("get_save.php", proof).body;
  }
};

constexpr const char* kDone = R"({"status":"success"})";
constexpr const char* kRefused = R"({"status":"refused"})";
constexpr const char* kNone = R"({"status":"none"})";

TEST_F(WebServiceTest, SendsTimeAndPrivacyPages) {
  const auto serverTime = parseLong(get("time_android.php?ver=1"));
  ASSERT_TRUE(serverTime);
  // Allows 2 seconds for the request and for a change of second between the two clocks.
  EXPECT_NEAR(static_cast<double>(*serverTime), static_cast<double>(std::time(nullptr)), 2);

  std::ifstream table("content/tables/Language.tab");
  std::string columns;
  std::getline(table, columns);
  for (const std::string_view language : split(trimmed(columns), '\t')) {
    // Only the columns named like en_US are languages. The page must then declare the first two
    // letters, here "en".
    if (language.find('_') == std::string_view::npos) continue;
    const std::string code(language.substr(0, 2)), page = get("privacy.html?lang=" + std::string(language));
    EXPECT_NE(page.find("<html lang=\"" + code), std::string::npos) << language;
  }
  EXPECT_EQ(get("privacy.html?lang=xx"), get("privacy.html?lang=en_US"));
}

TEST_F(WebServiceTest, RereadsSwitchesFileAndIgnoresInvalidJson) {
  // The temporary stream closes at the end of the statement, so the whole text is in the file
  // before the next request.
  const auto write = [&](const char* text) { std::ofstream(folder + "/switches.json") << text; };
  logToConsole(false);
  EXPECT_EQ(postForm("info_android.php").body, WebService::DefaultSwitches);
  write(R"({"banAd":true})");
  EXPECT_EQ(postForm("info_android.php").body, R"({"banAd":true})");
  for (const char* partial : {"", R"({"banAd":tr)"}) {
    write(partial);
    EXPECT_EQ(postForm("info_ios.php").body, R"({"banAd":true})") << "the file is being written";
  }
  // A missing file brings the defaults back, while an unreadable one keeps the last valid
  // switches.
  std::filesystem::remove(folder + "/switches.json");
  EXPECT_EQ(postForm("info_ios.php").body, WebService::DefaultSwitches);
  logToConsole(true);
}

TEST_F(WebServiceTest, ReturnsNewestValidSave) {
  EXPECT_EQ(load(), kNone);
  // A save of realistic length, with characters that a form has to escape.
  const std::string text = R"({"player":{"name":"&=+%\"\u591C"},"list":")" + std::string(300000, 'x') + "\"}";
  EXPECT_EQ(save(R"({"player":{}})"), kDone);
  EXPECT_EQ(save(text), kDone);
  for (const char* bad :
       {"", "null", "[]", "{}", R"({"player":1})", R"({"player":{})", R"({"a":{"player":{}}})",
        "{\"player\":{\"name\":\"\x7F\"}}", R"({"player":{"name":"夜"}})"}) // the last two aren't printable ASCII
    EXPECT_EQ(save(bad), kRefused) << bad;
  open({.folder = folder}); // saves must survive a restart
  // The reply carries the save as a string in "jsonstr". Its equality with the text also shows
  // that none of the refused saves replaced it.
  EXPECT_EQ(parseJson(load()).find("jsonstr")->text, text);
  EXPECT_EQ(postForm("get_save.php").body, kRefused);
}

// Two devices share an account, and neither knows the other's saves.
TEST_F(WebServiceTest, ReplacesOnlySavesKnownToClient) {
  const std::string first = R"({"player":{"a":1}})", second = R"({"player":{"a":2}})";
  EXPECT_EQ(save(first, {{"known", "none"}}), kDone);
  // The client doesn't name the stored save here, but the upload equals it, so nothing would be
  // lost.
  EXPECT_EQ(save(first, {{"known", "none"}}), kDone) << "a repeated upload succeeds";
  EXPECT_EQ(save(second, {{"known", "none"}}), R"({"status":"changed"})");
  // "known" is a list of SHA-256 hashes. The stored save is the first one, whose hash comes second
  // in the list, so any position counts.
  EXPECT_EQ(save(second, {{"known", sha256(second) + "," + sha256(first)}}), kDone);
  EXPECT_EQ(save(first), kDone) << "without \"known\", any save is replaced";
}

TEST_F(WebServiceTest, FirstSecretOwnsTheSaves) {
  open({.folder = folder, .key = "key"});
  // A token belongs to one player: the one made for "u2" is refused for "u1" below.
  const std::pair<std::string, std::string> token{"token", saveToken("key", "u1")};
  const std::string text = R"({"player":{}})";
  EXPECT_EQ(save(text, {token}), kDone);
  EXPECT_EQ(save(text, {{"token", saveToken("key", "u2")}}), kRefused);
  EXPECT_EQ(load(), kRefused);
  EXPECT_EQ(load({{"secret", "his"}}), kRefused) << "a request without the key must not set the secret";
  EXPECT_NE(load({token}), kRefused);

  // Until this request the token alone was enough. From here on a request needs the token and this
  // secret, also after the restart below.
  EXPECT_NE(load({token, {"secret", "his"}}), kRefused) << "sets the secret";
  for (const Fields& stranger : {Fields{token}, Fields{token, {"secret", "another"}}}) {
    EXPECT_EQ(load(stranger), kRefused);
    EXPECT_EQ(save(text, stranger), kRefused);
  }
  open({.folder = folder, .key = "key"});
  EXPECT_EQ(save(text, {token, {"secret", "his"}}), kDone);
  std::ifstream file(folder + "/service.db", std::ios::binary);
  const std::string bytes{std::istreambuf_iterator<char>(file), {}};
  // The secret must not stand in the database file as plain text.
  EXPECT_EQ(bytes.find("his"), std::string::npos);
}

// The service sends the time and the feature switches even without its database, whose disk may be full or damaged.
TEST_F(WebServiceTest, SendsTimeWithoutDatabase) {
  service.reset();
  std::filesystem::remove_all(folder);
  std::ofstream(folder) << "a file, not a folder";
  // The fixture's open can't be used, because it expects a start without an error. A file in the
  // folder's place keeps the database from being created.
  service = std::make_unique<WebService>(ServiceSettings{.folder = folder});
  EXPECT_NE(service->start(), "");
  logToConsole(false);
  EXPECT_TRUE(parseLong(get("time_android.php")));
  EXPECT_EQ(postForm("save_data.php", {{"fb_uid", "u1"}, {"save_data", R"({"player":{}})"}}).status, 500);
  logToConsole(true);
  std::filesystem::remove(folder);
  // The same service saves as soon as the path is free, so a failed start of the database isn't
  // final.
  EXPECT_EQ(save(R"({"player":{}})"), kDone);
}

TEST_F(WebServiceTest, LimitsAnonymousLogsAndReports) {
  open({.folder = folder, .maxRecordBytes = 1 << 20});
  const Fields log{{"log_type", "hero"}, {"devid", "d"}, {"ver", "1"}, {"hero_id", "7"}, {"text", "\"夜\""}};
  EXPECT_EQ(postForm("log.php", log).body, kDone);
  {
    Database records(folder, "records.db", "");
    Database::Transaction transaction(records);
    // Joins the columns into one text: "d", "1", "hero", "7", the quoted character, and 1 for a
    // time after 2020. Fields without a column of their own, such as hero_id, are read from the
    // JSON in details.
    EXPECT_EQ(transaction.run("SELECT device || version || event || (details ->> 'hero_id') ||"
                              " (details ->> 'text') || (time > '2020') FROM logs"),
              "d1hero7\"夜\"1");
    // Makes the record 31 days old; the next log request then deletes it. The block closes this
    // second connection before the service writes again.
    transaction.run("UPDATE logs SET time = datetime('now', '-31 days')");
    transaction.commit();
  }
  EXPECT_EQ(postForm("log.php", {{"log_type", "gun"}}).body, kDone);
  {
    Database records(folder, "records.db", "");
    EXPECT_EQ(Database::Transaction(records).run("SELECT group_concat(event) FROM logs"), "gun")
        << "the old record must be deleted";
  }
  EXPECT_EQ(postForm("log.php", {{"log_type", "hero"}, {"text", std::string(5000, 'x')}}).body, kRefused);
  EXPECT_EQ(postForm("log.php", {{"log_type", "hero"}, {"text", std::string(4000, '\x7F')}}).body, kRefused)
      << "too long once escaped";
  EXPECT_EQ(postForm("log.php", {{"log_type", std::string(5000, 'x')}}).body, kRefused);
  EXPECT_EQ(postForm("log.php", Fields(Form::kMaxFields + 1, {"a", ""})).status, 400);
  EXPECT_EQ(postForm("error_data_log.php", {{"devid", "d"}, {"save_data", std::string(300000, 'x')}}).body, kRefused);

  int reports = 0;
  // The limit is 1,048,576 bytes: five reports take 1,000,000 and a sixth would make 1,200,000.
  // The bound of 100 ends the loop if nothing is ever refused.
  while (reports < 100 && postForm("error_data_log.php", {{"save_data", std::string(200000, 'x')}}).body == kDone)
    ++reports;
  EXPECT_EQ(reports, 5) << "the sixth report must be refused and delete none";
  // The limit for records doesn't stop players from saving.
  EXPECT_EQ(save(R"({"player":{}})"), kDone);
}

TEST_F(WebServiceTest, DeletesOldRecordsWhenFull) {
  for (const char* page : {"log.php", "error_data_log.php"}) {
    service.reset();
    std::filesystem::remove_all(folder);
    open({.folder = folder, .maxRecordBytes = 32 << 10});
    const auto isAccepted = [&] { return postForm(page, {{"save_data", "x"}}).body == kDone; };
    // Fills the 32 KB until the first refusal. All these records are new, so none may be deleted
    // to make room.
    while (isAccepted()) {}
    {
      Database records(folder, "records.db", "");
      Database::Transaction transaction(records);
      transaction.run("UPDATE logs SET time = datetime('now', '-31 days')");
      transaction.run("UPDATE reports SET time = datetime('now', '-31 days')");
      transaction.commit();
    }
    // A few more records may be refused, because the database reuses space only when a whole page is free.
    int refused = 0;
    while (refused < 50 && !isAccepted()) ++refused;
    EXPECT_LT(refused, 50) << page;
  }
}

} // namespace
