#pragma once

namespace Skelder {

class ComponentRegistry;

// The components of the canvas under the names that templates use: Rect, Image, Text, Button, ...
void AddCanvasComponents(ComponentRegistry& registry);

}  // namespace Skelder
