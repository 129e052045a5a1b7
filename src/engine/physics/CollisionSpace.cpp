#include "engine/physics/CollisionSpace.h"

#include <algorithm>
#include <array>
#include <box2d/box2d.h>

#include "engine/World.h"
#include "engine/physics/Footprint.h"

namespace Skelder {

namespace {
// A collider touched only at the very end of a ray isn't in the way: rays are cast up to what they look at.
constexpr float EndOfRay = 0.001f;

b2Vec2 ToBox(Vec2 v) {
  return {v.x, v.y};
}
Vec2 FromBox(b2Vec2 v) {
  return {v.x, v.y};
}

Footprint FootprintOf(const Collider& collider) {
  const SceneObject& object = collider.GetObject();
  Vec3 scale = object.Scale();
  Quat rotation = object.Rotation();
  auto place = [&](Vec2 point) {
    Vec3 center = collider.Center();
    return ToVector2(rotation * Vec3{(center.x + point.x) * scale.x, 0, (center.z + point.y) * scale.z});
  };
  float wider = std::max(std::abs(scale.x), std::abs(scale.z));
  Footprint footprint;
  switch (collider.Shape()) {
    case ColliderShape::Circle:
      footprint = Footprint::Circle(place({}), collider.Radius() * wider);
      break;
    case ColliderShape::Capsule: {
      float half = std::max(0.f, collider.Length() / 2 - collider.Radius());
      footprint = Footprint::Capsule(place({0, -half}), place({0, half}), collider.Radius() * wider);
      break;
    }
    case ColliderShape::Box: {
      Vec2 half = collider.Size() * 0.5f;
      std::array<Vec2, 4> corners{place({-half.x, -half.y}), place({half.x, -half.y}),
                                  place({half.x, half.y}), place({-half.x, half.y})};
      footprint = Footprint::Polygon(corners);
      break;
    }
    case ColliderShape::Polygon: {
      std::vector<Vec2> corners;
      for (Vec2 point : collider.Points()) corners.push_back(place(point));
      footprint = Footprint::Polygon(corners);
      break;
    }
  }
  footprint.Origin = ToVector2(object.Position());
  return footprint;
}

// Box2D forgets it whenever shapes or kind change.
void WeighOne(b2Body* body) {
  b2MassData mass{1, {0, 0}, 0};
  body->SetMassData(&mass);
}

b2AABB BoxAround(Vec2 middle, Vec2 half) {
  return {ToBox(middle - half), ToBox(middle + half)};
}

// One tree for each layer, so that a query looks only at what its mask asks for.
using LayerTrees = std::array<b2DynamicTree, 32>;
}  // namespace

struct CollisionSpace::State : b2ContactFilter {
  // An enabled collider.
  struct Entry {
    Collider* Owner = nullptr;
    Footprint Shape;
    float Bottom = 0, Top = 0;
    int Layer = 0;
    bool Trigger = false;
    bool Changed = false;  // since triggers were last looked at
    int32_t Proxy = -1;
    // Solid ones only: the mover's body, or one of its own.
    int Mover = -1;
    b2Body* Anchor = nullptr;
    b2Fixture* Fixture = nullptr;
    Vec2 FixtureOffset;
    std::vector<int> Touching;  // with a trigger on either side
  };
  struct Mover {
    Body* Owner = nullptr;
    b2Body* Physical = nullptr;
  };
  struct Event {
    Ref<Collider> A, B;
    bool Enters;
  };

  explicit State(World& world) : Owner(world), Physical(b2Vec2_zero) {
    Physical.SetContactFilter(this);
    // Players are moved by setting their position, which would not wake what they walk into.
    Physical.SetAllowSleeping(false);
  }

  LayerTrees& TreesFor(bool trigger) { return trigger ? Triggers : Solids; }
  bool ShouldCollide(b2Fixture* a, b2Fixture* b) override {
    return Meet(Entries[a->GetUserData().pointer].Layer, Entries[b->GetUserData().pointer].Layer);
  }
  bool Meet(int layerA, int layerB) const { return Owner.Layers.CollisionMask(layerA) & MaskOf(layerB); }

