// Fixture for a fight scene without the battle simulation. The test itself sends the battle's events, checks the
// commands that the lobby sends to the battle, and gives the player's answers.
//
//   enterBattle();
//   sendToLobby(EEventCommand::AddExp, 500);
//   pass(0.5f);
//   skillAnswer.set(cards[0]);
#pragma once

#include "game/scenes/fight_screens.h"
#include "game/scenes/scene_fight.h"
#include "game/shell/data_transfer.h"
#include "game/shell/pause_helper.h"
#include "testkit/canvas.h"
#include "tests/game/meta/lobby.h"

#include <string>
#include <utility>
#include <vector>

struct SceneFightTest : LobbyTest {
  std::shared_ptr<FightStruct> fight = std::make_shared<FightStruct>();
  std::shared_ptr<FightTempData> statistics = std::make_shared<FightTempData>();
  std::shared_ptr<SceneFight> scene;
  std::vector<EventData> sentCommands; // commands that the lobby has sent to the battle

  // ---- windows that were opened so far, and the player's answers to them
  std::vector<std::string> prompts;
  engine::CompletionSource<int> skillAnswer;
  engine::CompletionSource<UISkillSelectFirstData> openingAnswer;
  engine::CompletionSource<FullModeResult> seriesAnswer;
  engine::CompletionSource<bool> reviveAnswer;
  engine::CompletionSource<UIMissionEndRet> missionEndAnswer;
  std::vector<int> cards;                    // skills offered in the last window
  std::vector<std::vector<int>> seriesCards; // skill series offered in the last window

  SceneFightTest() {
    using Fight = FightScreens::Fight;
    using Skills = FightScreens::Skills;
    FightScreens::SkillSelect = [this](const Fight&, const Skills& skills, int, int freeCt, int adCt) {
      cards = skills;
      return prompt("skill, free " + std::to_string(freeCt) + ", ads " + std::to_string(adCt), skillAnswer);
    };
    FightScreens::SkillSelectFirst = [this](const Fight&, int, const Skills& skills, const Skills& list, int count) {
      cards = skills;
      seriesCards = {list};
      return prompt("first, " + std::to_string(count), openingAnswer);
    };
    FightScreens::SkillSelectFullMode = [this](const Fight&, const std::vector<Skills>& lists, int, int, int) {
      seriesCards = lists;
      return prompt("series", seriesAnswer);
    };
    FightScreens::Dead = [this](const Fight&, int count) {
      return prompt("dead, " + std::to_string(count), reviveAnswer);
    };
    FightScreens::MissionEnd = [this](bool won, EChallengeType, const Fight&, const std::vector<ItemStruct>&) {
      return prompt(won ? "won" : "lost", missionEndAnswer);
    };
    loginNewPlayer();
    fight->MissionId = 1;
    fight->SceneId = 1;
    fight->Difficult = 1;
    fight->ReviveTotal = 1;
    fight->PlayerProps.UseChrId = kHero;
    fight->ChrList = {FightChrData{.ChrId = kHero, .GunId = 501}};
  }
  ~SceneFightTest() override {
    G::SceneManager->UnloadCurrentScene();
    scene = nullptr;
  }

  static constexpr int kHero = 601;

  void enterBattle() {
    scene = std::make_shared<SceneFight>(fight, statistics);
    scene->sceneName = ScenePath::FightScene;
    G::SceneManager->CurrentScene = scene;
    scene->OnInit();
    sendToLobby(EEventCommand::SyncGlobalTime, 10, 100);
    sendToLobby(EEventCommand::SyncPlayerHp, 3, 5);
    sendToLobby(EEventCommand::PlayerInited);
    pass(0.3f);
  }
  static void sendToLobby(EEventCommand command, float param1 = 0, float param2 = 0, float param3 = 0) {
    G::SceneManager->onEvent({command, param1, param2, param3});
  }
  void pass(float seconds) {
    for (int i = 0; i < static_cast<int>(seconds * 60 + 0.5f); ++i) {
      engine::Loop::step(1 / 60.0f);
      for (const EventData& event : std::exchange(DataTransfer::ToBattleEvents, {})) sentCommands.push_back(event);
    }
  }
  // Returns Param1 of each command of this type that was sent to the battle since the last call.
  std::vector<int> takeSentToBattle(EEventCommand command) {
    std::vector<int> params;
    for (const EventData& event : sentCommands)
      if (event.Command == command) params.push_back(static_cast<int>(event.Param1));
    std::erase_if(sentCommands, [&](const EventData& event) { return event.Command == command; });
    return params;
  }

private:
  // Records that a window has opened. Returns a task that ends when the test sets `answer`.
  template<class T> engine::Task<T> prompt(std::string question, engine::CompletionSource<T>& answer) {
    prompts.push_back(std::move(question));
    answer = engine::CompletionSource<T>();
    return answer.task();
  }
  Canvas canvas_;
};
