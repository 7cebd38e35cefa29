/*
 * Draws batches of instances as four-vertex strips with one shader program into an off-screen
 * texture, which is then copied to the window. The names of the OpenGL objects are in one shared
 * state that `start` fills and `stop` clears. Uploads and page copies change texture and
 * framebuffer bindings, so they belong before `begin`, which binds everything again that `draw`
 * relies on. The render target keeps its image after `end`, so `readPixels` can still read it
 * then.
 */
#include "engine/draw/gpu.h"

#include "engine/draw/shaders.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

// Size of the arrays that `draw` fills on the stack. Point lights after the first 16 of a frame
// are left out.
constexpr int kMaxLights = 16;

struct Program {
  GLuint id = 0;
  GLint viewRect = 0, screen = 0, lightCount = 0, globalLight = 0, lightArea = 0, lightColor = 0;
};

// The name 0 means that an object does not exist yet, which `ensureRenderTarget` relies on. Width
// and height are those of `targetTexture`, not of the window.
struct State {
  bool running = false;
  Program program;
  GLuint vertexArray = 0, instanceBuffer = 0;
  GLuint renderTarget = 0, targetTexture = 0;
  int width = 0, height = 0;
  GLuint pictures = 0, glyphs = 0;
};
State gpu;
// Kept outside `State`, because assigning an empty state in `start` or `stop` would reset it.
// Failed starts count too.
uint32_t startCount = 0;

// Returns the shader even if it failed to compile, and reports the failure only through `error`. A
// later failure replaces the message of an earlier one.
GLuint compileShader(GLenum kind, const char* source, std::string& error) {
  const GLuint shader = glCreateShader(kind);
  glShaderSource(shader, 1, &source, nullptr);
  glCompileShader(shader);
  GLint succeeded = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &succeeded);
  if (!succeeded) {
    char message[1000] = "";
    glGetShaderInfoLog(shader, sizeof message, nullptr, message);
    error = std::string("shader compilation failed: ") + message;
  }
  return shader;
}

Program linkProgram(std::string& error) {
  Program program;
  program.id = glCreateProgram();
  const GLuint vertex = compileShader(GL_VERTEX_SHADER, kVertexShader, error);
  const GLuint fragment = compileShader(GL_FRAGMENT_SHADER, kFragmentShader, error);
  glAttachShader(program.id, vertex);
  glAttachShader(program.id, fragment);
  glLinkProgram(program.id);
  // The program still has the shaders attached, so OpenGL only marks them here and frees them
  // together with the program.
  glDeleteShader(vertex);
  glDeleteShader(fragment);
  GLint succeeded = 0;
  glGetProgramiv(program.id, GL_LINK_STATUS, &succeeded);
  // A shader that did not compile also makes linking fail. Its message says more, so it is kept.
  if (!succeeded && error.empty()) error = "shader linking failed";

  const auto uniform = [&](const char* name) { return glGetUniformLocation(program.id, name); };
  program.viewRect = uniform("viewRect");
  program.screen = uniform("screen");
  program.lightCount = uniform("lightCount");
  program.globalLight = uniform("globalLight");
  program.lightArea = uniform("lightArea");
  program.lightColor = uniform("lightColor");
  // `glUniform1i` writes to the program in use, so this has to come before the two sampler units
  // are set. Units 0 and 1 must match the `glActiveTexture` calls in the uploads and in `begin`.
  glUseProgram(program.id);
  glUniform1i(uniform("pictures"), 0);
  glUniform1i(uniform("glyphs"), 1);
  return program;
}

GLuint arrayTexture(int levels, GLenum format, int side, int layers) {
  GLuint texture = 0;
  glGenTextures(1, &texture);
  glBindTexture(GL_TEXTURE_2D_ARRAY, texture);
  glTexStorage3D(GL_TEXTURE_2D_ARRAY, levels, format, side, side, layers);
  // A filter that reads mip levels is chosen only for textures that have them: pictures with 3
  // levels blend between levels, glyphs with 1 level do not.
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, levels > 1 ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  return texture;
}

// Does nothing while the size stays the same. The storage made by `glTexStorage2D` can't be
// resized, so a new size needs a new texture, while the framebuffer object is kept and gets the
// new attachment.
void ensureRenderTarget(int width, int height) {
  if (gpu.renderTarget && gpu.width == width && gpu.height == height) return;
  if (!gpu.renderTarget) glGenFramebuffers(1, &gpu.renderTarget);
  if (gpu.targetTexture) glDeleteTextures(1, &gpu.targetTexture);
  glGenTextures(1, &gpu.targetTexture);
  glBindTexture(GL_TEXTURE_2D, gpu.targetTexture);
  glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
  glBindFramebuffer(GL_FRAMEBUFFER, gpu.renderTarget);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, gpu.targetTexture, 0);
  gpu.width = width;
  gpu.height = height;
}

} // namespace

