// Widgets. Each vertex says how its triangle is filled: a rounded box with a border, that box's soft shadow, a picture
// or a glyph. The resulting colours are multiplied by their alpha, so that light can be added in the same draw.
#include "stage.glsl"

uniform mat4 uMatrix;  // canvas to clip space
uniform vec4 uClip;     // left, bottom, right, top
uniform vec2 uSoftness;  // width of the fading rim inside the clip
uniform sampler2D uPicture;

VARYING vec2 vPlace, vUv;
VARYING vec4 vColor;
flat VARYING vec4 vBorder, vShape;
flat VARYING uint vPaint;

#ifdef VERTEX
layout(location = 0) in vec2 aPlace;
layout(location = 1) in vec2 aUv;
layout(location = 2) in vec4 aColor;
layout(location = 3) in vec4 aBorder;
layout(location = 4) in vec4 aShape;
layout(location = 5) in uint aPaint;

void main() {
  vPlace = aPlace;
  vUv = aUv;
  vColor = aColor;
  vBorder = aBorder;
  vShape = aShape;
  vPaint = aPaint;
  gl_Position = uMatrix * vec4(aPlace, 0.0, 1.0);
}
#else
const uint kBox = 0u, kShadow = 1u, kPicture = 2u, kGlyph = 3u, kKind = 15u, kAdditive = 16u, kGrey = 32u;

vec4 Box(float pixel) {
  vec2 corner = abs(vUv) - vShape.xy + vShape.z;
  float outside = length(max(corner, 0.0)) + min(max(corner.x, corner.y), 0.0) - vShape.z;
  if ((vPaint & kKind) == kShadow) {
    float fade = clamp(1.0 - outside / max(vShape.w, pixel), 0.0, 1.0);
    return vec4(vColor.rgb, vColor.a * fade * fade);
  }
  float border = vShape.w > 0.0 ? clamp((outside + vShape.w) / pixel + 0.5, 0.0, 1.0) : 0.0;
  vec4 color = mix(vColor, vBorder, border);
  color.a *= clamp(0.5 - outside / pixel, 0.0, 1.0);
  return color;
}

void main() {
  vec2 pixel = fwidth(vPlace), own = fwidth(vUv);  // a scaled widget's units differ from the canvas's
  uint kind = vPaint & kKind;
  vec4 picture = texture(uPicture, vUv), color;
  if (kind <= kShadow) color = Box(max(own.x, own.y));
  else color = kind == kGlyph ? vec4(vColor.rgb, vColor.a * picture.r) : vColor * picture;
  if ((vPaint & kGrey) != 0u) color.rgb = vec3(dot(color.rgb, vec3(0.3, 0.59, 0.11)));

  vec2 rim = max(uSoftness, pixel);
  vec2 inside = clamp(min(vPlace - uClip.xy, uClip.zw - vPlace) / rim + 0.5 * step(uSoftness, pixel), 0.0, 1.0);
  color.a *= inside.x * inside.y;
  oColor = vec4(color.rgb * color.a, (vPaint & kAdditive) != 0u ? 0.0 : color.a);
}
#endif
