// A small HTTP server for short requests, alone or behind a proxy. One thread reads and writes for all connections, and
// a worker gets a request only once it has come whole: a slow client costs a little memory and nobody's time. When
// there are too many, whoever has stood at the door longest makes room. A connection carries one request.
#pragma once

#include <functional>
#include <memory>
#include <string>

struct HttpRequest {
  std::string method, path, query, body; // the question stands behind the path
};

struct HttpResponse {
  int status = 200; // 0: none, the connection just ends
  std::string body, contentType = "application/json";
};

class HttpServer {
public:
  // It is called by several workers at once.
  using Handler = std::function<HttpResponse(HttpRequest)>;
  explicit HttpServer(Handler handler, int workers = 8);
  ~HttpServer();
  HttpServer(const HttpServer&) = delete;

  std::string start(const std::string& host, int port); // an empty text, or what stands in the way; port 0: any
  void stop();                                          // waits only for the handlers that are at work
  const std::string& address() const;                   // "http://127.0.0.1:PORT"; empty when it doesn't listen

private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};
