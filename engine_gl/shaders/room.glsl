// Rooms that roomgen has made: their colours hold the light of their lamps. What stands there throws a shadow where the
// key lamp shines, which the scene's sun stands for, and a polished floor mirrors the scene's lamps.
#include "frame.glsl"

uniform float _LightmapBrighter;  // = 1: the light that falls on it
uniform float _Polish;            // = 0
uniform sampler2D _MainTex;

VARYING vec2 vUv;
VARYING vec4 vBaked;
VARYING vec3 vWorld, vNormal;

#ifdef VERTEX
void main() {
  vWorld = WorldPosition(aPosition);
  vNormal = WorldNormal();
  vUv = aUv;
  Light(vWorld, vNormal, 1.0);
  vBaked = vec4(aColor.rgb * aColor.rgb * (4.0 * _LightmapBrighter), aColor.a);
  gl_Position = uViewProjection * vec4(vWorld, 1.0);
}
#else
// Each lamp as a soft column in the floor, longer towards the eye.
vec3 Mirrored(vec3 normal, vec3 toEye) {
  vec3 way = reflect(-toEye, normal), shine = vec3(0.0);
  float edge = pow(1.0 - max(0.0, dot(normal, toEye)), 3.0);
  for (int i = 0; i < int(uFogRange.w); ++i) {
    vec3 to = normalize(uLampPlace[i].xyz - vWorld);
    shine += uLamp[i].rgb * (pow(max(0.0, dot(way, to)), 90.0) + 0.05 * pow(max(0.0, dot(way, to)), 12.0));
  }
  return shine * (0.15 + 0.85 * edge);
}

void main() {
  vec3 skin = texture(_MainTex, vUv).rgb;
  vec3 color = skin * vBaked.rgb * (1.0 - vBaked.a * (1.0 - Sunlit()));
  if (_Polish > 0.0)
    color += Mirrored(normalize(vNormal), normalize(uEye.xyz - vWorld)) * (_Polish * _LightmapBrighter * skin.r * skin.r);
  oColor = vec4(Fogged(color), 1.0);
}
#endif
