// Records of what happened in the game, until the web service has them. Without a network they wait on the disk.
#pragma once

#include "engine/async/task.h"
#include "engine/base/fields.h"

#include <list>
#include <optional>
#include <string>
#include <vector>

struct LogJsonData {
  std::string Key;
  std::optional<std::string> Value;
  FIELDS(LogJsonData, Key, Value)
};
using LogRecord = std::vector<LogJsonData>;

class PostDataQueue : public engine::TaskOwner {
public:
  PostDataQueue(); // with what an earlier run has left
  ~PostDataQueue() { endTasks(); }

  void Enqueue(LogRecord record);
  // Sends them a few at a time, until none is left or one can't be delivered: the next record is another try.
  void SendQueue();
  void Save(); // what the disk doesn't know yet

private:
  struct QueuedRecord {
    LogRecord record;
    bool sending = false, stored = false;
    int refusals = 0;
  };
  engine::Task<> SendAll();
  engine::Task<bool> SendNext();
  engine::Task<bool> Post(QueuedRecord& queued);
  engine::Task<> SaveSoon();

  std::list<QueuedRecord> _data;
  bool fileOutdated_ = false; // the stored ones
  bool saving_ = false;
  int activeSenders_ = 0; // under way
};
