#pragma once

namespace Skelder {

class ComponentRegistry;

// Registers the canvas' components under the names that templates use: Rect, Image, Text, Button, ...
void AddCanvasComponents(ComponentRegistry& registry);

}  // namespace Skelder
