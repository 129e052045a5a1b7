/*
 * Gathers the changes of one component in a ValueLog and logs them as a single line when it is
 * destroyed. The text of a value comes from a function that AddValueText stored under the value's
 * type.
 */
#include "engine/net/ValueText.h"

#include <map>
#include <mutex>

#include "engine/DebugLog.h"

namespace Skelder {

namespace {
// The process has one table, because it only contains functions. Matches on several threads add to it.
struct TextTable {
  std::mutex Lock;
  std::map<std::type_index, ValueText> Texts;
};
TextTable& Table() {
  static TextTable table;
  return table;
}
}  // namespace

void AddValueText(std::type_index synced, ValueText text) {
  std::lock_guard lock(Table().Lock);
  Table().Texts[synced] = text;
}

// Without a component, both Add methods return early, so the text stays empty and the destructor
// never uses the null pointer.
ValueLog::ValueLog(const NetworkBehaviour& component)
    : _component(IsObjectLogged(component.GetObject().Name) ? &component : nullptr) {}

ValueLog::~ValueLog() {
  if (!_text.empty())
    LogInfo(_component->GetObject().Name + " " + std::to_string(_component->NetId()) + ", " +
            TypeName(typeid(*_component)) + ": " + _text);
}

void ValueLog::Add(size_t place, const SyncedValue& value) {
  if (!_component) return;
  std::lock_guard lock(Table().Lock);
  // The lock is held while the text function runs, so that function must not call AddValueText.
  auto text = Table().Texts.find(typeid(value));
  _text += (_text.empty() ? "#" : ", #") + std::to_string(place + 1) + " " +
           (text == Table().Texts.end() ? TypeName(typeid(value)) : text->second(value));
}

void ValueLog::Add(ISyncedObject& object) {
  if (!_component) return;
  ByteWriter state;
  object.OnSerializeAll(state);
  _text += (_text.empty() ? "" : ", ") + TypeName(typeid(object)) + " of " + std::to_string(state.Size()) +
           " bytes";
}

}  // namespace Skelder
