// The game's requests to its web service: three attempts each, and never an error thrown for a request that failed.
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
  std::string text; // the answer; empty after a failure
  std::string url;
  std::string error; // of the last attempt
  int status = 0;    // of the last answer; 0: there was none
  bool success = false;
};

// Sent in this order. A field without a value goes out as "-1", one without a name not at all.
using HttpForm = std::vector<std::pair<std::string, std::optional<std::string>>>;

struct HttpTools {
  static constexpr int MAX_RETRY = 3;

  // Seconds are those of one attempt.
  static engine::Task<HttpData> DoGet(std::string url, int timeout);
  static engine::Task<HttpData> DoPost(std::string url, HttpForm form, int timeout);

  // The members of a JSON object as a form; the handler gets 1 and the answer, or 0 and the error.
  static engine::Task<> DoPostJsonStr(std::string url, std::string json, engine::Handler<int, std::string> done,
                                      int timeout);
  static engine::Task<HttpData> DoGetAnyOne(std::vector<std::string> urls, int timeout); // the first that ends
  static engine::Task<std::vector<HttpData>> DoGetMultiURL(std::vector<std::string> urls, int timeout);
};
