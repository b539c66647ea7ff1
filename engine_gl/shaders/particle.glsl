// Smoke, fire, sparks: the texture times the particle's colour. Fog reduces the alpha, not the colour.
//   LIT  lit by the sky and the sun, for smoke; glowing particles go without
#include "frame.glsl"

uniform vec4 _Color;       // = 1 1 1 1
uniform vec4 _MainTex_ST;  // = 1 1 0 0
uniform sampler2D _MainTex;
uniform float _Near;  // = 0: metres from the camera within which it fades away

VARYING vec2 vUv;
VARYING vec4 vColor;

#ifdef VERTEX
void main() {
  vec3 world = WorldPosition(aPosition);
  vUv = aUv * _MainTex_ST.xy + _MainTex_ST.zw;
  vColor = aColor * _Color;
#ifdef LIT
  vColor.rgb *= min(vec3(1.0), uSkyLight.rgb + uSun.rgb * 0.7);
#endif
  vColor.a *= 1.0 - clamp(FogAt(world), 0.0, 1.0) * uFog.a;
  if (_Near > 0.0) vColor.a *= smoothstep(0.2, 1.0, length(world - uEye.xyz) / _Near);
  gl_Position = uViewProjection * vec4(world, 1.0);
#ifndef LIT  // glowing particles lie a little closer, or the ground would cut them off in a straight line
  vec3 toEye = uEye.xyz - world;
  vec4 nearer = uViewProjection * vec4(world + toEye * min(0.2, 1.5 / length(toEye)), 1.0);
  gl_Position.z = nearer.z / nearer.w * gl_Position.w;
#endif
}
#else
void main() { oColor = texture(_MainTex, vUv) * vColor; }
#endif
