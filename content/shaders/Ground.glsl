#ifdef VERTEX
varying vec3 world;
varying vec4 tint;
void main() {
  world = ToWorld(vertex);
  tint = colour;
  gl_Position = _WorldToClip * vec4(world, 1.0);
}
#endif

#ifdef FRAGMENT
uniform vec4 _Color;
varying vec3 world;
varying vec4 tint;
void main() {
  vec3 light = Daylight(world, vec3(0.0, 1.0, 0.0), 1.0);
  gl_FragColor = vec4(_Color.rgb * tint.rgb * light, 1.0);
}
#endif
