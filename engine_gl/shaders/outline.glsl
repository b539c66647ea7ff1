// The outline of a vehicle: its back faces, moved outwards by a few pixels, the same at any distance.
//   FILL  fills the whole vehicle instead, so that it is visible in the dark, but not so strongly that its own look is lost
#include "frame.glsl"

uniform vec4 _OutlineColor;  // = 1 1 1 1

#ifdef VERTEX
void main() {
  vec3 world = WorldPosition(aPosition);
#ifndef FILL
  vec3 outwards = normalize(WorldNormal() + normalize(world - aMatrix[3].xyz));
  world += outwards * (0.003 * length(world - uEye.xyz));
#endif
  gl_Position = uViewProjection * vec4(world, 1.0);
}
#else
void main() {
#ifdef FILL
  oColor = vec4(_OutlineColor.rgb, 0.25);
#else
  oColor = vec4(_OutlineColor.rgb, 1.0);
#endif
}
#endif
