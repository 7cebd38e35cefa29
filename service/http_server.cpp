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

constexpr std::size_t kLongestHead = 16u << 10, kLongestBody = 2u << 20;
constexpr std::size_t kMostConnections = 500, kMostBytes = 24u << 20; // of all together
constexpr std::size_t kLong = 512u << 10; // nobody plays so much: these may keep only half of the workers busy
constexpr auto kForRequest = 10s, kForAnswer = 20s;

// It never keeps its thread waiting, and no other program gets it.
int prepared(int file) {
  fcntl(file, F_SETFL, O_NONBLOCK);
  fcntl(file, F_SETFD, FD_CLOEXEC);
  return file;
}

struct Connection {
  enum class State { Reading, Waiting, Writing } state = State::Reading; // waiting for its answer
  int socket = -1;
  Clock::time_point latest = Clock::now() + kForRequest;
  std::string bytes;        // what has come, or what has to go
  std::size_t head = 0;     // its length, once it is whole
  std::size_t expected = 0; // of the body
  std::size_t sent = 0;

  std::size_t held() const { return state == State::Waiting ? expected : bytes.size(); }

  explicit Connection(int socket) : socket(socket) {}
  ~Connection() { close(socket); }
  Connection(const Connection&) = delete;
};

std::string textOf(const HttpAnswer& answer) {
  return engine::formatText("HTTP/1.1 {0} \r\nContent-Type: {1}\r\nContent-Length: {2}\r\nConnection: close\r\n\r\n",
                            answer.status, answer.kind, answer.body.size()) +
         answer.body;
}

// How long the body will be; nothing when the head doesn't say so in the one way that is understood here.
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

// Takes it out of the connection: "POST /path?question HTTP/1.1", other lines, an empty one and the body.
HttpRequest takeRequest(Connection& connection) {
  const std::string first = connection.bytes.substr(0, connection.bytes.find('\r'));
  const std::string_view line = first;
  const std::size_t target = std::min(line.find(' '), line.size());
  const std::string_view behind = line.substr(std::min(target + 1, line.size()));
  const std::string_view address = behind.substr(0, behind.find(' '));
  const std::size_t question = std::min(address.find('?'), address.size());
  connection.bytes.resize(connection.head + connection.expected);
  connection.bytes.erase(0, connection.head);
  return {.method = std::string(line.substr(0, target)),
          .path = std::string(address.substr(0, question)),
          .question = std::string(address.substr(std::min(question + 1, address.size()))),
          .body = std::exchange(connection.bytes, {})};
}

} // namespace

struct HttpServer::Running {
  Handler handler;
  int wanted; // workers
  std::string address;
  int door = -1;
  int bell[2] = {-1, -1}; // wakes the thread at the door
  std::thread porter;
  std::vector<std::thread> workers;
  std::list<Connection> connections; // the porter's, the oldest first; a job's one stays where it is

  struct Job {
    Connection* connection;
    HttpRequest request;
    std::string answer;
    bool isLong() const { return request.body.size() > kLong; }
  };
  std::mutex mutex; // of all that follows
  std::condition_variable news;
  std::deque<Job> asked, answered; // in the order of their coming, but the long ones last
  int longOnes = 0;                // at work
  bool ended = false;

  Running(Handler handler, int workers) : handler(std::move(handler)), wanted(workers) {}
  ~Running() {
    connections.clear();
    for (const int file : {door, bell[0], bell[1]})
      if (file >= 0) close(file);
  }

  // ---- workers

  void work() {
    std::unique_lock lock(mutex);
    for (;;) {
      news.wait(lock, [this] { return ended || canTake(); });
      if (ended) return;
      Job job = std::move(asked.front());
      asked.pop_front();
      const bool isLong = job.isLong();
      longOnes += isLong;
      lock.unlock();
      job.answer = answerTo(std::move(job.request));
      lock.lock();
      longOnes -= isLong;
      answered.push_back(std::move(job));
      news.notify_one(); // another long one may have waited for this
      ring();
    }
  }

  bool canTake() const { return !asked.empty() && (!asked.front().isLong() || longOnes * 2 < wanted); }

  std::string answerTo(HttpRequest request) const {
    const std::string path = request.path;
    try {
      const HttpAnswer answer = handler(std::move(request));
      return answer.status == 0 ? "" : textOf(answer);
    } catch (const std::exception& error) {
      engine::log(engine::Log::Error, engine::formatText("The web service, {0}: {1}", path, error.what()));
      return textOf({.status = 500});
    }
  }

  void ring() const { [[maybe_unused]] const auto written = write(bell[1], "", 1); }

  // ---- at the door

  void keepDoor() {
    std::vector<pollfd> files;
    std::size_t most = kMostConnections;
    while (!takeAnswers()) {
      const bool full = !makeRoom(most);
      files.assign({{bell[0], POLLIN, 0}, {full ? -1 : door, POLLIN, 0}});
      for (const Connection& connection : connections) {
        using enum Connection::State;
        const auto wish = static_cast<short>(connection.state == Writing ? POLLOUT : POLLIN);
        files.push_back({connection.state == Waiting ? -1 : connection.socket, wish, 0});
      }
      poll(files.data(), files.size(), 500);

      for (char rings[64]; read(bell[0], rings, sizeof rings) > 0;) {}
      const auto now = Clock::now();
      auto file = files.begin() + 2;
      for (auto it = connections.begin(); it != connections.end(); ++file) {
        const bool waiting = it->state == Connection::State::Waiting;
        const bool stays = waiting || (now < it->latest && (!file->revents || serve(*it)));
        it = stays ? std::next(it) : connections.erase(it);
      }
      // Without a file handle for one more, it is full with those who are here.
      most = files[1].revents && !letIn() ? connections.size() : kMostConnections;
    }
  }

