// show-fight: takes pictures of a fight as a player sees it, for people who work on how players look. See
// --help.
#include <array>
#include <cmath>
#include <cstdio>
#include <ctime>
#include <map>
#include <string>
#include <vector>

#include "characters/HealthController.h"
#include "characters/PlayerController.h"
#include "client/Client.h"
#include "core/AssetBundleLibrary.h"
#include "core/GameConfig.h"
#include "engine/CommandLine.h"
#include "hud/GameplayView.h"
#include "input/GameInputController.h"
#include "input/GameInputs.h"
#include "match/GameObjectFactory.h"
#include "match/TeamNotificationController.h"
#include "metagame/ItemEffects.h"
#include "metagame/MetagameConfigCollection.h"
#include "net/ServerSpawnController.h"
#include "presentation/QualityManager.h"
#include "presentation/camera/GameplayCameraController.h"
#include "presentation/players/Portraits.h"
#include "presentation/sound/SoundsManager.h"
#include "protocol/config_game_info.pb.h"
#include "screens/Matches.h"
#include "services/LocalizationManager.h"
#include "skills/Aim.h"
#include "skills/bombs/BombProjectileController.h"
#include "skills/bombs/BoomerangController.h"
#include "skills/bombs/FireAreaDamageController.h"
#include "skills/bombs/TimeBombController.h"
#include "skills/drops/DroppableController.h"
#include "skills/inventory/GameInventoryController.h"
#include "skills/placed/EggLandmineController.h"
#include "skills/placed/TrapController.h"
#include "skills/specials/Special.h"

namespace Skelder {
namespace {

constexpr const char* Help = R"(show-fight OUT.png [options]
  --at X Y           the place in the arena
  --weapon KIND      that all carry, by its number within the skills: 0 gives each another one
  --seconds FROM STEP COUNT
                     when the pictures are taken; several are numbered
  --character NAME   the one in the middle
  --aim X Y          where it aims, as far as its stick is pushed
  --special          everybody shows its special
  --placed           they use barrels, traps and crates, the player a barrel
  --thrown           a rolling bomb, a boomerang, a trap and an item under the player, and on the ground bombs,
                     eggs and fires of the player and of another
  --team             every third fights for the player and points things out; one of them is down
  --winner           the picture of the winner, with --team also of its mate
  --bombs            everybody throws bombs
  --quiet            nobody shoots
  --quality LEVEL    of the graphics: 0 is the lowest, without it the highest
  --measure SECONDS  prints how many frames a second each of these levels shows, in place of pictures
  --screen           with the match's screen and all slots full; twice as a spectator
  --notch PIXELS     that the screen's left edge hides
  --size WIDTH HEIGHT
)";

// What the command line asks for. Picture number n, counted from 0, is due at From + Step * n
// seconds. A Measure of 0 means that pictures are taken, and an Aim of zero that nobody aims.
struct Request {
  std::string Picture;
  float X = 0, Y = 0;
  int Width = 1280, Height = 720, Count = 1;
  double From = 3, Step = 0.2;
  double Measure = 0;
  int Quality = 99;
  bool Bombs = false, Quiet = false, Special = false, Placed = false, Thrown = false, Team = false,
       Winner = false;
  std::string Character = "cat";
  Vec2 Aim;
  int Weapon = 0, Notch = 0, Screen = 0;
};

// Stages the fight: the constructor starts a local match, puts the main player in the middle and
// the others around it, and each call of Step then plays one sixtieth of a second. Run calls Step
// between pictures, Measure between frames. The base is private, so only the class itself can hand
// itself to the factory as the match's view.
class Fight final : IMatchView {
public:
  Fight(Client& client, const Request& request)
      : _client(client),
        _world(client.GetWorld()),
        _request(request),
        _config(MakeConfig(_world)),
        _factory(_world, _config, this),
        _match(BeginMatch()) {
    while (!_match->MainPlayer.IsStarted) client.Frame();
    // The request's Y is the depth in the arena, which is z in the world; y is the height.
    Vec3 middle{request.X, 0, request.Y};
    SceneObject& own = _match->MainPlayer.Behaviour()->GetObject();
    own.SetPosition(middle);
    Arm(own, 0);
    // The others shoot at this one all the time, and Step, Aim and Throw need it until the end.
    own.Get<HealthController>()->CantDie = true;
    int place = 0;
    // This is a copy, so the guard is added to this list only and not to the configuration.
    auto characters = _config->CharactersConfig.CharacterObjects();
    characters.push_back(_config->CharactersConfig.GetCharacterByKey("guard"));
    for (const CharacterObject* character : characters) {
      if (character->Key == request.Character) continue;
      // The character in the middle takes no place, hence the size less one. With nine in the
      // list, eight stand 45 degrees apart on an ellipse: place 0 at z + 3.6, place 2 at x + 6.
      float angle = static_cast<float>(place) / static_cast<float>(characters.size() - 1) * 2 * Pi;
      Vec3 there = middle + Vec3{std::sin(angle) * 6, 0, std::cos(angle) * 3.6f};
      // Places 1, 5, 9 and so on get the team that is named like the main player's id in
      // BeginMatch. Everybody else is a team of its own, until MakeTeam sorts them anew.
      std::string team = place % 4 == 1 ? "player" : character->Key;
      auto& object = GameCore::Of(_world).Match.GameObjectFactory->CreateLobbyPlayer(
          {character->Key, character->Key, character->Key, team, 0, 0, place}, there);
      ServerSpawnController::Of(_world).SpawnObject(object);
      GameCore::Of(_world).Match.RefereeHolder->MatchReferee()->AddPlayer(object, nullptr);
      _players.push_back(&object);
      place++;
    }
    // This needs all the others in `_players`, as it picks some by index. It also comes before
    // ShowWinners, whose picture is to include the mate.
    if (request.Team) MakeTeam();
    if (request.Screen) ShowScreen();
    if (request.Winner) ShowWinners(*_world.FindFirst<GameplayCameraController>());
    for (int i = 0; i < 3; i++) client.Frame();
    // The main player had index 0, so the others go on from 1. Arm begins five skills further for
    // each: at 0 for the main player, then at 5, 10 and 15.
    for (size_t i = 0; i < _players.size(); i++) Arm(*_players[i], i + 1);
    if (request.Measure > 0) {
      // If players died during the measurement, the later quality levels would have less to draw
      // than the first and couldn't be compared with it.
      for (const auto& player : _players) player->Get<HealthController>()->CantDie = true;
      if (!_screen) ShowScreen();
    }
  }

