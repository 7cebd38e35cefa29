#include "engine/base/log.h"
#include "tools/check/meanings.h"
#include "tools/check/problems.h"
#include "tools/check/rules.h"

#include <algorithm>

namespace check {

void checkAll(const std::filesystem::path& content, const std::filesystem::path& sources) {
  const Sheets sheets = readSheets();
  // Templates and drawings report their errors to the log while they are loaded.
  const int sink = engine::addLogSink([](engine::Log level, std::string_view line) {
    // A template that extends a faulty one reports its error again and appends its own location. Keeps only the first
    // line.
    const auto alreadyReported = [line](const std::string& problem) { return line.starts_with(problem); };
    if (level != engine::Log::Info && std::ranges::none_of(problems, alreadyReported)) problems.emplace_back(line);
  });
  checkReferences(sheets);
  checkIds(sheets);
  checkAmounts(sheets);
  checkReleasedIds(sheets, content);
  checkMaps();
  checkFighters();
  checkSkills();
  checkMissions();
  checkProgress();
  checkShop(sheets);
  checkTasks();
  checkFixedValues();
  checkTexts(sheets, sources);
  checkSkillTexts(sheets);
  checkAssets(sheets, sources);
  engine::removeLogSink(sink);
}

} // namespace check