  // Places
  void Update(int slot);
  void UpdateTree(int slot, int layer, bool trigger);
  void UpdateFixture(int slot, const Footprint& last);
  void DropFixture(Entry& entry);
  void SyncBody(Mover& mover);
  void SyncObject(SceneObject& object);
  void WriteBack();

  // Triggers
  void FindTouching(int slot, std::vector<int>& found);
  void Unlink(int slot);
  void CollectTriggerEvents();
  void CollectContactEvents();
  void Tell();
  void TellStaying();

  // Queries: call(entry) for each whose box meets the given one.
  template <class F>
  void ForEachIn(const b2AABB& box, LayerMask mask, F&& call) const {
    struct Callback {
      const b2DynamicTree* Tree;
      const State& Space;
      F& Call;
      bool QueryCallback(int32_t proxy) {
        Call(Space.Entries[reinterpret_cast<uintptr_t>(Tree->GetUserData(proxy))]);
        return true;
      }
    };
    for (; mask; mask &= mask - 1) {
      auto layer = static_cast<size_t>(__builtin_ctz(mask));
      for (const LayerTrees* trees : {&Solids, &Triggers}) {
        Callback callback{&(*trees)[layer], *this, call};
        (*trees)[layer].Query(&callback, box);
      }
    }
  }
  template <class F>
  void ForEachOnRay(Vec2 from, Vec2 direction, float distance, LayerMask mask, F&& call) const;
  template <class F>
  void ForEachWithin(Vec3 center, float radius, LayerMask mask, F&& call) const {
    Vec2 middle = ToVector2(center);
    ForEachIn(BoxAround(middle, {radius, radius}), mask, [&](const Entry& entry) {
      float away = entry.Shape.DistanceTo(middle);
      if (away <= radius) call(entry, away);
    });
  }

