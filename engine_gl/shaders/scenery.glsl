// The standard shader: a texture, a colour, and the light of the scene.
//   CUTOUT       drops pixels whose alpha is too low
//   SEE_THROUGH  blends by alpha
//   UNLIT        shows the colour without lighting
#include "frame.glsl"

uniform vec4 _Color;       // = 1 1 1 1
uniform vec4 _MainTex_ST;  // = 1 1 0 0
uniform float _Cutoff;     // = 0.5
uniform float _LightmapBrighter;  // = 1: the light that falls on it
uniform sampler2D _MainTex;
#ifdef UNLIT
uniform float _Speed;  // = 0: how many of its repetitions the texture moves along in a second
#endif

VARYING vec2 vUv;
VARYING vec4 vColor;

#ifdef VERTEX
void main() {
  vec3 world = WorldPosition(aPosition);
  vUv = aUv * _MainTex_ST.xy + _MainTex_ST.zw;
#ifdef UNLIT
  vUv.x -= fract(_Speed * uEye.w);
#endif
  vColor = aColor * _Color;
  Light(world, WorldNormal());
  vSoft.rgb *= _LightmapBrighter;
  vSun *= _LightmapBrighter;
  gl_Position = uViewProjection * vec4(world, 1.0);
}
#else
void main() {
  vec4 color = texture(_MainTex, vUv) * vColor;
#ifdef CUTOUT
  if (color.a < _Cutoff) discard;
#endif
#ifndef UNLIT
  color.rgb = Lit(color.rgb);
#endif
#ifndef SEE_THROUGH
  color.a = 1.0;
#endif
  oColor = vec4(Fogged(color.rgb), color.a);
}
#endif
