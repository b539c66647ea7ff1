// Grass in prebuilt chunks. Vertex colours: red and green are the coordinates in the ground's lightmap, blue is how far
// a blade bends. Grass is lit like the ground, so that a meadow looks like one surface.
//   SCATTERED  tufts that are placed one by one: their position gives the coordinates in the lightmap
#include "frame.glsl"

uniform vec4 _TopGrassColor;     // = 1 1 1 1
uniform vec4 _BottomGrassColor;  // = 0.62 0.66 0.58 1
uniform vec4 _WaveAndDistance;   // = 0 1 1 3600
uniform vec4 _LightmapParam1;    // = 0 0 0 0
uniform vec4 _MainTex_ST;        // = 1 1 0 0
uniform float _Cutoff;           // = 0.4
uniform sampler2D _MainTex, _LightmapShadowTexture;

VARYING vec2 vUv;
VARYING vec3 vColor;
VARYING float vSteep;  // how steeply the camera looks down: from above, upright sheets are only lines

#ifdef VERTEX
void main() {
  vec3 world = WorldPosition(aPosition);
#ifdef GRASS_VERTEX_WAVING
  float phase = _WaveAndDistance.x * 20.0 + dot(world.xz, vec2(0.31, 0.23)) * _WaveAndDistance.y;
  world.xz += vec2(sin(phase), cos(phase * 0.7)) * (0.12 * _WaveAndDistance.z * aColor.b);
#endif
  vUv = aUv * _MainTex_ST.xy + _MainTex_ST.zw;
  vColor = mix(_BottomGrassColor.rgb, _TopGrassColor.rgb, aColor.b);
#ifdef SCATTERED
  vec2 place = (aMatrix[3].xz - _LightmapParam1.xy) * _LightmapParam1.zw;
#else
  vec2 place = aColor.rg;
#endif
  vSteep = normalize(uEye.xyz - world).y;
  float baked = textureLod(_LightmapShadowTexture, place, 0.0).r;
  Light(world, vec3(0.0, 1.0, 0.0), uToSun.y * baked);
  gl_Position = uViewProjection * vec4(world, 1.0);
}
#else
void main() {
  vec4 color = texture(_MainTex, vUv);
  if (color.a < _Cutoff + smoothstep(0.6, 0.85, vSteep)) discard;
  oColor = vec4(Fogged(Lit(color.rgb * vColor)), 1.0);
}
#endif
