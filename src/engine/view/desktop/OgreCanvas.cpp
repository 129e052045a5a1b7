#include "engine/view/desktop/OgreCanvas.h"

#include <algorithm>
#include <imgui.h>
#include <string>

namespace Skelder {

void OgreTextures::Drop(TextureId id) {
  auto found = _textures.find(id);
  if (found == _textures.end()) return;
  Ogre::TextureManager::getSingleton().remove(found->second);
  _textures.erase(found);
}
const Ogre::TexturePtr& OgreTextures::White() {
  if (!_white) {
    _white = Ogre::TextureManager::getSingleton().createManual("White", Ogre::RGN_DEFAULT, Ogre::TEX_TYPE_2D,
                                                               1, 1, 0, Ogre::PF_BYTE_RGBA);
    uint8_t pixel[4] = {255, 255, 255, 255};
    _white->getBuffer()->blitFromMemory(Ogre::PixelBox(1, 1, 1, Ogre::PF_BYTE_RGBA, pixel));
  }
  return _white;
}
void OgreTextures::Clear() {
  if (_white) Ogre::TextureManager::getSingleton().remove(_white);
  _white = nullptr;
  while (!_textures.empty()) Drop(_textures.begin()->first);
}

namespace {

constexpr const char* VertexSource = R"(
attribute vec2 vertex;
attribute vec2 uv0;
attribute vec4 colour;
uniform vec2 toClip;
varying vec2 uv;
varying vec4 tint;
void main() {
  uv = uv0;
  tint = colour;
  gl_Position = vec4(vertex.x * toClip.x - 1.0, 1.0 - vertex.y * toClip.y, 0.0, 1.0);
}
)";

constexpr const char* FragmentSource = R"(
precision mediump float;
uniform sampler2D picture;
varying vec2 uv;
varying vec4 tint;
void main() { gl_FragColor = texture2D(picture, uv) * tint; }
)";

Ogre::HighLevelGpuProgramPtr Program(const char* name, Ogre::GpuProgramType type, const char* source) {
  auto program =
      Ogre::HighLevelGpuProgramManager::getSingleton().createProgram(name, Ogre::RGN_DEFAULT, "glsles", type);
  program->setSource(source);
  return program;
}

Ogre::ColourBlendState BlendState(bool additive) {
  Ogre::ColourBlendState state;
  state.sourceFactor = Ogre::SBF_SOURCE_ALPHA;
  state.destFactor = additive ? Ogre::SBF_ONE : Ogre::SBF_ONE_MINUS_SOURCE_ALPHA;
  state.sourceFactorAlpha = Ogre::SBF_ONE;
  state.destFactorAlpha = Ogre::SBF_ONE;
  return state;
}

struct Command {
  Ogre::Rect Clip;
  TextureId Texture;
  bool Additive;
  uint32_t FirstVertex, FirstIndex, IndexCount;
};

}  // namespace

// Draws everything on the canvas, command by command, as one object.
class OgreCanvas::Sheet final : public Ogre::MovableObject, public Ogre::Renderable {
public:
  Sheet(OgreTextures& textures, Ogre::TexturePtr white) : _textures(textures), _white(std::move(white)) {
    _vertices.vertexStart = 0;
    auto* layout = _vertices.vertexDeclaration;
    layout->addElement(0, offsetof(ImDrawVert, pos), Ogre::VET_FLOAT2, Ogre::VES_POSITION);
    layout->addElement(0, offsetof(ImDrawVert, uv), Ogre::VET_FLOAT2, Ogre::VES_TEXTURE_COORDINATES);
    layout->addElement(0, offsetof(ImDrawVert, col), Ogre::VET_UBYTE4_NORM, Ogre::VES_COLOUR);

    _material = Ogre::MaterialManager::getSingleton().create("Canvas", Ogre::RGN_DEFAULT);
    Ogre::Pass* pass = _material->getTechnique(0)->getPass(0);
    Program("CanvasVertex", Ogre::GPT_VERTEX_PROGRAM, VertexSource);
    Program("CanvasFragment", Ogre::GPT_FRAGMENT_PROGRAM, FragmentSource);
    pass->setVertexProgram("CanvasVertex");
    pass->setFragmentProgram("CanvasFragment");
    pass->setCullingMode(Ogre::CULL_NONE);
    pass->setDepthCheckEnabled(false);
    pass->setDepthWriteEnabled(false);
    pass->setLightingEnabled(false);
    pass->setSceneBlending(Ogre::SBT_TRANSPARENT_ALPHA);
    auto* unit = pass->createTextureUnitState();
    unit->setTexture(_white);
    unit->setTextureAddressingMode(Ogre::TAM_CLAMP);
    unit->setTextureFiltering(Ogre::FO_LINEAR, Ogre::FO_LINEAR, Ogre::FO_NONE);
    _material->load();
    setCastShadows(false);
  }
  ~Sheet() override {
    if (isAttached()) detachFromParent();
    Ogre::MaterialManager::getSingleton().remove(_material);
  }

