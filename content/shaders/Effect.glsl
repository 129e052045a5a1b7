#ifdef VERTEX
uniform float _Nearer;
uniform vec4 _Color;
uniform vec4 _SilhouetteEffect;
uniform float _Transparency;
uniform float _Transformation;  // as for the animal that wears it
varying vec2 at;
varying vec4 tint;
void main() {
  at = uv0;
  tint = colour * _Color;
  tint.rgb = mix(tint.rgb, _SilhouetteEffect.rgb, _SilhouetteEffect.a);
  tint.a *= _Transparency * _Transformation;
  vec3 world = ToWorld(vertex);
  gl_Position = _WorldToClip * vec4(world, 1.0);
  // Hidden only by what is so many units in front, or the ground would cut off its lower half.
  vec4 before = _WorldToClip * vec4(world + normalize(_CameraPosition - world) * _Nearer, 1.0);
  gl_Position.z = before.z / before.w * gl_Position.w;
}
#endif

#ifdef FRAGMENT
uniform sampler2D _MainTex;
uniform vec4 _MainTex_ST;
uniform float _Glow;
varying vec2 at;
varying vec4 tint;
void main() {
  vec4 color = texture2D(_MainTex, fract(at * _MainTex_ST.xy + _MainTex_ST.zw)) * tint;
#ifdef COVERED
  color.a *= 0.4;
#endif
  gl_FragColor = vec4(color.rgb * color.a, color.a * (1.0 - _Glow));
}
#endif
