#include "service/http_server.h"

#include "engine/base/log.h"
#include "engine/base/text.h"

#include <fcntl.h>
#include <netdb.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <list>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>
#include <vector>

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

namespace {

constexpr std::size_t kMaxHeadSize = 16u << 10, kMaxBodySize = 2u << 20;
constexpr std::size_t kMaxConnections = 500, kMaxBufferedBytes = 24u << 20; // limits for all connections together
// Bytes. Real saves are smaller, so larger requests may occupy only half of the workers.
constexpr std::size_t kLargeRequest = 512u << 10;
constexpr auto kRequestTimeout = 10s, kResponseTimeout = 20s, kDrainTimeout = 2s;

// Makes the descriptor non-blocking, and closes it in child processes.
int makeNonBlocking(int descriptor) {
  fcntl(descriptor, F_SETFL, O_NONBLOCK);
  fcntl(descriptor, F_SETFD, FD_CLOEXEC);
  return descriptor;
}

struct Connection {
  // Waiting: for a worker's response. Draining: drops the rest of a refused request.
  enum class State { Reading, Waiting, Writing, Draining } state = State::Reading;
  int socket = -1;
  Clock::time_point deadline = Clock::now() + kRequestTimeout;
  std::string bytes;             // the request received so far, or the response to send
  std::size_t headLength = 0;    // length of the request's header; 0 until it is complete
  std::size_t contentLength = 0; // length of the request's body
  std::size_t sent = 0;
  bool refused = false; // refused before the whole request was received

  std::size_t bufferedBytes() const { return state == State::Waiting ? contentLength : bytes.size(); }

  explicit Connection(int socket) : socket(socket) {}
  ~Connection() { close(socket); }
  Connection(const Connection&) = delete;
};

std::string serialize(const HttpResponse& response) {
  return engine::formatText("HTTP/1.1 {0} \r\nContent-Type: {1}\r\nContent-Length: {2}\r\nConnection: close\r\n\r\n",
                            response.status, response.contentType, response.body.size()) +
         response.body;
}

// Returns Content-Length, 0 if absent; nullopt if repeated, malformed or chunked.
std::optional<std::size_t> bodyLength(std::string_view head) {
  std::optional<std::size_t> length;
  for (const std::string_view line : engine::split(head, '\n')) {
    const std::size_t colon = line.find(':');
    if (colon == std::string_view::npos) continue;
    const std::string name = engine::toLowerAscii(line.substr(0, colon));
    if (name == "transfer-encoding") return std::nullopt;
    if (name != "content-length") continue;
    const std::string_view value = engine::trimmed(line.substr(colon + 1));
    std::size_t number = 0;
    const auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), number);
    if (length || error != std::errc() || end != value.data() + value.size()) return std::nullopt;
    length = number;
  }
  return length.value_or(0);
}

// Moves the request out of the connection's buffer. It consists of "POST /path?query HTTP/1.1", header lines, an empty
// line and the body.
HttpRequest takeRequest(Connection& connection) {
  const std::string firstLine = connection.bytes.substr(0, connection.bytes.find('\r'));
  const std::string_view line = firstLine;
  const std::size_t methodEnd = std::min(line.find(' '), line.size());
  const std::string_view rest = line.substr(std::min(methodEnd + 1, line.size()));
  const std::string_view address = rest.substr(0, rest.find(' '));
  const std::size_t queryStart = std::min(address.find('?'), address.size());
  connection.bytes.resize(connection.headLength + connection.contentLength);
  connection.bytes.erase(0, connection.headLength);
  return {.method = std::string(line.substr(0, methodEnd)),
          .path = std::string(address.substr(0, queryStart)),
          .query = std::string(address.substr(std::min(queryStart + 1, address.size()))),
          .body = std::exchange(connection.bytes, {})};
}

} // namespace

struct HttpServer::Impl {
  Handler handler;
  int workerCount;
  std::string address;
  int listener = -1;
  int wakePipe[2] = {-1, -1}; // interrupts the I/O thread's poll()
  std::thread ioThread;
  std::vector<std::thread> workers;
  std::list<Connection> connections; // used by the I/O thread only, oldest first; jobs point to their connection

  struct Job {
    Connection* connection;
    HttpRequest request;
    std::string response;
    bool isLarge() const { return request.body.size() > kLargeRequest; }
  };
  std::mutex mutex; // guards the members below
  std::condition_variable workReady;
  std::deque<Job> pending, finished; // `pending` is in order of arrival, but large requests are last
  int largeJobs = 0;                 // number of large requests that workers are handling now
  bool stopping = false;

