#ifdef VERTEX
varying vec2 at;
void main() {
  at = vertex.xz / 0.85;
  vec3 world = ToWorld(vertex);
#ifdef SHADOW
  bool isShown = false;
#else
  bool isShown = world.y > -0.1;  // not of swimmers
#endif
  vec4 outside = vec4(2.0, 2.0, 2.0, 1.0);
  // Above the boards of bridges, as in GroundMark
  world = mix(vec3(world.x, 0.03, world.z), _CameraPosition, 0.01);
  gl_Position = isShown ? _WorldToClip * vec4(world, 1.0) : outside;
}
#endif

#ifdef FRAGMENT
uniform float _Transparency;
uniform float _Transformation;  // as for the animal that casts it
varying vec2 at;
void main() {
  float dark = 0.42 * (1.0 - smoothstep(0.55, 1.0, length(at))) * _Transparency * _Transformation;
  gl_FragColor = vec4(0.13, 0.13, 0.2, dark);
}
#endif
