// The sky behind everything: a gradient from the horizon upwards, and the sun.
//   PICTURE  a panorama texture instead: 360° around, from straight down to straight up
#include "frame.glsl"

uniform mat4 uFromClip;  // clip space to the world

VARYING vec3 vDirection;

#ifdef VERTEX
void main() {
  vec2 corner = vec2(float((gl_VertexID & 1) << 2), float((gl_VertexID & 2) << 1)) - 1.0;
  vec4 far = uFromClip * vec4(corner, 1.0, 1.0);
  vDirection = far.xyz / far.w - uEye.xyz;
  gl_Position = vec4(corner, 1.0, 1.0);
}
#else
#ifdef PICTURE
uniform vec4 _Color;  // = 1 1 1 1
uniform sampler2D _MainTex;
#endif

void main() {
  vec3 direction = normalize(vDirection);
#ifdef PICTURE
  float around = atan(direction.x, direction.z) * 0.1591549;
  vec3 color = textureLod(_MainTex, vec2(around, asin(direction.y) * 0.3183099 + 0.5), 0.0).rgb * _Color.rgb;
#else
  vec3 color = mix(uSkyHorizon.rgb, uSkyTop.rgb, 1.0 - exp2(-6.0 * max(direction.y, 0.0)));
  float sun = max(0.0, dot(direction, uToSun.xyz));
  color += uSun.rgb * (0.12 * sun * sun * sun * sun + 0.9 * smoothstep(0.9990, 0.9996, sun));
#endif
  oColor = vec4(color, 1.0);
}
#endif
