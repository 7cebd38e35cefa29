#include "service/web_service.h"

#include "engine/base/codecs.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "service/store.h"

#include <httplib.h>

#include <chrono>
#include <condition_variable>
#include <ctime>
#include <deque>
#include <map>
#include <mutex>
#include <thread>

using namespace std::chrono_literals;

namespace {

using Fields = std::vector<std::pair<std::string, std::string>>;
using Clock = std::chrono::steady_clock;

constexpr std::size_t kLongestBody = 4u << 20, kLongestHistory = 1000, kLongestRemembered = 1000;
// Slow clients keep others waiting only when there are so many of them, and not for long.
constexpr std::size_t kWorkers = 48;
constexpr auto kSilence = 2s, kWholeForm = 30s;
// May stand at the door at once; the library lets in five and sends the next one away for a second.
constexpr int kWaiting = 128;

// Free revives on the first mission, free rerolls up to the third, no ad that nobody asked for.
constexpr const char* kConfig = R"({"banAd":false,"banLog":false,"revive":1,"freeReselect":3,"adEasy":-1,)"
                                R"("adHard":-1,"adEvil":-1,"adEndless":-1,"adExpedition":-1})";

constexpr const char* kPrivacy = R"(<!doctype html>
<html lang="en"><meta charset="utf-8"><title>Vantor: privacy</title>
<h1>What Vantor keeps about you</h1>
<p>This service keeps the saves of accounts that you have linked in the game, a number that stands for your device,
records of what happens in the game, and saves that could not be read. None of it is passed on.</p></html>
)";

std::string decoded(std::string_view text) {
  const auto digit = [](char c) {
    if (c >= '0' && c <= '9') return c - '0';
    c = static_cast<char>(c | 0x20);
    return c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
  };
  std::string plain;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const int high = text[i] == '%' && i + 2 < text.size() ? digit(text[i + 1]) : -1;
    const int low = high >= 0 ? digit(text[i + 2]) : -1;
    if (low >= 0) plain += static_cast<char>(high * 16 + low), i += 2;
    else plain += text[i] == '+' ? ' ' : text[i];
  }
  return plain;
}

Fields fieldsOf(std::string_view form) {
  Fields fields;
  for (const std::string_view part : engine::split(form, '&')) {
    const std::size_t equals = std::min(part.find('='), part.size());
    if (!part.empty())
      fields.emplace_back(decoded(part.substr(0, equals)), decoded(part.substr(std::min(equals + 1, part.size()))));
  }
  return fields;
}

const std::string& valueOf(const Fields& fields, std::string_view name) {
  static const std::string none;
  for (const auto& [key, value] : fields)
    if (key == name) return value;
  return none;
}

bool isSave(const std::string& text) {
  try {
    const engine::Json save = engine::parseJson(text);
    const engine::Json* player = save.find("player");
    return player && player->kind == engine::Json::Kind::Object;
  } catch (const engine::JsonError&) {
    return false;
  }
}

} // namespace

std::string saveToken(std::string_view key, std::string_view user) {
  return engine::sha256(engine::compose("{0}:{1}", key, user));
}

struct WebService::Running {
  ServiceSettings settings;
  Store store;
  httplib::Server server;
  socket_t door = INVALID_SOCKET;
  std::thread thread;
  std::string address;
  Clock::time_point begun = Clock::now();

  std::mutex mutex; // of all that follows
  std::condition_variable ending;
  bool ended = false;
  std::string config = kConfig;
  int64_t timeOffset = 0;
  std::map<std::string, std::deque<Fault>, std::less<>> faults;
  std::deque<Asked> history;
  int asked = 0;

  explicit Running(ServiceSettings given) : settings(std::move(given)), store(settings.data) {
    server.set_payload_max_length(kLongestBody);
    server.set_keep_alive_max_count(1); // a waiting connection would hold up the end
    server.set_keep_alive_timeout(1);   // for the first request, too
    server.set_read_timeout(kSilence);
    server.set_write_timeout(kSilence);
    server.new_task_queue = [] { return new httplib::ThreadPool(kWorkers); };
    server.set_socket_options([this](socket_t socket) {
      const int yes = 1; // a port that is in use stays taken
      setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
      door = socket;
    });
    for (const char* system : {"android", "ios"}) {
      post(engine::compose("/vantor/info_{0}.php", system), [this](const Fields&) {
        const std::lock_guard lock(mutex);
        return config;
      });
      get(engine::compose("/vantor/time_{0}.php", system), "text/plain", [this] {
        const std::lock_guard lock(mutex);
        return std::to_string(settings.clock() + timeOffset);
      });
    }
    get("/vantor/privacy.html", "text/html", [] { return kPrivacy; });
    post("/vantor/log.php", [this](const Fields& fields) { return keepLog(fields); });
    post("/vantor/get_save.php", [this](const Fields& fields) { return sendSave(fields); });
    post("/vantor/save_data.php", [this](const Fields& fields) { return keepSave(fields); });
    post("/vantor/error_data_log.php", [this](const Fields& fields) {
      store.addErrorReport(valueOf(fields, "devid"), valueOf(fields, "save_data"));
      return status("success");
    });
  }

  static std::string status(std::string_view text) { return engine::compose("{\"status\":\"{0}\"}", text); }

  std::string keepLog(const Fields& fields) {
    std::string record = "{";
    for (const auto& [key, value] : fields) {
      if (record.size() > 1) record += ',';
      engine::writeJson(record, key);
      record += ':';
      engine::writeJson(record, value);
    }
    store.addLog(record + "}");
    return status("success");
  }

