// Plays the real game by a script, starting as a new player:
//
//   journey [--window] FILE
//
// Stops at the first command that fails and at the first error in the log. A script has one command per line:
//
//   settings {"platform":1}       writes the settings of the player, which the game reads at its start
//   record FILE.json              starts with a saved game from tests/journeys/records
//   record late                   starts with the saved game of a player after half a year
//   later 1d                      moves the clocks of device and service forward; also 20m, 3h
//   clock 9d                      moves only the device's clock, "clock -9d" backward. The journey then runs a web
//                                 service whose clock stays correct
//   kill                          ends the game without a warning and starts it again
//   kill when paid                does the same in the middle of the next purchase, after the payment
//   rewards                       waits for the window with rewards and confirms it
//   gained 4 -360                 expects that the count of item 4 has changed by -360 since the last "gained 4";
//                                 without the last number, only stores the count
//   battle 600s                   a bot plays until the result is shown
//   battle won 600s               repeats the battle until it is won
//   play 20s                      a bot plays for 20 s; "play PATH 90s" until PATH is visible
//   win                           wins the current battle and waits for the result; closes other windows
//   popups                        takes rewards and declines offers until no more windows open in the city
//   wait Loading 20s              waits until the node is visible; "wait 2s" only waits
//   gone Loading 20s              waits until the node is not visible
//   tap UIDialog/Bg/Grid/BtnOk    fails if another node is in front of it
//   tap UIFight "Patrol"          taps the button below UIFight that has this text
//   tap corner PATH               taps the corner of a node whose centre is covered, such as a window's background
//   only UIMainCity               expects that there is no other window, visible or not
//   hold PATH 1s                  touches the node for 1 s
//   drag PATH 0 -400 0.2s         moves a finger from the node by (0, -400) in 0.2 s
//   key F2                        presses a key
//   type some text                types the rest of the line
//   open UIDialog                 opens a window by its example in tools/pictures/examples
//   expect PATH                   expects that the node is visible; "expect no PATH" the opposite
//   expect PATH "text"            expects this text; "{}" in it stands for the text from "keep"
//   keep PATH                     stores the node's text
//   hurry PATH PATH 10s           taps random buttons below these nodes with three fingers, faster than a person can
//   frames 8ms                    from now on, fails if a frame takes more processor time; "frames 0ms" ends this
//   ad Opened Rewarded Closed     the events of the next ad, one per second; needs a phone's platform, 4 or 5
//   shot FILE.png                 saves a screenshot
//   errors fine                   ignores errors in the log
//
// A path starts with the name of any node, for example "UIDialog" for the window of that class. "UIShopIcon#2" is the
// second node of that name.
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/draw/renderer.h"
#include "engine/scene/loop.h"
#include "engine/text/label.h"
#include "engine/ui/controls.h"
#include "engine/ui/player.h"
#include "engine/ui/pointers.h"
#include "game/combat/presentation/fight.h"
#include "game/combat/world/battle.h"
#include "game/meta/progression/items_system.h"
#include "game/services/desktop_ports.h"
#include "game/shell/data_transfer.h"
#include "game/shell/g.h"
#include "game/shell/local_storage.h"
#include "game/shell/move_stick.h"
#include "game/shell/pause_helper.h"
#include "game/shell/time_utils.h"
#include "game/shell/x_platform.h"
#include "game/start/app.h"
#include "game/ui/model/ui_manager.h"
#include "service/web_service.h"
#include "testkit/late_game_record.h"
#include "testkit/scripted_ports.h"
#include "testkit/within_time.h"
#include "tools/battle/player.h"
#include "tools/pictures/examples/examples.h"

#include <unistd.h>

#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <mutex>
#include <thread>