  // With everything that a player sees, and a whole match in the same process.
  void Measure() {
    // Each level first runs for two seconds that don't count, so that the cost of switching stays
    // out of the result, and then for the requested time.
    auto& quality = _world.Service<QualityManager>();
    // On POSIX systems std::clock adds up the time of all threads, so this can be more than the
    // time that passes on the wall.
    auto processorSeconds = [] { return static_cast<double>(std::clock()) / CLOCKS_PER_SEC; };
    for (int level = 0; level < quality.LevelCount(); level++) {
      quality.ApplyQualityLevel(level, false);
      int frames = 0, steps = 0;
      double start = 0, processor = 0;
      for (double warm = _world.Time.RealSeconds(), now = warm; now < warm + 2 + _request.Measure;
           now = _world.Time.RealSeconds()) {
        // The fight keeps to real time however slow the frames are. If a frame took 0.05 seconds,
        // three steps are made up for before the next one, so every level shows the same fight.
        for (; steps < (now - warm) * 60; steps++) Step();
        // The order of the two tests matters: frames are counted only after the warm-up. The first
        // of them starts both clocks before it is drawn, so its own time is included.
        if (now > warm + 2 && frames++ == 0) {
          start = now;
          processor = processorSeconds();
        }
        _client.Frame();
      }
      const double seconds = _world.Time.RealSeconds() - start;
      // For example, 300 frames in 5 seconds give 60 frames a second and 16.7 ms each.
      std::printf("%-8s %5.1f frames a second, %5.1f ms each, %5.1f ms of all processors\n",
                  quality.Quality().name.c_str(), frames / seconds, seconds / frames * 1000,
                  (processorSeconds() - processor) / frames * 1000);
      // Shows each level's line at once, even if the output goes to a pipe or a file.
      std::fflush(stdout);
    }
  }

