#include "client/Stroll.h"

#include <algorithm>
#include <array>

#include "client/Client.h"
#include "ui/LocalizedText.h"

namespace Skelder {
namespace {

constexpr float MeadowSize = 26;  // from its middle to its edge
constexpr std::array Animals = {"cat",      "turtle", "gorilla", "shark",   "chameleon", "giraffe",
                                "kangaroo", "lion",   "panda",   "penguin", "salamander"};

// Takes an animal where it wants to go, without running through the others.
class Walker : public Component, public IFrameObserver {
public:
  float Speed = 3.4f;

  void OnFrame() override {
    float seconds = GetWorld().Time.FrameSeconds;
    Vec2 way = Way();
    if (way.SqrLength() > 1) way = way.Normalized();
    Vec2 place = ToVector2(GetObject().Position());
    Vec2 target = place + way * (Speed * seconds);
    for (Walker* other : GetWorld().FindAll<Walker>()) {
      Vec2 apart = target - ToVector2(other->GetObject().Position());
      if (other != this && apart.Length() < 1) target += apart.Normalized() * (1 - apart.Length()) * 0.5f;
    }
    target.x = std::clamp(target.x, -MeadowSize, MeadowSize);
    target.y = std::clamp(target.y, -MeadowSize, MeadowSize);
    GetObject().SetPosition(ToVector3(target));
    bool walks = way.SqrLength() > 0.01f;
    if (walks) {
      Quat turned = Quat::LookRotation(ToVector3(way));
      GetObject().SetRotation(Quat::Slerp(GetObject().Rotation(), turned, std::min(1.f, seconds * 12)));
    }
    if (Animator* animator = GetObject().GetInChildren<Animator>())
      animator->SetFloat("Vertical", walks ? 1 : 0);
  }

protected:
  virtual Vec2 Way() = 0;
};

class Wanderer final : public Walker {
protected:
  Vec2 Way() override {
    Random& random = GetWorld().Effects;
    _wait -= GetWorld().Time.FrameSeconds;
    if (_wait > 0) return {};
    Vec2 way = _target - ToVector2(GetObject().Position());
    if (way.Length() > 0.5f && _wait > -9) return way.Normalized();
    _target = {random.Range(-MeadowSize, MeadowSize) * 0.6f, random.Range(-MeadowSize, MeadowSize) * 0.5f};
    _wait = random.Range(0.3f, 3.f);
    return {};
  }

private:
  Vec2 _target;
  float _wait = 0;
};

class Player final : public Walker {
protected:
  Vec2 Way() override {
    IWindow& window = GetWorld().Service<Stage>().View().Window();
    const WindowInput& input = window.Input();
    auto held = [&](Key a, Key b) { return input.IsHeld(a) || input.IsHeld(b) ? 1.f : 0.f; };
    Vec2 way{held(Key::Right, Key::D) - held(Key::Left, Key::A),
             held(Key::Up, Key::W) - held(Key::Down, Key::S)};
    for (const Touch& touch : input.Touches) {
      if (touch.Phase == TouchPhase::Began) {
        _from = touch.Position;
        _walks = !GetWorld().Service<CanvasSystem>().IsTouched(touch.Position);
      } else if (!_walks) {
        continue;
      } else if (touch.Phase == TouchPhase::Moved || touch.Phase == TouchPhase::Stationary) {
        float reach = static_cast<float>(window.Screen().Height) * 0.08f;
        way += (touch.Position - _from) / reach;
      }
    }
    return way;
  }

private:
  Vec2 _from;
  bool _walks = false;  // rather than press something on the screen
};

class Follower final : public Component, public ILateFrameObserver {
public:
  Ref<SceneObject> Followed;
  void OnLateFrame() override {
    if (!Followed) return;
    Vec3 goal = Followed->Position() + Vec3{0, 13, -9.4f};
    float share = std::min(1.f, GetWorld().Time.FrameSeconds * 5);
    GetObject().SetPosition(_settled ? Lerp(GetObject().Position(), goal, share) : goal);
    _settled = true;
  }

private:
  bool _settled = false;
};

void Plant(Client& client) {
  World& world = client.GetWorld();
  SceneObject& ground = world.Create("Ground");
  auto& plane = ground.Add<MeshRenderer>();
  plane.Content = MakeGroundPlane(MeadowSize * 4, MeadowSize * 4, 40);
  for (MeshVertex& vertex : plane.Content->Vertices) {
    float shade = world.Effects.Range(0.94f, 1.04f);
    vertex.Tint = ToBytes({shade * 0.98f, shade * 0.96f, shade * 0.9f, 1});
  }
  plane.Content->Changed();
  plane.SetMaterial(client.Stage().Materials.Get("Ground"));
  for (int i = 0; i < 90; i++) {
    constexpr std::array Plants = {"Tree", "Bush", "Rock", "Bush", "Tree"};
    Vec2 place{world.Effects.Range(-1.5f, 1.5f) * MeadowSize, world.Effects.Range(-1.4f, 1.4f) * MeadowSize};
    if (place.Length() < 7) continue;
    SceneObject& plant = world.Create("Plant");
    plant.SetPosition(ToVector3(place));
    plant.SetRotation(Quat::Yaw(world.Effects.Range(0.f, 360.f)));
    float size = world.Effects.Range(0.8f, 1.3f);
    plant.SetLocalScale({size, size, size});
    plant.Add<ModelRenderer>().SetModel(
        client.Stage().Models.Get(Plants[static_cast<size_t>(i) % Plants.size()]));
  }
}

// The screen over the meadow: a way out.
class StrollViewController final : public SceneViewControllerImplementation<CanvasView> {
public:
  explicit StrollViewController(Client& client)
      : ViewControllerOf({&client.Templates(), "ui/StrollView"}), _client(client) {
    _view->GetObject().Find("Close")->Get<Button>()->OnClick.ConnectForever([this] { OnBackPressed(); });
  }

protected:
  void Present() override {}
  void Dismiss() override {}
  void OnBackPressed() override {
    auto popup = BasicViewControllerFactory(_client.Templates()).CreateGenericPopupViewController();
    auto close = [popup] {
      popup->DismissViewController();
      popup->Destroy();
    };
    popup->SetupTwoButtons("Exit", "Exit Skelder?", "Are you sure you want to exit Skelder?", "Cancel", "Ok",
                           GlobalButtonType::Cancel, GlobalButtonType::Accept, close,
                           [&client = _client] { client.Quit(); }, {});
    PresentViewController(popup);
  }

private:
  Client& _client;
};

struct StrollProgress final : ILoadProgress {
  std::string LoadName() const override { return "meadow"; }
  float LoadProgress() const override { return Done; }
  float Done = 0;
};

// An animal a frame, so that the loading screen goes on moving.
Routine LoadStroll(Client& client, std::string character) {
  World& world = client.GetWorld();
  auto progress = std::make_shared<StrollProgress>();
  client.Wireframe().AddLoadProgress(progress);
  co_await NextFrame();

  SceneObject& sun = world.Create("Sun");
  sun.Add<Light>();
  sun.SetRotation(Quat::LookRotation({0.45f, -0.81f, 0.38f}));
  Plant(client);

  SceneObject& player = world.Create("Player");
  player.Add<Player>().Speed = 4.6f;
  client.Templates().Create("renderers/" + character, &player);
  for (const char* animal : Animals) {
    if (animal == character) continue;
    progress->Done += 1.f / Animals.size();
    co_await NextFrame();
    SceneObject& other = world.Create(animal);
    other.SetPosition({world.Effects.Range(-8.f, 8.f), 0, world.Effects.Range(-5.f, 6.f)});
    other.SetRotation(Quat::Yaw(world.Effects.Range(0.f, 360.f)));
    other.Add<Wanderer>();
    client.Templates().Create(std::string("renderers/") + animal, &other);
  }

  SceneObject& eye = world.Create("Camera");
  eye.SetTag("MainCamera");
  eye.SetRotation(Quat::Euler({54, 0, 0}));
  auto& camera = eye.Add<Camera>();
  camera.FieldOfView = 40;
  camera.FarPlane = 90;
  camera.Background = {0.55f, 0.78f, 0.38f, 1};
  eye.Add<Follower>().Followed = &player;

  progress->Done = 1;
  client.Wireframe().PresentViewController(std::make_shared<StrollViewController>(client));
  for (const char* request : {"starting", "connection"}) client.Wireframe().DismissLoading(request);
  client.Wireframe().ShowMessage(Localized(world, "stroll_hint"));
}

}  // namespace

void StartStroll(Client& client, const std::string& character) {
  client.Wireframe().Start(std::make_shared<LoadProgressMap>());
  client.GetWorld().StartRoutine(LoadStroll(client, character));
}

}  // namespace Skelder
