/*
 * Tests HTTP requests against a small web server that runs in a thread of its own. Each request is
 * a task that goes on only while frames pass, so the tests call frame() until it is done and then
 * compare the reply. The path without an answer blocks its handler until the fixture closes, which
 * leaves time to test timeouts, cancelling and scopes.
 */
#include "engine/net/http.h"

#include <gtest/gtest.h>
#include <httplib.h>

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

using namespace engine;
using namespace std::chrono_literals;

namespace {

// A local web service with paths that answer correctly, with an error, with too much data, or never.
class HttpRequest : public testing::Test {
protected:
  httplib::Server server;
  std::string address;
  std::thread thread;
  std::mutex mutex;
  std::condition_variable closing;
  bool closed = false;

  HttpRequest() {
    server.Get("/hello", [](const httplib::Request& request, httplib::Response& response) {
      response.set_content("hello " + request.get_param_value("name"), "text/plain");
    });
    server.Post("/form", [](const httplib::Request& request, httplib::Response& response) {
      response.set_content(request.body, "text/plain");
    });
    server.Get("/refuse", [](const httplib::Request&, httplib::Response& response) {
      response.status = 503;
      response.set_content("busy", "text/plain");
    });
    server.Get("/large", [](const httplib::Request&, httplib::Response& response) {
      response.set_content(std::string(5000, 'x'), "text/plain");
    });
    server.Get("/never", [this](const httplib::Request&, httplib::Response&) {
      // Waits for the destructor, so the client has to end such a request by itself.
      std::unique_lock lock(mutex);
      closing.wait(lock, [this] { return closed; });
    });
    // The port is bound before the thread starts, so the address is known and a request can
    // connect even if the thread is not listening yet.
    address = "http://127.0.0.1:" + std::to_string(server.bind_to_any_port("127.0.0.1"));
    thread = std::thread([this] { server.listen_after_bind(); });
  }
  ~HttpRequest() override {
    {
      // Set under the lock, so that a handler between checking the flag and going to sleep cannot
      // miss the notification.
      const std::lock_guard lock(mutex);
      closed = true;
    }
    // Has to come before the thread is joined, because a handler that still waits would keep the
    // server from ending.
    closing.notify_all();
    server.stop();
    thread.join();
  }

  // Advances the waiting tasks and cleans up the abandoned ones. The pause gives the server and
  // the network time between two steps.
  void frame() {
    beginFrame(0.001f, 0.001f);
    resumeWaits();
    unwindAbandoned();
    std::this_thread::sleep_for(1ms);
  }
  Reply waitForReply(const Task<Reply>& task) {
    // Gives up after 5000 frames, at least 5 seconds, and then returns an empty reply, so a
    // hanging request fails the test instead of blocking it.
    for (int i = 0; i < 5000 && !task.done(); ++i) frame();
    return task.value() ? *task.value() : Reply{};
  }
};

TEST_F(HttpRequest, ReportsEachKindOfResult) {
  using Result = Reply::Result;
  // Fields keep their order and empty values, and a space becomes %20. One byte over the limit,
  // 5000 against 4999, discards the whole body but keeps status 200. Without any answer, the
  // status is 0.
  const struct {
    Request request;
    Result result;
    int status;
    std::string body;
  } cases[] = {
      {{.url = address + "/hello", .fields = {{"name", "a&b=é"}}}, Result::Success, 200, "hello a&b=é"},
      {{.method = Request::Method::Post, .url = address + "/form", .fields = {{"b", "1 2"}, {"a", ""}}},
       Result::Success,
       200,
       "b=1%202&a="},
      {{.url = address + "/refuse"}, Result::HttpError, 503, "busy"},
      {{.url = address + "/large", .maxBytes = 4999}, Result::TooLarge, 200, ""},
      {{.url = address + "/never", .seconds = 0.05f}, Result::TimedOut, 0, ""},
      {{.url = "http://127.0.0.1:1/"}, Result::NoConnection, 0, ""},
      {{.url = "file:///etc/hostname"}, Result::NoConnection, 0, ""},
  };
  for (const auto& c : cases) {
    const Reply reply = waitForReply(request(c.request));
    EXPECT_EQ(reply.result, c.result) << c.request.url << ": " << reply.error;
    EXPECT_EQ(reply.status, c.status) << c.request.url;
    EXPECT_EQ(reply.body, c.body) << c.request.url;
    EXPECT_EQ(reply.error.empty(), c.result == Result::Success) << c.request.url;
  }
}

TEST_F(HttpRequest, LocalAddressesBypassTheProxy) {
  // Nothing answers at this proxy, so the request succeeds only if it goes directly to the server.
  setenv("http_proxy", "http://127.0.0.1:1", 1);
  EXPECT_TRUE(waitForReply(request({.url = address + "/hello"})));
  unsetenv("http_proxy");
  // The whole host name decides. In the third address it merely starts like the local one, and in
  // the fourth the part before the @ is a user name, so the host is other.org.
  const std::pair<const char*, bool> cases[] = {
      {"http://127.0.0.1:80/x", true},           {"http://localhost", true},   {"http://127.0.0.1.org/", false},
      {"http://127.0.0.1:80@other.org/", false}, {"https://other.org", false}, {"", false}};
  for (const auto& [url, local] : cases) EXPECT_EQ(isLocal(url), local) << url;
}

TEST_F(HttpRequest, ConcurrentRequestsCancelIndependently) {
  const CancelToken cancel;
  const Task<Reply> unanswered = request({.url = address + "/never"}, cancel);
  const Task<Reply> quick = request({.url = address + "/hello"});
  EXPECT_FALSE(quick.done()); // a request never finishes inside the call that starts it
  EXPECT_TRUE(waitForReply(quick));
  EXPECT_FALSE(unanswered.done());
  // Cancelling with the token still gives a reply, with its own result, and the quick request was
  // not held up by the waiting one.
  cancel.cancel();
  EXPECT_EQ(waitForReply(unanswered).result, Reply::Result::Cancelled);
  // Ending a scope aborts its requests.
  const Scope scope;
  const Task<Reply> aborted = scope.start([&] { return request({.url = address + "/never"}); });
  scope.end();
  // The abandoned task is cleaned up in the next frame. Unlike a cancelled one, it gives no reply.
  frame();
  EXPECT_TRUE(aborted.abandoned());
}

} // namespace
