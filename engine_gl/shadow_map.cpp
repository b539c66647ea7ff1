/*
 * Gives the shadow pass a square depth texture to draw into, made with its framebuffer on the
 * first Bind and cleared on each.
 */
#include "engine_gl/shadow_map.h"

namespace engine::gl {

void ShadowMap::Bind() {
  if (!framebuffer_) {
    glBindTexture(GL_TEXTURE_2D, depth_.Id());
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, kSize, kSize, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_.Id());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depth_.Id(), 0);
    // No colour picture is attached, so colour output must be off too.
    const GLenum none = GL_NONE;
    glDrawBuffers(1, &none);
  }
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_.Id());
  glViewport(0, 0, kSize, kSize);
  // glClear leaves the depths alone while the mask is off, as a look may have left it.
  glDepthMask(GL_TRUE);
  glClear(GL_DEPTH_BUFFER_BIT);
}

}  // namespace engine::gl
