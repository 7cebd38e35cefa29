// Requests to the game's web service. Each is tried three times. Failures are returned, never thrown.
//
//   HttpForm form{{"key", "reg"}, {"level", toText(3)}};
//   const HttpData reply = co_await HttpTools::DoPost(URLS::LOG(), std::move(form), 5);
//   if (reply.success) ...
#pragma once

#include "engine/async/task.h"

#include <optional>
#include <string>
#include <utility>
#include <vector>

struct HttpData {
  std::string text; // the response's body; empty after a failure
  std::string url;
  std::string error; // error of the last attempt
  int status = 0;    // status code of the last response; 0 if there was none
  bool success = false;
};

// Fields are sent in this order. A field without a value is sent as "-1"; one without a name is skipped.
using HttpForm = std::vector<std::pair<std::string, std::optional<std::string>>>;

struct HttpTools {
  static constexpr int MAX_RETRY = 3;

  // `timeout`: seconds for each of the three attempts.
  static engine::Task<HttpData> DoGet(std::string url, int timeout);
  static engine::Task<HttpData> DoPost(std::string url, HttpForm form, int timeout);

  // Sends the members of a JSON object as a form. Calls `done` with 1 and the response, or with 0 and the error.
  static engine::Task<> DoPostJsonStr(std::string url, std::string json, engine::Handler<int, std::string> done,
                                      int timeout);
  // Returns the first result, even if it is a failure.
  static engine::Task<HttpData> DoGetAnyOne(std::vector<std::string> urls, int timeout);
  static engine::Task<std::vector<HttpData>> DoGetMultiURL(std::vector<std::string> urls, int timeout);
};
