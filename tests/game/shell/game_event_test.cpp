/*
 * Checks the event center through windows that subscribe themselves when constructed and append
 * what they receive to one shared list. The fixture creates three of them, and send() empties the
 * list, fires one event and returns what arrived, so each expectation shows both the receivers and
 * their order. A separate test checks which messages the debug log passes on to a reporter.
 */
#include "game/shell/game_event.h"

#include "engine/base/log.h"
#include "game/shell/dbg.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <stdexcept>

using testing::ElementsAre;

namespace {

std::vector<std::string> received;

// It has no code to unsubscribe. The tests rely on the destruction of an EventReceiver to end its
// subscriptions.
struct Window : EventReceiver {
  std::string name;
  std::function<void()> onEvent;
  explicit Window(std::string name) : name(std::move(name)) { Listen(); }
  void Listen() { GameEventCenter::Add(GameEvent::HeroLevelUp, this, &Window::OnLevelUp); }
  void OnLevelUp(int hero) {
    // The entry is added before the callback runs, so a listener that throws still shows up in the
    // list.
    received.push_back(name + std::to_string(hero));
    if (onEvent) onEvent();
  }
  void OnAnything() { received.push_back(name); }
};

class GameEventTest : public testing::Test {
protected:
  // Members are constructed in the order of declaration, which makes the subscription order a, b,
  // c. The third one is on the heap so that a test can destroy it during an event.
  Window a{"a"}, b{"b"};
  std::unique_ptr<Window> c = std::make_unique<Window>("c");

  GameEventTest() { engine::logToConsole(false), received.clear(); }
  ~GameEventTest() override { engine::logToConsole(true); }
  std::vector<std::string> send() {
    received.clear();
    GameEventCenter::Send(GameEvent::HeroLevelUp, 1);
    return received;
  }
};

TEST_F(GameEventTest, NotifiesListenersOnceInSubscriptionOrder) {
  EXPECT_THAT(send(), ElementsAre("a1", "b1", "c1"));
  // Subscribing the same method again adds no second entry but moves the listener to the end.
  a.Listen();
  EXPECT_THAT(send(), ElementsAre("b1", "c1", "a1"));
  GameEventCenter::Remove(GameEvent::HeroLevelUp, &b, &Window::OnLevelUp);
  GameEventCenter::Add(GameEvent::HeroLevelUp, &b, &Window::OnAnything); // this listener ignores the event's argument
  EXPECT_THAT(send(), ElementsAre("c1", "a1", "b"));
  GameEventCenter::Send(GameEvent::HeroStarUp, 1);
  GameEventCenter::ClearListener();
  EXPECT_THAT(send(), ElementsAre());
}

TEST_F(GameEventTest, AllowsListenerChangesDuringSend) {
  std::unique_ptr<Window> late;
  a.onEvent = [&] {
    GameEventCenter::Remove(GameEvent::HeroLevelUp, &b, &Window::OnLevelUp); // b still receives this event
    // The callback runs again in the second send. Without the check it would replace the window
    // that subscribed during the first one.
    if (!late) late = std::make_unique<Window>("late");                      // a new listener misses this event
    c.reset();                                                               // a destroyed listener receives nothing
  };
  EXPECT_THAT(send(), ElementsAre("a1", "b1"));
  EXPECT_THAT(send(), ElementsAre("a1", "late1"));
}

TEST_F(GameEventTest, ContinuesAfterListenerThrows) {
  a.onEvent = [] { throw std::runtime_error("fault"); };
  EXPECT_THAT(send(), ElementsAre("a1", "b1", "c1"));
}

TEST(Dbg, SendsErrorsToReporter) {
  engine::logToConsole(false);
  std::vector<std::string> reports;
  Dbg::SetReporter([&](std::string_view text) {
    reports.emplace_back(text);
    // The exception must not leave Dbg: the calls below would fail, and the second error would not
    // be reported.
    throw std::runtime_error("an exception of the reporter");
  });
  Dbg::LogWarning("warning");
  Dbg::LogError("error");
  Dbg::LogException(std::make_exception_ptr(std::runtime_error("thrown")));
  // The reporter refers to a local list, so it must be removed before the test returns.
  Dbg::SetReporter({});
  engine::logToConsole(true);
  EXPECT_THAT(reports, ElementsAre("error", "std::runtime_error: thrown"));
}

} // namespace
