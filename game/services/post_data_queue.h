// Queue of log records for the web service. Records that can't be delivered are kept on disk.
#pragma once

#include "engine/async/task.h"
#include "engine/base/fields.h"

#include <list>
#include <optional>
#include <string>
#include <vector>

// One field of a log record.
struct LogJsonData {
  std::string Key;
  std::optional<std::string> Value;
  FIELDS(LogJsonData, Key, Value)
};
using LogRecord = std::vector<LogJsonData>;

class PostDataQueue : public engine::TaskOwner {
public:
  PostDataQueue(); // loads the records that an earlier run could not deliver
  ~PostDataQueue() { endTasks(); }

  void Enqueue(LogRecord record);
  // Sends the records one after another, until none is left or one can't be delivered. The next call tries again.
  void SendQueue();
  void Save(); // writes to disk if the stored records have changed

private:
  struct QueuedRecord {
    LogRecord record;
    bool sending = false, stored = false; // stored: also in the file on disk
    int refusals = 0;                     // how often the service has refused the record
  };
  engine::Task<> SendAll();
  engine::Task<bool> SendNext(); // false: nothing to send, or not delivered
  engine::Task<bool> Post(QueuedRecord& queued);
  engine::Task<> SaveSoon(); // collects the changes of a few seconds

  std::list<QueuedRecord> _data;
  bool fileOutdated_ = false; // the file on disk differs from the queue
  bool saving_ = false;
  int activeSenders_ = 0; // number of running SendAll tasks
};
