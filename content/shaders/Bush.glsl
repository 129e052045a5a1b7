#ifdef VERTEX
uniform vec4 _MainPlayerPosition;  // on the ground
uniform float _PlayerRadius;
uniform float _Slope;  // of the leaves around the pressed ones
varying vec3 world;
varying vec3 facing;
varying vec4 tint;
varying float room;     // above it
varying float pressed;  // 1 where the bush lies on the ground
varying float lowered;  // by so much, there and around it

// As far as the player sees, its bush is pressed to the ground. So the player sees who else is there, and the
// shape and colour of its hiding place. Returns how far a place is from that area, or less than 0 inside it.
float FromPressed(vec2 at) {
  vec2 way = at - _MainPlayerPosition.xy;
  float leaves = 0.14 * sin(atan(way.y, way.x) * 17.0);
  return length(way) - _PlayerRadius - leaves;
}

void main() {
  world = ToWorld(vertex);
  facing = ToWorld(vec4(normal, 0.0));
  tint = colour;
  room = uv0.y;
  world.x += world.y * 0.035 * sin(_Time * 1.7 + world.x * 0.6 + world.z * 0.8);  // wind
  pressed = lowered = 0.0;
  float opened = _PlayerRadius - 0.3;
  if (opened > 0.0) {
    float away = FromPressed(world.xz);
    pressed = 1.0 - smoothstep(-0.25, 0.1, away);
    // Lower than the marks on the ground. What was above other leaves stays above them.
    float height = world.y;
    world.y = min(height, 0.01 + 0.01 * height + (_Slope + 1.0 / opened) * max(away, 0.0));
    lowered = height - world.y;
  }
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
varying float lowered;

void main() {
#ifdef OUTLINE
  if (pressed > 0.2 || lowered > 0.05) discard;  // It would be as thick as the leaves.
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
