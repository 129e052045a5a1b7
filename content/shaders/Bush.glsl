uniform vec4 _MainPlayerPosition;  // on the ground
uniform float _PlayerRadius;

#ifdef VERTEX
varying vec3 world;
varying vec3 facing;
varying vec4 tint;
varying float room;  // above it
void main() {
  world = ToWorld(vertex);
  facing = ToWorld(vec4(normal, 0.0));
  tint = colour;
  room = uv0.y;
  float wind = world.y * 0.035 * sin(_Time * 1.7 + world.x * 0.6 + world.z * 0.8);
  world.x += wind;
  gl_Position = ToClip(world, facing);
}
#endif

#ifdef FRAGMENT
uniform vec4 _ConcealmentColor;
uniform vec4 _OutlineColor;
varying vec3 world;
varying vec3 facing;
varying vec4 tint;
varying float room;

void main() {
  // Open around the player, with a leafy edge. Its shadow and its lowest leaves stay and tell where it hides.
  const float lowest = 0.14;
  if (_PlayerRadius > 0.3 && world.y > lowest) {
    vec2 way = world.xz - _MainPlayerPosition.xy;
    float leaves = 0.14 * sin(atan(way.y, way.x) * 17.0 + world.y * 5.0);
    if (length(way) < _PlayerRadius + leaves) discard;
  }
#ifdef OUTLINE
  gl_FragColor = vec4(mix(_OutlineColor.rgb, tint.rgb * 0.35, 0.6), 1.0);
#else
  // Seen from inside, where it is open. gl_FrontFacing depends on how the picture is drawn.
  if (dot(normalize(facing), _CameraPosition - world) < 0.0) {
    vec3 dark = mix(_ConcealmentColor.rgb, tint.rgb * 0.55, 0.5) * (0.7 + 0.35 * clamp(world.y, 0.0, 1.0));
    gl_FragColor = vec4(InRedZone(dark, world), 1.0);
    return;
  }
  vec3 n = normalize(facing);
  vec3 color = tint.rgb * Daylight(world, n, room);
  float edge = 1.0 - max(0.0, dot(n, normalize(_CameraPosition - world)));
  color += tint.rgb * edge * edge * edge * (0.35 + 0.35 * n.y);
  gl_FragColor = vec4(InRedZone(color, world), 1.0);
#endif
}
#endif
