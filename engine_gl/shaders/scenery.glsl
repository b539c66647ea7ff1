// Everything without a look of its own: a texture, a colour, the light of the scene.
uniform vec4 _Color;       // = 1 1 1 1
uniform vec4 _MainTex_ST;  // = 1 1 0 0
uniform sampler2D _MainTex;

VARYING vec2 vUv;
VARYING vec4 vColor;
VARYING vec3 vSoft, vSun;
VARYING float vFog;

#ifdef VERTEX
void main() {
  vec3 world = WorldPosition(aPosition), normal = WorldNormal();
  vUv = aUv * _MainTex_ST.xy + _MainTex_ST.zw;
  vColor = aColor * _Color;
  vSoft = SoftLight(world, normal);
  vSun = SunLight(normal);
  vFog = FogAt(world);
  gl_Position = uViewProjection * vec4(world, 1.0);
}
#else
void main() {
  vec4 color = texture(_MainTex, vUv) * vColor;
  oColor = vec4(Fogged(color.rgb * (vSoft + vSun), vFog), color.a);
}
#endif
