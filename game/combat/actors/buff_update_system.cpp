// Starts, stacks and ends buffs: updates the modifiers of their creature, and notifies skills and UI.
#include "engine/base/log.h"
#include "engine/base/log_context.h"
#include "engine/base/text.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/buff_types.h"
#include "game/combat/actors/loop_effect.h"
#include "game/combat/actors/systems.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/requests.h"
#include "game/shell/data_transfer.h"

#include <optional>

namespace Combat {
namespace {

void updateModifiers(const BuffContext& c) {
  if (const BuffKind* const kind = BuffKinds::find(c.config.BuffType)) return kind->Change(c);
  log(Log::Error, formatText("Buff {0} has an unknown type: {1}", c.config.Id, static_cast<int>(c.config.BuffType)));
}

// ---- side effects of an update

// Returns the UI event that counts a status applied by the hero, or nullopt if the type is not counted.
std::optional<EEventCommand> uiEventFor(::BuffType type) {
  switch (type) {
  case ::BuffType::Curse: return EEventCommand::VirusMonster;
  case ::BuffType::FireDot: return EEventCommand::FireMonster;
  case ::BuffType::Freeze: return EEventCommand::IceMonster;
  case ::BuffType::PoisonDot: return EEventCommand::PoisonMonster;
  default: return std::nullopt;
  }
}

void notifyAttacker(const BuffContext& c, bool overlap) {
  const Entity owner = CreatureHelper::OwnerOf(c.world, c.buff.Attacker);
  SkillHelper::DoSkillTrigger(c.world, owner,
                              {.Type = ESkillTrigger::AddBuffToEnemy,
                               .EntityValue = c.buff.Master,
                               .IntValue1 = c.buff.BuffId,
                               .BoolValue1 = overlap});
  const auto uiEvent = uiEventFor(c.config.BuffType);
  if (!overlap && uiEvent && owner && owner == LocalPlayer(c.world))
    c.world.frameEnd.append(owner, UIUpdateBuffer{*uiEvent});
}

void addLayer(const BuffContext& c) {
  if (!c.config.OverlapBanTime)
    c.world.get<BuffTimeProperty>(c.entity)->StartTime = c.world.singleton<GlobalTime>()->Time;
  c.buff.Layer += 1;
  notifyAttacker(c, true);
}

void endBuff(const BuffContext& c) {
  LoopEffect::End(c.world, c.buff.Master, c.buff.LoopEffectUid);
  const LocalTransform* const transform = c.world.get<LocalTransform>(c.buff.Master);
  if (c.config.RemoveEffectId > 0 && transform != nullptr)
    Request(c.world, EffectCreateBuffer{.ResourceId = c.config.RemoveEffectId, .Pos = transform->position});

  // Removes the buff from the creature's list immediately, so that applying it again creates a new buff instead of
  // adding a layer to this one.
  if (auto* const buffs = c.world.get<List<BuffEntities>>(c.buff.Master))
    for (std::size_t i = buffs->size(); i-- > 0;)
      if ((*buffs)[i].Value == c.entity) buffs->removeAt(i);
  RequestDestroy(c.world, c.entity);
}

} // namespace

void BuffRemoveSystem::run(World& world) {
  const GlobalTime& clock = *world.singleton<GlobalTime>();
  world.each<BuffTimeProperty>([&](Entity buff, BuffTimeProperty& time) {
    if (time.ContTime <= 0 || clock.Time - time.StartTime <= time.ContTime) return;
    time.ContTime = 0; // so that the next frame does not queue the removal again
    world.frameEnd.append(buff, BuffUpdateBuffer{EBuffUpdate::Remove});
  });
}

void BuffUpdateSystem::run(World& world) {
  world.each<List<BuffUpdateBuffer>, BuffProperties>(
      [&](Entity entity, List<BuffUpdateBuffer>& events, BuffProperties& buff) {
        const BuffConfig* const config = CacheHelper::GetBuffConfig(world, buff.BuffId);
        if (config == nullptr) return;
        const LogContext source("Buff", buff.BuffId, enumName(config->BuffType));
        if (world.get<CreatureProperties>(buff.Master) == nullptr) return RequestDestroy(world, entity);

        // Handles the newest event first. A removal always ends the buff, even if a layer was added in the same frame.
        while (!events.empty()) {
          const EBuffUpdate event = events.back().Value;
          events.removeAt(events.size() - 1);
          const BuffContext context{world, entity, buff, *config, event == EBuffUpdate::Remove};
          updateModifiers(context);
          switch (event) {
          case EBuffUpdate::Add: notifyAttacker(context, false); break;
          case EBuffUpdate::Overlap: addLayer(context); break;
          case EBuffUpdate::Remove:
            return endBuff(context); // skips older updates: their modifiers would never be removed
          default:
            log(Log::Error, formatText("Buff {0} got an unknown event: {1}", buff.BuffId, static_cast<int>(event)));
          }
        }
        world.setEnabled<List<BuffUpdateBuffer>>(entity, false);
      });
}

void CreatureDebuffCdSystem::run(World& world) {
  const float dt = FrameDelta(world);
  world.each<Present<List<DebuffCd>>, CreatureProperties>(
      [&](Entity entity, List<DebuffCd>& cooldowns, const CreatureProperties& creature) {
        if (creature.InDead) cooldowns.clear();
        for (std::size_t i = cooldowns.size(); i-- > 0;) {
          // The cool-down starts when the debuff ends.
          if (BuffHelper::CheckHasBuffId(world, cooldowns[i].BuffId, entity)) continue;
          cooldowns[i].Cont -= dt;
          if (cooldowns[i].Cont <= 0) cooldowns.removeAt(i);
        }
      });
}

} // namespace Combat
