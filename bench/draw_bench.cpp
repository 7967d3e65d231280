// What a frame of shapes costs at 1280 × 720, from the calls to the last pixel. Each scene is drawn the
// game's way and the plain way: a fan of triangles for a disc and a quad for each piece of a line, every
// shape with a draw of its own.
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include <cmath>
#include <numbers>
#include <random>
#include <vector>

#include "gfx/canvas.h"
#include "platform/graphics/gl_headless.h"
#include "platform/graphics/renderer.h"

namespace {

constexpr int WIDTH = 1280, HEIGHT = 720;

struct Spot {
  float x, y, radius;
};

// Seeds afresh at each call, so both ways of drawing get the same spots.
std::vector<Spot> scatter(int count, float smallest, float largest) {
  std::minstd_rand random(7);
  const auto between = [&](float low, float high) {
    return std::uniform_real_distribution<float>(low, high)(random);
  };
  std::vector<Spot> spots;
  for (int i = 0; i < count; ++i) {
    // Separate declarations fix the order of the draws: x, then y, then the radius.
    const float x = between(0, WIDTH), y = between(0, HEIGHT);
    spots.push_back({x, y, between(smallest, largest)});
  }
  return spots;
}

Spot onTrail(const Spot& spot, int step) {
  const float angle = float(step) * 0.04f;
  return {spot.x + spot.radius * std::cos(angle), spot.y + spot.radius * std::sin(angle), 0};
}
constexpr int TRAIL_STEPS = 120;

class GameWay {
 public:
  template <class Scene>
  void frame(const Scene& scene) {
    // The calls of the scene are recorded between begin and end; only replay turns them into GL.
    kx_gfx_begin_frame(WIDTH, HEIGHT);
    scene(*this);
    renderer.replay(*kx_gfx_end_frame(), WIDTH, HEIGHT, true);
    // GL may return before the drawing is done. Waiting here puts the GPU's share into the time.
    glFinish();
  }
  void disc(const Spot& s, Argb color) { canvas.drawCircle(s.x, s.y, s.radius, Paint(color)); }
  // Hands over the whole trail as one path, where the plain way makes 119 draws of it.
  void trail(const Spot& s, Argb color) {
    Paint paint(color);
    paint.style = Paint::STROKE;
    paint.strokeWidth = 2;
    path.reset();
    for (int i = 0; i < TRAIL_STEPS; ++i) path.lineTo(onTrail(s, i).x, onTrail(s, i).y);
    canvas.drawPath(path, paint);
  }

