// The web service, with faults that a test defines in advance. Records all requests.
//
//   ScriptedService service({.folder = folder});
//   service.start();
//   service.fail("/vantor/time_android.php", {.status = 503}, 3);
#pragma once

#include "service/form.h"
#include "service/web_service.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <utility>
#include <vector>

class ScriptedService {
public:
  // Changes the response to one request and sends it `delay` seconds late.
  struct Fault {
    float delay = 0;
    int status = 0;                  // 0: the normal status
    std::optional<std::string> body; // replaces the normal body
    bool dropResponse = false;       // closes the connection after handling the request
    bool neverAnswer = false;        // keeps the connection open without a response
  };
  struct RecordedRequest {
    std::string path;
    std::vector<std::pair<std::string, std::string>> fields; // in the order sent
  };

  explicit ScriptedService(ServiceSettings settings)
      : settings_(settings), service_(std::move(settings)),
        server_([this](HttpRequest request) { return handle(std::move(request)); }, 16) {}
  ~ScriptedService() { stop(); }

  std::string start() { return server_.start(settings_.host, settings_.port); }
  void stop() {
    {
      const std::lock_guard lock(mutex_);
      stopping_ = true;
    }
    stopSignal_.notify_all();
    server_.stop();
  }
  const std::string& address() const { return server_.address(); }

  // Applies the fault to the next `times` requests for `path`.
  void fail(const std::string& path, const Fault& fault, int times = 1) {
    const std::lock_guard lock(mutex_);
    for (int i = 0; i < times; ++i) faults_[path].push_back(fault);
  }
  std::vector<RecordedRequest> requests() const {
    const std::lock_guard lock(mutex_);
    return requests_;
  }

private:
  HttpResponse handle(HttpRequest request) {
    const Fault fault = recordRequest(request);
    if (fault.neverAnswer) return {.status = 0};
    HttpResponse response = fault.body ? HttpResponse{.body = *fault.body} : service_.handle(std::move(request));
    if (fault.status != 0) response.status = fault.status;
    if (fault.dropResponse) response.status = 0;
    return response;
  }

  // Records the request and takes the next fault that the test has set for its path. Returns that fault after its
  // delay.
  Fault recordRequest(const HttpRequest& request) {
    RecordedRequest recorded{request.path, {}};
    for (const auto& [name, value] : Form(request.method == "GET" ? request.query : request.body))
      recorded.fields.emplace_back(name, value);
    std::unique_lock lock(mutex_);
    requests_.push_back(std::move(recorded));
    Fault fault;
    if (std::deque<Fault>& scripted = faults_[request.path]; !scripted.empty()) {
      fault = std::move(scripted.front());
      scripted.pop_front();
    }
    const auto isStopping = [this] { return stopping_; };
    if (fault.neverAnswer) stopSignal_.wait(lock, isStopping);
    else stopSignal_.wait_for(lock, std::chrono::duration<float>(fault.delay), isStopping);
    return fault;
  }

  const ServiceSettings settings_;
  WebService service_;
  mutable std::mutex mutex_; // guards the members below, except the server
  std::condition_variable stopSignal_;
  bool stopping_ = false;
  std::map<std::string, std::deque<Fault>> faults_;
  std::vector<RecordedRequest> requests_;
  HttpServer server_; // last, so that its threads stop before other members are destroyed
};
