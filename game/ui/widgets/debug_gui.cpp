/*
 * Draws statistics for developers over the game and handles their keys. Each update first feeds
 * Count, then draws either the frame rate alone or the full list with the time scale controls.
 * checkSpawnValid stands apart from this: it walks the mission tables and logs references that
 * lead nowhere.
 */
#include "game/ui/widgets/debug_gui.h"

#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/draw/renderer.h"
#include "engine/input/input.h"
#include "engine/scene/loop.h"
#include "engine/ui/overlay.h"
#include "game/shell/battle_tables.h"
#include "game/shell/data_transfer.h"
#include "game/shell/dbg.h"
#include "game/shell/screen_scale_helper.h"
#include "game/ui/widgets/ui_gallery.h"

#include <cmath>

using namespace engine;

namespace {
constexpr vec4 kCyan{0, 1, 1, 1};
}

void DebugGUI::update(float) {
  // Comes before the early return below, so the numbers are also measured while the full list is
  // hidden.
  Count(Loop::realFrameTime());
  if (input().pressed(Key::F2)) UIGallery::Toggle();
  if (input().pressed(Key::F3) && TestButtons) TestButtons();
  const float bottom = ScreenScaleHelper::canvasSize().y;
  if (!Dbg::ShowDbg) return overlay::label({10, bottom - 35, 200, 30}, toFixed(m_FPS, 0), kCyan);

  float y = bottom - 105;
  // Each line goes above the one before it. The seven lines run from bottom - 105 to bottom - 315
  // and so stay clear of the time scale label at bottom - 420.
  const auto line = [&](const std::string& text) {
    overlay::label({10, y, 500, 30}, text, kCyan);
    y -= 35;
  };
  line(m_memory);
  line("Fps:" + toFixed(m_FPS, 0));
  line(formatText("MissionTime:{0}", DataTransfer::MissionTime));
  line(formatText("Time:{0}", DataTransfer::Time));
  line(formatText("TotalTime:{0}", DataTransfer::TotalTime));
  line(formatText("BossCount:{0}", DataTransfer::BossCount));
  line(formatText("EliteCount:{0}", DataTransfer::EliteCount));

  overlay::label({10, bottom - 420, 300, 30}, formatText("TimeScale:{0}", _timeScale), vec4(1), 14);
  _timeScale = overlay::slider({10, bottom - 455, 150, 20}, _timeScale, 0, 3);
  if (overlay::button({170, bottom - 460, 30, 30}, "R")) _timeScale = 1;
  if (overlay::button({210, bottom - 460, 90, 30}, "Gallery")) UIGallery::Toggle();
  // While the full list is shown, a time scale set elsewhere is pulled back to the slider's value
  // as soon as it differs by more than 0.01. While the list is hidden, this line isn't reached.
  if (std::abs(Loop::timeScale() - _timeScale) > 0.01f) Loop::setTimeScale(_timeScale);
}

// Measures the frame rate and the used memory once per second.
void DebugGUI::Count(float dt) {
  m_FrameUpdate += drawsFrame();
  m_UpdateShowDeltaTime += dt;
  if (m_UpdateShowDeltaTime < 1) return;
  // Divides by the time that has really passed, which is rarely exactly one second: 60 frames in
  // 1.02 seconds give 58.8.
  m_FPS = static_cast<float>(m_FrameUpdate) / m_UpdateShowDeltaTime;
  m_FrameUpdate = 0;
  m_UpdateShowDeltaTime = 0;
  m_memory = formatText("Memory:{0}M", toFixed(static_cast<double>(device().allocatedBytes()) / 1e6, 2));
}

void DebugGUI::checkSpawnValid() {
  for (const MissionDeploy& mission : MissionDeploy::GetTable()) {
    if (mission.TemplateId <= 0) continue;
    const auto* plan = MissionTemplateDeploy::GetDeploy(mission.TemplateId);
    const auto* pool = SpawnMonsterPoolDeploy::GetDeploy(mission.PoolId);
    if (!plan || !pool) {
      // Both texts get the same three arguments and pick theirs by index. If both rows are
      // missing, only the template is reported.
      Dbg::LogError(formatText(plan ? "mission table配置的PoolId不存在, missionId:{0} PoolId:{2}"
                                    : "mission table配置的templateId不存在, missionId:{0} tempId:{1}",
                               mission.id, mission.TemplateId, mission.PoolId));
      continue;
    }
    for (const int id : {plan->wave_all, plan->wave_all2, plan->wave2, plan->wave3, plan->wave4, plan->wave5,
                         plan->wave6, plan->wave7, plan->wave8, plan->wave9, plan->wave10, plan->wave10_2}) {
      // Zero marks a wave without a template of its own.
      if (id == 0) continue;
      const auto* spawn = SpawnTemplateDeploy::GetDeploy(id);
      if (!spawn) Dbg::LogError(formatText("检测失败, missionTemplate配置了空模板, id:{0}", plan->id));
      else if (pool->GetByType(spawn->PoolName).empty())
        Dbg::LogError(formatText("template配置的Pool未配置内容, templateId:{0} poolId:{1} poolName:{2}", plan->id,
                                 pool->id, enumName(spawn->PoolName)));
    }
  }
}
