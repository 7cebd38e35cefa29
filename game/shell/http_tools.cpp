/*
 * Sends GET and POST requests as coroutines and hands back each outcome as an HttpData. DoGet and
 * DoPost only build a Request; sendWithRetries then sends it until one attempt succeeds or
 * MAX_RETRY is reached. The other methods are built on these two, so they inherit the retries and
 * report failures through `success` and `error`.
 */
#include "game/shell/http_tools.h"

#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/net/http.h"
#include "game/shell/dbg.h"

using namespace engine;

namespace {

std::string errorOf(const Reply& reply) {
  if (reply.result == Reply::Result::TimedOut) return "Request timeout";
  const std::string_view body = trimmed(reply.body);
  return body.empty() ? reply.error : formatText("{0}\n{1}", reply.error, body);
}

Task<HttpData> sendWithRetries(Request httpRequest) {
  HttpData data;
  data.url = httpRequest.url;
  // A pause of 0.2 s precedes each attempt but the first, so with a timeout of 5 a call can take
  // about 3 * 5 + 2 * 0.2 = 15.4 s.
  for (int attempt = 1; attempt <= HttpTools::MAX_RETRY; ++attempt) {
    if (attempt > 1) co_await wait(0.2f);
    Reply reply = co_await request(httpRequest);
    data.success = bool(reply);
    data.status = reply.status;
    if (reply) {
      data.text = std::move(reply.body);
      // Drops the error of an earlier attempt, so that a success after a retry carries none.
      data.error.clear();
      break;
    }
    data.error = errorOf(reply);
  }
  co_return data;
}

Task<> completeFirst(Task<HttpData> reply, CompletionSource<HttpData> first) { first.set(co_await reply); }

// A null member becomes a field without a value, which DoPost turns into "-1". A nested array or
// object throws, so DoPostJsonStr then sends nothing at all.
HttpForm formOf(std::string_view json) {
  const Json object = parseJson(json);
  if (object.kind != Json::Kind::Object) throw JsonError("the form data must be a JSON object");
  HttpForm form;
  for (const auto& [name, value] : object.members) {
    switch (value.kind) {
    case Json::Kind::Null: form.emplace_back(name, std::nullopt); break;
    case Json::Kind::Bool: form.emplace_back(name, toText(value.boolean)); break;
    case Json::Kind::Integer: form.emplace_back(name, toText(value.integer)); break;
    case Json::Kind::Number: form.emplace_back(name, toText(value.number)); break;
    case Json::Kind::Text: form.emplace_back(name, value.text); break;
    default: throw JsonError(formatText("{0} must be a string, number, boolean or null", name));
    }
  }
  return form;
}

} // namespace

Task<HttpData> HttpTools::DoGet(std::string url, int timeout) {
  return sendWithRetries({.url = std::move(url), .seconds = static_cast<float>(timeout)});
}

Task<HttpData> HttpTools::DoPost(std::string url, HttpForm form, int timeout) {
  Request request{.method = Request::Method::Post, .url = std::move(url), .seconds = static_cast<float>(timeout)};
  for (auto& [key, value] : form)
    if (!key.empty()) request.fields.emplace_back(std::move(key), value ? std::move(*value) : "-1");
  return sendWithRetries(std::move(request));
}

Task<> HttpTools::DoPostJsonStr(std::string url, std::string json, Handler<int, std::string> done, int timeout) {
  HttpForm form;
  std::string problem;
  try {
    form = formOf(json);
  } catch (const JsonError& error) {
    Dbg::LogException(std::current_exception());
    problem = error.what();
  }
  if (!problem.empty()) co_return done(0, problem);
  const HttpData reply = co_await DoPost(std::move(url), std::move(form), timeout);
  done(reply.success, reply.success ? reply.text : reply.error);
}

// All requests run side by side and share `first`. `urls` must not be empty, since only a finished
// request completes the task.
Task<HttpData> HttpTools::DoGetAnyOne(std::vector<std::string> urls, int timeout) {
  const CompletionSource<HttpData> first;
  for (std::string& url : urls) completeFirst(DoGet(std::move(url), timeout), first);
  return first.task();
}

// Each request starts after the previous one has ended, so the replies keep the order of `urls`
// and the waiting times add up.
Task<std::vector<HttpData>> HttpTools::DoGetMultiURL(std::vector<std::string> urls, int timeout) {
  std::vector<HttpData> replies;
  for (std::string& url : urls) replies.push_back(co_await DoGet(std::move(url), timeout));
  co_return replies;
}
