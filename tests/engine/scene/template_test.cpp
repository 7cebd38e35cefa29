#include "engine/base/log.h"
#include "engine/base/resources.h"
#include "engine/draw/sprite.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/body.h"
#include "engine/scene/loop.h"
#include "engine/scene/motion.h"
#include "engine/scene/template.h"
#include "engine/scene/tree.h"
#include "engine/text/label.h"
#include "engine/ui/controls.h"

#include <gtest/gtest.h>

#include <unistd.h>

#include <filesystem>
#include <fstream>

using namespace engine;

namespace {

enum class Mood { Calm, Angry };
NAMES(Mood, Calm, Angry)

struct ViewTester : Behaviour {
  Node Muzzle;
  Ref<Sprite> Run;
  std::vector<Node> Parts;
  float speed = 1;
  Mood mood = Mood::Calm;
  vec4 tint{0};
  FIELDS(ViewTester, Muzzle, Run, Parts, speed, mood, tint)
};
SCRIPT(ViewTester)
struct SecondTester : Behaviour {
  std::string words;
  float speed = 0;
  FIELDS(SecondTester, words, speed)
};
SCRIPT(SecondTester)

// A game class may extend an engine class (RedLamp: Lamp) and replace it for the same XML tag, even if the game class
// is registered first.
struct Lamp : Component {
  int watts = 5;
  FIELDS(Lamp, watts)
};
struct RedLamp : Lamp {
  ~RedLamp() override { ++destroyedCount; }
  static inline int destroyedCount = 0;
  Node wire;
  FIELDS_AFTER(Lamp, RedLamp, wire)
};
KIND("testlamp", RedLamp)
KIND("testlamp", Lamp)
const int destroyedByRegistration = RedLamp::destroyedCount;

constexpr const char* kStyles = R"(<styles>
  <color name="ink" value="#2B2340"/>
  <color name="half" value="#FF000080"/>
  <style name="button" fill="#FFFFFF" border="4 ink" round="28" press="0.96" font="text" size="40" color="ink"/>
  <style name="green" extends="button" fill="#46C26B #2F9E52"/>
</styles>)";

struct TemplateTest : testing::Test {
  Node root = makeNode("Root", ui);
  std::vector<std::string> logLines;
  int logSinkId = addLogSink([this](Log, std::string_view line) { logLines.emplace_back(line); });

  TemplateTest() {
    logToConsole(false);
    Templates::defineStyles(kStyles);
  }
  ~TemplateTest() override {
    root.destroy();
    Loop::step(0);
    removeLogSink(logSinkId);
    logToConsole(true);
  }
  Node instantiate(const std::string& xml) {
    Templates::define("Test", xml);
    return cloneTemplate("Test", root);
  }
  std::string errors() {
    std::string all;
    for (const std::string& line : std::exchange(logLines, {})) all += line + "\n";
    return all;
  }
};

TEST_F(TemplateTest, AttributesSetFieldsAndReferences) {
  const Node view = instantiate(R"(
    <node script="ViewTester SecondTester" Muzzle="Body/Muzzle" Run="Run" Parts="Body|Run" speed="2.5" mood="angry"
          tint="half" words="hello there">
      <sheet name="Run" fps="12" loop="yes" lit="yes" scale="0.8 0.25" _Gray="1"/>
      <node name="Body" pos="0.35 0.1 -4" turn="90"><node name="Muzzle" active="no"/></node>
    </node>)");
  EXPECT_EQ(errors(), "");
  const Ref<ViewTester> script = view.get<ViewTester>();
  EXPECT_EQ(script->Muzzle, view.find("Body/Muzzle"));
  EXPECT_EQ(script->Run, view.find<Sprite>("Run"));
  EXPECT_EQ(script->Parts, (std::vector{view.find("Body"), view.find("Run")}));
  EXPECT_EQ(script->speed, 2.5f);
  EXPECT_EQ(script->mood, Mood::Angry);
  EXPECT_EQ(script->tint.x, 1);
  EXPECT_EQ(view.get<SecondTester>()->words, "hello there");
  EXPECT_EQ(view.get<SecondTester>()->speed, 0); // only the first script with such a field gets the value
  EXPECT_TRUE(script->Run->lit);
  EXPECT_EQ(script->Run->material.get(Prop::Fps), 12);
  EXPECT_EQ(script->Run->material.get(Prop::Gray), 1);
  EXPECT_EQ(view.find("Run").localScale(), vec3(0.8f, 0.25f, 1));
  EXPECT_FALSE(view.find("Body/Muzzle").active());
  EXPECT_EQ(view.find("Body").localPosition(), vec3(0.35f, 0.1f, -4));
}

