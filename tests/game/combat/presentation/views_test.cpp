// Tests of views, the node trees that display entities: their reuse by the pool, and how they show events.
#include "tests/game/combat/presentation/crowd.h"

#include "engine/draw/effects.h"
#include "engine/draw/renderer.h"
#include "game/combat/presentation/monster_controller.h"
#include "game/combat/presentation/player_controller.h"
#include "game/combat/presentation/res_pool.h"
#include "game/combat/presentation/systems.h"

#include <gtest/gtest.h>

using namespace Combat;

namespace {

constexpr int kBlast = 1211, kFence = 5501; // ids in the table "Resource"

// Returns all values that affect how a view is drawn.
std::vector<vec4> appearanceOf(Node view) {
  // The values are listed in the order in which the nodes are found, so two results can only be
  // compared if both views have the same tree.
  std::vector<vec4> appearance;
  for (const Ref<Sprite>& sprite : view.findAll<Sprite>()) {
    // Prop::None follows the last real property and so serves as their number.
    for (int i = 0; i < static_cast<int>(Prop::None); ++i)
      appearance.push_back(sprite->material.values(static_cast<Prop>(i)));
    appearance.push_back({sprite->node.shown(), sprite->node.localScale()});
    appearance.push_back({sprite->node.opacity(), sprite->node.localPosition()});
  }
  // Emitters count as well: particles left over from an earlier use would change the count.
  for (const Ref<Particles>& emitter : view.findAll<Particles>())
    appearance.push_back({emitter->alpha, emitter->count(), emitter->playing(), 0});
  return appearance;
}

TEST(Views, ExistForEveryResourceRow) {
  BattleFixture battle;
  // Collects the errors logged from here on, so it has to exist before the first view is loaded.
  const ErrorLog errors;
  for (const ResourceDeploy& row : ResourceDeploy::GetTable())
    EXPECT_TRUE(ResPool::TryGet<HybridBridge>(row.id)) << row.ResourcePath;
  // The battle removes a dead monster after 2 s. If its death animation takes longer, the monster drops no loot.
  for (const MonsterDeploy& row : MonsterDeploy::GetTable()) {
    const auto monster = ResPool::TryGet<MonsterController>(row.ResId);
    ASSERT_TRUE(monster) << "monster " << row.id;
    // Without a death animation there is no duration to check.
    if (!monster->DieRoot) continue;
    const Material& death = monster->DieRoot->node.get<Sprite>()->material;
    // The sprite sheet holds one frame per cell. With 4 × 4 cells and 10 frames per second the
    // animation takes 1.6 s and passes; 18 frames would take 1.8 s and fail. The limit stays 0.2 s
    // below the time of removal. A looping animation would never end.
    const float frames = death.get(Prop::Width) * death.get(Prop::Height);
    EXPECT_TRUE(death.get(Prop::IsLoop) == 0 && frames < 1.8f * death.get(Prop::Fps)) << "monster " << row.id;
  }
  EXPECT_EQ(errors.lines, std::vector<std::string>());
}

TEST(Views, AreResetWhenReused) {
  BattleFixture battle;
  // Empties the pool, so the view taken next is a new one and not one that has been used before.
  // Its appearance is the standard for all later views.
  ResPool::DestroyAll();
  for (const int resource : {kBlast, kFence}) {
    const auto fresh = ResPool::TryGet<ResourceController>(resource);
    const std::vector<vec4> appearance = appearanceOf(fresh->node);
    ResPool::Recycle(fresh);
    battle.runFrames(1);
    ResPool::InitPool();

    std::vector<View> used;
    // All fifty views are held at the same time, so the pool can't hand out the same one twice and
    // has to supply many.
    for (int i = 0; i < 50; ++i) {
      const auto view = ResPool::TryGet<ResourceController>(resource);
      EXPECT_EQ(appearanceOf(view->node), appearance);
      // Each call changes another part of the state that recycling has to undo. A new setter that
      // affects drawing belongs in this list, or a missing reset stays unnoticed.
      view->SetAlpha(0.2f);
      view->ApplyOutline(1, vec4(1));
      view->SetFpsStart(3);
      view->SetBlack(true);
      view->Set(Prop::Offset, vec4(0.5f));
      view->node.setLocalScale(7);
      // Not every resource is a monster. Where one is, its death animation also hides and shows
      // nodes, which must be undone, too.
      if (auto monster = view->node.get<MonsterController>()) monster->PlayDead();
      used.push_back(view);
    }
    battle.runSeconds(0.5f); // until the animations have ended
    for (const View& view : used) ResPool::Recycle(view);
    battle.runFrames(1);
    EXPECT_EQ(appearanceOf(ResPool::TryGet<ResourceController>(resource)->node), appearance) << resource;
  }
}

TEST(Views, MonsterShowsItsCurrentAction) {
  BattleFixture battle;
  const Entity slime = battle.addMonster({3, 8, 0});
  MonsterController& view = battle.scriptOf<MonsterController>(slime);
  // Lists the visible parts in a fixed order. Comparing the whole string also proves that all
  // other parts are hidden.
  const auto shownParts = [&] {
    return std::string(view.IdleRoot.shown() ? "idle " : "") + (view.RunRoot.shown() ? "run " : "") +
           (view.Shadow.shown() ? "shadow " : "") + (view.DieRoot->node.shown() ? "death " : "");
  };
  EXPECT_EQ(shownParts(), "idle shadow ");
  view.SetInMove(true, 2);
  EXPECT_EQ(shownParts(), "run shadow ");
  EXPECT_EQ(view.RunRoot.get<Sprite>()->material.get(Prop::Fps), 15) << "the animation speeds up with the movement";
  view.PlayAttack(); // this monster has no attack animation
  EXPECT_EQ(shownParts(), "run shadow ");
  // Takes the run animation away while the monster is still moving. ExitAttack then has to fall
  // back to the idle animation instead of showing nothing.
  const Node runRoot = std::exchange(view.RunRoot, {});
  view.ExitAttack(); // now it has no run animation either
  EXPECT_EQ(shownParts(), "idle shadow ");
  // Must be put back before the death, so that the run node is under the control of the view
  // again.
  view.RunRoot = runRoot;
  view.PlayDead();
  // A movement update can arrive after the death. It must not bring the idle animation back.
  view.SetInMove(false, 0);
  EXPECT_EQ(shownParts(), "shadow death ");
  // The shadow outlasts the start of the death animation but must be gone after 0.2 s.
  battle.runSeconds(0.2f);
  EXPECT_EQ(shownParts(), "death ");
}

// A hit tints a large monster less than a small one. The tint of a frozen monster doesn't depend on its size.
TEST(Views, FrozenTintIgnoresMonsterSize) {
  BattleFixture battle;
  const auto tint = [&](Entity monster, float scale, bool frozen) {
    battle.world.get<LocalTransform>(monster)->scale = scale;
    battle.world.get<CreatureProperties>(monster)->InFreeze = frozen;
    // Sets the tint again on each call, so both monsters start from the same value. The frame that
    // follows carries it from the components to the material of the view.
    battle.world.get<MatBlend>(monster)->Value = 0.3f;
    battle.runFrames(1);
    return battle.scriptOf<MonsterController>(monster).IdleRoot.get<Sprite>()->material.get(Prop::BlendOpacity);
  };
  const Entity small = battle.addMonster({3, 8, 0}), large = battle.addMonster({-3, 8, 0});
  EXPECT_FLOAT_EQ(tint(large, 3, true), tint(small, 1, true));
  // The large monster has three times the scale, and its tint must be less than half as strong.
  EXPECT_LT(tint(large, 3, false), 0.5f * tint(small, 1, false));
}

TEST(Views, HeroFacesAimDirection) {
  using Side = PlayerController::ESide;
  // The sector for "up" is narrower than a quarter turn: (0.3, 0.95) is 17° off the vertical and
  // still counts as up, but (0.6, 0.8) is 37° off and counts as right, although its y is larger.
  // The diagonal down to the left counts as left.
  struct {
    vec2 forward;
    Side side;
    const char* body;
  } const cases[] = {{{0, 1}, Side::Up, "Back"},          {{0.3f, 0.95f}, Side::Up, "Back"},
                     {{0.6f, 0.8f}, Side::Right, "Side"}, {{1, 0}, Side::Right, "Side"},
                     {{0, -1}, Side::Down, "Front"},      {{-1, 0}, Side::Left, "Side"},
                     {{-0.7f, -0.7f}, Side::Left, "Side"}};
  BattleFixture battle;
  PlayerController& view = battle.scriptOf<PlayerController>(battle.hero);
  for (const auto& c : cases) {
    EXPECT_EQ(PlayerController::GetFaceSide(c.forward), c.side);
    view.UpdateAnimation(vec3(c.forward, 0), true, 4);
    view.AddGun(502); // a new gun is attached to the same hand
    const Node body = view.node.find(std::string(c.body) + "/Run");
    EXPECT_TRUE(body.shown()) << c.forward.x << ' ' << c.forward.y;
    // Both sides share one picture, which is mirrored by a negative x scale for the right side
    // only.
    EXPECT_EQ(body.localScale().x < 0, c.side == Side::Right);
    // The barrel points to the target, whichever hand holds the gun.
    const Ref<PlayerGun> gun = view.node.findBelow<PlayerGun>();
    const vec2 barrel = vec2(gun->node.right());
    // Some directions in the table aren't unit vectors. For example, (0.3, 0.95) has a length of
    // 0.996, and the tolerance of 1e-5 wouldn't cover the difference.
    EXPECT_NEAR(glm::distance(barrel, normalizeOrZero(c.forward)), 0, 1e-5f) << c.forward.x << ' ' << c.forward.y;
  }
}

TEST(Views, RevivedHeroLooksAsBefore) {
  BattleFixture battle;
  PlayerController& view = battle.scriptOf<PlayerController>(battle.hero);
  // Turns left and then up, so reviving has to restore the direction shown last.
  for (const vec3 forward : {vec3(-1, 0, 0), vec3(0, 1, 0)}) view.UpdateAnimation(forward, false, 0);
  const std::vector<vec4> before = appearanceOf(view.node);
  view.SetFallen(true);
  // Without a visible change here, the comparison at the end would prove nothing.
  EXPECT_NE(appearanceOf(view.node), before);
  EXPECT_FALSE(view.Hud()->node.shown());
  view.SetFallen(false);
  EXPECT_TRUE(appearanceOf(view.node) == before);
}

TEST(Views, HiddenHeroReappearsOnRevive) {
  BattleFixture battle;
  const Node view = battle.viewOf(battle.hero)->node;
  // The value 0 hides the view. No event with another value follows, so only the revival can show
  // it again.
  battle.world.append(battle.hero, HybridEvent{EHybridEvent::Active, 0});
  battle.runFrames(1);
  EXPECT_FALSE(view.shown());
  battle.kill(battle.hero);
  battle.runFrames(2);
  battle.world.put(battle.hero, EnterReviveTag{});
  battle.runFrames(2);
  EXPECT_TRUE(view.shown());
}

TEST(Views, HudShowsHeartsAndClip) {
  BattleFixture battle;
  PlayerHud& hud = *battle.scriptOf<PlayerController>(battle.hero).Hud();
  // Three of five hearts are full, which leaves 5 - 3 = 2 lost ones, and one extra heart comes
  // last.
  hud.UpdateHp(3, 5, 1);
  battle.runFrames(1);
  // One letter for each heart that the HUD shows: h: full, x: lost, e: extra.
  std::string hearts;
  for (Node heart = hud.HpGrid->node.firstChild(); heart; heart = heart.next()) {
    const Image& icon = *heart.get<Image>();
    // The colour is checked first: a heart without red counts as lost, whatever its picture is.
    hearts += icon.color.x == 0 ? 'x' : icon.picture->name == "heart" ? 'h' : 'e';
  }
  EXPECT_EQ(hearts, "hhhxxe");
  // The number of nodes must be capped, or a huge value would create a node for each heart.
  hud.UpdateHp(1'000'000'000, 1'000'000'000, 0);
  EXPECT_LE(hud.HpGrid->node.childCount(), 66);

  hud.UpdateClip(7, 12);
  EXPECT_EQ(hud.ClipCount->text(), "7/12");
  hud.StartReload(1);
  // UpdateTimer takes the time since the last call. After 0.5 s of 1 s the pointer is halfway;
  // another 0.6 s make 1.1 s, so the reload has ended and the clip count returns.
  hud.UpdateTimer(0.5f);
  EXPECT_FALSE(hud.ClipCount->node.shown());
  EXPECT_EQ(hud.ReloadPoint.anchoredPosition().x, (hud.ReloadStartX + hud.ReloadEndX) / 2);
  hud.UpdateTimer(0.6f);
  EXPECT_TRUE(hud.ClipCount->node.shown());
}

TEST(Views, CrowdNeedsFewDrawCalls) {
  Crowd crowd;
  // Makes sure that the crowd is really drawn, because an empty scene would also need few draw
  // calls. Together the limits demand more than 120 instances per call on average.
  EXPECT_GT(drawCounters().instances, 1200);
  EXPECT_LE(drawCounters().drawCalls, 10);
}

TEST(Views, UnchangedEntitiesSendNoUpdates) {
  BattleFixture battle;
  battle.addMonster({3, 8, 0});
  const Entity moved = battle.addMonster({-3, 8, 0});
  // Gives both monsters time to send their first updates and come to rest.
  battle.runFrames(30);
  ViewObjectMgr& manager = *battle.world.singleton<ViewObjectMgr>();
  const auto countUpdates = [&] {
    // Runs only this system, so its output is still in the three lists when it is counted. They
    // are emptied afterwards, so the next call counts only new updates.
    HybridMonsterSystem::run(battle.world);
    const std::size_t count = manager.Transform.size() + manager.Material.size() + manager.Move.size();
    manager.Transform.clear(), manager.Material.clear(), manager.Move.clear();
    return count;
  };
  EXPECT_EQ(countUpdates(), 0u);
  battle.world.get<LocalTransform>(moved)->position.x += 1;
  // The shifted monster sends one update for its transform, and the other monster still sends
  // none.
  EXPECT_EQ(countUpdates(), 1u);
}

} // namespace
