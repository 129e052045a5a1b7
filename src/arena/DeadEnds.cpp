#include "arena/DeadEnds.h"

#include <algorithm>
#include <optional>

#include "engine/Numbers.h"
#include "engine/navigation/NavMesh.h"

namespace Skelder {

namespace {
// The arena as squares with a side of one unit. If a player stands on a square, nobody can pass it or the
// squares around it.
class Squares {
public:
  Squares(const NavMesh& mesh, float edge)
      : _side(2 * (RoundUp(edge) + Around)),
        _isFree(static_cast<size_t>(_side * _side)),
        _piece(_isFree.size()) {
    constexpr int held = 6;  // in square units
    for (int y = -Around; y <= Around; y++)
      for (int x = -Around; x <= Around; x++)
        (x * x + y * y <= held ? _held : _around).push_back(y * _side + x);
    for (int square = 0; square < Count(); square++)
      _isFree[At(square)] = mesh.NearestPoint(ToVector3(PlaceOf(square)), 0.25f).has_value();
  }
  int Count() const { return _side * _side; }

  // Returns the middle of the ground that a player on this square would shut off.
  std::optional<Vec2> ShutIn(int guard) {
    if (!_isFree[At(guard)] || !IsNearWall(guard)) return std::nullopt;
    std::vector<char> before;
    for (int step : _held) before.push_back(std::exchange(_isFree[At(guard + step)], false));
    std::optional<Vec2> middle;
    int others = _pieces;
    for (int step : _around) {
      int start = guard + step;
      if (_isFree[At(start)] && _piece[At(start)] <= others && !IsOpen(start, others)) middle = WorthATrap();
      if (middle) break;
    }
    for (size_t i = 0; i < _held.size(); i++) _isFree[At(guard + _held[i])] = before[i];
    return middle;
  }

private:
  static constexpr int Around = 4;

  static size_t At(int square) { return static_cast<size_t>(square); }
  Vec2 PlaceOf(int square) const {
    float half = static_cast<float>(_side - 1) / 2;
    return {static_cast<float>(square % _side) - half, static_cast<float>(square / _side) - half};
  }
  bool IsNearWall(int square) const {
    return std::count_if(_around.begin(), _around.end(),
                         [&](int step) { return !_isFree[At(square + step)]; }) > 2 * Around;
  }
  // Counts the ground that can be reached from a square. Stops when there is enough, or when it meets a piece
  // that is known to be open. Returns false if the piece is shut off.
  bool IsOpen(int start, int others) {
    constexpr size_t openGround = 900;
    int piece = ++_pieces;
    _piece[At(start)] = piece;
    _filled = {start};
    for (size_t i = 0; i < _filled.size(); i++) {
      if (_filled.size() > openGround) return true;
      for (int step : {1, -1, _side, -_side}) {
        int next = _filled[i] + step;
        if (!_isFree[At(next)] || _piece[At(next)] == piece) continue;
        if (_piece[At(next)] > others) return true;
        _piece[At(next)] = piece;
        _filled.push_back(next);
      }
    }
    return false;
  }
  std::optional<Vec2> WorthATrap() const {
    constexpr size_t smallest = 20;
    if (_filled.size() < smallest) return std::nullopt;
    Vec2 sum;
    for (int square : _filled) sum += PlaceOf(square);
    return sum / static_cast<float>(_filled.size());
  }

  int _side;
  std::vector<int> _held, _around;  // offsets to the squares near a square
  std::vector<char> _isFree;
  std::vector<int> _piece;  // for each square, the number of the last piece that contained it
  int _pieces = 0;
  std::vector<int> _filled;
};
}  // namespace

std::vector<Vec2> FindDeadEnds(const NavMesh& mesh, float edge) {
  constexpr float apart = 12;
  Squares squares(mesh, edge);
  std::vector<Vec2> found;
  for (int guard = 0; guard < squares.Count(); guard++) {
    auto inside = squares.ShutIn(guard);
    if (inside && std::none_of(found.begin(), found.end(),
                               [&](Vec2 other) { return Distance(other, *inside) < apart; }))
      found.push_back(*inside);
  }
  return found;
}

}  // namespace Skelder
