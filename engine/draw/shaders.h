// The shaders, in GLSL ES 3.
#pragma once

namespace engine {

// Draws one quad per instance. `Instance` explains the attributes.
inline constexpr const char* kVertexShader = R"(#version 300 es
precision highp float;
layout(location = 0) in vec4 originRight;
layout(location = 1) in vec4 upExtra;
layout(location = 2) in vec4 params;
layout(location = 3) in vec2 fillEdge;
layout(location = 4) in vec4 cell;
layout(location = 5) in vec4 clip;
layout(location = 6) in vec4 color;
layout(location = 7) in vec4 color2;
layout(location = 8) in vec4 color3;
layout(location = 9) in uvec4 bytes; // page, kind and flags, gray, alpha

uniform vec4 viewRect; // centre, half size
uniform vec2 screen;  // pixels

out vec2 quadUv;        // 0 to 1 within the quad, from its lower left corner
out vec2 worldPosition;
flat out vec4 vParams, vCell, vClip, vColor, vColor2, vColor3;
flat out vec4 vBox;   // panels: half size, radius, pixels per unit; pictures: fill, outline, mip level, half a texel
flat out vec4 vRest;  // fill, gray, alpha, texture layer
flat out vec2 vEnd;   // radial fill: direction in which it ends
flat out vec2 vSides; // size in pixels of a rotated quad, for smooth edges; else 0
flat out int kind;

void main() {
  vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1);
  vec2 right = originRight.zw, up = upExtra.xy;
  kind = int(bytes.y);
  worldPosition = originRight.xy + right * corner.x + up * corner.y;
  if ((kind & 3) == 3) worldPosition += upExtra.zw * corner.x * corner.y;
  quadUv = corner;
  gl_Position = vec4((worldPosition - viewRect.xy) / viewRect.zw, 0.0, 1.0);

  float unit = screen.y / (2.0 * viewRect.w);
  vec2 sides = vec2(length(right), length(up)) * unit;
  vSides = abs(right.y * unit) + abs(up.x * unit) > 0.5 ? sides : vec2(0.0);
  if ((kind & 3) == 2) {
    vec2 whole = upExtra.zw + 2.0 * params.w;
    vBox = vec4(upExtra.zw * 0.5, min(params.x, 0.5 * min(upExtra.z, upExtra.w)), 0.5 * (sides.x / whole.x + sides.y / whole.y));
  } else {
    vec2 texels = cell.zw * abs(params.xy) / max(sides, 0.001);
    float level = clamp(0.5 * log2(max(texels.x * texels.y, 0.001)) - 0.15, 0.0, 2.0);
    vBox = vec4(fillEdge, level, 0.5 * exp2(ceil(level)));
  }
  vParams = params;
  vCell = cell;
  vClip = clip;
  vColor = color;
  vColor2 = color2;
  vColor3 = color3;
  vRest = vec4(fillEdge.x, vec3(bytes.z, bytes.w, bytes.x));
  if ((kind & 3) == 0 && bytes.x == 255u) gl_Position = vec4(2.0, 2.0, 0.0, 1.0);
  vRest.yz /= 255.0;
  vEnd = vec2(sin(fillEdge.x * 6.2831853), cos(fillEdge.x * 6.2831853));
}
)";

// All colours are premultiplied by alpha as soon as they are computed.
inline constexpr const char* kFragmentShader = R"(#version 300 es
precision highp float;
precision highp sampler2DArray;
in vec2 quadUv;
in vec2 worldPosition;
flat in vec4 vParams, vCell, vClip, vColor, vColor2, vColor3, vBox, vRest;
flat in vec2 vEnd, vSides;
flat in int kind;

uniform sampler2DArray pictures;
uniform sampler2DArray glyphs;
uniform int lightCount;          // -1: no lights, full brightness
uniform vec3 globalLight;
uniform vec4 lightArea[16];      // x, y, inner and outer radius
uniform vec3 lightColor[16];

out vec4 result;

const int LIT = 4, ADD = 8, CLAMP = 16, WRAP = 32, ROUND = 64, UP = 128;

vec4 premultiplied(vec4 c) { return vec4(c.rgb * c.a, c.a); }

// Samples the cell at uv, 0 to 1 from its lower left corner, without bleeding from neighbouring cells.
vec4 texel(vec2 uv) {
  vec2 p = vCell.xy + vec2(uv.x, 1.0 - uv.y) * vCell.zw;
  p = clamp(p, vCell.xy + vBox.w, vCell.xy + vCell.zw - vBox.w);
  return textureLod(pictures, vec3(p / 2048.0, vRest.w), vBox.z);
}

