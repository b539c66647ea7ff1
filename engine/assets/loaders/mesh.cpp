/*
 * Builds meshes from OBJ text or from the packed binary form, and packs the one into the other.
 * MeshReader collects positions, texture coordinates and normals line by line; faces refer to
 * those read so far and become triangles, grouped into parts. PackMesh runs the same reader and
 * writes the arrays in the order in which ReadPacked takes them, so the two must change together.
 */
#include "engine/assets/loaders/mesh.h"
#include "engine/assets/store.h"

#include <array>
#include <charconv>
#include <cstring>
#include <stdexcept>
#include <unordered_map>

namespace engine {
namespace {

// Splits a line into words.
class Words {
public:
  // Keeps a view, so the text must outlive this object.
  Words(std::string_view line, int number) : rest_(line), number_(number) {}
  [[noreturn]] void Fail(const char* what) const {
    throw std::runtime_error("line " + std::to_string(number_) + ": " + what);
  }
  std::string_view Next() {
    // When only blanks are left, the search gives npos and min() turns that into the full length.
    // The word is then empty, which callers take as the end of the line. '\r' counts as a blank,
    // so Windows line ends do no harm.
    rest_.remove_prefix(std::min(rest_.size(), rest_.find_first_not_of(" \t\r")));
    const std::string_view word = rest_.substr(0, rest_.find_first_of(" \t\r"));
    rest_.remove_prefix(word.size());
    return word;
  }
  // Parses the remaining words into `numbers` and returns their count.
  std::size_t Numbers(std::span<float> numbers) {
    std::size_t count = 0;
    for (auto word = Next(); !word.empty(); word = Next(), ++count) {
      // Checked before the write, so the span's size is the limit: an eighth number after "v"
      // fails.
      if (count == numbers.size()) Fail("too many numbers");
      const char* end = word.data() + word.size();
      // The whole word must be used up: in "1.5x" the parser stops at the x, which is an error.
      if (std::from_chars(word.data(), end, numbers[count]).ptr != end) Fail("a number expected");
    }
    return count;
  }

private:
  std::string_view rest_;
  int number_;
};

// Reads meshes in the OBJ text format, in the engine's coordinate system:
//
//   v x y z [r g b [a]]      a position and its colour, 0 … 1
//   vt u v [u2 v2]           texture coordinates; the second pair is for the lightmap
//   vn x y z                 a normal; faces without normals are shaded flat
//   o name                   starts a new part, which has its own material
//   f 1/1/1 2/2/1 3/3/1 …    a convex face, clockwise; indices count from 1, negative ones from the end
//
// Other lines are ignored.
class MeshReader {
public:
  std::shared_ptr<Mesh> Read(std::string_view text) {
    // Besides finding files cut within a line, this ensures that the search for '\n' in the loop
    // always succeeds. Empty text fails here too.
    if (!text.ends_with('\n')) throw std::runtime_error("the last line is cut off");
    for (int line = 1; !text.empty(); ++line) {
      const std::size_t length = text.find('\n');
      ReadLine(Words(text.substr(0, length), line));
      text.remove_prefix(length + 1);
    }
    // A part is closed by the next "o" line, so the last one has to be closed here.
    EndPart();
    if (mesh_->indices.empty()) throw std::runtime_error("no faces");
    mesh_->Finish();
    return mesh_;
  }

private:
  struct Place {
    Vec3 position;
    std::uint32_t color = 0xFFFFFFFF;
  };
  struct Corner {
    std::array<std::int64_t, 3> index{-1, -1, -1};  // position, texture coordinates, normal; 0-based, −1: none
    friend bool operator==(const Corner&, const Corner&) = default;
  };
  struct CornerHash {
    // Equal corners get equal hashes; for others that collide, the map falls back on operator==.
    std::size_t operator()(const Corner& c) const {
      return std::size_t(c.index[0] * 73856093 ^ c.index[1] * 19349663 ^ c.index[2] * 83492791);
    }
  };

  void ReadLine(Words words) {
    const std::string_view kind = words.Next();
    std::array<float, 7> n{};
    if (kind == "v") {
      const std::size_t count = words.Numbers(n);
      // Lets 3, 6 and 7 numbers pass. With 6, the missing alpha becomes 1 below; with 3, the place
      // stays white.
      if (count != 3 && count < 6) words.Fail("three numbers expected, or more with a colour");
      // Rounds to the nearest byte: 0.5 gives 127.5 + 0.5 = 128. Red goes into the lowest byte, so
      // the colour 1 0.5 0 is stored as 0xFF0080FF.
      const auto part = [&](std::size_t i) { return std::uint32_t(Clamp01(n[i]) * 255 + 0.5f); };
      if (count == 6) n[6] = 1;
      places_.push_back({{n[0], n[1], n[2]}});
      if (count > 3) places_.back().color = part(3) | part(4) << 8 | part(5) << 16 | part(6) << 24;
    } else if (kind == "vt") {
      if (words.Numbers(n) < 2) words.Fail("two numbers expected");
      // Without a second pair, the lightmap coordinates are 0, as `n` starts zeroed.
      points_.push_back({n[0], n[1], n[2], n[3]});
    } else if (kind == "vn") {
      if (words.Numbers(n) != 3) words.Fail("three numbers expected");
      normals_.push_back({n[0], n[1], n[2]});
    } else if (kind == "o") {
      // Must come before the new name is set, since the triangles so far belong to the old one.
      EndPart();
      part_ = words.Next();
    } else if (kind == "f") {
      ReadFace(words);
    }
  }

