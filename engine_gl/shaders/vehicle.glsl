// Vehicles and their parts. Light wraps around them, so that no side is completely dark, and their edges reflect the
// sky.
//   VEHICLE_DECAL_ENABLED         paint over the base colour
//   VEHICLE_DECAL_ANIM_ENABLED    paint that glows in waves
//   VEHICLE_SPEC_ENABLED          the sun's highlight
//   VEHICLE_HIGH_QUALITY_ENABLED  reflections of the sky
//   VEHICLE_DECAL_GLASS           strong reflections, as on dark glass
//   VEHICLE_RELIEF_ENABLED        a normal map
#include "frame.glsl"

uniform vec4 _Color;        // = 1 1 1 1
uniform vec4 _MainTex_ST;   // = 1 1 0 0
uniform float _Darkness;    // = 1
uniform float _Shadow;      // = 0.3
uniform vec4 _AimColor;     // = 0 0 0 1
uniform float _RimFactor;   // = -0.55
uniform float _HLightFactor;  // = 0.45
uniform vec4 _DamageTex_ST;   // = 2 2 0 0
uniform float _DamageAlpha;   // = 0
uniform sampler2D _MainTex, _DamageTex;

// The baked shadows of the ground also darken the vehicles on it.
uniform vec4 _LightmapParam1;  // = 0 0 0 0
uniform vec4 _LightmapParam2;  // = 0 0 0 0
uniform sampler2D _LightmapShadowTexture;

#ifdef VEHICLE_DECAL_ENABLED
uniform vec4 _DecalTex_ST;     // = 1 1 0 0
uniform float _DecalAlpha;     // = 1
// Armour plates have a texture of their own, but the vehicle's paint continues over them.
uniform vec4 _ArmorUVParams;  // = 1 1 0 0
uniform float _ArmorUVValue;  // = 0
uniform float _ArmorUVTile;   // = 0
uniform float _DecalEmission;  // = 0
uniform float _DecalLut;       // = 0
uniform float _DecalFlashDir;  // = 0
uniform vec4 _DecalFlashTex_ST;  // = 2 2 0 0
uniform vec4 _GameTime;          // = 0 0 0 0
uniform sampler2D _DecalTex, _DecalFlashTex;
#endif

#if defined(VEHICLE_SPEC_ENABLED) || defined(VEHICLE_HIGH_QUALITY_ENABLED) || defined(VEHICLE_DECAL_GLASS) || \
    defined(VEHICLE_RELIEF_ENABLED)
#define SHINY
uniform float _EnvSmooth;       // = 1
uniform float _EnvSmoothAdd;    // = 0
uniform float _EnvGlossy;       // = 1
uniform float _Cubeness;        // = 0.25
uniform float _CubeBrightness;  // = 1
uniform sampler2D _Cube;  // reflected surroundings: a mirror ball, seen from above
uniform sampler2D _Vehicle_SpecCube0;  // the same for a room, in roomgen's format; white under the sky
VARYING vec3 vNormal, vToEye;
#endif

#ifdef VEHICLE_RELIEF_ENABLED
uniform sampler2D _BumpMap;
VARYING vec3 vWorld;
#endif

VARYING vec2 vUv;
VARYING vec4 vColor;  // w: strength of the paint; lamps, glass and canvas keep their colour
VARYING float vRim;

#ifdef VERTEX
void main() {
  vec3 world = WorldPosition(aPosition), normal = WorldNormal(), toEye = normalize(uEye.xyz - world);
  vUv = aUv * _MainTex_ST.xy + _MainTex_ST.zw;
  vColor = vec4(aColor.rgb * _Color.rgb, aColor.a);
  float around = dot(normal, uToSun.xyz) * 0.5 + 0.5;
  vec2 ground = (world.xz - _LightmapParam1.xy) * _LightmapParam1.zw;
  float baked = textureLod(_LightmapShadowTexture, ground * _LightmapParam2.xy + _LightmapParam2.zw, 0.0).r;
  Light(world, normal, around * around * (0.75 + _HLightFactor) * mix(1.0, baked, _Shadow));
  vRim = clamp(1.0 - dot(normal, toEye) + _RimFactor, 0.0, 1.0);
#ifdef SHINY
  vNormal = normal;
  vToEye = toEye;
#endif
#ifdef VEHICLE_RELIEF_ENABLED
  vWorld = world;
#endif
  gl_Position = uViewProjection * vec4(world, 1.0);
}
#else

#ifdef VEHICLE_RELIEF_ENABLED
// Turns the surface as the normal map says. How the place in the world and the place in the texture change from pixel to
// pixel tells how the texture lies on the vehicle.
vec3 Relief(vec3 normal) {
  vec3 right = dFdx(vWorld), up = dFdy(vWorld);
  vec2 across = dFdx(vUv), along = dFdy(vUv);
  vec3 u = cross(up, normal) * across.x + cross(normal, right) * along.x;
  vec3 v = cross(up, normal) * across.y + cross(normal, right) * along.y;
  float size = sign(dot(cross(right, up), normal)) * inversesqrt(max(dot(u, u), dot(v, v)) + 1e-20);
  vec3 turned = texture(_BumpMap, vUv).xyz * 2.0 - 1.0;  // green: towards the picture's top, where v is 0
  return normalize((u * turned.x - v * turned.y) * size + normal * turned.z);
}
#endif