  // All players shoot at the one in the middle, one after another.
  void Step() {
    if (_screen) _screen->Refresh();
    std::erase_if(_players, [](const auto& player) { return !player; });  // shots have killed them
    SceneObject& own = _match->MainPlayer.Behaviour()->GetObject();
    if (_request.Aim != Vec2{}) Aim(own);
    constexpr int specialFrames = 36;
    // This is true at frames 0 and 36 only: the special begins at the first and ends at the
    // second.
    if (_request.Special && _frame % specialFrames == 0 && _frame <= specialFrames) {
      ShowSpecial(own, _frame == 0);
      for (const auto& player : _players) ShowSpecial(*player, _frame == 0);
    }
    if (_request.Thrown && _frame == 0) {
      // The player's things lie on the left of the middle, the other one's on the right.
      Throw(own, -1);
      Throw(*_players[0], 1);
    }
    if (_request.Placed && _frame == 0) {
      Place(own, 0);
      for (size_t i = 0; i < _players.size(); i++) Place(*_players[i], i);
    }
    // The increment has to stay first. If Quiet were tested before it, `_frame` would remain 0,
    // and everything that belongs to the first frame would happen again at every step. The last
    // test also keeps the remainder below from dividing by zero.
    if (++_frame % 7 || _request.Quiet || _players.empty()) return;
    // Every seventh frame it is the next one's turn: frame 7 is for index 1, frame 14 for index 2.
    // With ten others, each shoots once in 70 frames. When somebody drops out, the indices behind
    // move up.
    SceneObject& shooter = *_players[static_cast<size_t>(_frame / 7) % _players.size()];
    auto& inventory = *shooter.Get<GameInventoryController>();
    Vec2 way =
        ToVector2(_match->MainPlayer.Behaviour()->GetObject().Position() - shooter.Position()).Normalized();
    // Arm leaves it to the inventory which slot a weapon goes to, so every filled slot fires.
    for (InventorySlotType slot : GameInventoryController::WeaponsSlots)
      if (inventory.HasSkillInSlot(slot))
        shooter.Get<GameInputController>()->AddInput(
            ShootGameInput(GameCore::Of(_world).GameLoop->Tick(), way, slot, {}, false), true);
  }

private:
  std::unique_ptr<ClientMatch> BeginMatch() {
    // The factory asks this function what an item such as those below does. It reads `_balance`,
    // which therefore has to be there before the match is created.
    _factory.Items = [this](const std::string& key) { return EffectsOf(_balance.ItemConfig, key); };
    // The match's bots are switched off, so the others do only what Step makes them do.
    return _factory.CreateLocalMatch({.Player = {.Id = "player",
                                                 .Character = _request.Character,
                                                 .Items = {{"speed_ground", 3}, {"bomb_radius", 5}}},
                                      .SimulateBots = false});
  }
  void Show(ClientMatch& match) override { ShowMatch(_client.Templates(), match, 1); }