  Impl(Handler handler, int workers) : handler(std::move(handler)), workerCount(workers) {}
  ~Impl() {
    connections.clear();
    for (const int file : {listener, wakePipe[0], wakePipe[1]})
      if (file >= 0) close(file);
  }

  // ---- workers

  void runWorker() {
    std::unique_lock lock(mutex);
    for (;;) {
      workReady.wait(lock, [this] { return stopping || canTakeJob(); });
      if (stopping) return;
      Job job = std::move(pending.front());
      pending.pop_front();
      const bool isLarge = job.isLarge();
      largeJobs += isLarge;
      lock.unlock();
      job.response = respond(std::move(job.request));
      lock.lock();
      largeJobs -= isLarge;
      finished.push_back(std::move(job));
      workReady.notify_one(); // a waiting large request may be able to start now
      wake();
    }
  }

  bool canTakeJob() const { return !pending.empty() && (!pending.front().isLarge() || largeJobs * 2 < workerCount); }

  std::string respond(HttpRequest request) const {
    const std::string path = request.path;
    try {
      const HttpResponse response = handler(std::move(request));
      return response.status == 0 ? "" : serialize(response);
    } catch (const std::exception& error) {
      engine::log(engine::Log::Error,
                  engine::formatText("Web service: request for {0} failed: {1}", path, error.what()));
      return serialize({.status = 500});
    }
  }

  void wake() const { [[maybe_unused]] const auto written = write(wakePipe[1], "", 1); }

  // ---- I/O thread

  void runIoLoop() {
    std::vector<pollfd> polled;
    std::size_t maxConnections = kMaxConnections;
    while (!collectResponses()) {
      const bool full = !enforceLimits(maxConnections);
      polled.assign({{wakePipe[0], POLLIN, 0}, {full ? -1 : listener, POLLIN, 0}});
      for (const Connection& connection : connections) {
        using enum Connection::State;
        const auto events = static_cast<short>(connection.state == Writing ? POLLOUT : POLLIN);
        polled.push_back({connection.state == Waiting ? -1 : connection.socket, events, 0});
      }
      poll(polled.data(), polled.size(), 500);

      for (char ignored[64]; read(wakePipe[0], ignored, sizeof ignored) > 0;) {}
      const auto now = Clock::now();
      auto entry = polled.begin() + 2;
      for (auto it = connections.begin(); it != connections.end(); ++entry) {
        const bool waiting = it->state == Connection::State::Waiting;
        const bool keep = waiting || (now < it->deadline && (!entry->revents || serve(*it)));
        it = keep ? std::next(it) : connections.erase(it);
      }
      // Out of file descriptors: lowers the limit to the current number of connections, so that the oldest is closed.
      maxConnections = polled[1].revents && !acceptConnections() ? connections.size() : kMaxConnections;
    }
  }

  // Starts to send the workers' responses. Returns true if the server is stopping.
  bool collectResponses() {
    const std::lock_guard lock(mutex);
    for (Job& job : finished) {
      job.connection->state = Connection::State::Writing;
      job.connection->deadline = Clock::now() + kResponseTimeout;
      job.connection->bytes = std::move(job.response);
    }
    finished.clear();
    return stopping;
  }

  // Closes the oldest connections until all limits are met. Returns false if the remaining ones all wait for a worker.
  bool enforceLimits(std::size_t maxConnections) {
    std::size_t bytes = 0;
    for (const Connection& connection : connections) bytes += connection.bufferedBytes();
    while (connections.size() >= maxConnections || bytes > kMaxBufferedBytes) {
      const auto oldest = std::ranges::find_if(
          connections, [](const Connection& one) { return one.state != Connection::State::Waiting; });
      if (oldest == connections.end()) return false;
      bytes -= oldest->bufferedBytes();
      connections.erase(oldest);
    }
    return true;
  }

  // Returns false if the system has no file descriptors or memory left.
  bool acceptConnections() {
    for (int socket; (socket = accept(listener, nullptr, nullptr)) >= 0;) {
      connections.emplace_back(makeNonBlocking(socket));
      if (connections.size() >= kMaxConnections) return true;
    }
    return errno != EMFILE && errno != ENFILE && errno != ENOBUFS && errno != ENOMEM;
  }

