// A shell around a vehicle: its back faces, pushed outwards by the same few pixels at any distance.
//   FILL  covers the vehicle instead, so that it shows in the dark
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
  oColor = vec4(_OutlineColor.rgb, max(_OutlineColor.a, 0.25));
#else
  oColor = vec4(_OutlineColor.rgb, 1.0);
#endif
}
#endif