namespace {

using namespace engine;
namespace fs = std::filesystem;

constexpr float kFrame = 1 / 60.0f;

std::atomic<int64_t> clockOffset = 0; // seconds added to the real time; also read by the service's threads
int64_t deviceClockOffset = 0;        // seconds by which the device's clock differs from the service's

int64_t serviceTime() { return static_cast<int64_t>(std::time(nullptr)) + clockOffset; }

struct StepError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// The desktop's store. Like a real one, it remembers a purchase until the game has acknowledged it, even after a
// restart.
struct PersistentStore : OfferStore {
  const fs::path unfinishedFile;
  std::function<void()> onPaid;
  explicit PersistentStore(const fs::path& player) : unfinishedFile(player / "sold") {}

  std::string price(const std::string& productId) const override { return desktop_.price(productId); }
  Task<Result<StorePurchase>> buy(std::string productId, EOfferKind kind) override {
    std::ofstream(unfinishedFile) << productId;
    if (onPaid) onPaid();
    return desktop_.buy(std::move(productId), kind);
  }
  void acknowledge(const StorePurchase&) override { fs::remove(unfinishedFile); }
  Task<std::vector<StorePurchase>> unfinished() override {
    std::vector<StorePurchase> purchases;
    std::string productId;
    if (std::ifstream(unfinishedFile) >> productId) purchases.push_back({productId, "unfinished"});
    co_return purchases;
  }

private:
  FreeStore desktop_;
};

struct Journey {
  bool showsWindow = false;
  fs::path playerFolder = fs::temp_directory_path() / ("vantor-journey-" + std::to_string(getpid()));
  bool started = false, ignoresErrors = false, drawsOnDemand = false;
  Random random;
  BattleBot bot{random};
  std::mutex mutex;
  std::string error;      // the first error in the log
  std::string keptText;   // text of a label that the command "keep" has stored for a later comparison
  float maxFrameTime = 0; // milliseconds; 0: no limit
  float longestFrame = 0;
  std::shared_ptr<PersistentStore> store;
  // Ends the game without a warning and starts it again; see "kill" above.
  std::function<void()> kill;
  std::shared_ptr<ScriptedAds> ads = std::make_shared<ScriptedAds>();
  std::unique_ptr<WebService> service; // null: the game starts its own, which uses the device's clock

  // Returns the processor time of this thread in milliseconds, which doesn't depend on other programs.
  static float processorTime() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<float>(time.tv_sec % 10000) * 1e3f + static_cast<float>(time.tv_nsec) / 1e6f;
  }

  // Runs one frame, then sleeps, because requests to the web service need real time.
  void runFrame() {
    const float startTime = processorTime();
    Loop::step(kFrame);
    longestFrame = std::max(longestFrame, processorTime() - startTime);
    std::this_thread::sleep_for(std::chrono::microseconds(showsWindow ? 16000 : 500));
    const std::lock_guard lock(mutex);
    if (!error.empty() && !ignoresErrors) throw StepError("error in the log: " + error);
  }
  void advance(float seconds) {
    for (float time = 0; time < seconds; time += kFrame) runFrame();
  }
  void openService() {
    service = std::make_unique<WebService>(
        ServiceSettings{.folder = (playerFolder / "service").string(), .clock = serviceTime});
    if (const std::string problem = service->start(); !problem.empty()) throw StepError(problem);
    std::ofstream(playerFolder / "settings.json") << R"({"service":")" << service->address() << R"("})";
  }
  void start(bool takesScreenshots) {
    started = true;
    TimeUtils::DeviceClock = [] { return serviceTime() + deviceClockOffset; };
    Ports::OpenDesktop();
    Ports::Store = store = std::make_shared<PersistentStore>(playerFolder);
    const BackEnd backEnd = showsWindow ? BackEnd::Window : takesScreenshots ? BackEnd::Offscreen : BackEnd::Null;
    if (const std::string problem = App::Open({.backEnd = backEnd,
                                               .appVersion = "journey",
                                               .contentFolder = fs::absolute("build/content"),
                                               .playerFolder = playerFolder});
        !problem.empty())
      throw StepError(problem);
    drawsOnDemand = backEnd == BackEnd::Offscreen;
    setDrawing(true, !drawsOnDemand);
    if (XPlatform::isMobile()) usePhonePorts();
  }
  // Saves one frame as a picture. Without a window, only these frames are sent to the GPU, because software rendering
  // is slow.
  void takeScreenshot(const std::string& file) {
    setDrawing(true);
    runFrame();
    if (!saveScreenshot(file)) throw StepError("the screenshot can't be written");
    setDrawing(true, !drawsOnDemand);
  }
  void usePhonePorts() const {
    Ports::Ads = Ports::Mediation = ads;
    Ports::GameCentre = std::make_shared<ScriptedGameCentre>();
    Ports::Review = std::make_shared<ScriptedReview>();
  }
  void scriptAd(const std::vector<std::string_view>& events) const {
    std::vector<ScriptedAds::TimedEvent> ad;
    for (const std::string_view name : events) {
      const auto kind = enumFrom<AdEvent::Kind>(name);
      if (!kind) throw StepError("unknown ad event");
      ad.push_back({static_cast<float>(ad.size()), {.kind = *kind}});
    }
    ads->nextAds.push_back(std::move(ad));
  }