vec4 pictureColor() {
  vec2 uv = quadUv * vParams.xy + vParams.zw;
  if ((kind & WRAP) != 0) uv -= floor(uv);

  // Tap 0 is the colour of the picture. For an outline, 24 taps around it find the highest alpha nearby.
  int taps = vBox.y > 0.0 ? 24 : 0;
  vec2 tap = vec2(0.0), nextTap = vec2(vBox.y, 0.0);
  vec4 c = vec4(0.0);
  float nearAlpha = 0.0;
  for (int i = 0; i <= taps; ++i) {
    vec2 point = uv + tap / vCell.zw;
    vec4 found = texel(point);
    if (i == 0) c = found;
    else if (max(abs(point.x - 0.5), abs(point.y - 0.5)) < 0.5) nearAlpha = max(nearAlpha, found.a);
    tap = nextTap;
    nextTap = vec2(tap.x * 0.9659258 - tap.y * 0.2588190, tap.x * 0.2588190 + tap.y * 0.9659258); // by 15 degrees
  }
  vec2 outside = max(-uv, uv - 1.0);
  if ((kind & CLAMP) != 0 && max(outside.x, outside.y) > 0.0) c = vec4(0.0);
  c *= premultiplied(vColor);
  c += premultiplied(vColor2) * smoothstep(0.2, 0.8, nearAlpha) * (1.0 - c.a);
  c.rgb = mix(c.rgb, vec3(dot(c.rgb, vec3(0.299, 0.587, 0.114))), vRest.y);
  c.rgb = mix(c.rgb, vColor3.rgb * c.a, vColor3.a);
  return c;
}

vec4 panelColor() {
  vec2 halfSize = vBox.xy;
  vec2 p = (quadUv - 0.5) * 2.0 * (halfSize + vParams.w);
  vec2 q = abs(p) - halfSize + vBox.z;
  float d = length(max(q, 0.0)) + min(max(q.x, q.y), 0.0) - vBox.z;
  vec4 fill = mix(premultiplied(vColor2), premultiplied(vColor), clamp(p.y / (2.0 * halfSize.y) + 0.5, 0.0, 1.0));
  if (vParams.z > 0.0) {
    float k = clamp(0.5 - 0.5 * d / vParams.z, 0.0, 1.0);
    return fill * k * k * (3.0 - 2.0 * k);
  }
  float inner = vParams.y > 0.0 ? clamp(0.5 - (d + vParams.y) * vBox.w, 0.0, 1.0) : 1.0;
  vec4 c = mix(premultiplied(vColor3), fill, inner) * clamp(0.5 - d * vBox.w, 0.0, 1.0);
  c.rgb = mix(c.rgb, vec3(dot(c.rgb, vec3(0.299, 0.587, 0.114))), vRest.y);
  return c;
}

void main() {
  vec2 pixel = gl_FragCoord.xy;
  if (pixel.x < vClip.x || pixel.y < vClip.y || pixel.x > vClip.z || pixel.y > vClip.w) discard;

  int shape = kind & 3;
  vec4 c;
  if (shape == 0) {
    c = pictureColor();
    vec2 edge = min(quadUv, 1.0 - quadUv) * vSides;
    if (vSides.x > 0.0) c *= clamp(min(edge.x, edge.y) + 0.5, 0.0, 1.0);
  } else if (shape == 1) {
    vec2 p = vCell.xy + vec2(quadUv.x, 1.0 - quadUv.y) * vCell.zw;
    c = premultiplied(vColor) * textureLod(glyphs, vec3(p / 1024.0, vRest.w), 0.0).r;
  } else if (shape == 2) {
    c = panelColor();
  } else {
    float rim = 1.0 - abs(2.0 * quadUv.y - 1.0);
    c = premultiplied(mix(vColor2, vColor, quadUv.x)) * clamp(rim / max(fwidth(rim), 0.0001), 0.0, 1.0);
  }

  int lights = (kind & LIT) != 0 ? lightCount : -1;
  if (lights >= 0) {
    vec3 light = globalLight;
    for (int i = 0; i < lights; ++i) {
      vec4 spot = lightArea[i];
      light += (1.0 - light) * lightColor[i] * (1.0 - smoothstep(spot.z, spot.w, distance(worldPosition, spot.xy)));
    }
    c.rgb *= min(light, vec3(1.0));
  }

  if (vRest.x < 1.0) {
    vec2 p = quadUv - 0.5;
    float inside = vRest.x - ((kind & UP) != 0 ? quadUv.y : quadUv.x);
    if ((kind & ROUND) != 0) {
      float before = p.y * vEnd.x - p.x * vEnd.y;
      inside = vRest.x <= 0.5 ? min(p.x, before) : max(p.x, before);
    }
    c *= clamp(inside / max(fwidth(inside), 0.0001) + 0.5, 0.0, 1.0);
  }
  c *= vRest.z;
  if ((kind & ADD) != 0) c.a = 0.0;
  result = c;
}
)";

} // namespace engine
