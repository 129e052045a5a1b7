uniform vec4 _MainPlayerPosition;   // on the ground
uniform vec4 _MainPlayerDirection;  // w: how far it is from one wave to the next, from 0 to 1

#ifdef VERTEX
varying vec3 world;
varying vec3 facing;
varying vec4 tint;
void main() {
  world = ToWorld(vertex);
  facing = ToWorld(vec4(normal, 0.0));
  tint = colour;
  // Whoever walks presses the blades ahead down, and drags those behind along.
  vec2 way = normalize(world.xz - _MainPlayerPosition.xy);
  float wave = 0.75 + 0.25 * sin(6.2832 * _MainPlayerDirection.w + way.x * 5.0);
  float ahead = max(0.0, dot(way, _MainPlayerDirection.xz));
  world.xz += _MainPlayerDirection.xz * world.y * wave * (0.05 + 0.3 * ahead);
  gl_Position = _WorldToClip * vec4(world, 1.0);
}
#endif

#ifdef FRAGMENT
uniform vec4 _ConcealmentColor;
varying vec3 world;
varying vec3 facing;
varying vec4 tint;
void main() {
  vec3 leaf = _ConcealmentColor.rgb * vec3(2.0, 1.75, 1.4) * (0.55 + 0.55 * tint.g);
  gl_FragColor = vec4(InRedZone(leaf * Daylight(world, normalize(facing), 1.0), world), 1.0);
}
#endif