  static Node find(std::string_view path) {
    Node found = ui;
    for (const std::string_view step : split(path, '/')) {
      const std::size_t hashPosition = std::min(step.find('#'), step.size());
      const std::string_view name = step.substr(0, hashPosition);
      found = found == ui ? ui.findDeep(name) : found.find(name);
      const int number = hashPosition < step.size() ? parseInt(step.substr(hashPosition + 1)).value_or(1) : 1;
      for (int i = 1; i < number && found; i += found.name() == name) found = found.next();
    }
    return found;
  }
  static bool isVisible(Node node) { return node && node.shown() && node.shownOpacity() > 0.01f; }
  static Node findVisible(std::string_view path) {
    const Node node = find(path);
    if (!isVisible(node)) throw StepError("not visible: " + std::string(path));
    return node;
  }

  // Returns a visible node. `target` is its path, or a path and the text of a button below that node.
  static Node findTapTarget(std::string_view target) {
    const std::size_t quote = target.find('"');
    if (quote == std::string_view::npos) return findVisible(target);
    const std::string_view wantedText = target.substr(quote + 1, target.rfind('"') - quote - 1);
    for (const Ref<Button>& button : findVisible(trimmed(target.substr(0, quote))).findAll<Button>(false))
      for (const Ref<Label>& label : button->node.findAll<Label>(false))
        if (label->text() == wantedText && isVisible(button->node)) return button->node;
    throw StepError("no visible button has this text");
  }

  void touch(Node node, float seconds, vec2 offset) {
    constexpr float kOpeningTime = 0.3f; // seconds; windows ignore input while they open
    for (float time = 0; time < kOpeningTime && !isInteractive(node); time += kFrame) runFrame();
    touchAt(node, node.rect().centre(), seconds, offset);
  }
  static bool isInteractive(Node node) {
    for (; node; node = node.parent())
      if (!node.interactive()) return false;
    return true;
  }
  void touchAt(Node node, vec2 position, float seconds, vec2 offset) {
    const vec2 at = localToScreen(node, position), end = uiToScreen(screenToUi(at) + offset);
    const Node touched = nodeAt(at);
    // `node` can be a part of the button that is touched, such as its price.
    const bool isPart = !node.get<Button>() && node.isBelow(touched);
    if (touched != node && !touched.isBelow(node) && !isPart)
      throw StepError("another node is touched: " + (touched ? touched.path() : "nothing"));
    input().touch(1, TouchPhase::Began, at);
    runFrame();
    for (float time = 0; time < seconds; time += kFrame) {
      input().touch(1, TouchPhase::Moved, glm::mix(at, end, std::min(time / seconds, 1.0f)));
      runFrame();
    }
    input().touch(1, TouchPhase::Ended, end);
    runFrame();
    runFrame();
  }

