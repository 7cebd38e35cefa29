// Creates the heroes of a battle, the local hero first.
#include "engine/base/log.h"
#include "engine/ecs/transform.h"
#include "game/combat/hero/hero_systems.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/factory_helper.h"
#include "game/shell/data_transfer.h"

namespace Combat {

// Does nothing until there are characters. The list stays filled after a success, so the check for
// an existing local player is what prevents a second creation.
void SpawnLocalPlayerSystem::run(World& world) {
  auto* characters = world.get<List<InitCharacters>>(GlobalEntity(world));
  if (LocalPlayer(world) || !characters || characters->empty()) return;
  const int localHeroId = world.singleton<GlobalData>()->PlayerProps.UseChrId;
  const auto local = std::find_if(characters->begin(), characters->end(),
                                  [&](const InitCharacters& character) { return character.ChrId == localHeroId; });
  // An unlisted hero and a creation that returns no entity both end up in the error branch below.
  const Entity hero =
      local == characters->end() ? Entity{} : FactoryHelper::CreateCharacter(world, *local, true, {}, 0);
  if (!hero) {
    log(Log::Error, "cannot start the battle: the selected hero is not among its characters");
    world.initEnd.put(GlobalEntity(world), GlobalInitFailed{});
    characters->clear(); // so that the next frame does not try again
    return;
  }
  // PlayerInitialSystem and the cooldown display of the skill triggers append their entries for
  // the local hero to this list.
  world.initEnd.put(hero, List<UIUpdateBuffer>{});
  // Slots number the other heroes without gaps: for the ids 7, 3, 9 with 3 as the local hero, 7
  // gets slot 0 and 9 gets slot 1.
  int slot = 0;
  for (const InitCharacters& character : *characters)
    if (character.ChrId != localHeroId) FactoryHelper::CreateCharacter(world, character, false, {}, slot++);
}

void PlayerInitialSystem::run(World& world) {
  const MissionParam& mission = DataTransfer::Params;
  world.each<PlayerInitTag, PlayerProperties, CreatureProperties,
             LocalTransform>([&](Entity hero, const PlayerProperties& player, const CreatureProperties& creature,
                                 const LocalTransform& transform) {
    // Dropped before the config lookup, so a hero without a config is skipped once and not retried
    // every frame.
    world.initEnd.drop<PlayerInitTag>(hero);
    const PlayerConfig* config = CacheHelper::GetPlayerConfig(world, player.Id);
    if (!config) return;
    const auto addSkills = [&](const std::vector<int>& skills) {
      for (const int skillId : skills)
        SkillHelper::AddSkill(world, hero, skillId, creature.AtkValue, transform.position);
    };
    // Only the first entry with the hero's id counts; without the break, a duplicate would add its
    // skills as well.
    for (const HeroData& data : mission.Heroes)
      if (data.HeroId == player.Id) {
        addSkills(data.Skills);
        break;
      }
    world.initEnd.put(hero, HybridLinkTag{.Id = player.Id,
                                          .Id2 = creature.DefaultGunId,
                                          .Type = HybridType::Player,
                                          .Scale = config->Scale,
                                          .IsLocal = player.IsLocalPlayer});
    world.initEnd.append(hero, HybridEvent{EHybridEvent::UpdateHp, creature.CurHp, creature.MaxHp, creature.ExtraHp});
    // The steps below are for the local hero only. His mission skills come on top of those added
    // above, and PlayerInited is appended after both.
    if (!player.IsLocalPlayer) return;
    world.initEnd.append(hero, HybridEvent{EHybridEvent::UpdateViewRange, player.ViewRange});
    addSkills(mission.LocalPlayerSkills);
    world.initEnd.append(hero, UIUpdateBuffer{EEventCommand::PlayerInited});
  });
}

} // namespace Combat