#ifdef SHINY
vec3 SkyIn(vec3 direction) {
  float side = 2.0 * sqrt(max(0.001, 2.0 + 2.0 * direction.y));
  vec4 room = texture(_Vehicle_SpecCube0, direction.xz / side + 0.5);
  if (room.a < 0.5) return room.rgb * room.rgb * 4.0;
  vec3 around = texture(_Cube, direction.xz / side + 0.5).rgb;
  vec3 sky = mix(uSkyHorizon.rgb, uSkyTop.rgb, clamp(direction.y, 0.0, 1.0));
  return around * mix(uGroundLight.rgb, sky, smoothstep(-0.15, 0.1, direction.y));
}

vec3 Shine(vec3 color) {
  vec3 normal = normalize(vNormal), toEye = normalize(vToEye);
#ifdef VEHICLE_RELIEF_ENABLED
  normal = Relief(normal);
#endif
#ifdef VEHICLE_SPEC_ENABLED
  float half_ = max(0.0, dot(normal, normalize(toEye + uToSun.xyz)));
  color += vSun * (pow(half_, 24.0 * _EnvGlossy) * 0.35 * (_EnvSmooth + _EnvSmoothAdd));
#endif
#if defined(VEHICLE_HIGH_QUALITY_ENABLED) || defined(VEHICLE_DECAL_GLASS)
  float edge = 1.0 - max(0.0, dot(normal, toEye));
#ifdef VEHICLE_DECAL_GLASS
  float mirrors = 0.35 + 0.5 * edge;
#else
  float mirrors = _Cubeness * (0.2 + 0.8 * edge * edge);
#endif
  color = mix(color, SkyIn(reflect(-toEye, normal)) * _CubeBrightness, clamp(mirrors, 0.0, 1.0));
#endif
  return color;
}
#endif

// Compresses brightness above 0.6, so that bright paint keeps its colour and its pattern in strong light.
vec3 Tamed(vec3 color) {
  float peak = max(color.r, max(color.g, color.b)), over = max(0.0, peak - 0.6);
  return color * ((peak - over + 0.4 * over / (over + 0.4)) / max(peak, 0.001));
}

void main() {
  vec4 skin = texture(_MainTex, vUv);
  vec3 color = skin.rgb * vColor.rgb, glow = vec3(0.0);
#ifdef VEHICLE_DECAL_ENABLED
  vec2 place = mix(vUv, vUv * _ArmorUVParams.xy + _ArmorUVParams.zw, _ArmorUVValue);
  vec2 tile = _ArmorUVTile > 0.0 ? vec2(_ArmorUVTile) : _DecalTex_ST.xy;
  vec3 paint = texture(_DecalTex, place * tile + _DecalTex_ST.zw).rgb;
  float shade = dot(color, vec3(0.6, 1.0, 0.4));  // the skin's panels and edges stay visible below the paint
  color = mix(color, paint * mix(shade, 1.0, _DecalLut * 0.5), _DecalAlpha * skin.a * vColor.a);
  glow = paint * _DecalEmission * vColor.a * step(1.0, _Darkness);  // wrecks don't glow
#ifdef VEHICLE_DECAL_ANIM_ENABLED
  vec2 way = vec2(_DecalFlashDir, 1.0 - _DecalFlashDir) * _GameTime.y * 0.25;
  glow *= texture(_DecalFlashTex, vUv * _DecalFlashTex_ST.xy + way).rgb * (0.6 + 0.4 * sin(_GameTime.y * 2.5));
#endif
#endif
#ifdef VEHICLE_RELIEF_ENABLED
  vec3 upright = normalize(vNormal);
  color *= 1.0 + 0.5 * dot(Relief(upright) - upright, uToSun.xyz);
#endif
  vec3 charred = dot(color, vec3(0.3, 0.5, 0.2)) * vec3(1.0, 0.9, 0.78);  // a wreck keeps little of its colours
  color = mix(charred, color, max(0.3, step(1.0, _Darkness)));
  vec3 burnt = texture(_DamageTex, vUv * _DamageTex_ST.xy + _DamageTex_ST.zw).rgb;
  color = Tamed(Lit(mix(color, color * burnt, _DamageAlpha)));
#ifdef SHINY
  color = Shine(color);
#endif
  color += vRim * (uSkyLight.rgb * 0.4 + _AimColor.rgb * 0.6) + glow;
  float alpha = 1.0;
#ifdef SEE_THROUGH
  alpha = skin.a * _Color.a;
#endif
  oColor = vec4(Fogged(color * _Darkness), alpha);
}
#endif
