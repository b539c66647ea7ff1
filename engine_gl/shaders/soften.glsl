// Blurs the picture and reduces it to a quarter of its width and height: thirteen samples of four pixels each.
#include "stage.glsl"

uniform sampler2D uPicture;
uniform vec2 uPixel;  // size of a pixel in the picture

VARYING vec2 vUv;

#ifdef VERTEX
void main() {
  vUv = vec2(float((gl_VertexID & 1) << 1), float(gl_VertexID & 2));
  gl_Position = vec4(vUv * 2.0 - 1.0, 0.0, 1.0);
}
#else
void main() {
  vec3 color = texture(uPicture, vUv).rgb * 0.16;
  for (int i = 0; i < 6; ++i) {
    float angle = float(i) * 1.0472;
    vec2 way = vec2(cos(angle), sin(angle)) * uPixel;
    color += texture(uPicture, vUv + way * 4.5).rgb * 0.09 + texture(uPicture, vUv - way.yx * 9.0).rgb * 0.05;
  }
  oColor = vec4(color, 1.0);
}
#endif
