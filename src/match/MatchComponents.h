#pragma once

namespace Skelder {

class ComponentRegistry;

// Makes the components of the headless match known to templates and scenes.
void RegisterMatchComponents(ComponentRegistry& registry);

// Each family knows its own: a new component joins the Register.cpp beside it.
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
