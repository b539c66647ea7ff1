// Stands before every shader: the frame's values, the vertex and the light that all surfaces share.
precision highp float;
precision highp int;
precision highp sampler2DShadow;

layout(std140) uniform Frame {
  mat4 uViewProjection;
  mat4 uToShadow;   // world to shadow map, 0 … 1
  vec4 uEye;        // w: seconds
  vec4 uToSun;      // w: darkness of shadows
  vec4 uSun, uSkyLight, uGroundLight;
  vec4 uSkyTop, uSkyHorizon;
  vec4 uFog;        // w: how much of it there is
  vec4 uFogRange;   // linear: x start, y 1 / length; exponential: z density
  vec4 uLampPlace[4];  // w: 1 / range²
  vec4 uLamp[4];
};

#ifdef VERTEX
#define VARYING out
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec3 aNormal;
layout(location = 2) in vec2 aUv;
layout(location = 3) in vec2 aUv2;
layout(location = 4) in vec4 aColor;
layout(location = 5) in mat4 aMatrix;  // of each instance

vec3 WorldPosition(vec3 position) { return (aMatrix * vec4(position, 1.0)).xyz; }

vec3 WorldNormal() {  // also right when the scales differ
  vec3 scale2 = vec3(dot(aMatrix[0], aMatrix[0]), dot(aMatrix[1], aMatrix[1]), dot(aMatrix[2], aMatrix[2]));
  return normalize(mat3(aMatrix) * (aNormal / scale2));
}

// All light but the sun's: sky from above, ground from below, and the frame's few lamps.
vec3 SoftLight(vec3 world, vec3 normal) {
  vec3 light = mix(uGroundLight.rgb, uSkyLight.rgb, normal.y * 0.5 + 0.5);
  for (int i = 0; i < 4; ++i) {
    vec3 to = uLampPlace[i].xyz - world;
    float near = max(0.0, 1.0 - dot(to, to) * uLampPlace[i].w);
    light += uLamp[i].rgb * (near * near * (0.6 + 0.4 * dot(normal, normalize(to))));
  }
  return light;
}

vec3 SunLight(vec3 normal) { return uSun.rgb * max(0.0, dot(normal, uToSun.xyz)); }

float FogAt(vec3 world) {
  float distance = length(world - uEye.xyz);
  float linear = (distance - uFogRange.x) * uFogRange.y;
  return uFogRange.z > 0.0 ? 1.0 - exp(-distance * uFogRange.z) : linear;
}
#else
#define VARYING in
out vec4 oColor;

vec3 Fogged(vec3 color, float fog) { return mix(color, uFog.rgb, clamp(fog, 0.0, 1.0) * uFog.a); }
#endif
