#ifdef VERTEX
varying vec3 world;
void main() {
  world = ToWorld(vertex);
  gl_Position = _WorldToClip * vec4(world, 1.0);
}
#endif

#ifdef FRAGMENT
uniform sampler2D _Colors;  // alpha tells land from water
uniform float _Width;
varying vec3 world;

float Hash(vec2 p) { return fract(sin(dot(p, vec2(12.9898, 78.233))) * 43758.5453); }
float Noise(vec2 p) {
  vec2 cell = floor(p), at = fract(p);
  at = at * at * (3.0 - 2.0 * at);
  return mix(mix(Hash(cell), Hash(cell + vec2(1.0, 0.0)), at.x),
             mix(Hash(cell + vec2(0.0, 1.0)), Hash(cell + vec2(1.0, 1.0)), at.x), at.y);
}

void main() {
  vec4 color = texture2D(_Colors, vec2(0.5 + world.x / _Width, 0.5 - world.z / _Width));
  // Land has tufts and patches, water slow waves with bright crests.
  float tufts = smoothstep(0.68, 0.74, Noise(world.xz * 2.3)) * smoothstep(0.45, 0.6, Noise(world.xz * 0.35 + 7.0));
  vec3 land = color.rgb * (0.96 + 0.08 * Noise(world.xz * 0.7) - 0.09 * tufts);
  vec2 drift = vec2(_Time * 0.25, _Time * 0.17);
  float wave = Noise(world.xz * vec2(0.9, 1.6) + drift) + Noise(world.xz * vec2(1.4, 1.1) - drift.yx);
  vec3 water = color.rgb * (0.94 + 0.06 * wave) + 0.16 * smoothstep(1.42, 1.5, wave);
  vec3 light = Daylight(world, vec3(0.0, 1.0, 0.0), 1.0);
  gl_FragColor = vec4(mix(water, land, smoothstep(0.3, 0.7, color.a)) * light, 1.0);
}
#endif
