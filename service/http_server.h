// A small HTTP server for short requests, alone or behind a proxy. One I/O thread serves all connections and hands only
// complete requests to the workers, so a slow client costs memory but no worker. When there are too many connections,
// the oldest is closed. Each connection carries one request.
#pragma once

#include <functional>
#include <memory>
#include <string>

struct HttpRequest {
  std::string method, path, query, body; // `query` is the part of the URL after the "?"
};

struct HttpResponse {
  int status = 200; // 0: closes the connection without a response
  std::string body, contentType = "application/json";
};

class HttpServer {
public:
  // Called by several workers at the same time.
  using Handler = std::function<HttpResponse(HttpRequest)>;
  explicit HttpServer(Handler handler, int workers = 8);
  ~HttpServer();
  HttpServer(const HttpServer&) = delete;

  // Returns an error message, empty on success. Port 0: any free port.
  std::string start(const std::string& host, int port);
  void stop();                        // waits only for handlers that are running
  const std::string& address() const; // "http://127.0.0.1:PORT"; empty until started

private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};
