#include "screens/lobby/FailureMessages.h"

#include "ui/SceneWireframe.h"

namespace Skelder {

CodeCallback TellFailure(SceneWireframe& wireframe, std::string message) {
  return [&wireframe, message = std::move(message)](const std::string& code) {
    if (!IsUncertain(code)) return wireframe.ShowMessage(message);
    wireframe.PresentNotice({"uncertain_title", "", "uncertain", "Ok", {}});
  };
}

}  // namespace Skelder