std::string Gpu::start() {
  // Forgets the old names without deleting them. They belong to an earlier context, and in the new
  // one the same numbers could denote other objects.
  gpu = {};
  ++startCount;
  if (epoxy_is_desktop_gl() || epoxy_gl_version() < 30) return "OpenGL ES 3 is not available";
  std::string error;
  gpu.program = linkProgram(error);
  if (!error.empty()) return error;

  glGenVertexArrays(1, &gpu.vertexArray);
  glGenBuffers(1, &gpu.instanceBuffer);
  glBindVertexArray(gpu.vertexArray);
  // A divisor of 1 advances the attributes once per instance, so the four vertices of a strip get
  // the same values and differ only in `gl_VertexID`. The indices 0 to 9 are those that `draw`
  // describes.
  for (GLuint i = 0; i < 10; ++i) {
    glEnableVertexAttribArray(i);
    glVertexAttribDivisor(i, 1);
  }
  // Rows of pixels are tightly packed in main memory, for uploads as well as for `readPixels`. The
  // default alignment of 4 would expect padding after rows of one-byte texels whose width is not a
  // multiple of 4.
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  gpu.glyphs = arrayTexture(1, GL_R8, kGlyphSide, kGlyphLayers);
  gpu.pictures = arrayTexture(kPictureLevels, GL_RGBA8, kPictureSide, kPictureLayers);
  // Has to be set before the test drawing below, since `begin` and `draw` return at once while it
  // is false.
  gpu.running = true;
  // Drivers finish compiling a shader when it first draws. Drawing here avoids that delay during the game.
  begin(4, 4, vec4(0));
  const Instance emptyInstance{};
  draw({&emptyInstance, 1}, {}, {});
  return {};
}

uint32_t Gpu::contextGeneration() { return startCount; }
bool Gpu::running() { return gpu.running; }
// A name that the current context does not know is not a program, which reveals the loss. After a
// failed `start` this is false, because nothing was running.
bool Gpu::contextLost() { return gpu.running && !glIsProgram(gpu.program.id); }

void Gpu::stop() { gpu = {}; } // destroying the context frees all its objects

void Gpu::uploadPicture(int layer, int x, int y, int w, int h, const uint8_t* mipLevels) {
  if (!gpu.running) return;
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D_ARRAY, gpu.pictures);
  // Position and size are halved for each level, down to a quarter, which stays exact for
  // multiples of 4. A page of 64 x 32 takes 8192, 2048 and 512 bytes. The pointer moves on in the
  // loop body, before the size is halved for the next level.
  for (int level = 0; level < kPictureLevels; ++level, x /= 2, y /= 2, w /= 2, h /= 2) {
    glTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, x, y, layer, w, h, 1, GL_RGBA, GL_UNSIGNED_BYTE, mipLevels);
    mipLevels += static_cast<std::size_t>(w) * h * 4;
  }
}

void Gpu::copyPicture(int fromLayer, int fromX, int fromY, int toLayer, int toX, int toY, int w, int h) {
  if (!gpu.running) return;
  GLuint buffers[2]; // the copy reads from the first and writes to the second
  glGenFramebuffers(2, buffers);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, buffers[0]);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, buffers[1]);
  for (int level = 0; level < kPictureLevels; ++level) {
    const auto attach = [&](GLenum target, int layer) {
      glFramebufferTextureLayer(target, GL_COLOR_ATTACHMENT0, gpu.pictures, level, layer);
    };
    attach(GL_READ_FRAMEBUFFER, fromLayer);
    attach(GL_DRAW_FRAMEBUFFER, toLayer);
    // Shifting both corners gives the same rectangle in the smaller level: x = 12 and w = 20 cover
    // 12 to 32 in level 0 and 3 to 8 in level 2. Both sides have equal size, so texels are copied
    // unchanged.
    glBlitFramebuffer(fromX >> level, fromY >> level, (fromX + w) >> level, (fromY + h) >> level, toX >> level,
                      toY >> level, (toX + w) >> level, (toY + h) >> level, GL_COLOR_BUFFER_BIT, GL_NEAREST);
  }
  // Deleting a bound framebuffer sets its binding back to 0, the window. Drawing into the render
  // target needs another `begin` after this.
  glDeleteFramebuffers(2, buffers);
}

void Gpu::uploadGlyphs(int layer, int y, int rows, const uint8_t* coverage) {
  if (!gpu.running) return;
  glActiveTexture(GL_TEXTURE1);
  glBindTexture(GL_TEXTURE_2D_ARRAY, gpu.glyphs);
  // Replaces the full width of the layer, so `coverage` must hold `kGlyphSide` bytes for each of
  // the rows.
  glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, 0, y, layer, kGlyphSide, rows, 1, GL_RED, GL_UNSIGNED_BYTE, coverage);
}

void Gpu::begin(int width, int height, vec4 background) {
  if (!gpu.running) return;
  ensureRenderTarget(width, height);
  glBindFramebuffer(GL_FRAMEBUFFER, gpu.renderTarget);
  glViewport(0, 0, width, height);
  // The target is cleared to opaque; the fourth component of `background` is ignored.
  glClearColor(background.x, background.y, background.z, 1);
  glClear(GL_COLOR_BUFFER_BIT);
  glEnable(GL_BLEND);
  // Colours are premultiplied by their alpha, so the source is added without multiplying it again.
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glBindVertexArray(gpu.vertexArray);
  glBindBuffer(GL_ARRAY_BUFFER, gpu.instanceBuffer);
  glUseProgram(gpu.program.id);
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D_ARRAY, gpu.pictures);
  glActiveTexture(GL_TEXTURE1);
  glBindTexture(GL_TEXTURE_2D_ARRAY, gpu.glyphs);
}

