#pragma once

#include <memory>
#include <string>

namespace Skelder {

// The game's services on one machine: settings and texts for all players, which operators can change while
// the server runs. The server runs on its own threads for as long as this object exists.
class ServicesServer {
public:
  struct Setup {
    std::string Folder;                 // the files that operators edit
    std::string Certificates;           // the folder of certificates that make-certificates has filled
    std::string Identity = "services";  // the name of the server's certificate and key
    std::string Address = "127.0.0.1";
    int Port = 3057;  // 0 uses any free port
    // The region in which all players look for matches, whatever the settings say
    std::string RegionOverride;
  };

  // Throws std::runtime_error if the port is taken or a file can't be read.
  explicit ServicesServer(const Setup& setup);
  ~ServicesServer();
  ServicesServer(const ServicesServer&) = delete;

  int Port() const;

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