  void ShowWinners(GameplayCameraController& camera) {
    // The image below gets only the texture's id, so the member keeps the reference to the texture
    // for as long as the fight lasts.
    _winners =
        camera.SetMatchWinner(_match->MainPlayer.Behaviour()->GetObject().Get<NetworkIdentity>()->Id());
    SceneObject& screen = _world.Create("Winners");
    screen.Add<Canvas>();
    screen.Add<RawImage>().Texture = _winners->Id;
  }
  void ShowScreen() {
    Portraits::Take(_world, _config->CharactersConfig);
    auto& inventory = *_match->MainPlayer.Behaviour()->Get<GameInventoryController>();
    std::vector<SkillCategory> kinds = inventory.GetAvailableWeaponList();
    // Two of each, in addition to one of every weapon kind that the animal can carry, to fill the
    // slots.
    for (auto kind : {SkillCategory::Consumable, SkillCategory::Potion}) kinds.insert(kinds.end(), 2, kind);
    // Goes up by one with each weapon, so that no two weapons on the screen have the same rarity.
    // Potions and consumables have none.
    int rarity = static_cast<int>(SkillRarity::Uncommon);
    for (SkillCategory kind : kinds) {
      const SkillObject& skill = _config->SkillsConfig.GetFirstSubCategorySkillObject(kind);
      const bool isWeapon = kind != SkillCategory::Consumable && kind != SkillCategory::Potion;
      inventory.AddSkill(
          *skill.GetSkillProfile(isWeapon ? static_cast<SkillRarity>(rarity++) : SkillRarity::None));
    }
    _screen = _client.Templates().Create("ui/GameplayView").Get<GameplayView>();
    _screen->Setup(*_match);
    _screen->LookOfItem = [this](const std::string& key) {
      return EquippedItemLook{.Picture = "item_" + key, .Rarity = MetagameRarityType::Epic};
    };
    _screen->OnConnectionWarning(true);
    _screen->OnConnectionWarning(false);
    for (const char* line : {"Ana kills Guard", "Poison Mist kills Bruno", "Only TEN players alive!"})
      _screen->KillFeed->AddTextToScroll(line);
    _screen->PlayersAlive->Value = "10";
    _screen->PlayerKills->Value = "3";
    _screen->MatchTime->Value = "2:05";
    // One --screen shows the player's own view, a second one the spectator's. Measure can get here
    // without either and then has the player's view.
    _screen->EnableSpectatingMode(_request.Screen > 1, true);
  }
  void MakeTeam() {
    auto& teams = GameCore::Of(_world).Match.RefereeHolder->MatchReferee()->TeamManager;
    teams.SetTeamSize(4);
    // Takes the player out of its present team first, since the others have had one since they
    // were created.
    auto join = [&](SceneObject& player, const std::string& team) {
      teams.RemovePlayer(player.Get<NetworkIdentity>()->Id());
      teams.AddPlayer(team, player.Get<NetworkIdentity>()->Id());
    };
    join(_match->MainPlayer.Behaviour()->GetObject(), "own");
    for (size_t i = 0; i < _players.size(); i++) {
      constexpr size_t mate = 5;  // of a winner
      // Without --winner, indices 1, 4 and 7 join the main player, which makes four with up to ten
      // others, just the team size. With --winner only index 5 does.
      join(*_players[i], (_request.Winner ? i == mate : i % 3 == 1) ? "own" : "others");
    }
    float x = -2;
    for (NotifyTeamType type : {NotifyTeamType::Enemy, NotifyTeamType::Droppable, NotifyTeamType::Ground}) {
      auto& marker = GameCore::Of(_world).Match.GameObjectFactory->Create("TeamNotificationController");
      marker.SetPosition({_request.X + x, 0, _request.Y - 5});
      marker.Get<TeamNotificationController>()->Setup(1, type, Ticks(180));
      x += 2;
    }
    // Comes after the teams are made, so that the hit counts between the new ones. Without
    // --winner, index 4 is a mate (4 % 3 is 1) and index 0 an opponent. The damage is meant to be
    // more than any health. At least five others must exist.
    _players[4]->Get<HealthController>()->TakeDamage(9999, _players[0].Get(),
                                                     ChangeHealthOrigin::DamageProjectile);
  }
  // Works on the weapons directly instead of through input, so the aim shows without a shot. Step
  // repeats it each time, as the request's aim never changes. Each filled slot's skill goes to all
  // of the player's aiming parts.
  void Aim(SceneObject& player) {
    auto& inventory = *player.Get<GameInventoryController>();
    for (InventorySlotType slot : GameInventoryController::WeaponsSlots) {
      const SkillProfile* skill = inventory.GetSkillInSlot(slot);
      if (!skill) continue;
      player.Each<IAimWeapon>([&](IAimWeapon& weapon) { weapon.UpdateAimRotation(*skill, _request.Aim); });
      player.Each<IHintWeapon>([&](IHintWeapon& hint) {
        // A spear's hint takes properties of its own type, the other weapons share the general
        // one.
        if (inventory.GetWeaponStyle(slot) == SkillCategory::Spear) {
          hint.ShowHint(*skill, SniperHintProperties(_request.Aim, false, true, true, false, true));
        } else {
          hint.ShowHint(*skill, SkillHintProperties(_request.Aim, false, true));
        }
      });
    }
  }
  void Place(SceneObject& player, size_t which) {
    constexpr std::array kinds{SkillSubCategory::Barrel, SkillSubCategory::Trap,
                               SkillSubCategory::DestructibleBox};
    // The kinds take turns: indices 0, 3 and 6 give a barrel, 1 a trap and 2 a crate. The main
    // player comes with 0 and so has a barrel.
    const SkillObject& skill =
        _config->SkillsConfig.GetSkillObject(SkillCategory::Consumable, kinds[which % kinds.size()]);
    player.Get<GameInventoryController>()->AddSkill(*skill.GetSkillProfile(SkillRarity::None));
    // The input names only a slot and not the skill, so the skill must be in the inventory before.
    player.Get<GameInputController>()->AddInput(
        ConsumableGameInput(GameCore::Of(_world).GameLoop->Tick(), InventorySlotType::FirstConsumable), true);
  }
  // To this side of the middle.
  void Throw(SceneObject& player, float side) {
    // All places below are relative to this point, not to the player who owns the things. A side
    // of -1 or 1 mirrors them.
    const Vec3 middle{_request.X, 0, _request.Y};
    const Owner owner = Owner::Of(player);
    auto spawn = [&](GameNetworkPrefabType type, Vec3 place, auto setup) {
      SceneObject& object =
          GameCore::Of(_world).Match.GameObjectFactory->CreateNetworkObject(type, middle + place);
      // The setup runs between creation and spawning, so that the object already has its owner,
      // radius and times when it enters the match.
      setup(object);
      ServerSpawnController::Of(_world).SpawnObject(object);
    };
    spawn(GameNetworkPrefabType::FireAreaDamageController, {side * 3.6f, 0, -0.6f}, [&](SceneObject& fire) {
      fire.Get<FireAreaDamageController>()->SetupAreaDamage(
          {.Radius = 1.8f, .PlayerAttackerId = owner.PlayerNetId, .Duration = 600});
    });
    spawn(GameNetworkPrefabType::EggLandmineController, {side * 1.2f, 0, -1.6f},
          [&](SceneObject& egg) { egg.Get<EggLandmineController>()->Setup(1, 1, player); });
    spawn(GameNetworkPrefabType::TimeBombInflictDamageController, {side * 5.2f, 0, 2.2f},
          [&](SceneObject& object) {
            TimeBombProperties bomb;
            // Fills only the part of the properties that says whose bomb it is; the rest is set
            // one by one.
            static_cast<Owner&>(bomb) = owner;
            bomb.SpawnTick = GameCore::Of(_world).GameLoop->Tick();
            bomb.ExplosionTick = bomb.SpawnTick + Ticks(150);
            bomb.Radius = 2;
            bomb.Damage = 350;
            // Start and target are the same, so the bomb lies where it was created instead of
            // flying there.
            bomb.Origin = bomb.Target = ToVector2(object.Position());
            bomb.SubCategory = SkillSubCategory::BombHd;
            bomb.Rarity = SkillRarity::Rare;
            object.Get<TimeBombInflictDamageController>()->SetupTimeBombDamage(bomb, 0);
          });
    // The other one's call adds a potion and its trap right under the main player and ends here.
    // The boomerang and the rolling bomb come only from the main player's call, with side -1.
    if (side > 0) {
      const SkillObject& potion = _config->SkillsConfig.GetFirstSubCategorySkillObject(SkillCategory::Potion);
      SpawnDroppable(_world, *potion.GetSkillProfile(SkillRarity::None), middle);
      spawn(GameNetworkPrefabType::TrapController, {},
            [&](SceneObject& trap) { trap.Get<TrapController>()->Setup(1, Ticks(40), player); });
      return;
    }
    spawn(GameNetworkPrefabType::BoomerangController, {-3, 1, 1.7f}, [&](SceneObject& object) {
      BoomerangProperties thrown;
      thrown.PlayerNetId = owner.PlayerNetId;
      thrown.Damage = 300;
      thrown.Speed = 0.06f;
      thrown.CurveScale = 0.2f;
      // It crosses the view at the same depth, from 3 on the left of the middle to 3 on the right.
      thrown.TargetPosition = ToVector2(middle + Vec3{3, 0, 1.7f});
      object.Get<BoomerangController>()->SetupBoomerang(thrown);
    });
    spawn(GameNetworkPrefabType::BombProjectileController, {-3.5f, 0, -5.2f}, [&](SceneObject& object) {
      ProjectileProperties bomb;
      static_cast<Owner&>(bomb) = owner;
      bomb.SpawnTick = GameCore::Of(_world).GameLoop->Tick();
      bomb.Origin = ToVector2(object.Position());
      bomb.Dir = {1, 0};
      bomb.Speed = 0.07f;
      // From x - 3.5 this reaches to x + 3.5, so the bomb rolls past the middle to the same
      // distance on the other side.
      bomb.MaxDistance = 7;
      bomb.Damage = 300;
      bomb.ProjectileRadius = 0.4f;
      bomb.Category = SkillCategory::Bomb;
      bomb.SubCategory = SkillSubCategory::BombHd;
      bomb.Rarity = SkillRarity::Rare;
      object.Get<BombProjectileController>()->SetupBombProjectile(bomb, 3);
    });
  }
  // Called twice for each player, with `begins` true and later false. A character that isn't in
  // the table, such as the guard, gets the name "Special".
  void ShowSpecial(SceneObject& player, bool begins) const {
    static const std::map<std::string, std::string> names{
        {"turtle", "Immunity"},       {"panda", "EatGrass"},      {"penguin", "SlowShoot"},
        {"lion", "RoarGun"},          {"shark", "DashLifeSteal"}, {"gorilla", "JumpAttack"},
        {"chameleon", "Invisibility"}};
    auto name = names.find(player.Get<PlayerController>()->PlayerProfile().CharacterKey);
    // Only a player who is truly invisible is told that others see it.
    if (name != names.end() && name->second == "Invisibility") {
      const Tick now = GameCore::Of(_world).GameLoop->Tick();
      // This one goes through the input, like a real player's, so the game itself makes the player
      // invisible. Nothing is done for it in the call that ends the others' specials.
      if (begins) player.Get<GameInputController>()->AddInput(SpecialGameInput({0, 1}, now), true);
      return;
    }
    SpecialProperties special(name == names.end() ? "Special" : name->second, 0.6f, 0, 3.5f, 70, 7);
    special.Direction = ToVector2(player.Forward());
    // Tells the parts that show a special directly, past the input, so it doesn't matter whether
    // the special is ready.
    player.Each<ISpecial>(
        [&](ISpecial& shown) { begins ? shown.StartSpecial(special) : shown.StopSpecial(special); });
  }

