// Each file contains both stages of a program: VERTEX is defined for the vertex shader. Values that it passes to the
// fragment shader are declared once, as VARYING. Uniforms that begin with _ come from the material, those with u from
// the display.
precision highp float;
precision highp int;
precision highp sampler2DShadow;

#ifdef VERTEX
#define VARYING out
#else
#define VARYING in
out vec4 oColor;
#endif
