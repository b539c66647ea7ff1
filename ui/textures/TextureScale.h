#pragma once

namespace engine {
struct Texture;
}

// Gives a texture another size, as for screenshots that are sent. All processors share the work; it is done when the
// call returns. False, and nothing changes, for sizes below 1 and for textures without pixels.
namespace TextureScale {

bool Bilinear(engine::Texture& texture, int newWidth, int newHeight);  // smooth
bool Point(engine::Texture& texture, int newWidth, int newHeight);     // each pixel is one of the old ones

}  // namespace TextureScale