void Gpu::draw(std::span<const Instance> instances, const ViewRect& viewRect, const LightSet& lights) {
  if (!gpu.running || instances.empty()) return;
  const Program& program = gpu.program;
  glUniform4f(program.viewRect, viewRect.centre.x, viewRect.centre.y, viewRect.half.x, viewRect.half.y);
  glUniform2f(program.screen, viewRect.screen.x, viewRect.screen.y);
  const int count = static_cast<int>(std::min<std::size_t>(lights.points.size(), kMaxLights));
  // -1 stands for no lighting at all, while 0 means that only the global light counts.
  glUniform1i(program.lightCount, lights.anyLights ? count : -1);
  if (lights.anyLights) {
    glUniform3f(program.globalLight, lights.global.x, lights.global.y, lights.global.z);
    float areas[kMaxLights * 4], colors[kMaxLights * 3];
    for (int i = 0; i < count; ++i) {
      const PointLight& light = lights.points[i];
      // Packs the lights without gaps, as the uniform arrays expect: light 2 starts at index 8 in
      // `areas` and at index 6 in `colors`. The fourth component of a colour is not sent.
      for (int k = 0; k < 4; ++k) areas[i * 4 + k] = light.area[k];
      for (int k = 0; k < 3; ++k) colors[i * 3 + k] = light.color[k];
    }
    glUniform4fv(program.lightArea, count, areas);
    glUniform3fv(program.lightColor, count, colors);
  }

  // Replaces the whole buffer store, so earlier draws of the same frame keep the data they were
  // issued with. The attribute pointers below refer to the buffer that `begin` has bound.
  glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(instances.size_bytes()), instances.data(), GL_STREAM_DRAW);
  const auto attribute = [](GLuint index, int components, GLenum type, bool normalized, std::size_t offset) {
    glVertexAttribPointer(index, components, type, normalized, sizeof(Instance), reinterpret_cast<const void*>(offset));
  };
  attribute(0, 4, GL_FLOAT, false, offsetof(Instance, origin));
  attribute(1, 4, GL_FLOAT, false, offsetof(Instance, up));
  attribute(2, 4, GL_FLOAT, false, offsetof(Instance, params));
  attribute(3, 2, GL_FLOAT, false, offsetof(Instance, fill));
  attribute(4, 4, GL_UNSIGNED_SHORT, false, offsetof(Instance, cell));
  attribute(5, 4, GL_SHORT, false, offsetof(Instance, clip));
  // Normalized bytes reach the shader as 0 to 1, so 255 becomes 1. The shorts above keep their
  // numeric value, such as 300 as 300.0.
  attribute(6, 4, GL_UNSIGNED_BYTE, true, offsetof(Instance, color));
  attribute(7, 4, GL_UNSIGNED_BYTE, true, offsetof(Instance, color2));
  attribute(8, 4, GL_UNSIGNED_BYTE, true, offsetof(Instance, color3));
  glVertexAttribIPointer(9, 4, GL_UNSIGNED_BYTE, sizeof(Instance),
                         reinterpret_cast<const void*>(offsetof(Instance, page)));
  glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, static_cast<GLsizei>(instances.size()));
}

void Gpu::end(int windowWidth, int windowHeight) {
  if (!gpu.running) return;
  glBindFramebuffer(GL_READ_FRAMEBUFFER, gpu.renderTarget);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
  const bool sameSize = windowWidth == gpu.width && windowHeight == gpu.height;
  // With equal sizes each pixel is copied as it is. Otherwise the image is stretched to the window
  // and smoothed, without keeping its proportions.
  glBlitFramebuffer(0, 0, gpu.width, gpu.height, 0, 0, windowWidth, windowHeight, GL_COLOR_BUFFER_BIT,
                    sameSize ? GL_NEAREST : GL_LINEAR);
}

std::vector<uint8_t> Gpu::readPixels(int width, int height) {
  std::vector<uint8_t> pixels(static_cast<std::size_t>(width) * height * 4);
  // The vector is already filled with zeros, so without a context the caller gets a transparent
  // black image of the requested size.
  if (!gpu.running) return pixels;
  glBindFramebuffer(GL_FRAMEBUFFER, gpu.renderTarget);
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
  const std::size_t rowBytes = static_cast<std::size_t>(width) * 4;
  // OpenGL delivers the bottom row first, so rows are swapped from both ends inwards. With 5 rows,
  // 0 and 4 then 1 and 3 change places, and row 2 stays.
  for (int top = 0, bottom = height - 1; top < bottom; ++top, --bottom)
    std::swap_ranges(pixels.begin() + top * rowBytes, pixels.begin() + (top + 1) * rowBytes,
                     pixels.begin() + bottom * rowBytes);
  return pixels;
}

} // namespace engine