  static void expectOnly(std::string_view window) {
    for (const UILayer layer : {UILayer::main, UILayer::view, UILayer::viewTop, UILayer::tips})
      for (Node remaining = G::UIManager->GetLayerRect(layer).firstChild(); remaining; remaining = remaining.next())
        if (remaining.name() != window) throw StepError(remaining.path() + " is still there");
  }

  void tapRandomly(const std::vector<std::string_view>& paths, float seconds) {
    for (float time = 0; time < seconds; time += kFrame) {
      std::vector<vec2> positions;
      for (const std::string_view path : paths) {
        const Node root = find(path);
        for (const Ref<Button>& button : root.findAll<Button>(false)) {
          const vec2 at = localToScreen(button->node, button->node.rect().centre());
          if (nodeAt(at).isBelow(root)) positions.push_back(at); // skips clipped and covered buttons
        }
      }
      for (int finger = 1; finger <= 3 && !positions.empty(); ++finger) {
        const vec2 at = positions[random.index(static_cast<uint32_t>(positions.size()))];
        input().touch(finger, TouchPhase::Began, at);
        if (random.unit() < 0.7f) input().touch(finger, TouchPhase::Ended, at);
      }
      runFrame();
    }
    for (int finger = 1; finger <= 3; ++finger) input().touch(finger, TouchPhase::Cancelled, {0, 0});
    runFrame();
  }

  static std::string textOf(Node node) {
    const Ref<Label> label = node.findBelow<Label>();
    return label ? label->text() : "";
  }

  void expect(std::string_view what) {
    if (what.starts_with("no ")) {
      if (isVisible(find(what.substr(3)))) throw StepError("it is visible");
      return;
    }
    const std::size_t quote = what.find('"');
    const Node node = findVisible(trimmed(what.substr(0, quote)));
    if (quote == std::string_view::npos) return;
    std::string wanted(what.substr(quote + 1, what.rfind('"') - quote - 1));
    if (const std::size_t mark = wanted.find("{}"); mark != std::string::npos) wanted.replace(mark, 2, keptText);
    const std::string text = textOf(node);
    if (text != wanted) throw StepError("the text is \"" + text + "\"");
  }

  // Confirms the window with rewards. Before that, confirms the windows that show new heroes and guns.
  void takeRewards() {
    for (float time = 0; !isVisible(find("UIRewardPanel")); time += kFrame) {
      if (time > 5) throw StepError("no rewards were shown");
      if (const Node next = find("UIRewardHeroGun/BtnOk"); isVisible(next) && isReachable(next))
        touch(next, time = 0, vec2(0));
      else runFrame();
    }
    advance(0.5f);
    touch(findVisible("UIRewardPanel/Bg/BtnOk"), 0, vec2(0));
    waitFor("UIRewardPanel", 2, false);
  }

  // Compares the count of an item with its last count. An environment variable stores the last count, because it has to
  // survive "kill".
  static void checkGained(const std::vector<std::string_view>& words) {
    const std::string name = formatText("VANTOR_OWNS_{0}", words[0]);
    const int now = ItemsSystem::GetItemCount(parseInt(words[0]).value_or(0));
    const char* before = std::getenv(name.c_str());
    const int change = now - (before ? parseInt(before).value_or(0) : 0);
    setenv(name.c_str(), toText(now).c_str(), 1);
    if (words.size() > 1 && change != parseInt(words[1])) throw StepError(formatText("the change is {0}", change));
  }

  void waitFor(std::string_view path, float seconds, bool shouldBeVisible) {
    for (float time = 0; isVisible(find(path)) != shouldBeVisible; time += kFrame) {
      if (time > seconds)
        throw StepError(shouldBeVisible ? "it did not appear in time" : "it did not disappear in time");
      runFrame();
    }
  }

  // Ends the game in the middle of the next purchase. Writes pending files first: a real device would have written them
  // by then, but journeys run faster than real time.
  void killWhenPaid() {
    if (!LocalStorage::Flush()) throw StepError("disk full");
    store->onPaid = kill;
  }

