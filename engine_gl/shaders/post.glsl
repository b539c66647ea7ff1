// Post effects of a camera's picture, all in one pass.
//   GRADING  a little more contrast and colour, warm light and cool shade
//   SCREEN   what comes and goes in battles: no colours for dead players, cracks, blood at the edges, and the mask of a
//            scope over everything. One program has all of it: making another one would halt the picture just when
//            the player is hit
//   NIGHT    night vision
// The small soft copy, for blur and bloom, is only there while one of them is.
#include "stage.glsl"

uniform sampler2D uPicture, uSoft;
uniform vec4 uStrength;  // x bloom, y blur, z without colours, w cracks
uniform float uSeconds;

#ifdef SCREEN
uniform float _Grey;               // = 1
uniform vec4 _BrokenValue;         // = 0 0 0 0
uniform sampler2D _BrokenTex;      // = nothing
uniform float _BloodAlpha;         // = 0
uniform sampler2D _BloodTex;       // = nothing
uniform sampler2D _ScreenMaskTex;  // = nothing
#endif
#ifdef NIGHT
uniform float _Contrast;                  // = 2.91
uniform float _Brightness;                // = 3
uniform float _RandomValue;               // = 0.5
uniform float _NoiseXSpeed;               // = 150
uniform float _NoiseYSpeed;               // = 110
uniform float _ScanLineTileAmount;        // = 2.21
uniform vec4 _NightVisionBrightenssColor;  // = 0.095 0.396 0.095 1
uniform vec4 _NightVisionColor;            // = 0.152 0.585 0.152 1
uniform vec4 _NightVisionLerpColor;        // = 0.126 0.811 0.126 1
uniform sampler2D _ScanLineTex, _VignetteTex, _NoiseTex;
#endif

VARYING vec2 vUv;

#ifdef VERTEX
void main() {
  vUv = vec2(float((gl_VertexID & 1) << 1), float(gl_VertexID & 2));
  gl_Position = vec4(vUv * 2.0 - 1.0, 0.0, 1.0);
}
#else

float Brightness(vec3 color) { return dot(color, vec3(0.3, 0.59, 0.11)); }

#ifdef NIGHT
vec3 NightVision(vec3 color) {
  float light = Brightness(color) * _Brightness;
  // Brightens dark areas, and keeps the contrast of bright ones.
  light = pow(light / (1.0 + light) * 1.33, _Contrast * 0.32);
  vec2 speed = vec2(_NoiseXSpeed, _NoiseYSpeed) * 0.01;
  float noise = texture(_NoiseTex, vUv * 2.0 + fract(speed * uSeconds) + _RandomValue).r;
  float lines = texture(_ScanLineTex, vUv * _ScanLineTileAmount * 10.0).r;
  vec3 green = mix(_NightVisionBrightenssColor.rgb * 0.4, _NightVisionColor.rgb, light);
  green = mix(green, _NightVisionLerpColor.rgb, light * light) * (0.35 + 0.65 * light) + 0.2 * light * light * light;
  return green * (0.85 + 0.15 * noise) * (0.9 + 0.1 * lines) * texture(_VignetteTex, vUv).rgb;
}
#endif

// Anti-aliasing: where the brightness changes abruptly, blends the colours along the edge.
vec3 Smooth(vec3 center) {
  vec3 rightUp = textureOffset(uPicture, vUv, ivec2(1, 1)).rgb, leftUp = textureOffset(uPicture, vUv, ivec2(-1, 1)).rgb;
  vec3 rightDown = textureOffset(uPicture, vUv, ivec2(1, -1)).rgb, leftDown = textureOffset(uPicture, vUv, ivec2(-1, -1)).rgb;
  float a = Brightness(leftDown), b = Brightness(rightDown), c = Brightness(leftUp), d = Brightness(rightUp);
  vec2 along = vec2((a + b) - (c + d), (a + c) - (b + d));
  along.x = -along.x;
  vec2 size = 1.0 / vec2(textureSize(uPicture, 0));
  float low = min(min(a, b), min(c, d)), high = max(max(a, b), max(c, d));
  along = clamp(along / (min(abs(along.x), abs(along.y)) + 0.03), -4.0, 4.0) * size;
  vec3 near = 0.5 * (texture(uPicture, vUv - along * 0.17).rgb + texture(uPicture, vUv + along * 0.17).rgb);
  return high - low > 0.05 ? near : center;
}

void main() {
  vec4 picture = texture(uPicture, vUv);
#ifdef SMOOTH
  picture.rgb = Smooth(picture.rgb);
#endif
  vec3 color = picture.rgb;
  if (uStrength.x + uStrength.y > 0.0) {
    vec3 soft = texture(uSoft, vUv).rgb;
    if (uStrength.y > 0.0) {  // the pixels of the small copy would be visible as squares
      vec2 side = 0.5 / vec2(textureSize(uSoft, 0));
      soft = 0.25 * (texture(uSoft, vUv + side).rgb + texture(uSoft, vUv - side).rgb +
                     texture(uSoft, vUv + vec2(side.x, -side.y)).rgb + texture(uSoft, vUv + vec2(-side.x, side.y)).rgb);
    }
    color = mix(color, soft, uStrength.y);
    color += max(soft - 0.7, 0.0) * uStrength.x;
  }
#ifdef GRADING
  float light = Brightness(color);
  color = mix(vec3(light), color, 1.06);
  color = mix(color, color * color * (3.0 - 2.0 * color), 0.25);
  color *= mix(vec3(0.96, 0.99, 1.05), vec3(1.03, 1.0, 0.95), light);
#endif
#ifdef SCREEN
  color = mix(color, vec3(Brightness(color)) * vec3(0.92, 0.94, 0.96), _Grey * uStrength.z);
#endif
#ifdef NIGHT
  color = NightVision(color);
#endif
#ifdef SCREEN
  if (uStrength.w > 0.0) {  // the red, green and blue of the texture are three patterns
    float crack = dot(texture(_BrokenTex, vUv).rgb, clamp(_BrokenValue.rgb / 128.0, 0.0, 1.0));
    color = mix(color, vec3(0.92, 0.96, 1.0), clamp(crack, 0.0, 1.0) * 0.8);
  }
  vec4 blood = texture(_BloodTex, vUv), mask = texture(_ScreenMaskTex, vUv);
  color = mix(color, blood.rgb, blood.a * _BloodAlpha);
  color = mix(color, mask.rgb, mask.a);
#endif
  oColor = vec4(color, picture.a);
}
#endif