  bool mayUseSaves(const Fields& fields) const {
    const std::string& user = valueOf(fields, "fb_uid");
    return !user.empty() && (settings.key.empty() || valueOf(fields, "token") == saveToken(settings.key, user));
  }

  std::string sendSave(const Fields& fields) {
    if (!mayUseSaves(fields)) return status("refused");
    const std::optional<std::string> save = store.save(valueOf(fields, "fb_uid"));
    if (!save) return status("none");
    std::string reply = "{\"status\":\"success\",\"jsonstr\":";
    engine::writeJson(reply, *save);
    return reply + "}";
  }

  std::string keepSave(const Fields& fields) {
    const std::string& text = valueOf(fields, "save_data");
    if (!mayUseSaves(fields) || !isSave(text)) return status("refused");
    const bool added =
        store.addSave(valueOf(fields, "fb_uid"), valueOf(fields, "devid"), text, valueOf(fields, "known"));
    return status(added ? "success" : "changed");
  }

  // ---- requests

  // The scripted fault of this request, after its delay.
  Fault remember(const std::string& path, Fields fields) {
    for (auto& [name, value] : fields) value.resize(std::min(value.size(), kLongestRemembered)); // a save is long
    std::unique_lock lock(mutex);
    const std::chrono::duration<double> seconds = Clock::now() - begun;
    history.push_back({++asked, seconds.count(), path, std::move(fields)});
    if (history.size() > kLongestHistory) history.pop_front();
    Fault fault;
    if (std::deque<Fault>& scripted = faults[path]; !scripted.empty()) {
      fault = std::move(scripted.front());
      scripted.pop_front();
    }
    const auto over = [this] { return ended; };
    if (fault.silent) ending.wait(lock, over);
    else ending.wait_for(lock, std::chrono::duration<float>(fault.delay), over);
    return fault;
  }

  template<class Answer>
  void answer(const std::string& path, Fields fields, const char* kind, httplib::Response& response, Answer right) {
    Fault fault = remember(path, fields);
    std::string body;
    try {
      if (fault.body) body = std::move(*fault.body);
      else if (!fault.silent) body = right(fields);
    } catch (const std::exception& error) {
      engine::log(engine::Log::Error, engine::compose("The web service, {0}: {1}", path, error.what()));
      response.status = 500;
      return;
    }
    if (fault.status != 0) response.status = fault.status;
    if (fault.hangUp || fault.silent)
      response.set_content_provider(body.size() + 1, kind, [](std::size_t, std::size_t, httplib::DataSink&) {
        return false; // and the connection is closed
      });
    else response.set_content(body, kind);
  }

  template<class Answer> void get(const std::string& path, const char* kind, Answer right) {
    server.Get(path, [=, this](const httplib::Request& request, httplib::Response& response) {
      const std::size_t question = request.target.find('?');
      answer(path, fieldsOf(question == std::string::npos ? "" : request.target.substr(question + 1)), kind, response,
             [&](const Fields&) { return right(); });
    });
  }

  // Reads the form itself: the library takes only short ones, and forgets their order.
  template<class Answer> void post(const std::string& path, Answer right) {
    server.Post(path,
                [=, this](const httplib::Request&, httplib::Response& response, const httplib::ContentReader& reader) {
                  std::string body;
                  const Clock::time_point latest = Clock::now() + kWholeForm;
                  const bool whole = reader([&](const char* data, std::size_t length) {
                    body.append(data, length);
                    return body.size() <= kLongestBody && Clock::now() < latest;
                  });
                  if (whole) answer(path, fieldsOf(body), "application/json", response, right);
                });
  }
};

WebService::WebService(ServiceSettings settings) : running_(std::make_unique<Running>(std::move(settings))) {}
WebService::~WebService() { stop(); }

std::string WebService::start() {
  Running& run = *running_;
  const std::string& host = run.settings.host;
  int port = run.settings.port;
  if (port == 0) port = run.server.bind_to_any_port(host);
  else if (!run.server.bind_to_port(host, port)) port = -1;
  if (port <= 0) return engine::compose("{0}:{1} is not free", host, run.settings.port);
  run.address = engine::compose("http://{0}:{1}", host, port);
  listen(run.door, kWaiting);
  run.thread = std::thread([&run] { run.server.listen_after_bind(); });
  while (!run.server.is_running()) std::this_thread::sleep_for(1ms);
  try {
    run.store.open();
  } catch (const std::exception& error) {
    return engine::compose("{0}: {1}", run.settings.data, error.what());
  }
  return {};
}

void WebService::stop() {
  Running& run = *running_;
  if (!run.thread.joinable()) return;
  {
    const std::lock_guard lock(run.mutex);
    run.ended = true;
  }
  run.ending.notify_all();
  run.server.stop();
  run.thread.join();
}

const std::string& WebService::address() const { return running_->address; }

void WebService::setConfig(std::string json) {
  const std::lock_guard lock(running_->mutex);
  running_->config = std::move(json);
}
void WebService::setTimeOffset(int64_t seconds) {
  const std::lock_guard lock(running_->mutex);
  running_->timeOffset = seconds;
}

void WebService::fail(std::string_view path, Fault fault, int times) {
  const std::lock_guard lock(running_->mutex);
  for (int i = 0; i < times; ++i) running_->faults[std::string(path)].push_back(fault);
}

std::vector<WebService::Asked> WebService::asked() const {
  const std::lock_guard lock(running_->mutex);
  return {running_->history.begin(), running_->history.end()};
}