  static void storeRecord(std::string_view file, const fs::path& player) {
    if (file == "late") return StoreLateGameRecord(player) ? void() : throw StepError("the record can't be stored");
    std::ifstream in("tests/journeys/records/" + std::string(file));
    if (!in) throw StepError("unknown record");
    LocalStorage::SetFolder((player / "localstorage").string());
    if (!LocalStorage::Write(G::SAVE_PLAYER, std::string(std::istreambuf_iterator(in), {})))
      throw StepError("disk full");
  }

  // Moves the clock and waits until the game knows the correct time again. Ignores the error that the game logs about
  // the change.
  void advanceClock(std::string_view duration, bool deviceOnly) {
    const int count = parseInt(duration.substr(0, duration.size() - 1)).value_or(0);
    const int64_t unit = duration.back() == 'd' ? 86400 : duration.back() == 'h' ? 3600 : 60;
    if (deviceOnly) deviceClockOffset += count * unit;
    else clockOffset += count * unit;
    if (!started) return;
    const bool ignoredBefore = std::exchange(ignoresErrors, true);
    do runFrame();
    while (!TimeUtils::HAS_SERVER_SYNC);
    const std::lock_guard lock(mutex);
    ignoresErrors = ignoredBefore;
    error.clear();
  }

  // Steers the hero and taps an answer in each window that opens over the battle, until `goal` is visible. Without a
  // goal, ends after `seconds`.
  void playBattle(float seconds, std::string_view goal = "UIMissionEnd") {
    constexpr float kAnswerTimeout = 10;
    const auto done = [&](float time) {
      return goal.empty() ? time >= seconds && !PauseHelper::isPausing() : isVisible(find(goal));
    };
    for (float time = 0; !done(time); time += kFrame) {
      if (!goal.empty() && time > seconds) throw StepError(std::string(goal) + " did not appear in time");
      if (time > seconds + kAnswerTimeout) throw StepError("the battle stays paused: no known button continues it");
      World& world = Combat::BattleWorld();
      if (Combat::LocalPlayer(world)) bot.steer(world, kFrame);
      if (const Node button = findAnswer()) player::tap(button);
      else Loop::step(kFrame);
      if (static_cast<int>(time / kFrame) % 8 == 0) runFrame(); // also checks the log for errors
    }
    MoveStick::Mode = EMoveJoyMode::None;
  }
  void battleUntilWon(float seconds) {
    constexpr int kMaxBattles = 20;
    for (int i = 0; i < kMaxBattles; ++i) {
      playBattle(seconds);
      if (isVisible(find("UIMissionEnd/TitleSuccess"))) return;
      tapOnce("UIMissionEnd/BtnBack");
      closePopups();
      tapOnce("UIFight/BtnStart");
      waitFor("UIMission", 10, true);
    }
    throw StepError("not won in 20 battles");
  }
  void tapOnce(std::string_view path) {
    waitFor(path, 10, true);
    advance(1);
    touch(findVisible(path), 0, vec2(0));
  }
  // Closes windows with rewards, new levels and offers until no more have opened for `kQuietSeconds` seconds.
  void closePopups() {
    constexpr float kQuietSeconds = 2;
    for (float quietSeconds = 0; quietSeconds < kQuietSeconds; quietSeconds += kFrame) {
      runFrame();
      for (const char* button : {"UILevelUp/BtnGrid/UIBtnOk", "UIRewardHeroGun/BtnOk", "UIRewardPanel/Bg/BtnOk",
                                 "UIPackage/Bg/BtnClose", "UIComment/Bg/BtnClose"})
        if (const Node buttonNode = find(button); isVisible(buttonNode) && isReachable(buttonNode)) {
          player::tap(buttonNode);
          quietSeconds = 0;
        }
    }
  }
  // Returns the button that lets the battle continue: a random card in a choice of skills, or after a defeat the revive
  // (free if possible) or the exit. Null if there is none.
  Node findAnswer() {
    std::vector<Node> cards;
    for (const char* choice : {"UISkillSelectFirst/Grid", "UISkillSelect/Grid"})
      if (const Node grid = find(choice); isVisible(grid))
        for (const Ref<Button>& button : grid.findAll<Button>(false))
          if (button->node.name() == "BtnOk" && isReachable(button->node)) cards.push_back(button->node);
    if (!cards.empty()) return cards[random.index(static_cast<uint32_t>(cards.size()))];
    for (const char* way : {"UIDead/UIBtnFree", "UIDead/UIBtnAd", "UIDead/BtnExit", "UIDialog/Bg/Grid/BtnOk"})
      if (const Node button = find(way); isVisible(button) && isReachable(button)) return button;
    return {};
  }
  static bool isReachable(Node node) {
    const Node touched = nodeAt(localToScreen(node, node.rect().centre()));
    return touched == node || touched.isBelow(node);
  }

