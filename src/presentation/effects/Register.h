/*
 * Declares the one function that registers the components of effects.
 */
#pragma once

namespace Skelder {

class ComponentRegistry;

void RegisterEffectScripts(ComponentRegistry& registry);

}  // namespace Skelder
