/*
 * Writes generated files below one folder and remembers their paths. All the writing methods end
 * in Bytes, which may run on several threads. When the object is destroyed, files in the cleared
 * folders that weren't written this time are deleted. Meshes become text with short numbers, which
 * is then packed.
 */
#include "tools/modelling/output.h"

#include "base/Files.h"
#include "engine/assets/loaders/mesh.h"
#include "engine/image.h"

#include <charconv>
#include <exception>
#include <stdexcept>

namespace modelling {
namespace {

// Lines of a text format. Numbers have no more digits than needed for a tenth of a millimetre.
class Lines {
public:
  explicit Lines(std::size_t size) { text.reserve(size); }
  Lines& Word(std::string_view word) {
    text += word;
    return *this;
  }
  Lines& Number(float value, int digits = 4) {
    char buffer[48];
    auto end = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::fixed, digits).ptr;
    while (end[-1] == '0') --end;
    if (end[-1] == '.') --end;
    const std::string_view number(buffer, std::size_t(end - buffer));
    text += ' ';
    text += number == "-0" ? "0" : number;
    return *this;
  }
  std::string text;
};

}  // namespace

Output::~Output() {
  // After an exception the run is incomplete, and files that it hadn't reached yet would look
  // outdated.
  if (std::uncaught_exceptions() > 0) return;
  std::error_code ignored;
  for (const std::string& folder : cleared_) {
    // Collects the files first, because deleting them during the iteration could disturb it.
    std::vector<std::filesystem::path> old;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder_ / folder, ignored))
      if (entry.is_regular_file() && !written_.contains(entry.path())) old.push_back(entry.path());
    for (const auto& path : old) std::filesystem::remove(path, ignored);
  }
}

void Output::Bytes(const std::string& file, std::span<const std::uint8_t> bytes) const {
  const auto path = folder_ / file;
  {
    // Guards only the set of paths, so that threads can write different files at the same time.
    const std::lock_guard lock(writing_);
    written_.insert(path);
  }
  GameUtil::CheckFolder(path);
  if (!GameUtil::SaveByteToFile(path, bytes)) throw std::runtime_error("can't write " + path.string());
}

void Output::Text(const std::string& file, std::string_view text) const {
  Bytes(file, {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
}

void Output::Data(const std::string& file, const Json& json) const { Text(file, json.dump(1) + "\n"); }

void Output::Mesh(const std::string& path, const engine::Mesh& mesh) const {
  Lines out(mesh.vertices.size() * 100);
  // The second coordinates are written for all vertices or for none, so each line has the same
  // number of values.
  const bool second = std::ranges::any_of(mesh.vertices, [](const auto& v) { return v.uv2.x != 0 || v.uv2.y != 0; });
  for (const engine::Vertex& v : mesh.vertices) {
    out.Word("v").Number(v.position.x).Number(v.position.y).Number(v.position.z);
    for (int shift = 0; shift < 32; shift += 8) out.Number(float(v.color >> shift & 255) / 255, 3);
    out.Word("\nvt").Number(v.uv.x).Number(v.uv.y);
    if (second) out.Number(v.uv2.x).Number(v.uv2.y);
    out.Word("\nvn").Number(v.normal.x, 3).Number(v.normal.y, 3).Number(v.normal.z, 3).Word("\n");
  }
  for (const engine::SubMesh& part : mesh.parts) {
    if (mesh.parts.size() > 1) out.Word("o " + part.name + "\n");
    for (std::uint32_t i = 0; i < part.count; ++i) {
      // Indices in the text start at 1. Position, texture coordinates and normal share one index,
      // as each vertex writes all three.
      const std::string corner = std::to_string(mesh.indices[part.first + i] + 1);
      out.Word(i % 3 ? " " : "f ").Word(corner + "/" + corner + "/" + corner).Word(i % 3 == 2 ? "\n" : "");
    }
  }
  Bytes(path + std::string(engine::kPackedMesh), engine::PackMesh(out.text));
}

void Output::Picture(const std::string& path, const engine::Texture& picture) const {
  Bytes(path + ".png", engine::EncodePng(picture));
}

Json Numbers(engine::Vec3 v) {
  // Rounds as double, since a float such as 0.1 would otherwise appear in the JSON with a long
  // tail of digits.
  const auto rounded = [](float x) { return std::round(double(x) * 1000) / 1000; };
  return {rounded(v.x), rounded(v.y), rounded(v.z)};
}

}  // namespace modelling
