// skelder: the game in a window. See --help.
#include <csignal>
#include <cstdio>
#include <iostream>
#include <optional>
#include <string>

#include "client/AppDelegate.h"
#include "client/Client.h"
#include "net/ServerDefines.h"
#include "presentation/QualityManager.h"

namespace {

constexpr const char* Help = R"(skelder [options]
  --size WIDTHxHEIGHT   of the window (1280x720)
  --notch PIXELS        that the screen's left edge hides
  --join HOST:PORT      begins with the match of that server, whose room has to know the player
  --character NAME      to play with instead of the player's own: cat, turtle, gorilla, shark, chameleon,
                        giraffe, kangaroo, lion, panda or penguin; where cheats are allowed, also salamander
  --quality LEVEL       of the graphics, for this run: 0 is the lowest
  --picture FILE.png SECONDS
                        writes a picture after so many seconds and ends
Walk with the arrows or WASD. The other controls show their keys.
CHEATS_ENABLED=true in the environment allows cheats, and F1 opens the testers' panel.
)";

// If the terminal or the session is closed, the game must still write its reminders. A second signal ends it
// at once.
volatile std::sig_atomic_t shouldExit = 0;
void ExitWithTheNextFrame(int signal) {
  shouldExit = 1;
  std::signal(signal, SIG_DFL);
}

}  // namespace

int main(int count, char** arguments) {
  using namespace Skelder;
  const std::string folder = DeviceFolders::FromEnvironment().Data;
  ClientSetup setup{.PreferencesFile = folder + "/preferences.json",
                    .EventsFile = folder + "/events.jsonl",
                    .TextsFolder = folder + "/RemoteLocalization"};
  AppDelegate::Options options{.Reminders = folder};
  std::string picture;
  double pictureAt = 0;
  std::optional<int> quality;
  for (int i = 1; i < count; i++) {
    std::string option = arguments[i];
    auto value = [&] { return i + 1 < count ? std::string(arguments[++i]) : std::string(); };
    if (option == "--size" &&
        std::sscanf(value().c_str(), "%dx%d", &setup.View.Width, &setup.View.Height) == 2) {
    } else if (option == "--notch") {
      setup.View.Notch = std::atoi(value().c_str());
    } else if (option == "--character") {
      options.Character = value();
    } else if (option == "--quality") {
      quality = std::atoi(value().c_str());
    } else if (option == "--join") {
      options.Server = value();
    } else if (option == "--picture") {
      picture = value();
      pictureAt = std::atof(value().c_str());
    } else {
      (option == "--help" ? std::cout : std::cerr) << Help;
      return option == "--help" ? 0 : 2;
    }
  }
  try {
    setup.CheatsEnabled = ServerDefines::Load().CheatsEnabled;
    Client client(setup);
    if (quality) client.GetWorld().Service<QualityManager>().ApplyQualityLevel(*quality, false);
    AppDelegate app(client, BackendAddress::FromEnvironment(), options);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) std::signal(signal, ExitWithTheNextFrame);
    while (!shouldExit && client.Frame()) {
      if (!picture.empty() && client.GetWorld().Time.GameSeconds >= pictureAt) {
        client.View().SavePicture(picture);
        break;
      }
    }
  } catch (const std::exception& error) {
    std::cerr << "skelder: " << error.what() << "\n";
    return 1;
  }
}
