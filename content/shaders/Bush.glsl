#ifdef VERTEX
uniform vec4 _MainPlayerPosition;  // on the ground
uniform float _PlayerRadius;
varying vec3 world;
varying vec3 facing;
varying vec4 tint;
varying float room;     // above it
varying float pressed;  // 1 where the bush lies on the ground

// As far as the player sees, its bush is pressed to the ground. So the player sees who else is there, and the
// shape and colour of its hiding place.
float Pressed(vec2 at) {
  if (_PlayerRadius <= 0.3) return 0.0;
  vec2 way = at - _MainPlayerPosition.xy;
  float leaves = 0.14 * sin(atan(way.y, way.x) * 17.0);
  return smoothstep(0.1, -0.25, length(way) - _PlayerRadius - leaves);
}

void main() {
  world = ToWorld(vertex);
  facing = ToWorld(vec4(normal, 0.0));
  tint = colour;
  room = uv0.y;
  pressed = Pressed(world.xz);
  world.x += world.y * 0.035 * sin(_Time * 1.7 + world.x * 0.6 + world.z * 0.8);  // wind
  // Lower than the marks on the ground. What was above other leaves stays above them.
  if (world.y > 0.0) world.y = mix(world.y, 0.01 + 0.01 * world.y, pressed);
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
varying float pressed;

void main() {
#ifdef OUTLINE
  if (pressed > 0.2) discard;  // It would be as thick as the leaves.
  gl_FragColor = vec4(mix(_OutlineColor.rgb, tint.rgb * 0.35, 0.6), 1.0);
#else
  vec3 n = normalize(mix(normalize(facing), vec3(0.0, 1.0, 0.0), pressed * 0.7));
  vec3 color = tint.rgb * Daylight(world, n, room);
  float edge = 1.0 - max(0.0, dot(n, normalize(_CameraPosition - world)));
  color += tint.rgb * edge * edge * edge * (0.35 + 0.35 * n.y);
  color = mix(color, _ConcealmentColor.rgb, 0.6 * pressed);
  gl_FragColor = vec4(InRedZone(color, world), 1.0);
#endif
}
#endif