  void Take(std::span<ImDrawList* const> lists, Vec2 size) {
    _commands.clear();
    _size = size;
    size_t vertexTotal = 0, indexTotal = 0;
    for (const ImDrawList* list : lists) {
      vertexTotal += static_cast<size_t>(list->VtxBuffer.Size);
      indexTotal += static_cast<size_t>(list->IdxBuffer.Size);
    }
    if (indexTotal == 0 || size.x <= 0 || size.y <= 0) return;
    Reserve(vertexTotal, indexTotal);

    auto* vertices = static_cast<ImDrawVert*>(_vertexBuffer->lock(Ogre::HardwareBuffer::HBL_DISCARD));
    auto* indices = static_cast<ImDrawIdx*>(_indexBuffer->lock(Ogre::HardwareBuffer::HBL_DISCARD));
    uint32_t vertexCount = 0, indexCount = 0;
    for (const ImDrawList* drawn : lists) {
      const ImDrawList& list = *drawn;
      std::copy(list.VtxBuffer.begin(), list.VtxBuffer.end(), vertices + vertexCount);
      std::copy(list.IdxBuffer.begin(), list.IdxBuffer.end(), indices + indexCount);
      bool additive = false;
      for (const ImDrawCmd& command : list.CmdBuffer) {
        if (command.UserCallback) {
          additive = command.UserCallback == CanvasBlend::Additive;
          continue;
        }
        auto clip = [](float value, float limit) { return static_cast<int>(std::clamp(value, 0.f, limit)); };
        Ogre::Rect area(clip(command.ClipRect.x, size.x), clip(command.ClipRect.y, size.y),
                        clip(command.ClipRect.z, size.x), clip(command.ClipRect.w, size.y));
        if (area.width() <= 0 || area.height() <= 0 || command.ElemCount == 0) continue;
        _commands.push_back({area, FromImTexture(command.TextureId), additive,
                             vertexCount + command.VtxOffset, indexCount + command.IdxOffset,
                             command.ElemCount});
      }
      vertexCount += static_cast<uint32_t>(list.VtxBuffer.Size);
      indexCount += static_cast<uint32_t>(list.IdxBuffer.Size);
    }
    _vertexBuffer->unlock();
    _indexBuffer->unlock();
  }

  bool preRender(Ogre::SceneManager*, Ogre::RenderSystem* system) override {
    const Ogre::Pass* pass = _material->getTechnique(0)->getPass(0);
    Ogre::Sampler& sampler = *pass->getTextureUnitState(0)->getSampler();
    auto parameters = pass->getVertexProgramParameters();
    parameters->setNamedConstant("toClip", Ogre::Vector2(2 / _size.x, 2 / _size.y));
    system->bindGpuProgramParameters(Ogre::GPT_VERTEX_PROGRAM, parameters, Ogre::GPV_ALL);

    Ogre::RenderOperation operation;
    operation.operationType = Ogre::RenderOperation::OT_TRIANGLE_LIST;
    operation.useIndexes = true;
    operation.vertexData = &_vertices;
    operation.indexData = &_indices;
    _vertices.vertexCount = _vertexBuffer ? _vertexBuffer->getNumVertices() : 0;
    _indices.indexBuffer = _indexBuffer;
    for (const Command& command : _commands) {
      Ogre::TexturePtr texture = command.Texture ? _textures.Find(command.Texture) : _white;
      if (!texture) continue;  // the texture was destroyed in the meantime
      system->setScissorTest(true, command.Clip);
      system->setColourBlendState(BlendState(command.Additive));
      system->_setTexture(0, true, texture);
      system->_setSampler(0, sampler);
      _vertices.vertexStart = command.FirstVertex;
      _indices.indexStart = command.FirstIndex;
      _indices.indexCount = command.IndexCount;
      system->_render(operation);
    }
    system->setScissorTest(false);
    system->setColourBlendState(BlendState(false));
    return false;
  }

