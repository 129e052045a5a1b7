#pragma once

#include "engine/view/Material.h"

// The names of the values and passes in the game's shaders.
namespace Skelder::ShaderConstants {

// Pictures and surfaces
inline constexpr ShaderProperty Color = "_Color", ForegroundColor = "_ForegroundColor",
                                BackgroundColor = "_BackgroundColor", Saturation = "_Saturation",
                                TextureSample = "_TextureSample0", Transparency = "_Transparency",
                                Opacity = "_Opacity";
// Circles, sectors and bands
inline constexpr ShaderProperty Angle = "_Angle", AngleCosSin = "_AngleCosSin", Radius = "_Radius",
                                Smoothness = "_Smoothness", Width = "_Width", Center = "_Center",
                                Frequency = "_Frequency", Speed = "_Speed", Offset = "_Offset",
                                InnerCircle = "_InnerCircle", OuterCircle = "_OuterCircle";
// Characters
inline constexpr ShaderProperty ChameleonInvisibleTransformation = "_Transformation",
                                RedZoneMultiplier = "_RedZoneMultiplier",
                                RedZoneStrength = "_RedZoneMultiplier",
                                ShellActiveAreaSetter = "_ShellActiveAreaSetter",
                                OutlineColor = "_OutlineColor", Outline = "_Outline",
                                XRayColor = "_XRayColor", XRayIntensity = "_XRayIntensity",
                                SilhouetteEffect = "_SilhouetteEffect",
                                BackLightingColor = "_BackLightingColor";
// The shader pass that shows a character through obstacles
inline constexpr const char* XRayPassName = "Always";
// Light and shadow
inline constexpr ShaderProperty LightDirection = "_lightDirection", ShadowIntensity = "_shadowIntensity",
                                ShadowStrength = "_ShadowStrength", LightingStrength = "_LightingStrength",
                                ShadowHeight = "_shadowHeight",
                                CharacterShadowMultiplier = "_CharacterShadowMultiplier",
                                AmbientOcclusionIntensity = "_ambientOcclusionIntensity";
// The zone, which all surfaces in the arena use
inline constexpr ShaderProperty RedZoneRadius = "_RedZoneRadius", RedZoneCenter = "_RedZoneCenter",
                                RedZoneTransparency = "_RedZoneTransparency", RedZoneColor = "_MainColor",
                                InnerBurnColor = "_InnerBurnColor", OuterBurnColor = "_OuterBurnColor",
                                BurnColorTransition = "_BurnTransition", RedZoneSmoothness = "_RedZoneSmooth",
                                StrokeColor = "_StrokeColor", StrokeTransition = "_StrokeTransition";

}  // namespace Skelder::ShaderConstants
