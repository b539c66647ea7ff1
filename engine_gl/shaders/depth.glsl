// The shadow map: draws only depth, from the view of the sun.
#include "frame.glsl"

uniform float _Cutoff;  // = 0.5
uniform sampler2D _MainTex, _AlphaTex;

VARYING vec2 vUv;

#ifdef VERTEX
void main() {
  vUv = aUv;
  gl_Position = uViewProjection * vec4(WorldPosition(aPosition), 1.0);
}
#else
void main() {
#ifdef CUTOUT
  if (texture(_MainTex, vUv).a * texture(_AlphaTex, vUv).r < _Cutoff) discard;
#endif
  oColor = vec4(1.0);
}
#endif