  static Key keyOf(std::string_view name) {
    if (name == "Back") return Key::Back;
    if (name == "Enter") return Key::Enter;
    const int number = name.size() > 1 && name[0] == 'F' ? parseInt(name.substr(1)).value_or(0) : 0;
    if (number >= 1 && number <= 12) return static_cast<Key>(static_cast<int>(Key::F1) + number - 1);
    if (name.size() == 1 && name[0] >= 'A' && name[0] <= 'Z') return static_cast<Key>(name[0] - 'A');
    throw StepError("unknown key");
  }

  void runCommand(std::string_view line, bool takesScreenshots) {
    const std::size_t commandLength = std::min(line.find(' '), line.size());
    const std::string_view command = line.substr(0, commandLength), arguments = trimmed(line.substr(commandLength));
    std::vector<std::string_view> words = split(arguments, ' ');
    // The last word can be a duration, such as "20s".
    float seconds = 0;
    const bool hasDuration = !words.back().empty() && words.back().back() == 's' &&
                             parseFloat(words.back().substr(0, words.back().size() - 1)).has_value();
    if (hasDuration) seconds = *parseFloat(words.back().substr(0, words.back().size() - 1));

    if (command == "settings") return void(std::ofstream(playerFolder / "settings.json") << arguments);
    if (command == "errors") return void(ignoresErrors = true);
    if (command == "record") return storeRecord(arguments, playerFolder);
    if (command == "later" || command == "clock") return advanceClock(arguments, command == "clock");
    if (command == "frames")
      return void(maxFrameTime = parseFloat(arguments.substr(0, arguments.find("ms"))).value_or(0));
    if (!started) start(takesScreenshots);
    if (command == "wait" && hasDuration && words.size() == 1) advance(seconds);
    else if (command == "wait" || command == "gone") waitFor(words[0], hasDuration ? seconds : 5, command == "wait");
    else if (command == "tap" && words[0] == "corner") {
      const Node background = findVisible(words[1]);
      touchAt(background, background.rect().min + 0.01f * background.size(), 0, vec2(0));
    } else if (command == "tap") touch(findTapTarget(arguments), 0, vec2(0));
    else if (command == "hold") touch(findVisible(words[0]), seconds, vec2(0));
    else if (command == "drag" && words.size() == 4)
      touch(findVisible(words[0]), seconds, {parseFloat(words[1]).value_or(0), parseFloat(words[2]).value_or(0)});
    else if (command == "only") expectOnly(arguments);
    else if (command == "popups") closePopups();
    else if (command == "battle" && words[0] == "won") battleUntilWon(hasDuration ? seconds : 900);
    else if (command == "ad") scriptAd(engine::words(arguments));
    else if (command == "battle") playBattle(hasDuration ? seconds : 900);
    else if (command == "play") playBattle(seconds, words.size() > 1 ? words[0] : "");
    else if (command == "win") {
      DataTransfer::ToLobbyEvents.push_back({EEventCommand::MissionWin});
      playBattle(30);
    } else if (command == "hurry") tapRandomly({words.begin(), words.end() - 1}, seconds);
    else if (command == "key") player::press(keyOf(arguments));
    else if (command == "open" && pictures::examples().contains(std::string(arguments)))
      pictures::examples().at(std::string(arguments))();
    else if (command == "type") player::type(arguments);
    else if (command == "expect") expect(arguments);
    else if (command == "keep") keptText = textOf(findVisible(arguments));
    else if (command == "gained") checkGained(words);
    else if (command == "rewards") takeRewards();
    else if (line == "kill when paid") killWhenPaid();
    else if (command == "shot") takeScreenshot(std::string(arguments));
    else throw StepError("unknown command");
  }
};

} // namespace

