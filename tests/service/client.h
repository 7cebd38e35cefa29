// An HTTP client for tests of the web service. connect() and send() also allow incomplete and invalid requests.
#pragma once

#include "engine/base/text.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <cctype>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Sends each request over its own blocking connection and reads until the server closes it, so a
// complete reply depends on the server doing so. get() and the post methods only build the request
// text for sendRequest(), which connects, sends, receives and splits the response. The port is the
// only state and doesn't change after construction, so several threads can share a client.
class Client {
public:
  struct Reply {
    int status = 0; // 0: no response
    std::string body;
  };

  // `address` is "http://127.0.0.1:PORT".
  explicit Client(std::string_view address)
      : port_(engine::parseInt(address.substr(address.rfind(':') + 1)).value_or(0)) {}

  Reply get(std::string_view page) const { return sendRequest(engine::formatText("GET {0} HTTP/1.1\r\n\r\n", page)); }
  Reply post(std::string_view page, const std::vector<std::pair<std::string, std::string>>& fields) const {
    return postForm(page, form(fields));
  }
  // Sends the form unescaped, so tests can also pass malformed ones.
  Reply postForm(std::string_view page, std::string_view form) const {
    return sendRequest(
        engine::formatText("POST {0} HTTP/1.1\r\nContent-Length: {1}\r\n\r\n{2}", page, form.size(), form));
  }
  // Escapes names too: {"fb_uid", "u 1"} becomes "fb%5Fuid=u%201".
  static std::string form(const std::vector<std::pair<std::string, std::string>>& fields) {
    std::string text;
    for (const auto& [name, value] : fields) text += (text.empty() ? "" : "&") + escaped(name) + '=' + escaped(value);
    return text;
  }

  Reply sendRequest(std::string_view request) const {
    const int socket = connect();
    // The result is ignored because the server may answer before it has read everything. After a
    // failed connect, the socket is -1, nothing is received and the status stays 0.
    send(socket, request);
    const std::string response = receive(socket);
    close(socket);
    const std::size_t body = response.find("\r\n\r\n");
    if (body == std::string::npos) return {};
    // The status code follows "HTTP/1.1 ", which has 9 characters.
    return {engine::parseInt(response.substr(9, 3)).value_or(0), response.substr(body + 4)};
  }

  int connect() const {
    const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const timeval timeout{.tv_sec = 20};
    setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &timeout, sizeof timeout);
    sockaddr_in serverAddress{.sin_family = AF_INET, .sin_port = htons(static_cast<uint16_t>(port_)), .sin_addr = {}};
    serverAddress.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    if (::connect(socket, reinterpret_cast<sockaddr*>(&serverAddress), sizeof serverAddress) == 0) return socket;
    close(socket);
    return -1;
  }
  static bool send(int socket, std::string_view bytes) {
    while (!bytes.empty()) {
      // May take only part of the bytes, hence the loop. MSG_NOSIGNAL turns a closed connection
      // into an error instead of a signal that would end the process.
      const ssize_t count = ::send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
      if (count <= 0) return false;
      bytes.remove_prefix(static_cast<std::size_t>(count));
    }
    return true;
  }
  static std::string receive(int socket) {
    std::string received;
    char buffer[1 << 16];
    // Also stops on an error or after 20 s of silence, and keeps what has arrived.
    for (ssize_t count; (count = recv(socket, buffer, sizeof buffer, 0)) > 0;)
      received.append(buffer, static_cast<std::size_t>(count));
    return received;
  }

private:
  static std::string escaped(std::string_view text) {
    std::string result;
    for (const char c : text) {
      // Bytes above 127 may be negative as char, which isalnum and the table index can't take.
      const auto byte = static_cast<unsigned char>(c);
      if (std::isalnum(byte)) result += c;
      else (result += '%') += {"0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
    }
    return result;
  }

  int port_;
};