TEST_F(TemplateTest, DestroyedClonesLeakNoNodes) {
  Templates::define("View", R"(<node script="ViewTester" Muzzle="Muzzle" Run="Run"><sheet name="Run"/>
                                <node name="Muzzle"><particles max="4"/></node></node>)");
  const Node prototype = Templates::prototype("View");
  Loop::step(0);
  const int before = tree.nodeCount();
  for (int frame = 0; frame < 3; ++frame) {
    for (int i = 0; i < 50; ++i) cloneTemplate("View", i % 2 ? world : root).destroy();
    EXPECT_EQ(tree.nodeCount(), before + 200);
    Loop::step(0.1f);
    EXPECT_EQ(tree.nodeCount(), before);
  }
  EXPECT_TRUE(prototype && !prototype.shown());
  EXPECT_EQ(errors(), "");
}

TEST_F(TemplateTest, PlacementAttributesSetRectangle) {
  root.addRect();
  root.setSize({1000, 2000});
  const struct {
    const char* attributes;
    vec2 centre, size;
  } cases[] = {
      {R"(w="100" h="50")", {0, 0}, {100, 50}},
      {R"(at="tr" x="-12" y="-7" w="96" h="96")", {500 - 12 - 48, 1000 - 7 - 48}, {96, 96}},
      {R"(at="b" y="10" w="100" h="50")", {0, -1000 + 10 + 25}, {100, 50}},
      {R"(at="top" h="110")", {0, 1000 - 55}, {1000, 110}},
      {R"(at="top" h="110" pad="10 0 30 0" y="-5")", {-10, 1000 - 60}, {960, 110}},
      {R"(at="left" w="80" x="4")", {-500 + 44, 0}, {80, 2000}},
      {R"(at="fill" pad="60 140 40 190")", {10, 25}, {900, 1670}},
      {R"(at="fill" pad="10" x="3")", {3, 0}, {980, 1980}},
      {R"(anchors="0 0.5 0.5 1" w="0" h="0")", {-250, 500}, {500, 1000}},
      {R"(at="tl" pivot="0.5 0.5" w="100" h="100")", {-450, 950}, {100, 100}},
  };
  for (const auto& c : cases)
    for (const char* tag : {"box", "button"}) {
      const Node node = instantiate("<" + std::string(tag) + " " + c.attributes + "/>");
      const vec2 centre = node.toWorld(vec3(node.rect().centre(), 0));
      EXPECT_EQ(node.size(), c.size) << c.attributes;
      EXPECT_EQ(centre, c.centre) << c.attributes << " " << tag;
    }
  EXPECT_EQ(errors(), "");
}

TEST_F(TemplateTest, StyleFillsMissingAttributes) {
  const Node node =
      instantiate(R"(<button style="green" round="5"><text name="Text" style="button" size="20"/></button>)");
  const Panel& panel = node.get<Image>()->panel;
  EXPECT_EQ(panel.radius, 5);
  EXPECT_EQ(panel.border, 4);
  EXPECT_NEAR(panel.fillBottom.y, 0x9E / 255.0f, 1e-6f);
  EXPECT_EQ(node.get<Image>()->color, vec4(1)); // the style's colour is for texts
  EXPECT_EQ(node.get<Button>()->press, 0.96f);
  EXPECT_EQ(node.find<Label>("Text")->size(), 20);
  EXPECT_NEAR(node.find<Label>("Text")->color.x, 0x2B / 255.0f, 1e-6f);
}

