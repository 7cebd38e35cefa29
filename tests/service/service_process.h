// Runs vantor-service as a child process, by default on any free port.
#pragma once

#include <fcntl.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <string>

class ServiceProcess {
public:
  explicit ServiceProcess(const std::string& folder, const char* port = "0", rlim_t maxFiles = 0) {
    // build/dev/tests/service and build/dev/bench/service both find build/dev/service/vantor-service.
    const std::string program =
        std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "service/vantor-service";
    int output[2];
    if (pipe2(output, O_CLOEXEC) != 0) return;
    id = fork();
    if (id == 0) {
      dup2(output[1], STDOUT_FILENO);
      if (const rlimit files{maxFiles, maxFiles}; maxFiles > 0) setrlimit(RLIMIT_NOFILE, &files);
      execl(program.c_str(), program.c_str(), folder.c_str(), port, nullptr);
      _exit(127);
    }
    close(output[1]);
    for (char c = 0; read(output[0], &c, 1) == 1 && c != '\n';) address += c;
    close(output[0]);
    address.erase(0, address.find("http"));
  }
  ~ServiceProcess() { end(SIGKILL); }
  ServiceProcess(const ServiceProcess&) = delete;

  // Sends the signal and waits for the end. Returns the exit code, or -1 if the signal killed the process.
  int end(int signal) {
    if (id <= 0) return -1;
    kill(id, signal);
    int status = 0;
    waitpid(id, &status, 0);
    id = 0;
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
  }

  pid_t id = 0;
  std::string address; // empty if the service has not started
};
