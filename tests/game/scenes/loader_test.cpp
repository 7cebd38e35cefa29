// Tests of scene changes, including overlapping ones.
#include "engine/text/label.h"
#include "game/meta/data/shop_tables.h"
#include "game/scenes/scene_fight.h"
#include "game/shell/pause_helper.h"
#include "testkit/canvas.h"
#include "testkit/scripted_ports.h"
#include "tests/game/meta/lobby.h"

namespace {

// Runs the real scene loader, which is shared through G. Its scene is unloaded in the destructor
// while the canvas and the lobby still exist.
struct SceneLoaderTest : LobbyTest {
  Canvas canvas;
  SceneLoader& loader = *G::SceneManager;

  SceneLoaderTest() { loginNewPlayer(); }
  ~SceneLoaderTest() override { loader.UnloadCurrentScene(); }

  // Builds the smallest fight that the loader accepts: the selected hero must be in ChrList. The
  // mission number tells two fights apart.
  static std::shared_ptr<FightStruct> makeFight(int mission) {
    auto fight = std::make_shared<FightStruct>();
    fight->MissionId = mission;
    fight->SceneId = 1;
    fight->PlayerProps.UseChrId = 601;
    fight->ChrList = {FightChrData{.ChrId = 601, .GunId = 501}};
    return fight;
  }
  static bool isIn(const char* scene) {
    // Holds the scene while its name is compared. During a change there may be no scene, which
    // counts as not being in it.
    const auto current = G::SceneManager->CurrentScene;
    return current && current->sceneName == scene;
  }
};

TEST_F(SceneLoaderTest, DoubleTapStartsOneBattle) {
  EXPECT_TRUE(loader.EnterFight(makeFight(1)));
  // The second request is refused while the first is still loading, so mission 1 is the one that
  // starts.
  EXPECT_FALSE(loader.EnterFight(makeFight(2)));
  EXPECT_FALSE(loader.CanEnterFight());
  EXPECT_FALSE(loader.GetFightScene()) << "the scene is still changing";
  ASSERT_TRUE(runUntil([&] { return loader.GetFightScene() != nullptr; }, 5));
  EXPECT_EQ(loader.GetFightScene()->MissionId(), 1);
  // The loader accepts a new fight only some frames after the scene has appeared.
  runFrames(5);
  EXPECT_TRUE(loader.CanEnterFight());
}

TEST_F(SceneLoaderTest, EnteringCityCancelsPendingBattle) {
  EXPECT_TRUE(loader.EnterFight(makeFight(1)));
  runFrames(2);
  loader.EnterMaincity();
  // Long enough for the pending battle to show up if it had not been cancelled.
  runFrames(20);
  EXPECT_TRUE(isIn(ScenePath::MainCity));
  EXPECT_TRUE(loader.CanEnterFight());
}

TEST_F(SceneLoaderTest, RejectsFightWithoutHero) {
  auto noHero = makeFight(1);
  // UseChrId still names hero 601, but he is no longer in the list. The refusal must not leave the
  // loader locked.
  noHero->ChrList.clear();
  EXPECT_FALSE(loader.EnterFight(noHero));
  EXPECT_TRUE(loader.CanEnterFight());
}

TEST_F(SceneLoaderTest, LeavingBattleReleasesItsState) {
  loader.EnterFight(makeFight(1));
  ASSERT_TRUE(runUntil([&] { return loader.GetFightScene() != nullptr; }, 5));
  // A weak pointer doesn't keep the scene alive, so it shows below whether something else still
  // does.
  const std::weak_ptr<SceneFight> scene = loader.GetFightScene();
  runFrames(3);
  // Pauses are global, so one left over from the battle would freeze the city.
  PauseHelper::Pause("test");
  engine::Loop::setTimeScale(3);
  loader.EnterMaincity();
  // These three must hold as soon as the call returns, before a frame has passed. The scene object
  // itself may take a few frames to go.
  EXPECT_FALSE(PauseHelper::isPausing());
  EXPECT_FALSE(DataTransfer::InFight);
  EXPECT_TRUE(DataTransfer::ToLobbyEvents.empty());
  runFrames(5);
  EXPECT_TRUE(isIn(ScenePath::MainCity));
  EXPECT_TRUE(scene.expired());
  EXPECT_EQ(G::UIManager->GetLayerRect(UILayer::splash).childCount(), 0);
}

TEST_F(SceneLoaderTest, DeletesUnplayableSavedFightWithMessage) {
  // No mission has this number, so the saved fight can't be resumed. It must be deleted, or the
  // message would return at the next visit.
  Lobby::Fight::SetData(makeFight(98765));
  loader.EnterMaincity();
  ASSERT_TRUE(runUntil([] { return bool(engine::ui.findDeep("UIDialog")); }, 5));
  EXPECT_TRUE(std::ranges::any_of(engine::ui.findDeep("UIDialog").findAll<engine::Label>(false),
                                  [](const auto& label) { return label->text() == G::R("这场战斗无法开始。"); }));
  EXPECT_FALSE(Lobby::Fight::data());
}

// The player has paid in the store, but the game ended before it granted the item.
TEST_F(SceneLoaderTest, CityGrantsUnfinishedPurchases) {
  const auto store = std::make_shared<ScriptedStore>();
  store->unfinishedPurchases.push_back({BuyDiamondDeploy::GetDeploy(2)->productId, "order"});
  Ports::Store = store;
  // The store must be in place before the login, so that the purchase is known when the city
  // opens.
  LoginSystem::DoLogin();
  loader.EnterMaincity();
  EXPECT_TRUE(runUntil([] { return bool(engine::ui.findDeep("UIRewardPanel").find("Bg/BtnOk")); }, 5));
  // The purchase may leave the store's list only once it is granted, otherwise it would be lost or
  // granted twice.
  EXPECT_TRUE(store->unfinishedPurchases.empty());
  Ports::Store = nullptr;
}

} // namespace
