// Shared by all shaders of the 3D world: the frame's values, the vertex attributes and the lighting.
#include "stage.glsl"

layout(std140) uniform Frame {
  mat4 uViewProjection;
  mat4 uToShadow;  // world to shadow map, 0 … 1
  vec4 uEye;       // w: seconds
  vec4 uToSun;     // w: darkness of the shadow map
  vec4 uSun, uSkyLight, uGroundLight;
  vec4 uSkyTop, uSkyHorizon;
  vec4 uFog;           // w: 0 without fog
  vec4 uFogRange;      // linear: x start, y 1 / length; exponential: z density. w: number of lamps
  vec4 uLampPlace[4];  // w: 1 / range²
  vec4 uLamp[4];
};

#ifdef VERTEX
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec3 aNormal;
layout(location = 2) in vec2 aUv;
layout(location = 3) in vec2 aUv2;
layout(location = 4) in vec4 aColor;
layout(location = 5) in mat4 aMatrix;  // of each instance
#endif

VARYING vec4 vSoft;  // light from sky, ground and lamps; w: fog
VARYING vec3 vSun;
#ifdef SHADOWS
uniform sampler2DShadow uShadowMap;
VARYING vec3 vShadow;
#endif
#ifdef LIGHTMAP  // red: how much of the sun arrives, green: how much of the sky
uniform sampler2D uLightmap;
uniform vec4 uLightmapArea;
VARYING vec2 vLightmap;
#endif

#ifdef VERTEX
vec3 WorldPosition(vec3 position) { return (aMatrix * vec4(position, 1.0)).xyz; }

vec3 WorldNormal() {  // also correct for non-uniform scales
  vec3 scale2 = vec3(dot(aMatrix[0], aMatrix[0]), dot(aMatrix[1], aMatrix[1]), dot(aMatrix[2], aMatrix[2]));
  return normalize(mat3(aMatrix) * (aNormal / scale2));
}

float FogAt(vec3 world) {
  float distance = length(world - uEye.xyz);
  return uFogRange.z > 0.0 ? 1.0 - exp(-distance * uFogRange.z) : (distance - uFogRange.x) * uFogRange.y;
}

// Sky from above, ground from below, and the frame's few lamps.
vec3 SoftLight(vec3 world, vec3 normal) {
  vec3 light = mix(uGroundLight.rgb, uSkyLight.rgb, normal.y * 0.5 + 0.5);
  for (int i = 0; i < int(uFogRange.w); ++i) {
    vec3 to = uLampPlace[i].xyz - world;
    float near = max(0.0, 1.0 - dot(to, to) * uLampPlace[i].w);
    light += uLamp[i].rgb * (near * near * (0.6 + 0.4 * dot(normal, to) * inversesqrt(dot(to, to) + 1e-6)));
  }
  return light;
}

void Light(vec3 world, vec3 normal, float sun) {
  vSoft = vec4(SoftLight(world, normal), FogAt(world));
  vSun = uSun.rgb * sun;
#ifdef SHADOWS
  vShadow = (uToShadow * vec4(world + normal * 0.06, 1.0)).xyz;
#endif
#ifdef LIGHTMAP
  vLightmap = aUv2 * uLightmapArea.xy + uLightmapArea.zw;
#endif
}
void Light(vec3 world, vec3 normal) { Light(world, normal, max(0.0, dot(normal, uToSun.xyz))); }

#else

// The share of sunlight that arrives here: 0 … 1.
float Sunlit() {
#ifdef SHADOWS
  vec2 edge = abs(vShadow.xy - 0.5);
  float inside = clamp((0.5 - max(edge.x, edge.y)) * 16.0, 0.0, 1.0);  // fades out towards the edge of the shadow map
  const float kSpread = 0.7 / 1024.0;  // four soft samples round off the map's pixels
  float light = texture(uShadowMap, vShadow + vec3(kSpread, kSpread * 0.4, 0.0)) +
                texture(uShadowMap, vShadow + vec3(-kSpread * 0.4, kSpread, 0.0)) +
                texture(uShadowMap, vShadow + vec3(-kSpread, -kSpread * 0.4, 0.0)) +
                texture(uShadowMap, vShadow + vec3(kSpread * 0.4, -kSpread, 0.0));
  return 1.0 - uToSun.w * inside * (1.0 - 0.25 * light);
#else
  return 1.0;
#endif
}

vec3 Lit(vec3 color) {
#ifdef LIGHTMAP
  vec2 baked = texture(uLightmap, vLightmap).rg;
  return color * (vSoft.rgb * baked.g + vSun * min(baked.r, Sunlit()));
#else
  return color * (vSoft.rgb + vSun * Sunlit());
#endif
}

vec3 Fogged(vec3 color) { return mix(color, uFog.rgb, clamp(vSoft.w, 0.0, 1.0) * uFog.a); }
#endif