  World& Owner;
  b2World Physical;
  LayerTrees Solids, Triggers;
  std::vector<Entry> Entries;
  std::vector<int> FreeEntries;
  std::vector<Mover> Movers;
  std::vector<int> Changed;
  std::vector<std::pair<int, int>> Contacts;
  std::vector<Event> TriggerEvents, ContactEvents;
  std::vector<SceneObject*> Moved;
  mutable std::vector<std::pair<float, Collider*>> Sorted;
};

// Places

void CollisionSpace::State::Update(int slot) {
  Entry& entry = Entries[slot];
  Collider& collider = *entry.Owner;
  const SceneObject& object = collider.GetObject();
  Footprint last = std::exchange(entry.Shape, FootprintOf(collider));
  float height = object.Scale().y;
  entry.Bottom = object.Position().y + collider.Center().y * height;
  entry.Top = entry.Bottom + collider.Height() * height;

  bool isNew = entry.Proxy < 0;
  bool hasMoved = isNew || last.Origin != entry.Shape.Origin || !last.HasSameForm(entry.Shape);
  bool isOther = isNew || entry.Layer != object.Layer() || entry.Trigger != collider.IsTrigger();
  if (hasMoved || isOther) {
    UpdateTree(slot, object.Layer(), collider.IsTrigger());
    if (!entry.Changed) {
      entry.Changed = true;
      Changed.push_back(slot);
    }
  }
  UpdateFixture(slot, last);
  if (isOther && entry.Fixture) entry.Fixture->Refilter();
}

void CollisionSpace::State::UpdateTree(int slot, int layer, bool trigger) {
  Entry& entry = Entries[slot];
  b2AABB box = BoxAround(entry.Shape.Middle(), entry.Shape.HalfSize());
  if (entry.Proxy >= 0 && layer == entry.Layer && trigger == entry.Trigger) {
    TreesFor(trigger)[layer].MoveProxy(entry.Proxy, box, b2Vec2_zero);
    return;
  }
  if (entry.Proxy >= 0) TreesFor(entry.Trigger)[entry.Layer].DestroyProxy(entry.Proxy);
  entry.Layer = layer;
  entry.Trigger = trigger;
  entry.Proxy =
      TreesFor(trigger)[layer].CreateProxy(box, reinterpret_cast<void*>(static_cast<uintptr_t>(slot)));
}

void CollisionSpace::State::UpdateFixture(int slot, const Footprint& last) {
  Entry& entry = Entries[slot];
  if (entry.Trigger) return DropFixture(entry);

  Body* body = entry.Owner->GetObject().GetInParents<Body>();
  int mover = body ? body->_slot : -1;
  Vec2 offset = mover < 0 ? Vec2{} : entry.Shape.Origin - ToVector2(body->GetObject().Position());
  bool fits = entry.Fixture && mover == entry.Mover && last.HasSameForm(entry.Shape) &&
              (offset - entry.FixtureOffset).SqrLength() < 1e-8f;
  if (fits) {
    if (mover < 0 && last.Origin != entry.Shape.Origin)
      entry.Anchor->SetTransform(ToBox(entry.Shape.Origin), 0);
    return;
  }

  DropFixture(entry);
  entry.Mover = mover;
  entry.FixtureOffset = offset;
  if (mover < 0) {
    b2BodyDef definition;
    definition.position = ToBox(entry.Shape.Origin);
    entry.Anchor = Physical.CreateBody(&definition);
  } else {
    entry.Anchor = Movers[mover].Physical;
  }

  b2FixtureDef definition;
  definition.friction = 0;
  definition.userData.pointer = static_cast<uintptr_t>(slot);
  const Footprint& shape = entry.Shape;
  b2CircleShape circle;
  b2PolygonShape polygon;
  if (shape.Count == 1) {
    circle.m_p = ToBox(shape.Corners[0] + offset);
    circle.m_radius = shape.Radius;
    definition.shape = &circle;
  } else {
    std::array<b2Vec2, b2_maxPolygonVertices> corners;
    int count = shape.Count;
    if (count == 2) {
      // A capsule is a thin box with a wide skin.
      constexpr float thin = 0.01f;
      Vec2 side = shape.Normals[0] * thin;
      corners = {ToBox(shape.Corners[0] + side), ToBox(shape.Corners[1] + side),
                 ToBox(shape.Corners[1] - side), ToBox(shape.Corners[0] - side)};
      count = 4;
    } else {
      for (int i = 0; i < count; i++) corners[i] = ToBox(shape.Corners[i]);
    }
    for (int i = 0; i < count; i++) corners[i] += ToBox(offset);
    polygon.Set(corners.data(), count);
    polygon.m_radius = std::max(shape.Radius, b2_polygonRadius);
    definition.shape = &polygon;
  }
  entry.Fixture = entry.Anchor->CreateFixture(&definition);
  WeighOne(entry.Anchor);
}

void CollisionSpace::State::DropFixture(Entry& entry) {
  if (!entry.Fixture) return;
  if (entry.Mover < 0) {
    Physical.DestroyBody(entry.Anchor);
  } else {
    entry.Anchor->DestroyFixture(entry.Fixture);
    WeighOne(entry.Anchor);
  }
  entry.Fixture = nullptr;
  entry.Anchor = nullptr;
  entry.Mover = -1;
}

void CollisionSpace::State::SyncBody(Mover& mover) {
  b2Vec2 place = ToBox(ToVector2(mover.Owner->GetObject().Position()));
  if (place != mover.Physical->GetPosition()) mover.Physical->SetTransform(place, 0);
}

void CollisionSpace::State::SyncObject(SceneObject& object) {
  if (!object.IsActiveInHierarchy()) return;
  if (Body* body = object.Get<Body>(); body && body->_slot >= 0) SyncBody(Movers[body->_slot]);
  object.Each<Collider>([this](Collider& collider) {
    if (collider._slot >= 0) Update(collider._slot);
  });
  for (SceneObject* child : object.Children()) SyncObject(*child);
}

void CollisionSpace::State::WriteBack() {
  for (Mover& mover : Movers) {
    if (!mover.Owner || mover.Owner->Kind() != BodyKind::Dynamic) continue;
    SceneObject& object = mover.Owner->GetObject();
    Vec3 last = object.Position();
    Vec2 place = FromBox(mover.Physical->GetPosition());
    if (place != ToVector2(last)) object.SetPosition(ToVector3(place, last.y));
  }
}

// Triggers

void CollisionSpace::State::FindTouching(int slot, std::vector<int>& found) {
  const Entry& entry = Entries[slot];
  found.clear();
  const SceneObject& object = entry.Owner->GetObject();
  const Body* body = object.GetInParents<Body>();
  b2AABB box = BoxAround(entry.Shape.Middle(), entry.Shape.HalfSize());
  LayerMask mask = Owner.Layers.CollisionMask(entry.Layer);
  ForEachIn(box, mask, [&](const Entry& other) {
    if (!entry.Trigger && !other.Trigger) return;
    const SceneObject& otherObject = other.Owner->GetObject();
    if (&otherObject == &object || (body && otherObject.GetInParents<Body>() == body)) return;
    if (entry.Shape.Overlaps(other.Shape)) found.push_back(other.Owner->_slot);
  });
  std::sort(found.begin(), found.end());
}

void CollisionSpace::State::Unlink(int slot) {
  for (int other : Entries[slot].Touching) std::erase(Entries[other].Touching, slot);
  Entries[slot].Touching.clear();
}

void CollisionSpace::State::CollectTriggerEvents() {
  std::vector<int> changed = std::exchange(Changed, {});
  std::sort(changed.begin(), changed.end());
  std::vector<int> found;
  for (int slot : changed) {
    Entry& entry = Entries[slot];
    if (!entry.Owner || !entry.Changed) continue;
    entry.Changed = false;
    FindTouching(slot, found);
    for (int other : std::vector<int>(entry.Touching)) {
      if (std::binary_search(found.begin(), found.end(), other)) continue;
      std::erase(entry.Touching, other);
      std::erase(Entries[other].Touching, slot);
      TriggerEvents.push_back({entry.Owner, Entries[other].Owner, false});
    }
    for (int other : found) {
      if (std::find(entry.Touching.begin(), entry.Touching.end(), other) != entry.Touching.end()) continue;
      entry.Touching.push_back(other);
      Entries[other].Touching.push_back(slot);
      TriggerEvents.push_back({entry.Owner, Entries[other].Owner, true});
    }
  }
}

void CollisionSpace::State::CollectContactEvents() {
  if (!Owner.FindFirst<IContactObserver>()) return;
  std::vector<std::pair<int, int>> now;
  for (b2Contact* contact = Physical.GetContactList(); contact; contact = contact->GetNext()) {
    if (!contact->IsTouching()) continue;
    auto a = static_cast<int>(contact->GetFixtureA()->GetUserData().pointer);
    auto b = static_cast<int>(contact->GetFixtureB()->GetUserData().pointer);
    now.push_back(std::minmax(a, b));
  }
  std::sort(now.begin(), now.end());
  auto collect = [this](const auto& from, const auto& without, bool enters) {
    for (const auto& pair : from)
      if (!std::binary_search(without.begin(), without.end(), pair))
        ContactEvents.push_back({Entries[pair.first].Owner, Entries[pair.second].Owner, enters});
  };
  collect(Contacts, now, false);
  collect(now, Contacts, true);
  Contacts = std::move(now);
}

template <class I, class Enter, class Exit>
static void TellBoth(const Ref<Collider>& a, const Ref<Collider>& b, bool enters, Enter enter, Exit exit) {
  auto tell = [&](const Ref<Collider>& to, const Ref<Collider>& about) {
    if (!to || !about || !to->IsActiveAndEnabled() || !about->IsActiveAndEnabled()) return;
    to->GetObject().Each<I>([&](I& observer) { (observer.*(enters ? enter : exit))(*about); });
  };
  tell(a, b);
  tell(b, a);
}

void CollisionSpace::State::Tell() {
  for (const Event& event : std::exchange(ContactEvents, {}))
    TellBoth<IContactObserver>(event.A, event.B, event.Enters, &IContactObserver::OnContactEnter,
                               &IContactObserver::OnContactExit);
  for (const Event& event : std::exchange(TriggerEvents, {}))
    TellBoth<ITriggerObserver>(event.A, event.B, event.Enters, &ITriggerObserver::OnTriggerEnter,
                               &ITriggerObserver::OnTriggerExit);
}

void CollisionSpace::State::TellStaying() {
  for (ITriggerStayObserver* found : Owner.FindAll<ITriggerStayObserver>()) {
    Ref<ITriggerStayObserver> observer(found);
    std::vector<Ref<Collider>> staying;
    if (Component* component = dynamic_cast<Component*>(found); component->IsActiveAndEnabled())
      for (Collider* own : component->GetObject().GetAll<Collider>())
        if (own->_slot >= 0)
          for (int other : Entries[own->_slot].Touching) staying.push_back(Entries[other].Owner);
    for (const Ref<Collider>& other : staying)
      if (observer && other) Guarded([&] { observer->OnTriggerStay(*other); });
  }
}

// The space

CollisionSpace& CollisionSpace::Of(World& world) {
  CollisionSpace* space = world.FindService<CollisionSpace>();
  return space ? *space : world.AddService<CollisionSpace>(world);
}

CollisionSpace::CollisionSpace(World& world) : _state(std::make_unique<State>(world)) {}
CollisionSpace::~CollisionSpace() = default;

void CollisionSpace::Step(float seconds) {
  constexpr int velocityIterations = 4, positionIterations = 8;
  SyncTransforms();
  _state->Physical.Step(seconds, velocityIterations, positionIterations);
  _state->WriteBack();
  SyncTransforms();
  _state->CollectContactEvents();
  _state->CollectTriggerEvents();
  _state->Tell();
  _state->TellStaying();
}

void CollisionSpace::SyncTransforms() {
  _state->Owner.TakeMoved(_state->Moved);
  for (SceneObject* object : _state->Moved) _state->SyncObject(*object);
}

void CollisionSpace::Add(Collider& collider) {
  State& state = *_state;
  if (state.FreeEntries.empty()) {
    collider._slot = static_cast<int>(state.Entries.size());
    state.Entries.emplace_back();
  } else {
    collider._slot = state.FreeEntries.back();
    state.FreeEntries.pop_back();
  }
  state.Entries[collider._slot].Owner = &collider;
  state.Update(collider._slot);
}

void CollisionSpace::Remove(Collider& collider) {
  int slot = std::exchange(collider._slot, -1);
  if (slot < 0) return;
  State::Entry& entry = _state->Entries[slot];
  _state->Unlink(slot);
  std::erase_if(_state->Contacts,
                [slot](const auto& pair) { return pair.first == slot || pair.second == slot; });
  _state->DropFixture(entry);
  _state->TreesFor(entry.Trigger)[entry.Layer].DestroyProxy(entry.Proxy);
  entry = {};
  _state->FreeEntries.push_back(slot);
}

void CollisionSpace::Refresh(Collider& collider) {
  _state->Update(collider._slot);
}

void CollisionSpace::Add(Body& body) {
  State& state = *_state;
  auto free =
      std::find_if(state.Movers.begin(), state.Movers.end(), [](auto& mover) { return !mover.Owner; });
  if (free == state.Movers.end()) free = state.Movers.insert(free, State::Mover{});
  body._slot = static_cast<int>(free - state.Movers.begin());
  free->Owner = &body;
  b2BodyDef definition;
  definition.type = body._kind == BodyKind::Dynamic ? b2_dynamicBody : b2_kinematicBody;
  definition.position = ToBox(ToVector2(body.GetObject().Position()));
  definition.linearDamping = body._damping;
  definition.fixedRotation = true;
  free->Physical = state.Physical.CreateBody(&definition);
  state.SyncObject(body.GetObject());
}

void CollisionSpace::Remove(Body& body) {
  int slot = std::exchange(body._slot, -1);
  if (slot < 0) return;
  State& state = *_state;
  for (size_t i = 0; i < state.Entries.size(); i++) {
    if (!state.Entries[i].Owner || state.Entries[i].Mover != slot) continue;
    state.DropFixture(state.Entries[i]);
    state.Update(static_cast<int>(i));
  }
  state.Physical.DestroyBody(state.Movers[slot].Physical);
  state.Movers[slot] = {};
}

// Queries

std::vector<Collider*> CollisionSpace::Overlap(Vec3 center, float radius, LayerMask mask) const {
  std::vector<Collider*> found;
  _state->ForEachWithin(center, radius, mask,
                        [&](const State::Entry& entry, float) { found.push_back(entry.Owner); });
  return found;
}

size_t CollisionSpace::Overlap(Vec3 center, float radius, LayerMask mask, std::span<Collider*> found) const {
  auto& sorted = _state->Sorted;
  sorted.clear();
  _state->ForEachWithin(center, radius, mask, [&](const State::Entry& entry, float away) {
    sorted.push_back({away, entry.Owner});
  });
  size_t count = std::min(sorted.size(), found.size());
  std::partial_sort(sorted.begin(), sorted.begin() + static_cast<ptrdiff_t>(count), sorted.end(),
                    [](const auto& a, const auto& b) { return a.first < b.first; });
  for (size_t i = 0; i < count; i++) found[i] = sorted[i].second;
  return count;
}

bool CollisionSpace::OverlapsAny(Vec3 center, float radius, LayerMask mask) const {
  bool any = false;
  _state->ForEachWithin(center, radius, mask, [&](const State::Entry&, float) { any = true; });
  return any;
}

// call(entry) returns how far the ray still goes.
template <class F>
void CollisionSpace::State::ForEachOnRay(Vec2 from, Vec2 direction, float distance, LayerMask mask,
                                         F&& call) const {
  struct Callback {
    const b2DynamicTree* Tree;
    const State& Space;
    F& Call;
    float Distance, Left;
    float RayCastCallback(const b2RayCastInput&, int32_t proxy) {
      Left = Call(Space.Entries[reinterpret_cast<uintptr_t>(Tree->GetUserData(proxy))]);
      return Left / Distance;
    }
  };
  float left = distance;
  for (; mask; mask &= mask - 1) {
    auto layer = static_cast<size_t>(__builtin_ctz(mask));
    for (const LayerTrees* trees : {&Solids, &Triggers}) {
      if (left <= 0) return;
      Callback callback{&(*trees)[layer], *this, call, distance, left};
      (*trees)[layer].RayCast(&callback, {ToBox(from), ToBox(from + direction * distance), left / distance});
      left = callback.Left;
    }
  }
}

std::optional<CastHit> CollisionSpace::Ray(Vec3 from, Vec3 direction, float distance, LayerMask mask) const {
  Vec2 start = ToVector2(from), way = ToVector2(direction).Normalized();
  float nearest = distance - EndOfRay;
  if (way == Vec2{} || nearest <= 0) return std::nullopt;
  Collider* hit = nullptr;
  _state->ForEachOnRay(start, way, nearest, mask, [&](const State::Entry& entry) {
    float at = entry.Shape.Cast(start, way, nearest, 0);
    if (at >= 0) {
      nearest = at;
      hit = entry.Owner;
    }
    return nearest;
  });
  if (!hit) return std::nullopt;
  return CastHit{hit, ToVector3(start + way * nearest, from.y), nearest};
}

std::vector<CastHit> CollisionSpace::RayAll(Vec3 from, Vec3 direction, float distance, LayerMask mask) const {
  Vec2 start = ToVector2(from), way = ToVector2(direction).Normalized();
  float length = distance - EndOfRay;
  std::vector<CastHit> hits;
  if (way == Vec2{} || length <= 0) return hits;
  _state->ForEachOnRay(start, way, length, mask, [&](const State::Entry& entry) {
    float at = entry.Shape.Cast(start, way, length, 0);
    if (at >= 0) hits.push_back({entry.Owner, ToVector3(start + way * at, from.y), at});
    return length;
  });
  std::sort(hits.begin(), hits.end(), [](const auto& a, const auto& b) { return a.Distance < b.Distance; });
  return hits;
}

std::optional<CastHit> CollisionSpace::CircleCast(Vec3 from, float radius, Vec3 direction, float distance,
                                                  LayerMask mask) const {
  Vec2 start = ToVector2(from), way = ToVector2(direction).Normalized();
  float nearest = distance - EndOfRay;
  if (way == Vec2{} || nearest <= 0) return std::nullopt;
  const State::Entry* hit = nullptr;
  Vec2 half = way * (nearest / 2);
  b2AABB box = BoxAround(start + half, {std::abs(half.x) + radius, std::abs(half.y) + radius});
  _state->ForEachIn(box, mask, [&](const State::Entry& entry) {
    float at = entry.Shape.Cast(start, way, nearest, radius);
    if (at < 0) return;
    nearest = at;
    hit = &entry;
  });
  if (!hit) return std::nullopt;
  return CastHit{hit->Owner, ToVector3(hit->Shape.ClosestPoint(start + way * nearest), from.y), nearest};
}

std::optional<CastHit> CollisionSpace::SphereCast(Vec3 from, float radius, Vec3 direction, float distance,
                                                  LayerMask mask) const {
  Vec3 way = direction.Normalized();
  if (way == Vec3{}) return std::nullopt;
  std::optional<CastHit> hit;
  float nearest = distance;
  Vec2 half = ToVector2(way) * (distance / 2);
  b2AABB box = BoxAround(ToVector2(from) + half, {std::abs(half.x) + radius, std::abs(half.y) + radius});
  _state->ForEachIn(box, mask, [&](const State::Entry& entry) {
    // As far as the sphere is from the collider it may safely travel; where that comes to nothing they touch.
    constexpr float touching = 0.001f;
    constexpr int mostSteps = 200;
    float at = 0;
    for (int i = 0; i < mostSteps && at < nearest; i++) {
      Vec3 center = from + way * at;
      Vec2 onGround = entry.Shape.ClosestPoint(ToVector2(center));
      Vec3 closest{onGround.x, std::clamp(center.y, entry.Bottom, entry.Top), onGround.y};
      float away = Distance(center, closest) - radius;
      if (away > touching) {
        at += away;
        continue;
      }
      if (i == 0) return;  // touched from the start
      nearest = at;
      hit = CastHit{entry.Owner, closest, at};
      return;
    }
  });
  return hit;
}

// What colliders and bodies ask of their space

Bounds Collider::GetBounds() const {
  if (_slot < 0) return {GetObject().Position(), {}};
  const auto& entry = CollisionSpace::Of(GetWorld())._state->Entries[_slot];
  Vec2 half = entry.Shape.HalfSize();
  return {ToVector3(entry.Shape.Middle(), (entry.Bottom + entry.Top) / 2),
          {half.x, (entry.Top - entry.Bottom) / 2, half.y}};
}

Vec3 Collider::ClosestPoint(Vec3 point) const {
  if (_slot < 0) return GetObject().Position();
  return ToVector3(CollisionSpace::Of(GetWorld())._state->Entries[_slot].Shape.ClosestPoint(ToVector2(point)),
                   point.y);
}

bool Collider::Contains(Vec3 point) const {
  return _slot >= 0 &&
         CollisionSpace::Of(GetWorld())._state->Entries[_slot].Shape.DistanceTo(ToVector2(point)) <= 0;
}

void Body::SetKind(BodyKind kind) {
  if (kind == _kind) return;
  _kind = kind;
  if (_slot < 0) return;
  b2Body* physical = CollisionSpace::Of(GetWorld())._state->Movers[_slot].Physical;
  physical->SetType(kind == BodyKind::Dynamic ? b2_dynamicBody : b2_kinematicBody);
  WeighOne(physical);
  if (kind == BodyKind::Kinematic) physical->SetLinearVelocity(b2Vec2_zero);
}

void Body::SetDamping(float damping) {
  _damping = damping;
  if (_slot >= 0) CollisionSpace::Of(GetWorld())._state->Movers[_slot].Physical->SetLinearDamping(damping);
}

Vec3 Body::Velocity() const {
  if (_slot < 0) return {};
  return ToVector3(
      FromBox(CollisionSpace::Of(GetWorld())._state->Movers[_slot].Physical->GetLinearVelocity()));
}

void Body::SetVelocity(Vec3 velocity) {
  if (_slot < 0 || _kind != BodyKind::Dynamic) return;
  CollisionSpace::Of(GetWorld())
      ._state->Movers[_slot]
      .Physical->SetLinearVelocity(ToBox(ToVector2(velocity)));
}

void Body::AddForce(Vec3 force) {
  if (_slot < 0) return;
  CollisionSpace::Of(GetWorld())
      ._state->Movers[_slot]
      .Physical->ApplyForceToCenter(ToBox(ToVector2(force)), true);
}

}  // namespace Skelder