  const Ogre::String& getMovableType() const override {
    static const Ogre::String type = "CanvasSheet";
    return type;
  }
  const Ogre::AxisAlignedBox& getBoundingBox() const override { return Ogre::AxisAlignedBox::BOX_INFINITE; }
  Ogre::Real getBoundingRadius() const override { return 1; }
  void _updateRenderQueue(Ogre::RenderQueue* queue) override {
    if (!_commands.empty()) queue->addRenderable(this);
  }
  void visitRenderables(Ogre::Renderable::Visitor*, bool) override {}
  const Ogre::MaterialPtr& getMaterial() const override { return _material; }
  void getRenderOperation(Ogre::RenderOperation& operation) override {
    operation.vertexData = &_vertices;
    operation.indexData = &_indices;
  }
  void getWorldTransforms(Ogre::Matrix4* transform) const override { *transform = Ogre::Matrix4::IDENTITY; }
  Ogre::Real getSquaredViewDepth(const Ogre::Camera*) const override { return 0; }
  const Ogre::LightList& getLights() const override {
    static const Ogre::LightList none;
    return none;
  }

private:
  void Reserve(size_t vertexCount, size_t indexCount) {
    auto& buffers = Ogre::HardwareBufferManager::getSingleton();
    if (!_vertexBuffer || _vertexBuffer->getNumVertices() < vertexCount) {
      _vertexBuffer = buffers.createVertexBuffer(sizeof(ImDrawVert), vertexCount * 3 / 2,
                                                 Ogre::HardwareBuffer::HBU_DYNAMIC_WRITE_ONLY_DISCARDABLE);
      _vertices.vertexBufferBinding->setBinding(0, _vertexBuffer);
    }
    if (!_indexBuffer || _indexBuffer->getNumIndexes() < indexCount) {
      static_assert(sizeof(ImDrawIdx) == 2);
      _indexBuffer = buffers.createIndexBuffer(Ogre::HardwareIndexBuffer::IT_16BIT, indexCount * 3 / 2,
                                               Ogre::HardwareBuffer::HBU_DYNAMIC_WRITE_ONLY_DISCARDABLE);
    }
  }

  OgreTextures& _textures;
  Ogre::TexturePtr _white;
  Ogre::MaterialPtr _material;
  Ogre::VertexData _vertices;
  Ogre::IndexData _indices;
  Ogre::HardwareVertexBufferSharedPtr _vertexBuffer;
  Ogre::HardwareIndexBufferSharedPtr _indexBuffer;
  std::vector<Command> _commands;
  Vec2 _size;
};

OgreCanvas::OgreCanvas(Ogre::Root& root, Ogre::RenderWindow& window, OgreTextures& textures)
    : _root(root), _textures(textures), _scene(root.createSceneManager()) {
  Ogre::Camera* camera = _scene->createCamera("Canvas");
  Ogre::SceneNode* node = _scene->getRootSceneNode();
  node->createChildSceneNode()->attachObject(camera);
  constexpr int AboveAllCameras = 1000;
  Ogre::Viewport* viewport = window.addViewport(camera, AboveAllCameras);
  viewport->setClearEveryFrame(false);
  viewport->setOverlaysEnabled(false);
  viewport->setShadowsEnabled(false);

  _sheet = std::make_unique<Sheet>(textures, textures.White());
  node->attachObject(_sheet.get());
}

OgreCanvas::~OgreCanvas() {
  _sheet.reset();
  _root.destroySceneManager(_scene);
}

TextureId OgreCanvas::MakeTexture(int width, int height, const uint8_t* pixels) {
  auto texture = Ogre::TextureManager::getSingleton().createManual(
      "Picture" + std::to_string(_textures.NextId()), Ogre::RGN_DEFAULT, Ogre::TEX_TYPE_2D,
      static_cast<Ogre::uint>(width), static_cast<Ogre::uint>(height), 0, Ogre::PF_BYTE_RGBA);
  TextureId id = _textures.Add(texture);
  ChangeTexture(id, 0, 0, width, height, pixels);
  return id;
}

void OgreCanvas::ChangeTexture(TextureId id, int x, int y, int width, int height, const uint8_t* pixels) {
  auto texture = _textures.Find(id);
  if (!texture || width <= 0 || height <= 0) return;
  Ogre::PixelBox source(static_cast<uint32_t>(width), static_cast<uint32_t>(height), 1, Ogre::PF_BYTE_RGBA,
                        const_cast<uint8_t*>(pixels));
  texture->getBuffer()->blitFromMemory(
      source, Ogre::Box(static_cast<uint32_t>(x), static_cast<uint32_t>(y), static_cast<uint32_t>(x + width),
                        static_cast<uint32_t>(y + height)));
}

void OgreCanvas::DropTexture(TextureId texture) {
  _textures.Drop(texture);
}

void OgreCanvas::Draw(std::span<ImDrawList* const> lists, Vec2 size) {
  _sheet->Take(lists, size);
}

}  // namespace Skelder
