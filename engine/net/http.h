// Requests to web services, http and https only. Several run at once; answers come in the frame's wait step.
//
//   const Request ask{.url = address, .fields = {{"ver", "12"}}, .seconds = 5};
//   const Reply reply = co_await request(ask);
#pragma once

#include "engine/async/task.h"

#include <string>
#include <utility>
#include <vector>

namespace engine {

struct Request {
  enum class Method { Get, Post } method = Method::Get;
  std::string url;
  // Sent in this order: behind the address of a Get, as a form in a Post.
  std::vector<std::pair<std::string, std::string>> fields;
  float seconds = 10; // of wall-clock time for the whole answer
  std::size_t maxBytes = 16u << 20;
};

struct Reply {
  enum class Result { Success, HttpError, NoConnection, TimedOut, TooLarge, Cancelled } result = Result::NoConnection;
  int status = 0;    // the server's; Success is 200 to 299
  std::string error; // for the log
  std::string body;  // of a refusal, too

  explicit operator bool() const { return result == Result::Success; }
};

Task<Reply> request(Request request, CancelToken cancel = CancelToken::never());

// Whether the address leads to this machine itself. No proxy is asked then, and nobody else can listen.
bool isLocal(const std::string& url);

} // namespace engine