 private:
  // Stays first: members are built in this order and destroyed in reverse, so the renderer has a
  // GL context all its life.
  HeadlessGl gl{WIDTH, HEIGHT};
  Renderer renderer;
  Canvas canvas;
  Path path;
};

class PlainWay {
 public:
  PlainWay() {
    const GLuint program = glCreateProgram();
    const auto attach = [program](GLenum kind, const char* source) {
      const GLuint shader = glCreateShader(kind);
      glShaderSource(shader, 1, &source, nullptr);
      glCompileShader(shader);
      glAttachShader(program, shader);
    };
    // Turns pixels into clip space, with y pointing down: (640, 180) becomes (0, 0.5). The
    // divisors are half of WIDTH and HEIGHT and must change with them.
    attach(GL_VERTEX_SHADER,
           "#version 300 es\nin vec2 pos; void main() { gl_Position = vec4(pos.x / 640.0 - 1.0, "
           "1.0 - pos.y / 360.0, 0, 1); }");
    attach(GL_FRAGMENT_SHADER,
           "#version 300 es\nprecision mediump float; uniform vec4 color; out vec4 result;"
           "void main() { result = color; }");
    glLinkProgram(program);
    glUseProgram(program);
    // Uniform locations exist only once the program is linked.
    color = glGetUniformLocation(program, "color");
    glEnable(GL_BLEND);
    // Expects colours already multiplied by their alpha, which draw() sees to.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    GLuint buffer = 0;
    glGenBuffers(1, &buffer);
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    glEnableVertexAttribArray(0);
    // Ties the attribute to the buffer bound now, so draw() can refill that buffer without setting
    // this again.
    glVertexAttribPointer(0, 2, GL_FLOAT, false, 0, nullptr);
  }
  template <class Scene>
  void frame(const Scene& scene) {
    glClear(GL_COLOR_BUFFER_BIT);
    scene(*this);
    glFinish();
  }
  void disc(const Spot& s, Argb c) {
    points.assign({s.x, s.y});
    // Steps of 15 degrees around the centre. The 25th rim point repeats the first, which closes
    // the fan.
    for (int i = 0; i <= 24; ++i) {
      const float angle = float(i) * std::numbers::pi_v<float> / 12;
      points.insert(points.end(), {s.x + s.radius * std::cos(angle), s.y + s.radius * std::sin(angle)});
    }
    draw(GL_TRIANGLE_FAN, c);
  }
  void trail(const Spot& s, Argb c) {
    for (int i = 1; i < TRAIL_STEPS; ++i) {
      const Spot a = onTrail(s, i - 1), b = onTrail(s, i);
      // (nx, ny) is the normal of the piece, one pixel long, so the quad is two wide like the
      // game's stroke. From (0, 0) to (2, 0), k is 0.5 and the normal (0, 1). The two points must
      // differ; at the smallest radius, 60, they are 2.4 pixels apart.
      const float k = 1 / std::hypot(b.x - a.x, b.y - a.y), nx = (a.y - b.y) * k, ny = (b.x - a.x) * k;
      points.assign({a.x + nx, a.y + ny, a.x - nx, a.y - ny, b.x + nx, b.y + ny, b.x - nx, b.y - ny});
      draw(GL_TRIANGLE_STRIP, c);
    }
  }

 private:
  void draw(GLenum kind, Argb c) {
    // Scales each channel to 0..1 and by alpha in one step: with alpha 128, a is 0.502 and a green
    // of 176 becomes 0.346.
    const float a = float(Color::alpha(c)) / 255, k = a / 255;
    glUniform4f(color, float(Color::red(c)) * k, float(Color::green(c)) * k, float(Color::blue(c)) * k, a);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(points.size() * sizeof(float)), points.data(), GL_STREAM_DRAW);
    // Two floats make a vertex.
    glDrawArrays(kind, 0, GLsizei(points.size() / 2));
  }

  HeadlessGl gl{WIDTH, HEIGHT};
  GLint color = -1;
  std::vector<float> points;
};

template <class Way, class Scene>
void run(benchmark::State& state, const Scene& scene) {
  Way way;
  // One frame before the clock starts, so work done only at first use isn't measured.
  way.frame(scene);
  for (auto _ : state) way.frame(scene);
}

template <class Way>
void drawParticles(benchmark::State& state) {
  // The spots are made with the lambda, once and outside the timed loop.
  run<Way>(state, [spots = scatter(5000, 1, 4)](Way& way) {
    for (const Spot& s : spots) way.disc(s, 0x80FFB060);
  });
}

template <class Way>
void drawStars(benchmark::State& state) {
  run<Way>(state, [spots = scatter(450, 2, 12)](Way& way) {
    for (const Spot& s : spots) {
      // The faint halo goes first, so that the core is blended over it: 900 discs for 450 stars.
      way.disc({s.x, s.y, s.radius * 2}, 0x20FFFFFF);
      way.disc(s, 0xFFFFF0D0);
    }
  });
}

template <class Way>
void drawTrails(benchmark::State& state) {
  // For the plain way this comes to 60 × 119 = 7140 draws a frame.
  run<Way>(state, [spots = scatter(60, 60, 300)](Way& way) {
    for (const Spot& s : spots) way.trail(s, 0x8080C0FF);
  });
}

// Real time includes the wait in glFinish, which this thread's CPU time can leave out.
BENCHMARK(drawParticles<GameWay>)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(drawParticles<PlainWay>)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(drawStars<GameWay>)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(drawStars<PlainWay>)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(drawTrails<GameWay>)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(drawTrails<PlainWay>)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