  void ReadFace(Words& words) {
    std::vector<Corner> face;
    for (auto word = words.Next(); !word.empty(); word = words.Next()) face.push_back(ReadCorner(word, words));
    if (face.size() < 3) words.Fail("a face needs three corners");
    const auto at = [&](std::size_t i) { return places_[std::size_t(face[i].index[0])].position; };
    // The first three corners decide the normal of the whole face. ReadCorner has made sure that
    // each has a valid position.
    const Vec3 flat = Normalize(Cross(at(1) - at(0), at(2) - at(0)));
    std::vector<std::uint32_t> corners;
    for (const Corner& corner : face) corners.push_back(VertexOf(corner, flat));
    // A fan around the first corner: four corners give the triangles 0 1 2 and 0 2 3. This is why
    // faces must be convex.
    for (std::size_t i = 2; i < corners.size(); ++i)
      mesh_->indices.insert(mesh_->indices.end(), {corners[0], corners[i - 1], corners[i]});
  }

  Corner ReadCorner(std::string_view word, const Words& words) const {
    const std::array<std::size_t, 3> sizes{places_.size(), points_.size(), normals_.size()};
    Corner corner;
    for (std::size_t i = 0; i < 3 && !word.empty(); ++i) {
      const std::string_view digits = word.substr(0, word.find('/'));
      word.remove_prefix(std::min(word.size(), digits.size() + 1));
      // In "3//1" the middle is empty and stays at −1. An empty position isn't skipped: its number
      // remains 0 and fails below.
      if (digits.empty() && i > 0) continue;
      std::int64_t number = 0;
      std::from_chars(digits.data(), digits.data() + digits.size(), number);
      // With 8 positions read so far, "1" gives 0, "8" gives 7 and "-1" gives 7 as well. "0"
      // becomes −1 and fails, as does a piece that doesn't start with a number, because that
      // leaves 0.
      corner.index[i] = number < 0 ? number + std::int64_t(sizes[i]) : number - 1;
      if (corner.index[i] < 0 || corner.index[i] >= std::int64_t(sizes[i])) words.Fail("no such corner");
    }
    return corner;
  }

  // Corners with a normal share a vertex when all three indices agree. Those without one get a new
  // vertex each time, since their normal comes from the face and isn't part of the key.
  std::uint32_t VertexOf(const Corner& corner, Vec3 flat) {
    const bool smooth = corner.index[2] >= 0;
    const auto next = std::uint32_t(mesh_->vertices.size());
    if (smooth) {
      // The index is registered before the vertex exists; the push_back below must follow, so that
      // it becomes true.
      const auto [known, isNew] = known_.try_emplace(corner, next);
      if (!isNew) return known->second;
    }
    const Place& place = places_[std::size_t(corner.index[0])];
    const Vec4 uv = corner.index[1] >= 0 ? points_[std::size_t(corner.index[1])] : Vec4{};
    mesh_->vertices.push_back({place.position,
                               smooth ? normals_[std::size_t(corner.index[2])] : flat,
                               {uv.x, uv.y},
                               {uv.z, uv.w},
                               place.color});
    return next;
  }

  void EndPart() {
    // Parts follow each other without gaps: if the last one starts at 0 with 36 indices, the next
    // starts at 36. A part without faces adds no indices and is dropped with its name.
    const std::uint32_t first = mesh_->parts.empty() ? 0 : mesh_->parts.back().first + mesh_->parts.back().count;
    const auto end = std::uint32_t(mesh_->indices.size());
    if (end > first) mesh_->parts.push_back({first, end - first, part_});
  }

