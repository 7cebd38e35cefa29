// The one program and its textures, over OpenGL ES 3.
#include "engine/draw/gpu.h"

#include "engine/draw/program.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr int kLights = 16;

struct Pages { // one array texture
  GLuint texture = 0;
  int layers = 0, side = 0, levels = 1;
  GLenum format = GL_RGBA8;
};

struct State {
  bool running = false;
  GLuint program = 0, vertices = 0, buffer = 0;
  GLuint target = 0, targetTexture = 0;
  int width = 0, height = 0;
  GLint sight = 0, screen = 0, lightCount = 0, globalLight = 0, lightPlace = 0, lightColor = 0;
  Pages pictures{0, 0, Gpu::kPictureSide, Gpu::kPictureLevels, GL_RGBA8};
  Pages glyphs{0, 0, Gpu::kGlyphSide, 1, GL_R8};
  std::vector<uint8_t> smaller;
};
State gpu;
uint32_t started = 0;

GLuint compiled(GLenum kind, const char* text, std::string& error) {
  const GLuint shader = glCreateShader(kind);
  glShaderSource(shader, 1, &text, nullptr);
  glCompileShader(shader);
  GLint done = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
  if (!done) {
    char line[1000] = "";
    glGetShaderInfoLog(shader, sizeof line, nullptr, line);
    error = std::string("the drawing program does not compile: ") + line;
  }
  return shader;
}

// Room for so many layers; what the old texture held moves over.
void grow(Pages& pages, int layers) {
  if (!gpu.running || layers <= pages.layers) return;
  layers += pages.layers / 4; // growing again and again is dear
  GLuint fresh = 0;
  glGenTextures(1, &fresh);
  glBindTexture(GL_TEXTURE_2D_ARRAY, fresh);
  glTexStorage3D(GL_TEXTURE_2D_ARRAY, pages.levels, pages.format, pages.side, pages.side, layers);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, pages.levels > 1 ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  if (pages.texture) {
    GLuint reader = 0;
    glGenFramebuffers(1, &reader);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, reader);
    for (int layer = 0; layer < pages.layers; ++layer)
      for (int level = 0; level < pages.levels; ++level) {
        glFramebufferTextureLayer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, pages.texture, level, layer);
        const int side = pages.side >> level;
        glCopyTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, 0, 0, layer, 0, 0, side, side);
      }
    glBindFramebuffer(GL_READ_FRAMEBUFFER, gpu.target);
    glDeleteFramebuffers(1, &reader);
    glDeleteTextures(1, &pages.texture);
  }
  pages.texture = fresh;
  pages.layers = layers;
}

void makeTarget(int width, int height) {
  if (gpu.target && gpu.width == width && gpu.height == height) return;
  if (!gpu.target) glGenFramebuffers(1, &gpu.target);
  if (gpu.targetTexture) glDeleteTextures(1, &gpu.targetTexture);
  glGenTextures(1, &gpu.targetTexture);
  glBindTexture(GL_TEXTURE_2D, gpu.targetTexture);
  glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
  glBindFramebuffer(GL_FRAMEBUFFER, gpu.target);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, gpu.targetTexture, 0);
  gpu.width = width;
  gpu.height = height;
}

} // namespace

std::string Gpu::start() {
  gpu = {};
  ++started;
  if (epoxy_is_desktop_gl() || epoxy_gl_version() < 30) return "the graphics driver offers no OpenGL ES 3";
  std::string error;
  gpu.program = glCreateProgram();
  const GLuint vertex = compiled(GL_VERTEX_SHADER, kVertexProgram, error);
  const GLuint fragment = compiled(GL_FRAGMENT_SHADER, kFragmentProgram, error);
  glAttachShader(gpu.program, vertex);
  glAttachShader(gpu.program, fragment);
  glLinkProgram(gpu.program);
  glDeleteShader(vertex);
  glDeleteShader(fragment);
  GLint linked = 0;
  glGetProgramiv(gpu.program, GL_LINK_STATUS, &linked);
  if (!error.empty()) return error;
  if (!linked) return "the drawing program does not link";

  const auto uniform = [](const char* name) { return glGetUniformLocation(gpu.program, name); };
  gpu.sight = uniform("sight");
  gpu.screen = uniform("screen");
  gpu.lightCount = uniform("lightCount");
  gpu.globalLight = uniform("globalLight");
  gpu.lightPlace = uniform("lightPlace");
  gpu.lightColor = uniform("lightColor");
  glUseProgram(gpu.program);
  glUniform1i(uniform("pictures"), 0);
  glUniform1i(uniform("glyphs"), 1);

  glGenVertexArrays(1, &gpu.vertices);
  glGenBuffers(1, &gpu.buffer);
  glBindVertexArray(gpu.vertices);
  for (GLuint i = 0; i < 10; ++i) {
    glEnableVertexAttribArray(i);
    glVertexAttribDivisor(i, 1);
  }
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  gpu.running = true;
  pictureLayers(1);
  glyphLayers(1);
  return {};
}

uint32_t Gpu::starts() { return started; }
bool Gpu::running() { return gpu.running; }
bool Gpu::lost() { return gpu.running && !glIsProgram(gpu.program); }

void Gpu::stop() { gpu = {}; } // the driver frees everything with the context

void Gpu::pictureLayers(int count) { grow(gpu.pictures, count); }
void Gpu::glyphLayers(int count) { grow(gpu.glyphs, count); }

