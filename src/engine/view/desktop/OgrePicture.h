#pragma once

#include <Ogre.h>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/view/PictureBackend.h"
#include "engine/view/desktop/OgreCanvas.h"

namespace Skelder {

class OgrePicture final : public IPictureBackend {
public:
  OgrePicture(Ogre::Root& root, Ogre::RenderWindow& window, OgreTextures& textures);
  ~OgrePicture() override;

  GraphicsCard Card() const override;
  TextureId MakeTarget(const TargetSetup& setup) override;
  void DropTarget(TextureId target) override;
  void Draw(const Shot& shot) override;

  // Called before the canvas is drawn. Clears the window if no camera has done so in this frame.
  void FinishWindow();

private:
  struct Program;
  struct Buffers;
  struct Target;

  Ogre::TexturePtr TryTarget(int width, int height, int samples);
  Program& ProgramFor(const Shader& shader, const ShaderPass& pass, const Shot& shot,
                      const Material& material, bool jointed);
  Buffers& BuffersOf(const Mesh& mesh);
  void SetValues(Program& program, const Shot& shot, const Matrix4& worldToClip, const DrawnItem& item);
  void SetState(const ShaderPass& pass);
  void ForgetDeadMeshes();

  Ogre::RenderSystem& _system;
  OgreTextures& _textures;
  std::map<TextureId, Target> _targets;
  std::map<std::string, std::unique_ptr<Program>> _programs;
  std::unordered_map<const void*, std::unique_ptr<Buffers>> _buffers;
  Ogre::VertexDeclaration* _layout;
  Ogre::Sampler _smooth, _sharp;
  bool _windowCleared = false;
  int _frames = 0;
  int _programCount = 0;
  std::string _key;  // a member, so that its memory is reused
};

}  // namespace Skelder
