#include "tools/check/meanings.h"
#include "tools/check/rules.h"

namespace check {

void checkAll(const std::filesystem::path& content, const std::filesystem::path& sources) {
  const Sheets sheets = readSheets();
  checkReferences(sheets);
  checkNumbers(sheets);
  checkAmounts(sheets);
  checkReleased(sheets, content);
  checkMaps();
  checkFighters();
  checkSkills();
  checkMissions();
  checkProgress();
  checkShop(sheets);
  checkTasks();
  checkPromises();
  checkTexts(sheets, sources);
  checkFigures(sheets);
  checkLooks(sheets, sources);
}

} // namespace check
