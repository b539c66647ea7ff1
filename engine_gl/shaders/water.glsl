// Still water with small waves: the sky mirrors where one looks along it, the ground shows where one looks down.
//   WATER_FADE_ENABLED  clearer, for the view from above
uniform vec4 _Color;     // = 0.16 0.34 0.38 0.8
uniform vec4 _GameTime;  // = 0 0 0 0

VARYING vec3 vWorld;

#ifdef VERTEX
void main() {
  vWorld = WorldPosition(aPosition);
  Light(vWorld, vec3(0.0, 1.0, 0.0));
  gl_Position = uViewProjection * vec4(vWorld, 1.0);
}
#else
void main() {
  vec2 a = vWorld.xz * 0.55 + _GameTime.y * vec2(0.5, 0.3), b = vWorld.zx * 0.21 - _GameTime.y * vec2(0.2, 0.35);
  vec2 slope = vec2(sin(a.x + sin(a.y)), cos(a.y + sin(b.x))) * 0.03 + vec2(sin(b.x), cos(b.y)) * 0.04;
  vec3 normal = normalize(vec3(slope.x, 1.0, slope.y)), toEye = normalize(uEye.xyz - vWorld);
  float edge = 1.0 - max(0.0, dot(normal, toEye)), mirrors = 0.08 + 0.75 * edge * edge * edge;
  vec3 mirrored = reflect(-toEye, normal);
  vec3 sky = mix(uSkyHorizon.rgb, uSkyTop.rgb, clamp(mirrored.y * 2.0, 0.0, 1.0));
  float glint = max(0.0, dot(mirrored, uToSun.xyz));
  vec3 color = mix(Lit(_Color.rgb), sky, mirrors) + uSun.rgb * smoothstep(0.985, 1.0, glint) * 0.6 * Sunlit();
  float alpha = mix(_Color.a, 1.0, mirrors);
#ifdef WATER_FADE_ENABLED
  alpha *= 0.6;
#endif
  oColor = vec4(Fogged(color), alpha);
}
#endif