TEST_F(TemplateTest, RegistrationCreatesNoComponent) { EXPECT_EQ(destroyedByRegistration, 0); }

TEST_F(TemplateTest, DerivedClassReplacesEngineClass) {
  const Node node =
      instantiate(R"(<testlamp watts="60" wire="Wire"><body name="Wire" half="1 2" group="3"/></testlamp>)");
  EXPECT_EQ(errors(), "");
  EXPECT_EQ(node.get<Lamp>()->watts, 60);
  EXPECT_EQ(node.get<RedLamp>()->wire, node.find("Wire"));
  EXPECT_EQ(node.find<BodyShape>("Wire")->body().halfSize, vec2(1, 2));
}

TEST_F(TemplateTest, TemplatesExtendOtherTemplates) {
  Templates::define("Icon",
                    R"(<image name="Icon" w="50" h="50" round="3"><box name="A"><box name="B"/></box></image>)");
  Templates::define("Base", R"(<box w="10" h="10">
      <box name="Gone"/><box name="Slot" use="Icon" w="70" script="SecondTester" speed="3"/></box>)");
  const Node node = instantiate(R"(<box extends="Base" h="20">
      <box name="Gone" drop="yes"/><box name="Slot" round="9"><box name="A"><box name="C"/></box></box><box name="New"/>
      </box>)");
  EXPECT_EQ(errors(), "");
  EXPECT_EQ(node.size(), vec2(10, 20));
  EXPECT_EQ(node.childCount(), 2);
  const Node slot = node.find("Slot");
  EXPECT_EQ(slot.size(), vec2(70, 50));
  EXPECT_EQ(slot.get<Image>()->panel.radius, 9);
  EXPECT_EQ(slot.get<SecondTester>()->speed, 3);
  EXPECT_TRUE(slot.find("A/B") && slot.find("A/C"));
}

TEST_F(TemplateTest, ErrorsNameLineAndKeepRest) {
  const Node node = instantiate(R"(<box wrong="1"
      w="10" h="x">
    <blob name="Kept"/>
    <box script="ViewTester Nobody" speed="quick" Run="Away" style="none"
         at="middle" opacity="0.5"/>
    <box name="R" use="Test"/>
  </box>)");
  EXPECT_TRUE(node.find("Kept"));
  EXPECT_EQ(node.child(1).opacity(), 0.5f);
  EXPECT_EQ(node.child(1).get<ViewTester>()->speed, 1);
  const std::string all = errors();
  for (const char* line :
       {"Test:1: unknown attribute or value: wrong=\"1\"", "Test:1: invalid value: \"x\"", "Test:3: unknown tag: blob",
        "Test:4: unknown script: Nobody", "Test:4: invalid value for speed: \"quick\"",
        "Test:4: Run: no such node or component", "Test:4: unknown style: none",
        "Test:4: unknown value of the attribute at: middle", "Test:6: template reuses itself: Test"})
    EXPECT_NE(all.find(line), all.npos) << line << "\nin\n" << all;

  Templates::defineStyles("<styles>\n<style name='a' border='4 nite'/>\n<style name='b' extends='c'/></styles>");
  instantiate("<box style='a'/>");
  EXPECT_EQ(errors(), "styles:2: border: unknown color: nite\n"
                      "styles:3: extends an unknown style, which must be defined first: c\n");
  EXPECT_FALSE(instantiate("<box>\n<box></box>"));
  EXPECT_NE(errors().find("Test:"), std::string::npos);
  EXPECT_FALSE(cloneTemplate("Nowhere", root) || cloneTemplate("Nowhere", root));
  EXPECT_EQ(logLines.size(), 1u); // logged only once
}

