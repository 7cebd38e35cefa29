// Uses the multi interface of libcurl, which is updated in resumeWaits(), once a frame.
#include "engine/net/http.h"

#include <curl/curl.h>

#include <algorithm>
#include <memory>
#include <stdexcept>

namespace engine {

namespace {

struct Transfer;

// The curl state that all requests share, set up by the first of them. `running` counts the
// Transfer objects that exist, including finished ones that aren't destroyed yet.
struct Transfers {
  CURLM* multiHandle = nullptr;
  int running = 0;

  Transfers() {
    if (curl_global_init(CURL_GLOBAL_DEFAULT) != CURLE_OK) throw std::runtime_error("curl_global_init failed");
    multiHandle = curl_multi_init();
    onResumeWaits(update);
  }
  static Transfers& instance() {
    static auto& transfers = *new Transfers;
    return transfers;
  }
  static void update();
};

// A running request. Destroying it aborts the request.
struct Transfer {
  Reply reply;
  std::size_t maxBytes;
  CompletionSource<> done;
  // curl keeps a pointer to this text instead of a copy, so it must stay unchanged until the
  // request is over.
  std::string form;
  CURL* easyHandle = curl_easy_init();
  curl_slist* headers = nullptr;
  char message[CURL_ERROR_SIZE] = "";