int main(int argc, char** argv) {
  Journey journey;
  journey.showsWindow = argc > 2 && std::string_view(argv[1]) == "--window";
  const char* file = argc > 1 ? argv[journey.showsWindow ? 2 : 1] : "";
  std::ifstream script(file);
  if (!script) {
    std::puts("journey [--window] FILE");
    return 2;
  }
  std::vector<std::string> lines;
  for (std::string line; std::getline(script, line);) lines.emplace_back(trimmed(line));
  const auto hasCommand = [&](const char* command) {
    return std::ranges::any_of(lines, [=](const std::string& line) { return line.starts_with(command); });
  };
  const bool takesScreenshots = hasCommand("shot ");

  // "kill" replaces the process. The new process gets its state from the environment: line, player's folder and clocks.
  std::size_t firstLine = 0, currentLine = 0;
  if (const char* savedState = std::getenv("VANTOR_JOURNEY")) {
    const std::vector<std::string_view> state = split(savedState, '|');
    firstLine = static_cast<std::size_t>(parseInt(state[0]).value_or(0));
    journey.playerFolder = std::string(state[1]);
    clockOffset = parseLong(state[2]).value_or(0);
    journey.ignoresErrors = state[3] == "1";
    deviceClockOffset = parseLong(state[4]).value_or(0);
  }

  journey.kill = [&] {
    const std::string state = formatText("{0}|{1}|{2}|{3}|{4}", currentLine + 1, journey.playerFolder.string(),
                                         clockOffset.load(), journey.ignoresErrors ? 1 : 0, deviceClockOffset);
    setenv("VANTOR_JOURNEY", state.c_str(), 1);
    std::fflush(nullptr);
    execv("/proc/self/exe", argv);
  };

  fs::create_directories(journey.playerFolder);
  if (hasCommand("clock ")) journey.openService();
  addLogSink([&](Log level, std::string_view text) {
    const std::lock_guard lock(journey.mutex);
    if (level >= Log::Error && journey.error.empty()) journey.error = text;
  });
  int result = 0;
  bool hadSlowFrame = false; // a slow frame doesn't end the journey, so that all slow frames are reported
  for (std::size_t i = firstLine; i < lines.size() && result == 0; ++i) {
    if (lines[i].empty() || lines[i][0] == '#') continue;
    currentLine = i;
    if (lines[i] == "kill") {
      // Writes pending files first: a real device would have written them by then, but journeys run faster than real
      // time.
      [[maybe_unused]] const bool written = LocalStorage::Flush();
      journey.kill();
    }
    try {
      journey.runCommand(lines[i], takesScreenshots);
    } catch (const std::exception& failure) {
      std::printf("%s:%zu: %s\n  %s\n", file, i + 1, lines[i].c_str(), failure.what());
      result = 1;
    }
    if (const float frameTime = std::exchange(journey.longestFrame, 0);
        journey.maxFrameTime > 0 && !withinTime(frameTime, journey.maxFrameTime)) {
      std::printf("  was the longest frame of %s:%zu: %s\n", file, i + 1, lines[i].c_str());
      hadSlowFrame = true;
    }
  }
  if (journey.started) App::Close();
  fs::remove_all(journey.playerFolder);
  return hadSlowFrame ? 1 : result;
}