  std::shared_ptr<Mesh> mesh_ = std::make_shared<Mesh>();
  std::vector<Place> places_;
  std::vector<Vec4> points_;
  std::vector<Vec3> normals_;
  std::unordered_map<Corner, std::uint32_t, CornerHash> known_;
  std::string part_;
};

// ---- Packed meshes: a Head, then vertices, indices and parts as in memory, then the parts' names, one per line

struct Head {
  std::array<char, 4> kind{'M', 'S', 'H', '1'};
  std::uint32_t vertices = 0, indices = 0, parts = 0;
};
struct Range {
  std::uint32_t first = 0, count = 0;
};
// Vertices are copied as raw memory, so their layout is the file format: 3 + 3 + 2 + 2 floats and
// 4 bytes of colour. Reordering members of equal size passes this check but still makes existing
// packed files wrong.
static_assert(sizeof(Vertex) == 11 * sizeof(float) && std::is_trivially_copyable_v<Vertex>);

template <class T> std::vector<T> Take(ByteView& bytes, std::size_t count) {
  // Divides instead of multiplying, so a huge count can't overflow, and does so before allocating.
  // With 100 bytes left, at most 2 vertices of 44 bytes pass.
  if (bytes.size() / sizeof(T) < count) throw std::runtime_error("the end is missing");
  std::vector<T> all(count);
  if (count) std::memcpy(all.data(), bytes.data(), count * sizeof(T));
  // Moves the caller's view on, so successive calls read successive arrays.
  bytes = bytes.subspan(count * sizeof(T));
  return all;
}
template <class T> void Put(Bytes& bytes, std::span<const T> all) {
  const auto* first = reinterpret_cast<const std::uint8_t*>(all.data());
  bytes.insert(bytes.end(), first, first + all.size_bytes());
}

std::shared_ptr<Mesh> ReadPacked(ByteView bytes) {
  const Head head = Take<Head>(bytes, 1).front();
  if (head.kind != Head().kind) throw std::runtime_error("no packed mesh");
  auto mesh = std::make_shared<Mesh>();
  mesh->vertices = Take<Vertex>(bytes, head.vertices);
  mesh->indices = Take<std::uint32_t>(bytes, head.indices);
  // Emptiness is tested first, because the maximum of an empty range is undefined.
  if (mesh->indices.empty() || std::ranges::max(mesh->indices) >= head.vertices)
    throw std::runtime_error("no such corner");
  const auto ranges = Take<Range>(bytes, head.parts);
  std::string_view names(reinterpret_cast<const char*>(bytes.data()), bytes.size());
  for (const auto& [first, count] : ranges) {
    // Subtracts because first + count could wrap in 32 bits: 1 + 0xFFFFFFFF would give 0 and pass.
    if (first > head.indices || count > head.indices - first) throw std::runtime_error("no such part");
    const std::string_view name = names.substr(0, names.find('\n'));
    // When the names run out, the remaining parts get empty ones.
    names.remove_prefix(std::min(names.size(), name.size() + 1));
    mesh->parts.push_back({first, count, std::string(name)});
  }
  mesh->Finish();
  return mesh;
}

std::shared_ptr<Asset> LoadMesh(const AssetFile& file) {
  return file.name.ends_with(kPackedMesh) ? ReadPacked(file.bytes) : MeshReader().Read(file.Text());
}

// The corners have no normals, so no vertex is shared: 6 faces give 24 vertices and 36 indices,
// with flat shading.
std::shared_ptr<Asset> Cube() {
  return MeshReader().Read(
      "v -.5 -.5 -.5\nv .5 -.5 -.5\nv .5 .5 -.5\nv -.5 .5 -.5\nv -.5 -.5 .5\nv .5 -.5 .5\nv .5 .5 .5\nv -.5 .5 .5\n"
      "vt 0 0\nvt 0 1\nvt 1 1\nvt 1 0\n"
      "f 1/1 4/2 3/3 2/4\nf 2/1 3/2 7/3 6/4\nf 6/1 7/2 8/3 5/4\n"
      "f 5/1 8/2 4/3 1/4\nf 4/1 8/2 7/3 3/4\nf 5/1 1/2 2/3 6/4\n");
}

}  // namespace

constinit const AssetKind Mesh::kKind{"mesh", {kPackedMesh, ".obj"}, &LoadMesh, &Cube};

Bytes PackMesh(std::string_view text) {
  const auto mesh = MeshReader().Read(text);
  const Head head{.vertices = std::uint32_t(mesh->vertices.size()),
                  .indices = std::uint32_t(mesh->indices.size()),
                  .parts = std::uint32_t(mesh->parts.size())};
  Bytes bytes;
  std::string names;
  Put(bytes, std::span(&head, 1));
  Put(bytes, std::span<const Vertex>(mesh->vertices));
  Put(bytes, std::span<const std::uint32_t>(mesh->indices));
  for (const SubMesh& part : mesh->parts) {
    const Range range{part.first, part.count};
    Put(bytes, std::span(&range, 1));
    // A name can't contain '\n', as the reader splits the text there, so it can serve as the
    // separator.
    names += part.name + '\n';
  }
  Put(bytes, std::span<const char>(names));
  return bytes;
}

}  // namespace engine
