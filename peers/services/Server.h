#pragma once

#include <memory>
#include <string>

namespace Skelder {

// The game's services on one machine: settings and texts for all players, as operators write them while the
// server runs. Serves from its making to its end, on threads of its own.
class ServicesServer {
public:
  struct Setup {
    std::string Folder;                 // what operators edit
    std::string Certificates;           // the folder that make-certificates has filled
    std::string Identity = "services";  // the certificate to show, with its key
    std::string Address = "127.0.0.1";
    int Port = 3057;             // 0 takes a free one
    std::string RegionOverride;  // where all players look for matches, whatever the settings say
  };

  // Throws std::runtime_error when a port or a file can't be had.
  explicit ServicesServer(const Setup& setup);
  ~ServicesServer();
  ServicesServer(const ServicesServer&) = delete;

  int Port() const;

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
