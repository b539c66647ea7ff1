// roomgen SOURCES OUTPUT: makes the rooms in which vehicles stand for the lobby and other screens, each a model of shapes
// (tools/modelling/shapes.h).
#include "tools/modelling/light.h"
#include "tools/modelling/output.h"
#include "tools/modelling/shapes.h"

#include <cstdio>
#include <filesystem>
#include <stdexcept>

int main(int count, char** arguments) try {
  if (count != 3) throw std::runtime_error("usage: roomgen SOURCES OUTPUT");
  const modelling::Output out(arguments[2]);
  out.Clear("Rooms");
  // Lamps that shine on all sides would need lights of their own: the whole room is a little brighter instead.
  out.Data("Rooms/Painted.material.json",
           {{"shader", "Scenery"}, {"properties", {{"_MainTex", "Maps/Props/Painted"}, {"_LightmapBrighter", 1.45}}}});
  for (const auto& file : std::filesystem::directory_iterator(arguments[1])) {
    modelling::Shapes shapes;
    for (const modelling::SourceLine& line : modelling::ReadSource(file.path())) {
      if (!shapes.Knows(line)) line.Fail("nobody knows what \"" + line.kind + "\" is");
      shapes.Read(line);
      line.CheckAllRead();
    }
    const auto mesh = shapes.solid.Take();
    const std::pair<engine::Mesh*, engine::Mat4> alone{mesh.get(), {}};
    modelling::Shade({&alone, 1}, 0.3f);
    const std::string name = file.path().stem(), path = "Rooms/" + name;
    out.Mesh(path, *mesh);
    modelling::Json room{{"name", name}};
    room["components"]["MeshRenderer"] = {{"mesh", path}, {"materials", {"Rooms/Painted"}}, {"casting", 0}};
    out.Data(path + ".node.json", room);
  }
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "roomgen: %s\n", error.what());
  return 1;
}
