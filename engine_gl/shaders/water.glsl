// Water with small waves: it reflects the sky at flat angles and shows the ground at steep ones. The red of the vertex
// colours is the depth, 0 … 1. There is foam along the shore.
//   WATER_FADE_ENABLED  becomes clear towards the shore
#include "frame.glsl"

uniform vec4 _Color;     // = 0.13 0.36 0.42 0.85
uniform vec4 _GameTime;  // = 0 0 0 0

VARYING vec3 vWorld;
VARYING float vDeep;

#ifdef VERTEX
void main() {
  vWorld = WorldPosition(aPosition);
  vDeep = aColor.r;
  Light(vWorld, vec3(0.0, 1.0, 0.0));
  gl_Position = uViewProjection * vec4(vWorld, 1.0);
}
#else
void main() {
  float time = _GameTime.y;
  vec2 a = vWorld.xz * vec2(0.9, 0.5) + vec2(time * 0.6, -time * 0.35), b = vWorld.zx * vec2(0.35, 0.27) - time * 0.3;
  float wave = sin(a.x + 1.7 * sin(a.y)) * cos(b.x + sin(b.y + a.x * 0.4));
  vec3 toEye = normalize(uEye.xyz - vWorld);
  vec3 normal = normalize(vec3(wave * 0.07, 1.0, cos(a.y + wave) * 0.05));
  float edge = 1.0 - max(0.0, dot(normal, toEye)), mirrors = 0.06 + 0.7 * edge * edge * edge;
  vec3 mirrored = reflect(-toEye, normal);
  vec3 sky = mix(uSkyHorizon.rgb, uSkyTop.rgb, clamp(mirrored.y * 1.6 + 0.15, 0.0, 1.0));
  float glint = smoothstep(0.97, 1.0, dot(mirrored, uToSun.xyz));
  vec3 color = mix(Lit(_Color.rgb * (1.0 + 0.1 * wave)), sky, mirrors) + uSun.rgb * glint * 0.7;

  float foam = (1.0 - smoothstep(0.06, 0.1, vDeep + 0.03 * wave)) * smoothstep(0.01, 0.04, vDeep);
#ifdef WATER_FADE_ENABLED
  float clear = 0.45;
#else
  float clear = 0.06;
#endif
  float alpha = mix(_Color.a, 1.0, mirrors) * smoothstep(0.0, clear, vDeep);
  oColor = vec4(Fogged(mix(color, Lit(vec3(0.92, 0.96, 0.97)), foam * 0.7)), max(alpha, foam * 0.6));
}
#endif
