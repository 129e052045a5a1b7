#pragma once

namespace Skelder {

class ComponentRegistry;

// Registers the components of the headless match, so that templates and scenes can use them.
void RegisterMatchComponents(ComponentRegistry& registry);

// Each folder registers its own components in its Register.cpp. A new component is added there.
void RegisterCharacterComponents(ComponentRegistry& registry);
void RegisterInputComponents(ComponentRegistry& registry);
void RegisterNetComponents(ComponentRegistry& registry);
void RegisterInventoryComponents(ComponentRegistry& registry);
void RegisterProjectileComponents(ComponentRegistry& registry);
void RegisterBombComponents(ComponentRegistry& registry);
void RegisterPlacedComponents(ComponentRegistry& registry);
void RegisterSpecialComponents(ComponentRegistry& registry);
void RegisterItemComponents(ComponentRegistry& registry);
void RegisterDropComponents(ComponentRegistry& registry);
void RegisterBotComponents(ComponentRegistry& registry);

}  // namespace Skelder
