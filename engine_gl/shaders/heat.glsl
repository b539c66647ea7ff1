// Hot air: distorts the picture behind it, most where the particle's texture is opaque.
#include "frame.glsl"

uniform vec4 _Color;        // = 1 1 1 1
uniform float _Distortion;  // = 1
uniform sampler2D _MainTex;
uniform sampler2D uBehind;

VARYING vec2 vUv;
VARYING float vStrength;

#ifdef VERTEX
void main() {
  vec3 world = WorldPosition(aPosition);
  vUv = aUv;
  vStrength = aColor.a * _Color.a;
  gl_Position = uViewProjection * vec4(world, 1.0);
}
#else
void main() {
  float strength = texture(_MainTex, vUv).a * vStrength;
  vec2 shift = (vUv - 0.5) * strength * _Distortion * 0.08 + sin(vUv.yx * 9.0 + uEye.w * 7.0) * strength * 0.003;
  oColor = vec4(texture(uBehind, gl_FragCoord.xy / vec2(textureSize(uBehind, 0)) - shift).rgb, clamp(strength * 4.0, 0.0, 1.0));
}
#endif