  static std::shared_ptr<GameConfig> MakeConfig(World& world) {
    // A copy, so that the rules and the cheats set here don't change the bundle's own
    // configuration.
    auto config = std::make_shared<GameConfig>(*AssetBundleLibrary::GetInstance(world).BundleGameplay());
    config->SetDefaultRuleset();
    config->CharactersConfig.CheatsEnabled = true;
    return config;
  }
  static MetagameConfigCollection::Message ReadBalance() {
    auto balance = std::make_unique<protos::ConfigGameInfo>();
    const auto bytes = AssetBundleLibrary::OpenLocalBundle()->Read("game-config/development.pb");
    // A missing file and one that can't be parsed end alike. As this runs while the members are
    // set up, no match has been started by then.
    if (!bytes || !balance->ParseFromString(*bytes)) throw ContentError("the bundle has no balance");
    return balance;
  }
  // Gives the player the first weapon that its animal can use, starting at this index.
  void Arm(SceneObject& player, size_t which) {
    auto& inventory = *player.Get<GameInventoryController>();
    const auto& skills = _config->SkillsConfig.ConfigObject().SkillObjects;
    // Goes round the list once at most. If nothing fits, the player stays without a new weapon.
    for (size_t i = 0; i < skills.size(); i++) {
      // With --weapon all start at the same skill. The index may be past the end, since the
      // remainder below wraps it: with 40 skills, 45 starts at 5. An animal that can't use the
      // first skill gets the next that it can.
      const size_t first = _request.Weapon > 0 ? static_cast<size_t>(_request.Weapon) : which * 5;
      const SkillObject& skill = *skills[(first + i) % skills.size()];
      if (_request.Bombs && skill.Category != SkillCategory::Bomb) continue;
      if (!skill.OverrideInventory || !inventory.GetWeaponBehaviour(skill.Category)) continue;
      // Neighbours get different rarities where the skill has several: with three, index 4 takes
      // the second.
      auto rarity = skill.Rarity[which % skill.Rarity.size()];
      if (inventory.AddSkill(*skill.GetSkillProfile(rarity))) return;
    }
  }

