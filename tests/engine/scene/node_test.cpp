#include "engine/scene/behaviour.h"
#include "engine/scene/loop.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

using namespace engine;

namespace {

std::vector<std::string> notes;
std::string takeNotes() {
  std::string all;
  for (const std::string& note : std::exchange(notes, {})) all += all.empty() ? note : " " + note;
  return all;
}

struct HookRecorder : Behaviour {
  std::string name;
  Node friendNode;
  Ref<HookRecorder> other;
  FIELDS(HookRecorder, name, friendNode, other)
  int unsaved = 0;

  void note(const char* what) { notes.push_back((name.empty() ? node.name() : name) + ":" + what); }
  void created() override { note("created"); }
  void start() override { note("start"); }
  void update(float) override { note("update"); }
  void afterUpdate(float) override { note("after"); }
  void lateUpdate(float) override { note("late"); }
  void destroyed() override { note("destroyed"); }
};
struct First : Behaviour {
  static constexpr int order = -1;
  void update(float) override { notes.push_back("first"); }
};

void expectNear(vec3 a, vec3 b) {
  EXPECT_NEAR(a.x, b.x, 1e-4f);
  EXPECT_NEAR(a.y, b.y, 1e-4f);
  EXPECT_NEAR(a.z, b.z, 1e-4f);
}

struct NodeTest : testing::Test {
  Node root = makeNode("Root", world);
  ~NodeTest() override {
    root.destroy();
    Loop::step(0);
    takeNotes();
  }
};

TEST_F(NodeTest, TransformsFollowRotatedAndMirroredParents) {
  const Node a = makeNode("A", root), b = makeNode("B", a);
  a.setLocalPosition({10, 0, 0});
  a.setAngleZ(90);
  a.setLocalScale({-2, 2, 2});
  b.setLocalPosition({1, 1, 0});
  expectNear(b.worldPosition(), {8, -2, 0});
  expectNear(b.right(), {0, -1, 0});
  expectNear(a.right(), {0, 1, 0}); // not affected by its own mirroring
  expectNear(b.toLocal(b.toWorld({3, -4, 5})), {3, -4, 5});

  const Node c = makeNode("C", root);
  c.setLocalPosition({5, 6, 7});
  c.setAngleZ(30);
  c.setParent(a, KeepTransform::World);
  expectNear(c.worldPosition(), {5, 6, 7});
  expectNear(glm::degrees(glm::eulerAngles(c.worldRotation())), {0, 0, 30});
  expectNear(c.worldScale(), {1, 1, 1});
  c.setWorldRotation(glm::angleAxis(glm::radians(-45.0f), vec3(0, 0, 1)));
  expectNear(glm::degrees(glm::eulerAngles(c.worldRotation())), {0, 0, -45});
  a.setLocalScale({-0.0f, 0, 0}); // a scale of 0 keeps the direction
  expectNear(a.right(), {0, 1, 0});
  EXPECT_TRUE(std::isfinite(c.toLocal({1, 2, 3}).x));
}

TEST_F(NodeTest, RectanglesFollowParentSize) {
  const Node bar = makeNode("Bar", ui), fill = makeNode("Fill", bar);
  bar.addRect();
  fill.addRect();
  bar.setSize({200, 100});
  fill.setAnchors({0, 0}, {1, 1});
  fill.setInsets({10, 20, 30, 40});
  EXPECT_EQ(fill.size(), vec2(160, 40));
  expectNear(fill.worldPosition(), {-10, 10, 0});
  bar.setSize({400, 100});
  bar.setPivot({0, 0.5f});
  EXPECT_EQ(fill.size(), vec2(360, 40));
  expectNear(fill.worldPosition(), {190, 10, 0});
  EXPECT_EQ(fill.insets().top, 20);
  fill.setLocalPosition({0, 0, 3});
  expectNear(fill.worldPosition(), {0, 0, 3});
  fill.setSize({50, 50});
  EXPECT_EQ(fill.size(), vec2(50));
  EXPECT_EQ(fill.rect().min, vec2(-25));
  bar.destroy();
}

TEST_F(NodeTest, FindMatchesExactNamesInOrder) {
  const Node a = makeNode("A", root), b = makeNode("B", a), deep = makeNode("X", b), near = makeNode("X", root);
  a.setActive(false);
  EXPECT_EQ(root.find("A/B/X"), deep);
  EXPECT_EQ(root.findDeep("X"), deep);
  EXPECT_EQ(root.find(""), root);
  EXPECT_FALSE(root.find("a/B"));
  EXPECT_FALSE(root.find("A//X"));
  near.toFirst();
  EXPECT_EQ(root.findDeep("X"), near);
  EXPECT_EQ(root.child(0), near);
  EXPECT_EQ(root.child(2), Node());
  EXPECT_FALSE(b.shown());
  EXPECT_TRUE(b.active());
  root.detachChildren();
  EXPECT_EQ(root.childCount(), 0);
  EXPECT_TRUE(near);
  EXPECT_FALSE(near.shown());
  for (const Node node : {a, near}) node.destroy();
}

TEST_F(NodeTest, DeadHandlesIgnoreCommands) {
  const Node gone = makeNode("Gone", root);
  const Ref<HookRecorder> recorder = gone.add<HookRecorder>();
  gone.destroy();
  gone.destroy();
  EXPECT_TRUE(gone);
  EXPECT_EQ(root.childCount(), 1);
  Loop::step(0);
  EXPECT_FALSE(gone);
  EXPECT_EQ(root.childCount(), 0);
  const Node next = makeNode("Next", root); // reuses the slot of the destroyed node
  EXPECT_FALSE(gone);
  gone.setActive(false);
  gone.setLocalPosition({1, 2, 3});
  gone.setParent(next);
  gone.destroy();
  EXPECT_FALSE(gone.find("x") || gone.parent() || gone.clone(root) || gone.get<HookRecorder>());
  EXPECT_EQ(gone.name(), "");
  EXPECT_FALSE(recorder);
  EXPECT_THROW(recorder->note(""), MissingComponent);
  try {
    root.find<HookRecorder>("Next/Eye")->note("");
    FAIL();
  } catch (const MissingComponent& missing) {
    EXPECT_EQ(missing.kind, "HookRecorder");
    EXPECT_EQ(missing.path, "Root/Next/Eye");
  }
}

TEST_F(NodeTest, ChildrenOfDeadNodesAreDestroyed) {
  const Node gone = makeNode("Gone", root), original = makeNode("Pattern", root);
  gone.destroy();
  Loop::step(0);
  const Node made = makeNode("Late", gone), copy = original.clone(gone), alone = makeNode("Alone", {});
  Loop::step(0);
  EXPECT_FALSE(made || copy);
  EXPECT_TRUE(alone);
  alone.destroy();
}

TEST_F(NodeTest, HooksRunOnceAndInOrder) {
  const Node a = makeNode("A", root);
  a.add<HookRecorder>();
  EXPECT_EQ(takeNotes(), "A:created");
  const Node hidden = makeNode("H", root);
  hidden.setActive(false);
  hidden.add<HookRecorder>();
  takeNotes();
  makeNode("F", root).add<First>();
  Loop::step(0.1f);
  EXPECT_EQ(takeNotes(), "A:start first A:update A:after A:late");
  hidden.setActive(true);
  a.get<HookRecorder>()->setEnabled(false);
  Loop::step(0.1f);
  EXPECT_EQ(takeNotes(), "H:start first H:update H:after H:late");
  a.get<HookRecorder>()->setEnabled(true);
  hidden.setActive(false);
  hidden.destroy();
  Loop::step(0.1f);
  EXPECT_EQ(takeNotes(), "first A:update A:after A:late H:destroyed");
}

TEST_F(NodeTest, ClonesReferenceTheirOwnCopies) {
  const Node a = makeNode("A", root), b = makeNode("B", a);
  a.setLocalPosition({1, 2, 3});
  const Ref<HookRecorder> recorder = a.add<HookRecorder>(), below = b.add<HookRecorder>();
  recorder->friendNode = b;
  recorder->other = below;
  recorder->unsaved = 5;
  below->friendNode = root;
  takeNotes();
  const Node copy = a.clone(root);
  EXPECT_EQ(takeNotes(), "A:created B:created");
  const Ref<HookRecorder> copied = copy.get<HookRecorder>();
  EXPECT_EQ(copied->friendNode, copy.find("B"));
  EXPECT_EQ(copied->other, copy.find("B").get<HookRecorder>());
  EXPECT_EQ(copied->unsaved, 0);
  EXPECT_EQ(copy.find("B").get<HookRecorder>()->friendNode, root);
  expectNear(copy.localPosition(), {1, 2, 3});
  EXPECT_FALSE(a.cloneLook(root).findBelow<HookRecorder>());
  EXPECT_EQ(root.findAll<HookRecorder>().size(), 4u);
}

// Adds a HookRecorder to its node in `created`, if `invites` is set.
struct Host : Behaviour {
  bool invites = false; // whether `created` adds a HookRecorder
  FIELDS(Host, invites)
  void created() override {
    if (invites) node.add<HookRecorder>();
  }
};

TEST_F(NodeTest, ScriptAddedInCreatedIsCreatedOnce) {
  const Node a = makeNode("A", root);
  a.add<Host>()->invites = true;
  a.clone(root);
  EXPECT_EQ(takeNotes(), "A:created");
}

// Creates another node when it is destroyed, as a closing window may do.
struct Chain : Behaviour {
  int remaining = 0;
  void destroyed() override {
    notes.push_back(std::to_string(remaining));
    const Node next = makeNode("Next", world);
    next.add<Chain>()->remaining = remaining - 1;
    if (remaining > 0) next.destroy();
  }
};

TEST_F(NodeTest, DestroysRecursivelyUpToRoundLimit) {
  const Node first = makeNode("First", world);
  first.add<Chain>()->remaining = 2;
  first.destroy();
  Loop::step(0);
  EXPECT_EQ(takeNotes(), "2 1 0");
  const Node last = world.find("Next");
  EXPECT_TRUE(last.shown());
  EXPECT_EQ(last.get<Chain>()->remaining, -1);
  last.get<Chain>()->remaining = 1000;
  last.destroy();
  Loop::step(0); // a frame destroys at most 100 nodes of such a chain; the next frames continue
  EXPECT_GT(notes.size(), 90u);
  EXPECT_LT(notes.size(), 110u);
  for (int i = 0; i < 12; ++i) Loop::step(0);
  world.find("Next").get<Chain>()->setEnabled(false);
}

// Its task sets `guard` when it is unwound, which must not happen before `destroyed` has run.
struct Waiter : Behaviour {
  bool* guard = nullptr;
  Task<> run() {
    struct Undo {
      bool* flag;
      ~Undo() { *flag = true; }
    } undo{guard};
    co_await wait(1000);
  }
  void destroyed() override { notes.push_back(*guard ? "late" : "readable"); }
};

TEST_F(NodeTest, DestroyingScriptEndsItsTasks) {
  bool undone = false;
  const Node node = makeNode("W", root);
  const Ref<Waiter> waiter = node.add<Waiter>();
  waiter->guard = &undone;
  waiter->run();
  Loop::step(0.1f);
  EXPECT_FALSE(undone);
  root.destroy();
  Loop::step(0.1f);
  EXPECT_TRUE(undone);
  EXPECT_EQ(takeNotes(), "readable");
}

} // namespace
