// Tests of the window manager: layers, closing, the popup queue, dialogs and toasts, also with several fingers.
#include "engine/draw/renderer.h"
#include "engine/text/label.h"
#include "engine/ui/pointers.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_dialog.h"
#include "game/ui/widgets/ui_floating_tips.h"
#include "game/ui/widgets/ui_tips.h"
#include "tests/game/ui/ui_fixture.h"

using namespace engine;

namespace {

// Drives the window manager with a small test window whose tag selects its behaviour: failing in
// OnAwake, failing or counting in OnUpdate, or passing for a reward. The windows report to one
// static event list, which the test fixture clears in its constructor, so a test can compare the
// order and number of disposals. Popups go through queue(), whose coroutine stays suspended until
// its window has been disposed. Time advances only when a test runs frames, so touches, animations
// and delays are placed by frame counts.
struct Box : UIObject {
  static inline std::vector<std::string> events;
  std::string tag;
  Ref<UIButton> button;
  Ref<UIElement> buttonElement;
  // Set in OnDispose, not by close(), so a queued popup counts as finished only once its window is
  // really gone.
  const CompletionSource<> closed;
  void Bind() override {
    button = findButton("Button");
    buttonElement = findObject("Button");
  }
  void OnAwake(std::string_view newTag) {
    // Stored before the throw, so that OnUpdate and OnDispose still see the tag of a window that
    // failed.
    tag = newTag;
    if (newTag == "fails") throw std::runtime_error("no such thing");
  }
  void OnUpdate(float) override {
    if (tag == "noisy") throw std::runtime_error("every frame");
    if (tag == "counts") events.push_back("frame");
  }
  void OnDispose() override {
    events.push_back("end " + tag);
    closed.set();
  }
  // Makes consecutive rewards closable by steady taps, without the pause that follows other
  // windows.
  bool isReward() const override { return tag == "reward"; }
};
WINDOW(Box, "Test/Box")

struct WindowManager : UiFixture {
  WindowManager() {
    Templates::define("Test/Box", R"(<box at="fill"><button name="Button" w="300" h="100"/></box>)");
    Box::events.clear();
  }
  std::shared_ptr<Box> open(std::string_view tag, UILayer layer = UILayer::view) {
    return G::UIManager->ShowWindow<Box>(layer, tag);
  }
  // Queues a popup that stays open until it is closed.
  void queue(std::string tag, bool first = false) {
    G::UIManager->AddToQueue(
        [=, this]() -> Task<> {
          // This local pointer keeps the box alive while the coroutine waits, so the click handler
          // can do with a plain reference.
          const auto box = open(tag, UILayer::viewTop);
          box->button->clicks.add([&box = *box] { box.close(); });
          co_await box->closed;
        },
        first);
  }
  std::string popup() const {
    const Node node = top(UILayer::viewTop);
    return node ? "open" : "";
  }
};

// Closes twice within one frame and once more after disposal. The local pointer keeps the object
// valid for that last call.
TEST_F(WindowManager, ClosingTwiceDisposesOnce) {
  const auto box = open("a");
  box->close();
  box->close();
  EXPECT_FALSE(box->disposed) << "a closed window lives until the end of the frame";
  runFrames(1);
  EXPECT_TRUE(box->disposed);
  box->close();
  runFrames(1);
  EXPECT_EQ(Box::events, std::vector<std::string>{"end a"});
}

TEST_F(WindowManager, DoubleTapDoesNotReachTheWindowBehind) {
  const auto shop = open("shop"), rewards = open("rewards");
  int bought = 0;
  shop->button->clicks.add([&] {
    ++bought;
    // Closes another window with each purchase, so the next of the three fast taps comes just
    // after a window has closed and must still count.
    open("toast")->close();
  });
  rewards->button->clicks.add([&] { rewards->close(); });
  keepFrameWhileLoading();
  pass(0.3f);
  EXPECT_FALSE(rewards->root->node.interactive()) << "the screen still shows an earlier frame";
  pass(0.3f);
  EXPECT_TRUE(player::tap(rewards->button->node));
  // Both windows have their button in the same place, so this is where the second tap of a double
  // tap lands. It begins right after the rewards have closed and must stay without effect even
  // though it is released 0.3 s later.
  const vec2 at = localToScreen(shop->button->node, {0, 0});
  input().touch(1, TouchPhase::Began, at);
  pass(0.3f);
  input().touch(1, TouchPhase::Ended, at);
  runFrames(1);
  EXPECT_EQ(bought, 0);
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(player::tap(shop->button->node));
  EXPECT_EQ(bought, 3) << "fast taps on one button all count, although another window closes";
}

TEST_F(WindowManager, SteadyTapsCloseConsecutiveRewards) {
  for (const char* tag : {"offer", "reward", "reward", "offer"}) queue(tag);
  pass(0.5f);
  const vec2 at = localToScreen(top(UILayer::viewTop).find("Button"), {0, 0});
  std::vector<std::size_t> closedAfterTap;
  // Each round takes 5 + 8 = 13 frames, about 0.22 s. Tap 1 closes the offer, tap 2 comes too soon
  // after it, taps 3 and 4 close the two rewards, and tap 5 meets the last offer just after it
  // opened. This gives 1, 1, 2, 3, 3 disposals.
  for (int i = 0; i < 5; ++i) { // slightly more than four taps a second
    input().touch(1, TouchPhase::Began, at);
    pass(0.08f);
    input().touch(1, TouchPhase::Ended, at);
    pass(0.13f);
    closedAfterTap.push_back(Box::events.size());
  }
  EXPECT_EQ(closedAfterTap, (std::vector<std::size_t>{1, 1, 2, 3, 3}))
      << "taps have no effect just after an offer has closed or opened";
}

TEST_F(WindowManager, FailingWindowDoesNotAffectOthers) {
  open("noisy");
  open("counts");
  const auto failed = open("fails");
  ASSERT_TRUE(failed) << "a window is shown although its OnAwake failed";
  EXPECT_GT(failed->root->node.opacity(), 0);
  runFrames(3);
  // One "frame" event for each of the three frames: the window that throws in every update doesn't
  // keep the other from being updated.
  EXPECT_EQ(Box::events.size(), 3u);
  // The awake error comes first because OnAwake runs while the window is being opened, before any
  // frame in which "noisy" can fail.
  EXPECT_EQ(errors[0].find("ui awake error: Box: "), 0u);
  // Without the button, Bind still succeeds, and the missing component is reported only when it is
  // used. The fixture's constructor restores the template for the next test.
  Templates::define("Test/Box", "<box/>");
  const auto incomplete = open("a");
  ASSERT_TRUE(incomplete);
  EXPECT_THROW(incomplete->button->SetActive(true), MissingComponent);
}

TEST_F(WindowManager, LeavingASceneClosesItsWindows) {
  open("a", UILayer::view);
  open("b", UILayer::splash);
  G::UIManager->OnSceneLeave();
  // The layer is empty at once, before a frame has run. The splash layer outlasts the scene.
  EXPECT_EQ(G::UIManager->GetLayerRect(UILayer::view).childCount(), 0);
  EXPECT_EQ(G::UIManager->GetLayerRect(UILayer::splash).childCount(), 1);
  runFrames(1);
  EXPECT_EQ(Box::events, std::vector<std::string>{"end a"});
  // When the whole lobby shuts down, OnDispose isn't called.
  const auto last = open("c");
  G::UIManager->Clear();
  G::UIManager = nullptr;
  runFrames(2);
  EXPECT_EQ(Box::events.size(), 1u);
  EXPECT_TRUE(last->disposed);
}

TEST_F(WindowManager, QueuedPopupsOpenInTurnOutsideBattles) {
  const auto opened = [] { return G::UIManager->GetLayerRect(UILayer::viewTop).childCount(); };
  // Destroys the node without calling close(). OnDispose must run all the same, since the queue
  // waits for it.
  const auto close = [&] { top(UILayer::viewTop).destroy(), runFrames(2); };
  queue("one");
  queue("two");
  runFrames(1);
  EXPECT_EQ(opened(), 0);
  // Popups must also appear while game time stands still, so the queue's delay can't depend on the
  // time scale.
  Loop::setTimeScale(0);
  pass(0.2f);
  EXPECT_EQ(opened(), 1);
  // Goes ahead of "two", which is already waiting, but doesn't displace "one", which is open.
  queue("first", true);
  pass(0.2f);
  EXPECT_EQ(opened(), 1) << "the next popup waits until the open one closes";
  close();
  EXPECT_EQ(opened(), 1);
  enterScene(ScenePath::FightScene);
  close();
  EXPECT_EQ(Box::events, (std::vector<std::string>{"end one", "end first"}));
  EXPECT_EQ(opened(), 0) << "no popup opens during a battle";
  G::SceneManager->CurrentScene = nullptr;
  G::UIManager->TryNextQueue();
  runFrames(1);
  EXPECT_EQ(opened(), 0) << "no popup opens between two scenes";
  enterScene(ScenePath::MainCity);
  // Opens "two", which stayed in the queue during the battle and between the scenes. No frame runs
  // before the check, so the popup must open within this call.
  G::UIManager->TryNextQueue();
  EXPECT_EQ(opened(), 1);
}

TEST_F(WindowManager, AbandonedPopupDoesNotBlockTheQueue) {
  // The first entry awaits an empty task and the second throws before it shows anything. Neither
  // opens a window whose closing could move the queue on, yet "next" must get its turn.
  G::UIManager->AddToQueue([]() -> Task<> { co_await Task<>(); });
  G::UIManager->AddToQueue([]() -> Task<> { throw std::runtime_error("can't be shown"); });
  queue("next");
  pass(0.3f);
  EXPECT_EQ(G::UIManager->GetLayerRect(UILayer::viewTop).childCount(), 1);
}

// ---- dialogs

TEST_F(WindowManager, DialogAnswersOnce) {
  // Cancelling and closing give the same answer, so the caller can't tell them apart.
  const struct {
    const char* button;
    bool answer;
  } cases[] = {{"Bg/Grid/BtnOk", true}, {"Bg/Grid/BtnCancel", false}, {"Bg/BtnClose", false}};
  for (const auto& [button, answer] : cases) {
    const Task<bool> answerTask = UIDialog::Show("走吗？");
    pass(0.3f);
    const Node node = top(UILayer::tips).find(button);
    // Two fingers tap the same button.
    for (const int finger : {1, 2}) input().touch(finger, TouchPhase::Began, {540, 1080});
    runFrames(1);
    for (const int finger : {1, 2}) input().touch(finger, TouchPhase::Ended, {540, 1080});
    runFrames(1);
    EXPECT_TRUE(player::tap(node));
    runFrames(2);
    ASSERT_TRUE(answerTask.done()) << button;
    EXPECT_EQ(*answerTask.value(), answer);
    EXPECT_EQ(G::UIManager->GetLayerRect(UILayer::tips).childCount(), 0);
  }
}

// The first tap of a double tap opens the dialog, the second one hits its backdrop.
TEST_F(WindowManager, NewDialogIgnoresTapsWhileOpening) {
  const auto tapBackdrop = [this] {
    for (const TouchPhase touch : {TouchPhase::Began, TouchPhase::Ended}) {
      input().touch(1, touch, {30, 30});
      runFrames(1);
    }
    runFrames(1);
  };
  Task<bool> answerTask = UIDialog::Show("走吗？");
  // A tap takes 3 frames and the delays 2, 3 and 6. The taps therefore begin 2, 8 and 17 frames
  // after the dialog was requested, at about 0.03, 0.13 and 0.28 s, and only the last may close
  // it.
  for (const float delay : {0.03f, 0.05f}) {
    pass(delay);
    tapBackdrop();
    EXPECT_FALSE(answerTask.done());
  }
  pass(0.1f);
  tapBackdrop();
  EXPECT_TRUE(answerTask.done());

  // A dialog opened with Choose can be closed only by its buttons.
  answerTask = UIDialog::Choose("是否继续进行未结束的战斗?");
  pass(0.3f);
  tapBackdrop();
  EXPECT_FALSE(answerTask.done());
  EXPECT_FALSE(top(UILayer::tips).find("Bg/BtnClose").active());
  EXPECT_TRUE(player::tap(top(UILayer::tips).find("Bg/Grid/BtnCancel")));
  runFrames(2);
  ASSERT_TRUE(answerTask.done());
  EXPECT_FALSE(*answerTask.value());
}

TEST_F(WindowManager, SceneChangeCancelsCodeAwaitingDialogs) {
  int answers = 0;
  bool released = false;
  // Its destructor runs when the coroutine's frame is destroyed. This shows that the cancelled
  // code is released and not left suspended forever, while `answers` shows that it isn't resumed
  // either.
  struct Guard {
    bool& released;
    ~Guard() { released = true; }
  };
  launch([&]() -> Task<> {
    const Guard guard{released};
    co_await UIDialog::Show("继续吗？");
    ++answers;
  });
  runFrames(3); // the dialog's opening animation is still running
  G::UIManager->OnSceneLeave();
  runFrames(2);
  EXPECT_EQ(answers, 0);
  EXPECT_TRUE(released);
}

// ---- toasts and bubbles

TEST_F(WindowManager, NewToastReplacesTheLast) {
  for (const char* text : {"一", "二", "三", "四"}) {
    UITips::Show(text);
    runFrames(2);
    EXPECT_EQ(G::UIManager->GetLayerRect(UILayer::tips).childCount(), 1) << text;
  }
  EXPECT_EQ(top(UILayer::tips).find<UIText>("Red/Text")->text(), "四");
  pass(0.5f);
  EXPECT_FLOAT_EQ(top(UILayer::tips).anchoredPosition().y, 350);
  // Ends 2 + 30 + 132 = 164 frames, or about 2.7 s, after the last toast was shown.
  pass(2.2f);
  EXPECT_EQ(G::UIManager->GetLayerRect(UILayer::tips).childCount(), 0);
}

TEST_F(WindowManager, BubblesStayOnScreenAboveTheFinger) {
  // The bubble is 620 wide and keeps 10 from the screen's edges. A finger at 540 gives 540 ± 310,
  // or 230 to 850. At 1060 the bubble would end at 1370, so it is moved left to end at 1070.
  const struct {
    vec2 finger;
    float left, right;
  } cases[] = {{{540, 900}, 230, 850}, {{1060, 900}, 450, 1070}, {{5, 900}, 10, 630}};
  for (const auto& at : cases) {
    input().touch(1, TouchPhase::Began, at.finger);
    runFrames(1);
    input().touch(1, TouchPhase::Ended, at.finger);
    runFrames(1);
    // Show gets no position, so the bubble has to follow the last touch, although that has ended.
    // The text contains a backslash and an n, not real newlines.
    UIFloatingTips::Show("三行字<br>\\n第二行\\n第三行");
    pass(0.5f);
    ASSERT_EQ(G::UIManager->GetLayerRect(UILayer::tips).childCount(), 1);
    const Node bubble = top(UILayer::tips);
    const Node text = bubble.find("Text");
    EXPECT_FLOAT_EQ(bubble.height(), text.get<UIText>()->layout().height + 40);
    const float middle = bubble.worldPosition().x + 540;
    EXPECT_NEAR(middle - 310, at.left, 1);
    EXPECT_NEAR(middle + 310, at.right, 1);
    EXPECT_NEAR(bubble.worldPosition().y + 1080, 940, 1);
  }
  EXPECT_TRUE(player::tap(top(UILayer::tips).find("BtnClose")));
  runFrames(1);
  EXPECT_EQ(G::UIManager->GetLayerRect(UILayer::tips).childCount(), 0);
}

} // namespace