  Client& _client;
  World& _world;
  // Only a reference, so the request has to outlive the fight.
  const Request& _request;
  std::shared_ptr<GameConfig> _config;
  // Members are set up in the order in which they stand here: `_match` needs `_factory`, whose
  // items come from this, and the factory needs `_config`. Moving one of them would let BeginMatch
  // use something that doesn't exist yet.
  const MetagameConfigCollection _balance{ReadBalance()};  // says what items do
  MatchFactory _factory;
  std::unique_ptr<ClientMatch> _match;
  std::vector<Ref<SceneObject>> _players;  // the others
  RenderTextureRef _winners;
  Ref<GameplayView> _screen;
  int _frame = 0;
};

// Options that aren't given leave the defaults of Request. --screen is counted, as twice means
// something else than once. The picture's name is read when the options are gone, so it may stand
// before or after them.
Request ReadRequest(CommandLine& options) {
  Request request;
  options.Read("--at", request.X, request.Y);
  options.Read("--weapon", request.Weapon);
  options.Read("--seconds", request.From, request.Step, request.Count);
  options.Read("--size", request.Width, request.Height);
  options.Read("--character", request.Character);
  options.Read("--aim", request.Aim.x, request.Aim.y);
  options.Read("--quality", request.Quality);
  options.Read("--measure", request.Measure);
  options.Read("--notch", request.Notch);
  request.Team = options.Has("--team");
  request.Winner = options.Has("--winner");
  request.Special = options.Has("--special");
  request.Placed = options.Has("--placed");
  request.Bombs = options.Has("--bombs");
  request.Thrown = options.Has("--thrown");
  request.Quiet = options.Has("--quiet");
  while (options.Has("--screen")) request.Screen++;
  request.Picture = options.Word("the picture to write");
  options.End();
  return request;
}

void Run(CommandLine& options) {
  const Request request = ReadRequest(options);
  Client client(
      {.View = {.Width = request.Width, .Height = request.Height, .Notch = request.Notch, .Resizable = false},
       .FrameRate = 1000});
  World& world = client.GetWorld();
  auto& bundles = AssetBundleLibrary::GetInstance(world);
  // Has to come before the sounds and the fight, as both read their configuration from the
  // bundles.
  bundles.LoadEssentials({});
  world.Service<LocalizationManager>().StartLoadLanguageStrings({});
  SoundsManager::Instance(world)->Setup(*bundles.BundleConfig());
  world.Service<QualityManager>().ApplyQualityLevel(request.Quality, false);
  Fight fight(client, request);
  if (request.Measure > 0) return fight.Measure();
  // Taken after the fight is set up, so --seconds doesn't count the loading and the first frames.
  const double start = world.Time.GameSeconds;
  for (int taken = 0; taken < request.Count;) {
    fight.Step();
    // A fixed step, so the pictures show the same moments however long the drawing takes.
    world.Advance(1. / 60);
    // With the defaults the first picture is due after 3 seconds, further ones after 3.2 and 3.4.
    // A step takes one picture at most, so a very small interval gives one picture per step.
    if (world.Time.GameSeconds - start < request.From + request.Step * taken) continue;
    std::string number = request.Count > 1 ? "-" + std::to_string(taken) : "";
    // The ending is replaced by .png, and a name without a dot is kept whole. With a count of 3,
    // fight.png becomes fight-0.png, fight-1.png and fight-2.png.
    client.SavePicture(request.Picture.substr(0, request.Picture.rfind('.')) + number + ".png");
    taken++;
  }
}

}  // namespace
}  // namespace Skelder

int main(int count, char** arguments) {
  return Skelder::RunProgram(count, arguments, Skelder::Help, Skelder::Run);
}
