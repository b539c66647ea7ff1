#pragma once

#include <GLES3/gl3.h>

#include <utility>

// Owners of OpenGL names. They free them in their destructor, while the context is still current.
namespace engine::gl {

template <auto Make, auto Free> class Handle {
public:
  Handle() = default;
  Handle(Handle&& other) noexcept : id_(std::exchange(other.id_, 0)) {}
  Handle& operator=(Handle&& other) noexcept {
    std::swap(id_, other.id_);
    return *this;
  }
  ~Handle() {
    if (id_) Free(1, &id_);
  }
  // The name, made on first use.
  GLuint Id() {
    if (!id_) Make(1, &id_);
    return id_;
  }
  explicit operator bool() const { return id_ != 0; }

private:
  GLuint id_ = 0;
};

using Buffer = Handle<&glGenBuffers, &glDeleteBuffers>;
using VertexArray = Handle<&glGenVertexArrays, &glDeleteVertexArrays>;
using TextureName = Handle<&glGenTextures, &glDeleteTextures>;
using Framebuffer = Handle<&glGenFramebuffers, &glDeleteFramebuffers>;
using Renderbuffer = Handle<&glGenRenderbuffers, &glDeleteRenderbuffers>;

}  // namespace engine::gl