  // Only sets up the request and adds it to the multi handle; the data moves in later calls of
  // update(). curl holds the addresses of this object and its buffers, so it must not move.
  explicit Transfer(const Request& request) : maxBytes(request.maxBytes) {
    if (!easyHandle) throw std::runtime_error("curl_easy_init failed");
    std::string url = request.url;
    const bool isPost = request.method == Request::Method::Post;
    for (const auto& [name, value] : request.fields) {
      if (!form.empty()) form += '&';
      form += escaped(name) + '=' + escaped(value);
    }
    // A field `q` with the value `a b` gives `q=a%20b`. It follows a `?`, or a `&` if the URL
    // already has a query.
    if (!isPost && !form.empty()) url += (url.find('?') == std::string::npos ? '?' : '&') + form;

    curl_easy_setopt(easyHandle, CURLOPT_URL, url.c_str());
    curl_easy_setopt(easyHandle, CURLOPT_PROTOCOLS_STR, "http,https");
    // Redirects are held to the same protocols, so a server can't lead the request to a local
    // file.
    curl_easy_setopt(easyHandle, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easyHandle, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(easyHandle, CURLOPT_MAXREDIRS, 5L);
    if (isLocal(url)) curl_easy_setopt(easyHandle, CURLOPT_PROXY, "");
    curl_easy_setopt(easyHandle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easyHandle, CURLOPT_ACCEPT_ENCODING, "");
    // curl takes 0 as no time limit, so a time that is cut to 0 ms is raised to 1 ms.
    curl_easy_setopt(easyHandle, CURLOPT_TIMEOUT_MS, std::max(1L, static_cast<long>(request.seconds * 1000)));
    curl_easy_setopt(easyHandle, CURLOPT_ERRORBUFFER, message);
    // Lets update() find the Transfer that belongs to a finished handle.
    curl_easy_setopt(easyHandle, CURLOPT_PRIVATE, this);
    curl_easy_setopt(easyHandle, CURLOPT_WRITEFUNCTION, receive);
    curl_easy_setopt(easyHandle, CURLOPT_WRITEDATA, this);
    if (isPost) {
      headers = curl_slist_append(nullptr, "Expect:"); // sends the form without waiting for "100 Continue"
      curl_easy_setopt(easyHandle, CURLOPT_HTTPHEADER, headers);
      curl_easy_setopt(easyHandle, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(form.size()));
      curl_easy_setopt(easyHandle, CURLOPT_POSTFIELDS, form.c_str());
    }
    curl_multi_add_handle(Transfers::instance().multiHandle, easyHandle);
    ++Transfers::instance().running;
  }
  Transfer(const Transfer&) = delete;
  ~Transfer() {
    // The handle has to leave the multi handle before it is cleaned up, and the headers are freed
    // last, because the handle refers to them.
    curl_multi_remove_handle(Transfers::instance().multiHandle, easyHandle);
    --Transfers::instance().running;
    curl_easy_cleanup(easyHandle);
    curl_slist_free_all(headers);
  }

  std::string escaped(const std::string& text) const {
    // The escaped text is allocated by curl and must be released with curl_free.
    const std::unique_ptr<char, void (*)(void*)> result(
        curl_easy_escape(easyHandle, text.data(), static_cast<int>(text.size())), curl_free);
    return result ? result.get() : "";
  }

  // curl calls this for each piece of the body, with an element size of 1, so `count` is in bytes.
  // Returning less than `count` makes curl abort the request. With a limit of 1000 and 900 bytes
  // stored, a piece of 100 still fits, while one of 200 is refused as a whole.
  static std::size_t receive(const char* bytes, std::size_t, std::size_t count, Transfer* self) {
    if (self->reply.body.size() + count > self->maxBytes) {
      self->reply.result = Reply::Result::TooLarge;
      return 0;
    }
    self->reply.body.append(bytes, count);
    return count;
  }

  void finish(CURLcode code) {
    long status = 0;
    curl_easy_getinfo(easyHandle, CURLINFO_RESPONSE_CODE, &status);
    reply.status = static_cast<int>(status);
    using Result = Reply::Result;
    // Tested first, because curl reports the abort by receive() as a mere write error.
    if (reply.result == Result::TooLarge) reply.error = "the response exceeds Request::maxBytes";
    else if (code == CURLE_OPERATION_TIMEDOUT) reply.result = Result::TimedOut, reply.error = "Request timeout";
    else if (code != CURLE_OK) reply.error = *message ? message : curl_easy_strerror(code);
    else if (status >= 200 && status < 300) reply.result = Result::Success;
    else reply.result = Result::HttpError, reply.error = "status " + std::to_string(status);
    // Has to come last: once request() resumes, it moves the reply out and destroys this object.
    done.set();
  }
};

void Transfers::update() {
  Transfers& transfers = instance();
  if (transfers.running == 0) return;
  int active = 0;
  curl_multi_perform(transfers.multiHandle, &active);
  // Reads one finished request at a time, because handling it can start new requests and abort others.
  int messagesLeft = 0;
  while (const CURLMsg* message = curl_multi_info_read(transfers.multiHandle, &messagesLeft)) {
    if (message->msg != CURLMSG_DONE) continue;
    // The message is valid only until its handle is removed, which finish() can bring about, so
    // the result and the owner are read before.
    Transfer* transfer = nullptr;
    const CURLcode code = message->data.result;
    curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
    transfer->finish(code);
  }
}

} // namespace

Task<Reply> request(Request request, CancelToken cancel) {
  // Lives in the coroutine, so each way out of it destroys the transfer and takes it off the multi
  // handle.
  Transfer transfer(request);
  co_await firstOf(transfer.done, cancel.task());
  // Cancelling wins even if the reply has arrived by now.
  if (cancel.cancelled()) co_return Reply{.result = Reply::Result::Cancelled, .error = "cancelled"};
  co_return std::move(transfer.reply);
}

// Compares the parsed host, so port and path don't matter, and a longer name that starts with
// `localhost` doesn't match. A URL that can't be parsed, such as one without a scheme, isn't
// local.
bool isLocal(const std::string& url) {
  const std::unique_ptr<CURLU, void (*)(CURLU*)> parsedUrl(curl_url(), curl_url_cleanup);
  char* hostText = nullptr;
  if (curl_url_set(parsedUrl.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK ||
      curl_url_get(parsedUrl.get(), CURLUPART_HOST, &hostText, 0) != CURLUE_OK)
    return false;
  const std::unique_ptr<char, void (*)(void*)> host(hostText, curl_free);
  return std::string_view(hostText) == "127.0.0.1" || std::string_view(hostText) == "localhost";
}

} // namespace engine