void Gpu::putPicture(int layer, int x, int y, int w, int h, const uint8_t* pixels) {
  if (!gpu.running) return;
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D_ARRAY, gpu.pictures.texture);
  for (int level = 0; level < kPictureLevels; ++level) {
    glTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, x, y, layer, w, h, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    x /= 2, y /= 2;
    // Written from front to back, so that one buffer can hold the source and the result.
    std::vector<uint8_t>& half = gpu.smaller;
    if (level == 0) half.resize(static_cast<std::size_t>(w) * h);
    const std::size_t row = static_cast<std::size_t>(w) * 4;
    std::size_t out = 0;
    for (int j = 0; j + 1 < h; j += 2)
      for (int i = 0; i + 1 < w; i += 2)
        for (int part = 0; part < 4; ++part) {
          const uint8_t* p = pixels + j * row + static_cast<std::size_t>(i) * 4 + part;
          half[out++] = static_cast<uint8_t>((p[0] + p[4] + p[row] + p[row + 4] + 2) / 4);
        }
    pixels = half.data();
    w /= 2, h /= 2;
  }
}

void Gpu::putGlyph(int layer, int x, int y, int w, int h, const uint8_t* coverage, int rowLength) {
  if (!gpu.running || w <= 0 || h <= 0) return;
  glActiveTexture(GL_TEXTURE1);
  glBindTexture(GL_TEXTURE_2D_ARRAY, gpu.glyphs.texture);
  glPixelStorei(GL_UNPACK_ROW_LENGTH, rowLength);
  glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, x, y, layer, w, h, 1, GL_RED, GL_UNSIGNED_BYTE, coverage);
  glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
}

void Gpu::begin(int width, int height, vec4 background) {
  if (!gpu.running) return;
  makeTarget(width, height);
  glBindFramebuffer(GL_FRAMEBUFFER, gpu.target);
  glViewport(0, 0, width, height);
  glClearColor(background.x, background.y, background.z, 1);
  glClear(GL_COLOR_BUFFER_BIT);
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glUseProgram(gpu.program);
  glBindVertexArray(gpu.vertices);
  glBindBuffer(GL_ARRAY_BUFFER, gpu.buffer);
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D_ARRAY, gpu.pictures.texture);
  glActiveTexture(GL_TEXTURE1);
  glBindTexture(GL_TEXTURE_2D_ARRAY, gpu.glyphs.texture);
}

void Gpu::draw(std::span<const Instance> instances, const Sight& sight, const LightSet& lights) {
  if (!gpu.running || instances.empty()) return;
  glUniform4f(gpu.sight, sight.centre.x, sight.centre.y, sight.half.x, sight.half.y);
  glUniform2f(gpu.screen, sight.screen.x, sight.screen.y);
  const int spots = static_cast<int>(std::min<std::size_t>(lights.spots.size(), kLights));
  glUniform1i(gpu.lightCount, lights.any ? spots : -1);
  if (lights.any) {
    glUniform3f(gpu.globalLight, lights.global.x, lights.global.y, lights.global.z);
    float places[kLights * 4], colors[kLights * 3];
    for (int i = 0; i < spots; ++i) {
      const LightSpot& spot = lights.spots[i];
      for (int k = 0; k < 4; ++k) places[i * 4 + k] = spot.place[k];
      for (int k = 0; k < 3; ++k) colors[i * 3 + k] = spot.color[k];
    }
    glUniform4fv(gpu.lightPlace, spots, places);
    glUniform3fv(gpu.lightColor, spots, colors);
  }

  glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(instances.size_bytes()), instances.data(), GL_STREAM_DRAW);
  const auto attribute = [](GLuint index, int parts, GLenum type, bool share, std::size_t offset) {
    glVertexAttribPointer(index, parts, type, share, sizeof(Instance), reinterpret_cast<const void*>(offset));
  };
  attribute(0, 4, GL_FLOAT, false, offsetof(Instance, origin));
  attribute(1, 4, GL_FLOAT, false, offsetof(Instance, up));
  attribute(2, 4, GL_FLOAT, false, offsetof(Instance, more));
  attribute(3, 2, GL_FLOAT, false, offsetof(Instance, fill));
  attribute(4, 4, GL_UNSIGNED_SHORT, false, offsetof(Instance, cell));
  attribute(5, 4, GL_SHORT, false, offsetof(Instance, clip));
  attribute(6, 4, GL_UNSIGNED_BYTE, true, offsetof(Instance, color));
  attribute(7, 4, GL_UNSIGNED_BYTE, true, offsetof(Instance, color2));
  attribute(8, 4, GL_UNSIGNED_BYTE, true, offsetof(Instance, color3));
  glVertexAttribIPointer(9, 4, GL_UNSIGNED_BYTE, sizeof(Instance),
                         reinterpret_cast<const void*>(offsetof(Instance, page)));
  glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, static_cast<GLsizei>(instances.size()));
}

void Gpu::end(int windowWidth, int windowHeight) {
  if (!gpu.running) return;
  glBindFramebuffer(GL_READ_FRAMEBUFFER, gpu.target);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
  const bool same = windowWidth == gpu.width && windowHeight == gpu.height;
  glBlitFramebuffer(0, 0, gpu.width, gpu.height, 0, 0, windowWidth, windowHeight, GL_COLOR_BUFFER_BIT,
                    same ? GL_NEAREST : GL_LINEAR);
}

std::vector<uint8_t> Gpu::read(int width, int height) {
  std::vector<uint8_t> pixels(static_cast<std::size_t>(width) * height * 4);
  if (!gpu.running) return pixels;
  glBindFramebuffer(GL_FRAMEBUFFER, gpu.target);
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
  const std::size_t row = static_cast<std::size_t>(width) * 4;
  for (int top = 0, foot = height - 1; top < foot; ++top, --foot)
    std::swap_ranges(pixels.begin() + top * row, pixels.begin() + (top + 1) * row, pixels.begin() + foot * row);
  return pixels;
}

} // namespace engine
