// Simple shadows on the ground.
//   BLOB     a soft dark patch over the whole of its mesh; "_Alpha" 0 shows it, 1 hides it
//   CATCHER  an invisible surface that shows only the shadows on it
#include "frame.glsl"

uniform float _Alpha;  // = 0

VARYING vec2 vUv;

#ifdef VERTEX
void main() {
  vec3 world = WorldPosition(aPosition);
  vUv = aUv;
  Light(world, vec3(0.0, 1.0, 0.0));
  gl_Position = uViewProjection * vec4(world, 1.0);
}
#else
void main() {
#ifdef CATCHER
  oColor = vec4(0.0, 0.0, 0.0, 1.0 - Sunlit());
#else
  vec2 edge = smoothstep(0.0, 0.32, 0.5 - abs(vUv - 0.5));
  oColor = vec4(uGroundLight.rgb * 0.12, 0.62 * edge.x * edge.y * (1.0 - _Alpha) * (1.0 - clamp(vSoft.w, 0.0, 1.0) * uFog.a));
#endif
}
#endif
