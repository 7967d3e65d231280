/*
 * Builds an OpenGL ES 3 context on an EGL display that needs no window system, and draws into an
 * off-screen pbuffer. The constructor goes from display to configuration to surface and context,
 * throwing where a step it checks gives nothing.
 */
#include "platform/graphics/gl_headless.h"

#include <epoxy/egl.h>

#include <stdexcept>

namespace {

EGLDisplay openDisplay() {
  const EGLDisplay display = eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, nullptr, nullptr);
  if (display == EGL_NO_DISPLAY || !eglInitialize(display, nullptr, nullptr))
    throw std::runtime_error("No EGL display without a window");
  return display;
}

EGLConfig chooseConfig(EGLDisplay display) {
  // EGL reads a flat list of name and value up to EGL_NONE, so the pointer to the first pair
  // serves for all of them. The sizes are minimums.
  constexpr EGLint WANTED[][2] = {{EGL_SURFACE_TYPE, EGL_PBUFFER_BIT},
                                  {EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT},
                                  {EGL_RED_SIZE, 8},
                                  {EGL_GREEN_SIZE, 8},
                                  {EGL_BLUE_SIZE, 8},
                                  {EGL_ALPHA_SIZE, 8},
                                  {EGL_NONE, EGL_NONE}};
  EGLConfig config;
  EGLint count = 0;
  // The call also succeeds when nothing matches, so the count has to be tested as well.
  if (!eglChooseConfig(display, WANTED[0], &config, 1, &count) || count < 1)
    throw std::runtime_error("No EGL configuration to draw with");
  return config;
}

}  // namespace

HeadlessGl::HeadlessGl(int width, int height) : display(openDisplay()) {
  eglBindAPI(EGL_OPENGL_ES_API);
  const EGLConfig config = chooseConfig(display);
  const EGLint size[] = {EGL_WIDTH, width, EGL_HEIGHT, height, EGL_NONE};
  const EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE};
  surface = eglCreatePbufferSurface(display, config, size);
  context = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
  if (!surface || !context || !eglMakeCurrent(display, surface, surface, context))
    throw std::runtime_error("No GL ES 3 context");
}

HeadlessGl::~HeadlessGl() {
  // A context that is still current would outlive its destruction, so it's released first.
  eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
  eglDestroyContext(display, context);
  eglDestroySurface(display, surface);
}
