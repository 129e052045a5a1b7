#ifdef VERTEX
varying vec3 foot;
varying vec4 tint;
void main() {
  vec3 world = ToWorld(vertex);
  foot = vec3(world.x, 0.0, world.z);
  world.x += uv0.y * 0.07 * sin(_Time * 1.9 + world.x * 0.7 + world.z * 0.5);
  tint = colour;
  gl_Position = _WorldToClip * vec4(world, 1.0);
}
#endif

#ifdef FRAGMENT
varying vec3 foot;
varying vec4 tint;
void main() {
  gl_FragColor = vec4(InRedZone(tint.rgb * (Daylight(foot, vec3(0.0, 1.0, 0.0), 1.0) + Glow(foot)), foot), 1.0);
}
#endif
