// Compares creating and destroying a list row with parsing its template, and measures idle scripts.
#include "bench/goals.h"
#include "engine/draw/sprite.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/loop.h"
#include "engine/scene/template.h"
#include "engine/scene/tree.h"
#include "engine/text/label.h"
#include "engine/ui/controls.h"

#include <pugixml.hpp>

#include <string>

using namespace engine;

namespace {

// A row of the task list, 25 nodes.
const std::string kRow = R"(<image name="Task" w="960" h="180" round="24" fill="#FFFFFF">
  <image name="Icon" at="l" x="24" w="132" h="132" round="20" fill="#2B2340">
    <image name="Picture" at="fill" pad="12"/>
    <image name="Frame" at="fill" pad="4" round="16" border="4 #FFFFFF"/>
    <text name="Count" at="br" x="-8" y="4" w="120" h="40" size="30"/>
  </image>
  <text name="Title" at="tl" x="180" y="-24" w="420" h="48" size="36"/>
  <text name="Desc" at="tl" x="180" y="-76" w="420" h="40" size="28"/>
  <image name="Bar" at="bl" x="180" y="24" w="420" h="32" round="16" fill="#2B2340">
    <image name="Fill" at="left" w="200" round="16" fill="#46C26B"/>
    <text name="Text" at="fill" size="24"/>
  </image>
  <box name="Rewards" at="r" x="-250" w="130" h="130">
    <image name="First" at="t" w="60" h="60"><text name="Text" at="fill" size="20"/></image>
    <image name="Second" at="b" w="60" h="60"><text name="Text" at="fill" size="20"/></image>
  </box>
  <button name="BtnGet" at="r" x="-24" w="200" h="96" round="28" fill="#46C26B">
    <text name="Text" at="fill" size="34"/>
  </button>
  <button name="BtnGo" at="r" x="-24" w="200" h="96" round="28" fill="#3A7BD5">
    <text name="Text" at="fill" size="34"/>
  </button>
  <box name="Done" at="r" x="-24" w="200" h="96" active="no">
    <image name="Check" w="72" h="72"/>
    <text name="Text" at="b" w="200" h="30" size="24"/>
  </box>
  <image name="Red" at="tr" w="32" h="32" round="16" fill="#E5484D" active="no"/>
</image>)";

// Creates a list row from its template and destroys it.
void makeAndEndRow(benchmark::State& state) {
  Templates::define("Row", kRow);
  // Requested before the timed loop, so that any work for the first request of the prototype is
  // not measured.
  const Node prototype = Templates::prototype("Row"), list = makeNode("List", ui);
  for (auto _ : state) {
    cloneTemplate("Row", list).destroy();
    // Part of the timed work: each row is dealt with in the iteration that created it, instead of
    // rows piling up in the queue.
    tree.destroyQueued();
  }
  // This benchmark runs no layout, so layout time is not in the result. Emptying the queue keeps
  // leftover entries away from the frames of later benchmarks.
  tree.layoutQueue.clear();
  (void)prototype;
}
BENCHMARK(makeAndEndRow);

// Baseline: only parses the XML of the row.
void readRow(benchmark::State& state) {
  for (auto _ : state) {
    // The document lives for one iteration, so allocating and freeing its nodes is measured too.
    // load_buffer works on a copy and leaves kRow unchanged for the next iteration.
    pugi::xml_document document;
    benchmark::DoNotOptimize(document.load_buffer(kRow.data(), kRow.size()));
  }
}
BENCHMARK(readRow);

// Does not override update, in contrast to Busy, so the two show what a script costs with and
// without work of its own in a frame.
struct Idle : Behaviour {};
struct Busy : Behaviour {
  int frames = 0;
  void update(float) override { ++frames; }
};

// Measures a frame with 1000 scripts of this class.
template<class Script> void frames(benchmark::State& state) {
  const Node root = makeNode("Scripts", world);
  for (int i = 0; i < 1000; ++i) makeNode("Script", root).add<Script>();
  // An untimed first frame, so that work done once for 1000 new scripts does not count.
  Loop::step(0);
  for (auto _ : state) Loop::step(0);
  root.destroy();
  // Runs a frame after the destruction, so that the scripts do not burden the benchmarks that
  // follow.
  Loop::step(0);
}
// A tag for the baseline. Its specialization runs the same empty frame without adding scripts, and
// must be declared before noScripts uses it.
struct None {};
template<> void frames<None>(benchmark::State& state) {
  for (auto _ : state) Loop::step(0);
}
void idleScripts(benchmark::State& state) { frames<Idle>(state); }
void busyScripts(benchmark::State& state) { frames<Busy>(state); }
void noScripts(benchmark::State& state) { frames<None>(state); }
BENCHMARK(idleScripts);
BENCHMARK(busyScripts);
BENCHMARK(noScripts);

} // namespace

// The last number limits the ratio to the baseline: if a frame without scripts takes 10 µs, one
// with 1000 idle scripts may take 15 µs.
GOALS({"list-row", "makeAndEndRow", "readRow", 2}, {"idle-scripts", "idleScripts", "noScripts", 1.5})