TEST_F(TemplateTest, PlaysKeyframes) {
  const Node node = instantiate(R"(<node play="loop"><node name="A" keys-pos="0:0 0 0.5:10 0 1:10 5"/>
                             <node name="B" keys-opacity="0:0 0.2:1" keys-turn="0:0 1:90"/></node>)");
  EXPECT_EQ(errors(), "");
  const Node a = node.find("A"), b = node.find("B");
  EXPECT_EQ(b.opacity(), 0);
  const auto run = [](int frames) {
    for (int i = 0; i < frames; ++i) Loop::step(0.05f);
  };
  run(5);
  EXPECT_NEAR(a.localPosition().x, 5, 1e-3f);
  EXPECT_EQ(b.opacity(), 1);
  run(10);
  EXPECT_NEAR(a.localPosition().y, 2.5f, 1e-3f);
  EXPECT_NEAR(b.localAngles().z, 67.5f, 1e-2f);
  run(10);
  EXPECT_NEAR(a.localPosition().x, 5, 1e-2f);
  node.get<Motion>()->rewind();
  EXPECT_EQ(a.localPosition(), vec3(0));

  Loop::setTimeScale(0); // pauses the game, but not its windows
  const Node monster = cloneTemplate("Test", world);
  run(5);
  Loop::setTimeScale(1);
  EXPECT_NEAR(a.localPosition().x, 5, 1e-3f);
  EXPECT_EQ(monster.find("A").localPosition(), vec3(0));
  monster.destroy();
}

TEST_F(TemplateTest, ReloadsChangedFiles) {
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("vantor-templates-" + std::to_string(getpid()));
  const std::string before = Resources::folder();
  std::filesystem::create_directories(folder / "templates/UI");
  Resources::setFolder(folder.string());
  const auto write = [&](int width, int age) {
    std::ofstream(folder / "templates/UI/Box.xml") << "<box h='1' w='" << width << "'/>";
    std::filesystem::last_write_time(folder / "templates/UI/Box.xml",
                                     std::filesystem::file_time_type::clock::now() - std::chrono::seconds(age));
  };
  write(10, 100);
  EXPECT_EQ(cloneTemplate("UI/Box.prefab", root).width(), 10); // the extension is ignored
  Templates::reloadChanged();
  EXPECT_EQ(Templates::reloadChanged(), 0);
  write(20, 50);
  EXPECT_EQ(Templates::reloadChanged(), 1);
  EXPECT_EQ(cloneTemplate("UI/Box", root).width(), 20);
  EXPECT_EQ(Templates::list(), std::vector<std::string>{"UI/Box"});
  Resources::setFolder(before);
  std::filesystem::remove_all(folder);
}

TEST_F(TemplateTest, RecorderWritesExpectedTemplate) {
  const Node window = makeRecorder();
  window.find<Button>("Bg/BtnOk")->clicks.add([] {});
  window.find("Bg/BtnOk").get<Image>();
  window.find<Label>("Bg/BtnOk/Text")->setText("");
  window.find("Bg").get<SecondTester>()->speed = 1;
  window.find("Bg/List/Viewport/Content/First");
  EXPECT_EQ(skeleton(window), R"(<box>
  <box name="Bg" script="SecondTester">
    <button name="BtnOk">
      <text name="Text"/>
    </button>
    <scroll name="List">
      <box name="First"/>
    </scroll>
  </box>
</box>
)");
  window.destroy();
}

TEST_F(TemplateTest, ClosingSceneSparesKeptNodes) {
  Templates::define("Scenes/City", R"(<scene><node name="Map" script="SecondTester"/><box name="Hud"/></scene>)");
  const Node keeper = makeNode("Keeper", root);
  keeper.keepAcrossScenes();
  EXPECT_EQ(keeper.parent(), ui);
  bool opened = false, closed = false;
  launch([&]() -> Task<> {
    co_await openScene("Scenes/City");
    opened = true;
    co_await frames(1);
    co_await closeScene();
    closed = true;
  });
  EXPECT_FALSE(opened);
  Loop::step(0.1f);
  EXPECT_TRUE(opened);
  EXPECT_EQ(world.find("Map").parent(), world);
  EXPECT_EQ(ui.find("Hud").parent(), ui);
  for (int i = 0; i < 2; ++i) Loop::step(0.1f);
  EXPECT_TRUE(closed);
  EXPECT_FALSE(world.find("Map") || ui.find("Hud") || root);
  EXPECT_TRUE(keeper);
  keeper.destroy();
}

} // namespace
