// The ground: up to four repeating pictures, mixed by the splat map.
#include "frame.glsl"

uniform vec4 _Tiles;  // = 1 1 1 1
uniform sampler2D _Splat, _Layer0, _Layer1, _Layer2, _Layer3;
uniform float _TerrainSpecGloss;   // = 5
uniform float _TerrainSpecBright;  // = 0
uniform sampler2D _PowLookupTex;   // u to the power of 64 v

VARYING vec2 vUv;
VARYING float vShine;  // strength of the sun's reflection

#ifdef VERTEX
void main() {
  vec3 world = WorldPosition(aPosition);
  vUv = aUv;
  Light(world, aNormal);
  float between = max(0.0, dot(aNormal, normalize(normalize(uEye.xyz - world) + uToSun.xyz)));
  vShine = textureLod(_PowLookupTex, vec2(between, _TerrainSpecGloss / 16.0), 0.0).r * _TerrainSpecBright * 0.4;
  gl_Position = uViewProjection * vec4(world, 1.0);
}
#else
const float kSharper = -0.8;  // mipmap bias, since the ground is mostly seen at flat angles

void main() {
  vec4 part = texture(_Splat, vUv);
  vec3 color = texture(_Layer0, vUv * _Tiles.x, kSharper).rgb * part.r;
  color += texture(_Layer1, vUv * _Tiles.y, kSharper).rgb * part.g;
  color += texture(_Layer2, vUv * _Tiles.z, kSharper).rgb * part.b;
  color += texture(_Layer3, vUv * _Tiles.w, kSharper).rgb * part.a;
  oColor = vec4(Fogged(Lit(color) + vSun * color * vShine), 1.0);
}
#endif
