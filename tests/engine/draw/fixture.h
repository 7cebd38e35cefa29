// Fixture for rendering tests: a content folder with simple pictures, a device that draws them, and the rendered
// colours.
#pragma once

#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/draw/atlas.h"
#include "engine/draw/camera.h"
#include "engine/draw/gpu.h"
#include "engine/draw/renderer.h"
#include "engine/draw/sprite.h"
#include "engine/scene/loop.h"
#include "testkit/temp_folder.h"

#include <gtest/gtest.h>
#include <png.h>

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

namespace drawing {

using namespace engine;

struct Color {
  int r = 0, g = 0, b = 0, a = 255;
  friend bool operator==(const Color&, const Color&) = default;
  friend std::ostream& operator<<(std::ostream& out, const Color& c) {
    return out << '(' << c.r << ' ' << c.g << ' ' << c.b << ' ' << c.a << ')';
  }
};
constexpr Color kRed{255, 0, 0}, kGreen{0, 255, 0}, kBlue{0, 0, 255}, kWhite{255, 255, 255}, kBlack{0, 0, 0};

inline void writePng(const std::filesystem::path& file, int w, int h, auto&& colorAt) {
  std::vector<uint8_t> pixels;
  for (int y = 0; y < h; ++y)
    for (int x = 0; x < w; ++x) {
      const Color c = colorAt(x, y);
      for (const int channel : {c.r, c.g, c.b, c.a}) pixels.push_back(static_cast<uint8_t>(channel));
    }
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = static_cast<png_uint_32>(w);
  image.height = static_cast<png_uint_32>(h);
  image.format = PNG_FORMAT_RGBA;
  png_image_write_to_file(&image, file.c_str(), 0, pixels.data(), 0, nullptr);
}

// Creates the test pictures. "t/cells": a sheet of 2 x 2 cells of 16 pixels, red and green above blue and white.
// "t/ball": a white disc of 16 pixels in a cell of 32. "t/frame": white with red corners of 8 pixels. "t/lost": a
// picture whose page is damaged.
inline std::filesystem::path contentFolder() {
  static const TempFolder temporary("vantor-draw");
  static const std::filesystem::path folder = [] {
    const std::filesystem::path& folder = temporary.path;
    std::filesystem::create_directories(folder / "atlas");
    std::ofstream(folder / "atlas" / "t.atlas") << "# name page x y w h columns rows border pivot unit\n"
                                                   "cells 0 0 0 32 32 2 2 0 0 0 0 0.5 0.5 16\n"
                                                   "ball 0 32 0 32 32 1 1 0 0 0 0 0.5 0.5 32\n"
                                                   "frame 0 0 32 32 32 1 1 8 8 8 8 0.5 0.5 1\n"
                                                   "lost 1 0 0 16 16 1 1 0 0 0 0 0.5 0.5 16\n"
                                                   "broken 0 0 0\n";
    writePng(folder / "atlas" / "t-0.png", 64, 64, [](int x, int y) {
      if (x < 32 && y < 32) return x < 16 ? (y < 16 ? kRed : kBlue) : (y < 16 ? kGreen : kWhite);
      if (y < 32) return (x - 47.5) * (x - 47.5) + (y - 15.5) * (y - 15.5) < 64 ? kWhite : Color{0, 0, 0, 0};
      const int u = x, v = y - 32;
      if (x >= 32) return Color{0, 0, 0, 0};
      return (u < 8 || u >= 24) && (v < 8 || v >= 24) ? kRed : kWhite;
    });
    std::ofstream(folder / "atlas" / "t-1.png") << "no picture";
    return folder;
  }();
  return folder;
}

struct RenderFixture : testing::Test {
  explicit RenderFixture(BackEnd backEnd = BackEnd::Null, int width = 100, int height = 200) {
    DeviceSettings settings;
    settings.backEnd = backEnd;
    settings.contentFolder = contentFolder();
    dropAtlases();
    logSinkId = addLogSink([this](Log level, std::string_view text) {
      if (level != Log::Info) logLines.emplace_back(text);
    });
    logToConsole(false);
    // All tests share one context, because creating one is slow and leaks a little memory in the driver.
    if (device().backEnd != backEnd || device().contentFolder != contentFolder()) {
      EXPECT_EQ(device().open(settings), "");
    }
    device().info.width = width;
    device().info.height = height;
    UiCamera::setHalfHeight(static_cast<float>(height) / 2); // a canvas unit is a pixel
    camera = makeNode("camera", world);
    camera.setLocalPosition({0, 0, -10});
    camera.add<Camera>()->half = static_cast<float>(height) / 32; // a unit is 16 pixels
  }
  ~RenderFixture() override {
    for (const Node root : {world, ui})
      for (Node child = root.firstChild(); child; child = child.next()) child.destroy();
    Loop::step(0);
    removeLogSink(logSinkId);
    logToConsole(true);
  }

  Ref<Sprite> sprite(std::string_view picture, vec3 at = vec3(0), Node parent = world) {
    const Node node = makeNode(picture, parent);
    node.setLocalPosition(at);
    const Ref<Sprite> sprite = node.add<Sprite>();
    sprite->setPicture(picture);
    return sprite;
  }
  Ref<Image> panel(std::string_view name, vec2 at, vec2 size, vec4 fill, Node parent = ui) {
    const Node node = makeNode(name, parent);
    node.addRect();
    node.setSize(size);
    node.setAnchoredPosition(at);
    const Ref<Image> image = node.add<Image>();
    image->panel.fill = image->panel.fillBottom = fill;
    return image;
  }
  void frame(float seconds = 0) {
    Loop::step(seconds);
    pixels.clear();
  }
  // Returns the rendered colour at a point, in pixels from the middle of the screen.
  Color colorAt(int x, int y) {
    const int w = device().info.width, h = device().info.height;
    if (pixels.empty()) pixels = Gpu::readPixels(w, h);
    const std::size_t i = (static_cast<std::size_t>(h / 2 - 1 - y) * w + w / 2 + x) * 4;
    return {pixels.at(i), pixels.at(i + 1), pixels.at(i + 2)};
  }
  std::string drawnNames() const { // names of the drawn nodes, in drawing order
    std::string names;
    for (const DrawnItem& item : drawnItems()) names += (names.empty() ? "" : " ") + item.node.name();
    return names;
  }

  Node camera;
  std::vector<std::string> logLines;
  int logSinkId = 0;
  std::vector<uint8_t> pixels;
};

} // namespace drawing
