#ifdef VERTEX
varying vec3 world;
void main() {
  world = ToWorld(vertex);
  gl_Position = _WorldToClip * vec4(world, 1.0);
}
#endif

#ifdef FRAGMENT
uniform sampler2D _Land;   // colour, and the distance to the nearest path
uniform sampler2D _Paths;  // a path's colour, and the distance to the nearest water
uniform sampler2D _Grain;
uniform float _Width;
uniform vec4 _Shallow;
uniform vec4 _Deep;
uniform vec4 _Foam;
uniform vec4 _Bank;
varying vec3 world;

uniform sampler2D _reflectionLight;
// What the water mirrors; its alpha is 0 where that is nothing. The picture is upside down.
vec4 Reflection(vec3 world, float ripple) {
  vec4 clip = _WorldToScreen * vec4(world, 1.0);
  vec2 at = clip.xy / clip.w * 0.5 + 0.5;
  return texture2D(_reflectionLight, vec2(at.x, 1.0 - at.y) + (ripple - 0.5) * 0.012);
}

float Units(float share) { return share * 5.0 - 2.5; }

void main() {
  vec2 at = world.xz / _Width + 0.5;
  vec4 grain = texture2D(_Grain, fract(world.xz / 17.0));
  vec4 land = texture2D(_Land, at);
  vec4 paths = texture2D(_Paths, at);
  float wobble = grain.g - 0.5;
  float path = Units(land.a) + wobble * 0.7;
  float water = Units(paths.a) + wobble * 0.35;

  // Meadows in two shades with soft edges, paths with a trodden rim.
  float patches = smoothstep(0.46, 0.54, grain.r * 0.7 + grain.a * 0.3);
  vec3 color = land.rgb * (0.95 + 0.08 * patches);
  vec3 trodden = paths.rgb * (0.97 + 0.035 * smoothstep(0.55, 0.65, grain.b * 0.75 + grain.g * 0.25));
  color *= 0.87 + 0.13 * smoothstep(0.05, 0.3, path);
  color = mix(trodden, color, smoothstep(-0.05, 0.05, path));
  color = mix(color, vec3(0.96, 0.88, 0.66), (1.0 - smoothstep(0.6, 0.75, water)) * step(0.0, path) * 0.8);
  vec3 light = Daylight(world, vec3(0.0, 1.0, 0.0), 1.0) + Glow(world);

  if (water < 0.0) {
    // Water lies lower: what is north of it shows its bank.
    float north = Units(texture2D(_Paths, at + vec2(0.0, 0.42 / _Width)).a) + wobble * 0.35;
    vec4 ripples = texture2D(_Grain, fract(world.xz / 9.0 + vec2(_Time * 0.02, _Time * 0.013)));
    vec4 others = texture2D(_Grain, fract(world.xz / 13.0 - vec2(_Time * 0.017, -_Time * 0.011)));
    vec3 wet = mix(_Deep.rgb, _Shallow.rgb, smoothstep(-2.4, -0.3, water));
    float glint = ripples.g + others.a;
    wet += 0.06 * smoothstep(1.0, 1.06, glint) + 0.30 * smoothstep(1.36, 1.40, glint);
    float edge = min(-water, -north + 0.1);
    float wave = 0.20 + 0.07 * sin(_Time * 1.7 + grain.r * 18.0);
    wet = mix(wet, _Foam.rgb, 0.85 * (1.0 - smoothstep(wave, wave + 0.03, edge)));
    float second = 0.62 + 0.12 * sin(_Time * 1.1 + grain.r * 22.0);
    float line = 1.0 - smoothstep(0.02, 0.05, abs(edge - second));
    wet = mix(wet, _Foam.rgb, 0.30 * line * step(0.42, ripples.r));
    vec4 mirrored = Reflection(world, ripples.g);
    wet = mix(wet, mirrored.rgb, mirrored.a * 0.5);
    color = mix(wet, _Bank.rgb * (0.8 + 0.4 * grain.g), smoothstep(-0.02, 0.02, north));
    light = mix(light, vec3(1.0), 0.25);
  }
  gl_FragColor = vec4(InRedZone(color * light, world), 1.0);
}
#endif
