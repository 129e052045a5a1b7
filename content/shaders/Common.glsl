// Stands before every shader's text, which defines main() for VERTEX and for FRAGMENT. With DEPTH_ONLY it is a
// whole program of its own, for shadows.
uniform vec3 _CameraPosition;
uniform vec3 _lightDirection;  // towards the sun
uniform vec3 _SunColor;
uniform float _Time;

#ifdef VERTEX
attribute vec4 vertex;
attribute vec3 normal;
attribute vec4 colour;
attribute vec2 uv0;
uniform mat4 _WorldToClip;

#ifdef JOINTS
attribute vec4 blendIndices;
attribute vec4 blendWeights;
uniform vec4 _Joints[120];

vec3 ByJoint(vec4 v, float joint) {
  int row = int(joint + 0.5) * 3;
  return vec3(dot(_Joints[row], v), dot(_Joints[row + 1], v), dot(_Joints[row + 2], v));
}
vec3 ToWorld(vec4 v) {
  return ByJoint(v, blendIndices.x) * blendWeights.x + ByJoint(v, blendIndices.y) * blendWeights.y;
}
#else
uniform mat4 _ObjectToWorld;
vec3 ToWorld(vec4 v) { return (_ObjectToWorld * v).xyz; }
#endif

#ifdef OUTLINE
uniform float _Outline;
// An outline is the model once more, inside out and a little larger.
vec4 ToClip(vec3 world, vec3 facing) {
  float thickness = _Outline;
#ifdef JOINTS
  thickness *= blendWeights.z;
#endif
  thickness *= smoothstep(0.45, 0.8, uv0.y);  // none in creases, where it would break through
  world += normalize(facing) * thickness;
  vec4 place = _WorldToClip * vec4(world, 1.0);
  // Over the ground that it stands on
  float nearer = thickness * 4.0 * (1.0 - smoothstep(0.0, 0.2, world.y)) * step(-0.03, world.y);
  vec4 before = _WorldToClip * vec4(world + normalize(_CameraPosition - world) * nearer, 1.0);
  place.z = before.z / before.w * place.w;
  return place;
}
#else
vec4 ToClip(vec3 world, vec3 facing) { return _WorldToClip * vec4(world, 1.0); }
#endif

#ifdef DEPTH_ONLY
varying float depth;
void main() {
  gl_Position = _WorldToClip * vec4(ToWorld(vertex), 1.0);
  depth = gl_Position.z * 0.5 + 0.5;
}
#endif
#endif

#ifdef FRAGMENT
#ifdef DEPTH_ONLY
varying float depth;
void main() {
  vec3 digits = fract(depth * vec3(1.0, 255.0, 65025.0));
  gl_FragColor = vec4(digits - digits.yzz * vec3(1.0 / 255.0, 1.0 / 255.0, 0.0), 1.0);
}
#else

#ifdef SHADOW
uniform sampler2D _ShadowMap;
uniform mat4 _WorldToShadow;
float Lit(vec2 at, float depth) {
  vec3 digits = texture2D(_ShadowMap, at).rgb;
  return step(depth, dot(digits, vec3(1.0, 1.0 / 255.0, 1.0 / 65025.0)));
}
// 1 in the sun, 0 in the shade.
float Sunlight(vec3 world, float slope) {
  vec3 at = (_WorldToShadow * vec4(world, 1.0)).xyz * 0.5 + 0.5;
  if (at.x < 0.0 || at.x > 1.0 || at.y < 0.0 || at.y > 1.0) return 1.0;
  float depth = at.z - 0.0012 - 0.002 * (1.0 - slope);
  vec2 texel = at.xy * 1024.0 - 0.5;
  vec2 part = fract(texel), low = (floor(texel) + 0.5) / 1024.0;
  const float next = 1.0 / 1024.0;
  return mix(mix(Lit(low, depth), Lit(low + vec2(next, 0.0), depth), part.x),
             mix(Lit(low + vec2(0.0, next), depth), Lit(low + vec2(next, next), depth), part.x), part.y);
}
#else
float Sunlight(vec3 world, float slope) { return 1.0; }
#endif

