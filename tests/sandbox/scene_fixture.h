// A scene on its own, and what it told.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <string>
#include <vector>

#include "sandbox/scene/scene.h"

constexpr double BALANCED = 700000;  // pairs a frame

class SceneTest : public testing::Test, public NoHooks {
 protected:
  // The fixture passes itself as the hooks while the lists below are not built yet, so the scene
  // may keep the reference but must not call it from its constructor.
  Scene scene{*this, 1};
  std::vector<std::string> toasts;
  std::vector<std::string> gone;
  bool rails = false;

  void toast(std::string text) override { toasts.push_back(std::move(text)); }
  void bodyGone(const Body& body, const BodyPtr&) override { gone.push_back(body.name); }
  bool railed(const Body&) const override { return rails; }

  BodyPtr add(const char* name, bool isStar, double mass, double x, double y = 0, double vx = 0,
              double vy = 0) {
    // The caller gets a pointer of its own, which stays good when the list grows or the body
    // leaves the scene.
    return scene.bodies.emplace_back(std::make_shared<Body>(name, 0xFF8090A0, isStar, x, y, vx, vy, mass));
  }
  BodyPtr addHole(double mass, double x) {
    const BodyPtr hole = add("Hole", true, mass, x);
    hole->starState = Body::COLLAPSING;
    // The radius is worked out again because the state has just changed.
    hole->updateRadius();
    hole->clearEvent();
    return hole;
  }

  struct Totals {
    double mass = 0, px = 0, py = 0, spin = 0, energy = 0;
  };
  // Sums what pulls and merges are measured by: mass, momentum, spin about the origin, and energy.
  // The inner loop starts at i + 1, so each pair counts once; masses of 2 and 3 add -6 divided by
  // their softened distance.
  Totals totals() const {
    Totals t;
    for (size_t i = 0; i < scene.bodies.size(); ++i) {
      const Body& a = *scene.bodies[i];
      t.mass += a.mass;
      t.px += a.mass * a.vx;
      t.py += a.mass * a.vy;
      t.spin += a.mass * (a.x * a.vy - a.y * a.vx);
      t.energy += a.mass * (a.vx * a.vx + a.vy * a.vy) / 2;
      for (size_t j = i + 1; j < scene.bodies.size(); ++j) {
        const Body& b = *scene.bodies[j];
        const double dx = b.x - a.x, dy = b.y - a.y;
        t.energy -= a.mass * b.mass / std::sqrt(dx * dx + dy * dy + Scene::SOFTENING2);
      }
    }
    return t;
  }
};
