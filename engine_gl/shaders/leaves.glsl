// Trees and bushes: they sway a little, more the higher up, and light shines through their leaves.
//   SEE_THROUGH  fades with _TreeAlpha where a tree hides the player's vehicle
#include "frame.glsl"

uniform vec4 _Color;         // = 1 1 1 1
uniform float _Bright;       // = 1
uniform float _DrakBright;   // = 1
uniform float _Cutoff;       // = 0.5
uniform float _TreeAlpha;    // = 1
uniform vec4 _GameTime;      // = 0 0 0 0
uniform sampler2D _MainTex, _AlphaTex;

VARYING vec2 vUv;
VARYING vec3 vColor;
VARYING float vEdge;  // 1 for a sheet of leaves seen from its edge, which would look like a long blade

#ifdef VERTEX
invariant gl_Position;  // trees that fade are drawn over their own depth by another program

void main() {
  vec3 world = WorldPosition(aPosition), normal = WorldNormal();
  float height = max(0.0, world.y - aMatrix[3].y);
  float phase = _GameTime.y * 1.3 + aMatrix[3].x + aMatrix[3].z + height * 0.4;
  world.xz += vec2(sin(phase), cos(phase * 0.8)) * (0.0012 * height * height);
  vUv = aUv;
  vColor = aColor.rgb * _Color.rgb;
  float sun = dot(normal, uToSun.xyz);
  Light(world, normal, mix(0.15 * _DrakBright, _Bright, clamp(sun * 0.7 + 0.3, 0.0, 1.0)));
  vec2 level = aUv2 - 2.0;
  vec3 face = mat3(aMatrix) * vec3(level.x, sqrt(max(0.0, 1.0 - dot(level, level))), level.y);
  vEdge = aUv2.x > 0.0 ? 1.0 - smoothstep(0.15, 0.3, abs(dot(normalize(face), normalize(uEye.xyz - world)))) : 0.0;
  gl_Position = uViewProjection * vec4(world, 1.0);
}
#else
void main() {
  vec4 color = texture(_MainTex, vUv);
  if (color.a * texture(_AlphaTex, vUv).r < _Cutoff + vEdge) discard;
#ifdef SEE_THROUGH
  float alpha = _TreeAlpha;
#else
  float alpha = 1.0;
#endif
  oColor = vec4(Fogged(Lit(color.rgb * vColor)), alpha);
}
#endif
