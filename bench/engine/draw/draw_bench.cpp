// Measures the sorting of the sprite list and the number of draw calls. Also checks that frames without new content
// allocate no memory and lay out no texts.
#include "bench/goals.h"
#include "engine/base/random.h"
#include "engine/device/device.h"
#include "engine/draw/camera.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/effects.h"
#include "engine/draw/renderer.h"
#include "engine/scene/loop.h"
#include "engine/text/label.h"

#include <filesystem>
#include <fstream>

using namespace engine;

extern std::size_t allocations; // defined in allocations.cpp

namespace {

void openDevice() {
  const auto folder = std::filesystem::temp_directory_path() / "vantor-bench-draw";
  std::filesystem::create_directories(folder / "atlas");
  std::filesystem::create_directories(folder / "fonts");
  std::ofstream(folder / "atlas" / "a.atlas") << "dream 0 0 0 512 256 4 2 0 0 0 0 0.5 0.5 100\n";
  std::ofstream(folder / "fonts" / "fonts.txt") << "Noto text Noto\n";
  if (!std::filesystem::exists(folder / "fonts" / "Noto.ttf"))
    std::filesystem::create_symlink("/usr/share/fonts/truetype/noto/NotoSans-Bold.ttf", folder / "fonts" / "Noto.ttf");
  device().open({.backEnd = BackEnd::Null, .contentFolder = folder});
}

Ref<Sprite> addSprite(Node parent) {
  const Ref<Sprite> sprite = makeNode("part", parent).add<Sprite>();
  sprite->setPicture("a/dream");
  sprite->material.set(Prop::Fps, 12);
  sprite->material.set(Prop::IsLoop, 1);
  return sprite;
}

// Node trees with some sprites each, as for monsters, spread over the screen and slightly beyond its borders.
struct Crowd {
  std::vector<Node> views;

  Crowd(int count, int spritesPerView) {
    openDevice();
    makeNode("camera", world).add<Camera>()->half = 10;
    Random random = Random::seeded(3);
    for (int i = 0; i < count; ++i) {
      const Node view = makeNode("view", world);
      view.setLocalPosition({random.range(-5.2f, 5.2f), random.range(-10.4f, 10.4f), random.range(1.0f, 9.0f)});
      for (int part = 0; part < spritesPerView; ++part) addSprite(view);
      views.push_back(view);
    }
  }
  ~Crowd() {
    for (const Node root : {world, ui})
      for (Node child = root.firstChild(); child; child = child.next()) child.destroy();
    Loop::step(0);
  }
};

// Collects, sorts and draws 3000 sprites.
void sortedList(benchmark::State& state) {
  const Crowd crowd(1000, 3);
  for (auto _ : state) drawFrame();
}
BENCHMARK(sortedList);

// Baseline: computes the same 3000 records for the GPU in a plain loop.
void plainList(benchmark::State& state) {
  struct Source {
    Transform transform;
    Instance instance;
  };
  std::vector<Source> sources(3000);
  std::vector<Instance> list(3000);
  for (auto _ : state) {
    for (std::size_t i = 0; i < sources.size(); ++i) {
      const Transform& transform = sources[i].transform;
      Instance& instance = list[i];
      instance = sources[i].instance;
      instance.right = vec2(transform.x) * 1.28f;
      instance.up = vec2(transform.y) * 1.28f;
      instance.origin = vec2(transform.origin) - (instance.right + instance.up) * 0.5f;
    }
    benchmark::ClobberMemory();
  }
}
BENCHMARK(plainList);

// 600 monsters, 600 bullets, 400 effects and a window full of panels and texts.
struct Battle : Crowd {
  Battle() : Crowd(600, 3) {
    for (int i = 0; i < 600; ++i) addSprite(world);
    for (int i = 0; i < 400; ++i) makeNode("effect", world).add<Particles>()->rate = 10;
    for (int i = 0; i < 50; ++i) {
      const Node panel = makeNode("panel", ui);
      panel.addRect();
      panel.setSize({300, 100});
      panel.add<Image>()->panel.fill = vec4(1);
      const Node text = makeNode("text", panel);
      text.addRect();
      text.setSize({300, 100});
      text.add<Label>()->setText("0123456789");
    }
    for (int i = 0; i < 120; ++i) Loop::step(1 / 60.0f);
  }
};

// Counts the draw calls of a frame.
void battleDraws(benchmark::State& state) {
  const Battle battle;
  for (auto _ : state) Loop::step(1 / 60.0f);
  state.counters["count"] = drawCounters().drawCalls;
}
BENCHMARK(battleDraws);

// Counts the memory allocations in frames without new content.
void steadyAllocations(benchmark::State& state) {
  const Battle battle;
  std::size_t allocationsBefore = 0, allocationCount = 0;
  for (auto _ : state) {
    allocationsBefore = allocations;
    Loop::step(1 / 60.0f);
    allocationCount += allocations - allocationsBefore;
  }
  state.counters["count"] = static_cast<double>(allocationCount);
}
BENCHMARK(steadyAllocations);

// Counts the texts that are laid out or shaped in frames without new content.
void steadyTexts(benchmark::State& state) {
  const Battle battle;
  const TextCounters before = textCounters();
  for (auto _ : state) Loop::step(1 / 60.0f);
  state.counters["count"] =
      static_cast<double>(textCounters().layouts + textCounters().shaped - before.layouts - before.shaped);
}
BENCHMARK(steadyTexts);

} // namespace

GOALS({"sprite-list", "sortedList", "plainList", 4}, {"draw-calls", "battleDraws", "", 8},
      {"steady-allocations", "steadyAllocations", "", 0}, {"steady-texts", "steadyTexts", "", 0})
