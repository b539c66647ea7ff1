// Behind everything: a gradient from the horizon up, and the sun.
uniform mat4 uFromClip;  // clip space to directions in the world

VARYING vec3 vDirection;

#ifdef VERTEX
void main() {
  vec2 corner = vec2(float((gl_VertexID & 1) << 2), float((gl_VertexID & 2) << 1)) - 1.0;
  vec4 far = uFromClip * vec4(corner, 1.0, 1.0);
  vDirection = far.xyz / far.w - uEye.xyz;
  gl_Position = vec4(corner, 1.0, 1.0);
}
#else
void main() {
  vec3 direction = normalize(vDirection);
  float height = max(direction.y, 0.0);
  vec3 color = mix(uSkyHorizon.rgb, uSkyTop.rgb, 1.0 - exp2(-6.0 * height));
  float sun = max(0.0, dot(direction, uToSun.xyz));
  color += uSun.rgb * (0.12 * sun * sun * sun * sun + 0.9 * smoothstep(0.9990, 0.9996, sun));
  oColor = vec4(color, 1.0);
}
#endif