  // Receives or sends the next data. Returns false when the connection can be closed.
  bool serve(Connection& connection) {
    if (connection.state == Connection::State::Writing) return send(connection);
    char buffer[64u << 10];
    const ssize_t count = recv(connection.socket, buffer, sizeof buffer, 0);
    if (count <= 0) return count < 0 && (errno == EAGAIN || errno == EINTR);
    if (connection.state == Connection::State::Draining) return true;
    connection.bytes.append(buffer, static_cast<std::size_t>(count));
    if (connection.headLength == 0) {
      const std::size_t end = connection.bytes.find("\r\n\r\n");
      if (end == std::string::npos) return connection.bytes.size() < kMaxHeadSize || refuse(connection, 431);
      connection.headLength = end + 4;
      const std::optional<std::size_t> length = bodyLength({connection.bytes.data(), end});
      if (!length) return refuse(connection, 411);
      if (*length > kMaxBodySize) return refuse(connection, 413);
      connection.contentLength = *length;
      connection.bytes.reserve(connection.headLength + connection.contentLength);
    }
    if (connection.bytes.size() >= connection.headLength + connection.contentLength) enqueue(connection);
    return true;
  }

  void enqueue(Connection& connection) {
    HttpRequest request = takeRequest(connection);
    connection.state = Connection::State::Waiting;
    {
      const std::lock_guard lock(mutex);
      Job job{&connection, std::move(request), {}};
      pending.insert(job.isLarge() ? pending.end() : std::ranges::find_if(pending, &Job::isLarge), std::move(job));
    }
    workReady.notify_one();
  }

  static bool refuse(Connection& connection, int status) {
    connection.state = Connection::State::Writing;
    connection.bytes = serialize({.status = status});
    connection.refused = true;
    return true;
  }

  static bool send(Connection& connection) {
    const ssize_t count = ::send(connection.socket, connection.bytes.data() + connection.sent,
                                 connection.bytes.size() - connection.sent, MSG_NOSIGNAL);
    if (count < 0) return errno == EAGAIN || errno == EINTR;
    connection.sent += static_cast<std::size_t>(count);
    if (connection.sent < connection.bytes.size()) return true;
    if (!connection.refused) return false;
    // Closing a socket with unread data resets the connection, and the client could lose the response.
    shutdown(connection.socket, SHUT_WR);
    connection.state = Connection::State::Draining;
    connection.deadline = Clock::now() + kDrainTimeout;
    return true;
  }
};

HttpServer::HttpServer(Handler handler, int workers) : impl_(std::make_unique<Impl>(std::move(handler), workers)) {}
HttpServer::~HttpServer() { stop(); }

std::string HttpServer::start(const std::string& host, int port) {
  Impl& impl = *impl_;
  const std::string errorText = engine::formatText("cannot listen on {0}:{1}", host, port);
  addrinfo hints{.ai_flags = AI_PASSIVE, .ai_family = AF_UNSPEC, .ai_socktype = SOCK_STREAM}, *found = nullptr;
  if (getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &found) != 0) return errorText;
  const std::unique_ptr<addrinfo, void (*)(addrinfo*)> resolved(found, freeaddrinfo);
  impl.listener = makeNonBlocking(socket(resolved->ai_family, SOCK_STREAM, 0));
  const int enabled = 1; // allows a restart while old connections time out; a port in use still fails
  setsockopt(impl.listener, SOL_SOCKET, SO_REUSEADDR, &enabled, sizeof enabled);
  if (impl.listener < 0 || bind(impl.listener, resolved->ai_addr, resolved->ai_addrlen) != 0 ||
      listen(impl.listener, SOMAXCONN) != 0 || pipe(impl.wakePipe) != 0)
    return errorText;
  for (const int end : impl.wakePipe) makeNonBlocking(end);
  sockaddr_storage boundAddress{};
  socklen_t size = sizeof boundAddress;
  getsockname(impl.listener, reinterpret_cast<sockaddr*>(&boundAddress), &size);
  char portText[8];
  getnameinfo(reinterpret_cast<sockaddr*>(&boundAddress), size, nullptr, 0, portText, sizeof portText, NI_NUMERICSERV);
  impl.address = engine::formatText("http://{0}:{1}", host, std::string(portText));

  impl.ioThread = std::thread([&impl] { impl.runIoLoop(); });
  for (int i = 0; i < impl.workerCount; ++i) impl.workers.emplace_back([&impl] { impl.runWorker(); });
  return {};
}

void HttpServer::stop() {
  Impl& impl = *impl_;
  if (!impl.ioThread.joinable()) return;
  {
    const std::lock_guard lock(impl.mutex);
    impl.stopping = true;
  }
  impl.wake();
  impl.workReady.notify_all();
  impl.ioThread.join();
  for (std::thread& worker : impl.workers) worker.join();
  impl.connections.clear();
  close(std::exchange(impl.listener, -1));
}

const std::string& HttpServer::address() const { return impl_->address; }