  // True when the service ends.
  bool takeAnswers() {
    const std::lock_guard lock(mutex);
    for (Job& job : answered) {
      job.connection->state = Connection::State::Writing;
      job.connection->latest = Clock::now() + kForAnswer;
      job.connection->bytes = std::move(job.answer);
    }
    answered.clear();
    return ended;
  }

  // False when everybody who is here waits for his answer.
  bool makeRoom(std::size_t most) {
    std::size_t bytes = 0;
    for (const Connection& connection : connections) bytes += connection.held();
    while (connections.size() >= most || bytes > kMostBytes) {
      const auto oldest = std::ranges::find_if(
          connections, [](const Connection& one) { return one.state != Connection::State::Waiting; });
      if (oldest == connections.end()) return false;
      bytes -= oldest->held();
      connections.erase(oldest);
    }
    return true;
  }

  // False when the system has nothing left for the next one.
  bool letIn() {
    for (int socket; (socket = accept(door, nullptr, nullptr)) >= 0;) {
      connections.emplace_back(prepared(socket));
      if (connections.size() >= kMostConnections) return true;
    }
    return errno != EMFILE && errno != ENFILE && errno != ENOBUFS && errno != ENOMEM;
  }

  // False when this one is over.
  bool serve(Connection& one) {
    if (one.state == Connection::State::Writing) return send(one);
    char buffer[64u << 10];
    const ssize_t count = recv(one.socket, buffer, sizeof buffer, 0);
    if (count <= 0) return count < 0 && (errno == EAGAIN || errno == EINTR);
    one.bytes.append(buffer, static_cast<std::size_t>(count));
    if (one.head == 0) {
      const std::size_t end = one.bytes.find("\r\n\r\n");
      if (end == std::string::npos) return one.bytes.size() < kLongestHead || refuse(one, 431);
      one.head = end + 4;
      const std::optional<std::size_t> length = bodyLength({one.bytes.data(), end});
      if (!length) return refuse(one, 411);
      if (*length > kLongestBody) return refuse(one, 413);
      one.expected = *length;
      one.bytes.reserve(one.head + one.expected);
    }
    if (one.bytes.size() >= one.head + one.expected) handOver(one);
    return true;
  }

  void handOver(Connection& one) {
    HttpRequest request = takeRequest(one);
    one.state = Connection::State::Waiting;
    {
      const std::lock_guard lock(mutex);
      Job job{&one, std::move(request), {}};
      asked.insert(job.isLong() ? asked.end() : std::ranges::find_if(asked, &Job::isLong), std::move(job));
    }
    news.notify_one();
  }

  static bool refuse(Connection& one, int status) {
    one.state = Connection::State::Writing;
    one.bytes = textOf({.status = status});
    return true;
  }

  static bool send(Connection& one) {
    const ssize_t count = ::send(one.socket, one.bytes.data() + one.sent, one.bytes.size() - one.sent, MSG_NOSIGNAL);
    if (count < 0) return errno == EAGAIN || errno == EINTR;
    one.sent += static_cast<std::size_t>(count);
    return one.sent < one.bytes.size();
  }
};

HttpServer::HttpServer(Handler handler, int workers)
    : running_(std::make_unique<Running>(std::move(handler), workers)) {}
HttpServer::~HttpServer() { stop(); }

std::string HttpServer::start(const std::string& host, int port) {
  Running& run = *running_;
  const std::string taken = engine::formatText("{0}:{1} is not free", host, port);
  addrinfo wanted{.ai_flags = AI_PASSIVE, .ai_family = AF_UNSPEC, .ai_socktype = SOCK_STREAM}, *found = nullptr;
  if (getaddrinfo(host.c_str(), std::to_string(port).c_str(), &wanted, &found) != 0) return taken;
  const std::unique_ptr<addrinfo, void (*)(addrinfo*)> place(found, freeaddrinfo);
  run.door = prepared(socket(place->ai_family, SOCK_STREAM, 0));
  const int yes = 1; // at once after an end; a port that is in use stays taken
  setsockopt(run.door, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
  if (run.door < 0 || bind(run.door, place->ai_addr, place->ai_addrlen) != 0 || listen(run.door, SOMAXCONN) != 0 ||
      pipe(run.bell) != 0)
    return taken;
  for (const int end : run.bell) prepared(end);
  sockaddr_storage bound{};
  socklen_t size = sizeof bound;
  getsockname(run.door, reinterpret_cast<sockaddr*>(&bound), &size);
  char number[8];
  getnameinfo(reinterpret_cast<sockaddr*>(&bound), size, nullptr, 0, number, sizeof number, NI_NUMERICSERV);
  run.address = engine::formatText("http://{0}:{1}", host, std::string(number));

  run.porter = std::thread([&run] { run.keepDoor(); });
  for (int i = 0; i < run.wanted; ++i) run.workers.emplace_back([&run] { run.work(); });
  return {};
}

void HttpServer::stop() {
  Running& run = *running_;
  if (!run.porter.joinable()) return;
  {
    const std::lock_guard lock(run.mutex);
    run.ended = true;
  }
  run.ring();
  run.news.notify_all();
  run.porter.join();
  for (std::thread& worker : run.workers) worker.join();
  run.connections.clear();
  close(std::exchange(run.door, -1));
}

const std::string& HttpServer::address() const { return running_->address; }