#ifdef LIGHTING
uniform vec4 _LightPlaces[4];  // w is 1 / range
uniform vec4 _LightColors[4];
vec3 PointLights(vec3 world, vec3 n) {
  vec3 sum = vec3(0.0);
  for (int i = 0; i < 4; i++) {
    vec3 way = _LightPlaces[i].xyz - world;
    float near = max(0.0, 1.0 - length(way) * _LightPlaces[i].w);
    sum += _LightColors[i].rgb * near * near * (0.4 + 0.6 * max(0.0, dot(n, normalize(way))));
  }
  return sum;
}
#else
vec3 PointLights(vec3 world, vec3 n) { return vec3(0.0); }
#endif

uniform mat4 _WorldToScreen;  // where the camera's textures show it
// What blasts, fires and good items throw on the ground
#ifdef LIGHTING
uniform sampler2D _preferredPassBuffer0;
uniform vec4 _preferredPassBuffer0_ST;
vec3 Glow(vec3 world) {
  vec4 clip = _WorldToScreen * vec4(world, 1.0);
  vec2 at = vec2(clip.x, -clip.y) / clip.w * 0.5 + 0.5;  // from the bottom left
  at = at * _preferredPassBuffer0_ST.xy + _preferredPassBuffer0_ST.zw;
  return texture2D(_preferredPassBuffer0, vec2(at.x, 1.0 - at.y)).rgb * step(1e-4, _preferredPassBuffer0_ST.x);
}
#else
vec3 Glow(vec3 world) { return vec3(0.0); }
#endif

uniform float _shadowIntensity;  // 0.3 takes all the sun; a stronger shadow also takes light from the sky
uniform vec2 _shadowHeight;  // above x, shadows get lighter; below y, the ground darkens what stands on it
uniform float _ambientOcclusionIntensity;
// Warm sun, cool sky, and what the ground throws back.
vec3 Daylight(vec3 world, vec3 n, float room, float shadow) {
  float facing = dot(n, _lightDirection);
  float shade = (1.0 - Sunlight(world, clamp(facing, 0.0, 1.0))) * min(1.0, _shadowHeight.x / max(0.01, world.y));
  float sun = smoothstep(-0.15, 0.75, facing) * (1.0 - shade * min(1.0, shadow / 0.3));
  vec3 sky = mix(vec3(0.44, 0.36, 0.34), vec3(0.50, 0.55, 0.68), n.y * 0.5 + 0.5) * (0.45 + 0.55 * room);
  float foot = max(0.0, 1.0 - abs(world.y) / max(0.01, _shadowHeight.y)) * (1.0 - max(0.0, n.y));
  vec3 light = sky * (1.0 - _ambientOcclusionIntensity * foot) + _SunColor * vec3(0.60, 0.53, 0.42) * sun;
  return light * (1.0 - max(0.0, shadow - 0.3) * (1.0 - sun)) + PointLights(world, n);
}
vec3 Daylight(vec3 world, vec3 n, float room) { return Daylight(world, n, room, _shadowIntensity); }

// The circle of safety. All widths are in units.
uniform vec4 _RedZoneCenter;
uniform float _RedZoneRadius;
uniform float _RedZoneTransparency;  // 0 without a zone
uniform float _RedZoneSmooth;
uniform vec4 _MainColor;
uniform vec4 _StrokeColor;
uniform float _StrokeTransition;
uniform vec4 _InnerBurnColor;
uniform vec4 _OuterBurnColor;
uniform float _BurnTransition;
// What lies outside is tinted. It glows near the border, which is a bright line.
vec3 InRedZone(vec3 color, vec3 world) {
  if (_RedZoneTransparency <= 0.0) return color;
  float outside = distance(world.xz, _RedZoneCenter.xz) - _RedZoneRadius;
  if (outside < -_StrokeTransition) return color;
  float share = smoothstep(0.0, _RedZoneSmooth, outside);
  float bright = dot(color, vec3(0.3, 0.6, 0.1));
  color = mix(color, _MainColor.rgb * (0.25 + 0.75 * bright), _RedZoneTransparency * share);
  float away = clamp(outside / _BurnTransition, 0.0, 1.0);
  vec3 burn = mix(_InnerBurnColor.rgb, _OuterBurnColor.rgb, away);
  color = mix(color, burn, share * 0.7 * (1.0 - away) * (1.0 - away));
  return mix(_StrokeColor.rgb, color, smoothstep(0.0, _StrokeTransition, abs(outside)));
}
#endif
#endif
