// Requests to web services over http and https. Several can run at once. Responses arrive in resumeWaits(), once a
// frame.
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
  // Sent in this order: in the address of a Get, in the body of a Post.
  std::vector<std::pair<std::string, std::string>> fields;
  float seconds = 10; // time limit for the whole request
  // Limit for the length of the response body.
  std::size_t maxBytes = 16u << 20;
};

struct Reply {
  enum class Result { Success, HttpError, NoConnection, TimedOut, TooLarge, Cancelled } result = Result::NoConnection;
  int status = 0;    // HTTP status, 0 without a response
  std::string error; // for the log
  std::string body;  // response body, also with an HTTP error

  explicit operator bool() const { return result == Result::Success; }
};

Task<Reply> request(Request request, CancelToken cancel = CancelToken::never());

// Returns whether the address is this machine. Such requests use no proxy and can't be intercepted on the network.
bool isLocal(const std::string& url);

} // namespace engine
