/*
 * Draws shapes, clips, layers, gradients, bitmaps and text through Canvas and checks the pixels
 * that come out. A test hands a lambda to picture(), which records its calls as one frame on
 * opaque black, replays them and reads the screen back. The result is judged by at() for single
 * pixels, by light() for the painted area, or by distance() against a second picture made another
 * way. Expected numbers come from geometry and alpha blending, not from stored images.
 */
#include "gfx/canvas.h"

#include <gtest/gtest.h>

#include <cmath>
#include <initializer_list>
#include <iterator>
#include <limits>
#include <numbers>
#include <string>

#include "gfx/test_screen.h"

namespace {

constexpr Argb WHITE = 0xFFFFFFFF, RED = 0xFFFF0000, BLUE = 0xFF0000FF;

Paint stroke(float width, Argb color = WHITE) {
  Paint paint(color);
  paint.style = Paint::STROKE;
  paint.strokeWidth = width;
  return paint;
}

// Ten triangles around the middle make up its area, 5 · outer · inner · sin 36°, the figure used
// in the table of areas below.
Path star(float x, float y, float outer, float inner) {
  Path path;
  for (int i = 0; i < 10; ++i) {
    // A step is a tenth of a turn (2π / 10), beginning straight up and going clockwise. The first
    // lineTo meets an empty path and so starts the contour.
    const float angle = float(i) * 0.6283185f, r = i % 2 ? inner : outer;
    path.lineTo(x + r * std::sin(angle), y - r * std::cos(angle));
  }
  path.close();
  return path;
}

// Everything at once, for what must not change the picture.
void drawScene(Canvas& canvas) {
  // Half-transparent, so a spot painted twice or left out shows when two pictures are compared.
  Paint paint(0x80FFFFFF);
  canvas.drawPath(star(50, 50, 45, 20), paint);
  paint.shader = RadialGradient(80, 70, 30, {RED, 0xFFFFFF00, 0x00000000});
  canvas.drawCircle(80, 70, 30, paint);
  paint.clearShader();
  paint.textSize = 20;
  canvas.drawText("Orbit ⚙", 10, 110, paint);
  Paint line = stroke(3, 0xC040FF40);
  canvas.drawOval({20, 20, 110, 60}, line);
  line.setDash(7, 4);
  canvas.drawPath(star(64, 64, 60, 30), line);
  canvas.drawRoundRect({10.3f, 70.2f, 60.1f, 120.7f}, 9, 9, stroke(1.5f));
}

}  // namespace

TEST(Canvas, FillsShapesByTheirArea) {
  constexpr float PI = std::numbers::pi_v<float>;
  const Paint fill(WHITE);
  // Areas are in pixels. A half-covered pixel adds half to light(), so smoothed edges sum up to
  // the true area: the disc gives π · 30.4² ≈ 2903, with 0.6 % or about 17 either way allowed.
  const struct {
    const char* name;
    float area;
    void (*draw)(Canvas&, const Paint&);
  } shapes[] = {
      {"disc", PI * 30.4f * 30.4f, [](Canvas& c, const Paint& p) { c.drawCircle(60.3f, 61.8f, 30.4f, p); }},
      {"oval", PI * 40 * 15,
       [](Canvas& c, const Paint& p) {
         c.drawOval({20, 40, 100, 70}, p);
       }},
      {"turned oval", PI * 40 * 15,
       [](Canvas& c, const Paint& p) {
         // The oval's middle is (64, 64), the centre of the turn, so it stays on the screen.
         c.rotate(33, 64, 64);
         c.drawOval({24, 49, 104, 79}, p);
       }},
      {"skewed circle", PI * 20 * 20 * 1.5f,
       [](Canvas& c, const Paint& p) {
         c.translate(64, 64);
         c.rotate(20);
         // Turns keep areas, so the product of the scales alone counts: π · 20² · 1.5 ≈ 1885.
         c.scale(1.5f, 1);
         c.rotate(-50);
         c.drawCircle(0, 0, 20, p);
       }},
      {"turned box", 50 * 30,
       [](Canvas& c, const Paint& p) {
         c.rotate(33, 64, 64);
         c.drawRect(39, 49, 89, 79, p);
       }},
      {"rounded box", 80 * 60 - (4 - PI) * 100,
       [](Canvas& c, const Paint& p) {
         // The four corners together lack a square of side 20 less a disc of radius 10, 400 −
         // 314.2 = 85.8, which leaves about 4714 of 4800.
         c.drawRoundRect({20, 30, 100, 90}, 10, 10, p);
       }},
      {"star", 5 * 50 * 20 * 0.5877853f,
       [](Canvas& c, const Paint& p) { c.drawPath(star(60.7f, 63.1f, 50, 20), p); }},
      {"wedge", PI * 40 * 40 / 3,
       [](Canvas& c, const Paint& p) {
         c.drawArc({24, 24, 104, 104}, 15, 120, true, p);
       }},
      {"crescent of half a disc", PI * 30 * 30 - 2 * 30 * 30 * (PI / 3 - std::sqrt(3.0f) / 4),
       [](Canvas& c, const Paint& p) {
         Path path;
         // With radius 30 and centres 30 apart, the discs share 2 · 30² · (π/3 − √3/4) ≈ 1106.
         // Taken from the first disc's 2827 that leaves about 1722.
         path.addCrescent(60, 60, 30, 90, 60, 30);
         c.drawPath(path, p);
       }},
  };
  for (const auto& shape : shapes) {
    const double light = picture([&](Canvas& c) { shape.draw(c, fill); }).light();
    EXPECT_NEAR(light, shape.area, 0.006 * shape.area) << shape.name;
  }
}

TEST(Canvas, StrokesByLengthAndWidth) {
  constexpr float PI = std::numbers::pi_v<float>;
  // Expected light is length times width. The slanted line goes 60 across and 80 down, hence 100
  // long; the box is 64² outside and 56² inside, which differ by 960 because its corners are
  // filled out square.
  const struct {
    const char* name;
    float area;
    void (*draw)(Canvas&);
  } strokes[] = {
      {"a line is at least a pixel broad", 80, [](Canvas& c) { c.drawLine(20, 30, 100, 30, stroke(0.2f)); }},
      {"slanted line", 100 * 3, [](Canvas& c) { c.drawLine(20, 30, 80, 110, stroke(3)); }},
      {"ring", 2 * PI * 40 * 6, [](Canvas& c) { c.drawCircle(64, 64, 40, stroke(6)); }},
      {"large ring", 2 * PI * 62 * 1, [](Canvas& c) { c.drawCircle(64, 64, 62, stroke(1)); }},
      {"box", 4 * 60 * 4, [](Canvas& c) { c.drawRect(30, 30, 90, 90, stroke(4)); }},
      {"arc", PI * 40 * 5,
       [](Canvas& c) {
         c.drawArc({24, 24, 104, 104}, 30, 180, false, stroke(5));
       }},
      {"round caps", 60 * 10 + PI * 25,
       [](Canvas& c) {
         Paint p = stroke(10);
         p.strokeCap = Paint::ROUND;
         // Round ends add two half discs of radius 5, together π · 25. The square ones below reach
         // 5 past both points, so 60 grows to 70.
         c.drawLine(30, 64, 90, 64, p);
       }},
      {"square caps", 70 * 10,
       [](Canvas& c) {
         Paint p = stroke(10);
         p.strokeCap = Paint::SQUARE;
         c.drawLine(30, 64, 90, 64, p);
       }},
      {"dashes", 2 * PI * 40 * 3 / 4,
       [](Canvas& c) {
         Paint p = stroke(3);
         // Dash and gap repeat after 4π, which goes exactly 20 times into the circumference of
         // 80π, so a quarter of the ring is drawn and no dash is cut short.
         p.setDash(PI, 3 * PI);
         c.drawCircle(64, 64, 40, p);
       }},
      {"pen broadened by the scale", 60 * 8,
       [](Canvas& c) {
         // The scale applies to the pen as well as to the place: y 16 becomes 64, and a width of 2
         // becomes 8 across this level line.
         c.scale(1, 4);
         c.drawLine(30, 16, 90, 16, stroke(2));
       }},
      {"dot", PI * 16,
       [](Canvas& c) {
         Paint p = stroke(8);
         p.strokeCap = Paint::ROUND;
         c.drawPoint(64.3f, 64.6f, p);
       }},
  };
  for (const auto& stroke : strokes) {
    const double light = picture([&](Canvas& c) { stroke.draw(c); }).light();
    EXPECT_NEAR(light, stroke.area, 0.02 * stroke.area) << stroke.name;
  }
}

TEST(Canvas, FollowsFillRulesWithoutPaintingTwice) {
  const Paint half(0x80FFFFFF);
  Path path;
  path.addCircle(50, 64, 30);
  path.addCircle(80, 64, 30);
  // Both circles wind the same way, so the count is 2 where they overlap. The default rule fills
  // that once, giving 128 as in a single disc; painting twice would give about 192.
  const Picture joined = picture([&](Canvas& c) { c.drawPath(path, half); });
  EXPECT_EQ(joined.at(65, 64), joined.at(30, 64));
  EXPECT_EQ(joined.at(65, 64), (Pixel{128, 128, 128}));
  path.setFillType(Path::FillType::EVEN_ODD);
  EXPECT_EQ(picture([&](Canvas& c) { c.drawPath(path, half); }).at(65, 64), (Pixel{0, 0, 0}));

  Path hole;
  hole.addCircle(64, 64, 50);
  // The opposite direction takes the count in the middle back to 0, which makes the hole. (64, 30)
  // is 34 from the centre and stays in the ring.
  hole.addCircle(64, 64, 20, Path::Direction::CCW);
  const Picture ring = picture([&](Canvas& c) { c.drawPath(hole, half); });
  EXPECT_EQ(ring.at(64, 64), (Pixel{0, 0, 0}));
  EXPECT_EQ(ring.at(64, 30), (Pixel{128, 128, 128}));

  // A broad pen that crosses its own way.
  Path loop;
  // The first and last legs cross at (60, 60). The stroke has to be filled as one shape, or the
  // half-transparent pen would leave about 192 there.
  loop.moveTo(20, 20);
  loop.lineTo(100, 100);
  loop.lineTo(100, 20);
  loop.lineTo(20, 100);
  EXPECT_EQ(picture([&](Canvas& c) { c.drawPath(loop, stroke(12, 0x80FFFFFF)); }).at(60, 60),
            (Pixel{128, 128, 128}));
}

TEST(Canvas, ClipsLeaveTheRestAsItIs) {
  const Picture whole = picture(drawScene);
  const auto halves = [](Canvas& c, float turn) {
    // The halves meet inside a pixel row. That edge has to be rounded alike for both, since a row
    // painted twice or skipped would show in the half-transparent parts of the scene.
    for (const RectF& half : {RectF(-500, -500, 500, 57.3f), RectF(-500, 57.3f, 500, 500)}) {
      c.save();
      c.rotate(turn);
      c.clipRect(half);
      c.rotate(-turn);
      drawScene(c);
      c.restore();
    }
  };
  EXPECT_LE(picture([&](Canvas& c) { halves(c, 0); }).distance(whole), 1);

  // Under a rotation it is the box around all four corners.
  const Picture turned = picture([](Canvas& c) {
    c.rotate(45, 64, 64);
    // Half the diagonal of this square is 28.3, so the box runs from 35.7 to 92.3, rounded to
    // whole pixels 36 to 92, or 56 on a side. It keeps its place when the canvas turns back.
    c.clipRect(44, 44, 84, 84);
    c.rotate(-45, 64, 64);
    c.drawRect(0, 0, 128, 128, Paint(WHITE));
  });
  EXPECT_NEAR(turned.light(), 56 * 56, 1);

  EXPECT_FALSE([] {
    bool any = true;
    // clipRect returns whether anything is left to draw on. These boxes end at 50 and begin at 60,
    // so nothing is.
    picture([&](Canvas& c) { any = c.clipRect(10, 10, 50, 50) && c.clipRect(60, 60, 90, 90); });
    return any;
  }());
}

TEST(Canvas, ClipsByPaths) {
  Path oval, point = star(64, 64, 60, 25);
  oval.addOval(20, 30, 100, 90);
  const auto clipped = [](const Path& path) {
    return picture([&](Canvas& c) {
      c.save();
      EXPECT_TRUE(c.clipPath(path));
      c.drawRect(0, 0, 128, 128, Paint(WHITE));
      // The small square that follows lies outside both shapes, so it shows only once the clip is
      // off. filled() paints it too, to keep the pictures comparable.
      c.restore();
      c.drawRect(0, 0, 2, 2, Paint(WHITE));  // no longer clipped
    });
  };
  const auto filled = [](const Path& path) {
    return picture([&](Canvas& c) {
      c.drawPath(path, Paint(WHITE));
      c.drawRect(0, 0, 2, 2, Paint(WHITE));
    });
  };
  EXPECT_LE(clipped(point).distance(filled(point)), 1);
  // The oval covers about 3770 pixels. Its total light is compared instead of single pixels, so
  // its edge may be smoothed a little differently.
  EXPECT_NEAR(clipped(oval).light(), filled(oval).light(), 15);

  // One inside the other, and turned.
  const Picture both = picture([&](Canvas& c) {
    c.save();
    c.clipPath(oval);
    c.clipPath(point);
    // Clips stay where they were set when the canvas turns afterwards. The square reaches 200 from
    // the origin and the screen's farthest corner is 181 away, so the clips alone shape the
    // picture.
    c.rotate(30);
    c.drawRect(-200, -200, 200, 200, Paint(WHITE));
    c.restore();
  });
  EXPECT_EQ(both.at(64, 64), (Pixel{255, 255, 255}));
  EXPECT_EQ(both.at(64, 15), (Pixel{0, 0, 0}));  // in the star alone
  EXPECT_EQ(both.at(30, 75), (Pixel{0, 0, 0}));  // in the oval alone

  // On a bitmap the clip may stay to the end.
  const BitmapPtr bitmap = Bitmap::createBitmap(128, 128);
  {
    // This canvas ends with its clip still set and no restore(); what it drew must reach the
    // bitmap nonetheless.
    Canvas on(bitmap);
    on.clipPath(point);
    on.drawColor(WHITE);
  }
  EXPECT_LE(picture([&](Canvas& c) {
              c.drawBitmap(bitmap, 0, 0);
            }).distance(picture([&](Canvas& c) { c.drawPath(point, Paint(WHITE)); })),
            1);
}

TEST(Canvas, AShadeOverAClippedDiscLeavesNoLightEdge) {
  const Picture dark = picture([](Canvas& c) {
    Path disc;
    disc.addCircle(60.3f, 62.6f, 40);
    c.drawCircle(60.3f, 62.6f, 40, Paint(WHITE));
    c.save();
    c.clipPath(disc);
    c.drawRect(0, 70, 128, 128, Paint(WHITE));
    // With plain blending, a half-covered edge pixel would turn half white and keep a quarter
    // under the half-covering black. The rim is about 251 pixels long, so such remains would add
    // up to more than the 10 allowed.
    c.drawCircle(60.3f, 62.6f, 40, Paint(0xFF000000));
    c.restore();
  });
  EXPECT_LT(dark.light(), 10);
}

TEST(Canvas, ShowsAGroupAsOnePicture) {
  const auto discs = [](Canvas& c) {
    c.drawCircle(50, 64, 30, Paint(RED));
    c.drawCircle(80, 64, 30, Paint(BLUE));
  };
  const Picture shown = picture([&](Canvas& c) {
    // Within the layer blue hides red fully, and the alpha applies to the finished group. Discs
    // drawn singly at half alpha would leave about 64 of red at (65, 64).
    c.saveLayerAlpha({}, 128);
    discs(c);
    c.restore();
    c.drawRect(0, 0, 10, 10, Paint(RED));
  });
  EXPECT_EQ(shown.at(65, 64), (Pixel{0, 0, 128}));  // no red shines through
  EXPECT_EQ(shown.at(30, 64), (Pixel{128, 0, 0}));
  EXPECT_EQ(shown.at(5, 5), (Pixel{255, 0, 0}));

  // A group that hides nothing changes nothing, wherever and however deep it lies.
  const Picture plain = picture(drawScene);
  const Picture nested = picture([](Canvas& c) {
    // Two layers of 254 bring 255 down to about 253; the rest of the allowed 4 is for rounding on
    // the way.
    c.saveLayerAlpha({}, 254);
    c.saveLayerAlpha({}, 254);
    drawScene(c);
    c.restore();
    c.restore();
  });
  EXPECT_LE(nested.distance(plain), 4);

  EXPECT_EQ(picture([&](Canvas& c) {
              c.saveLayerAlpha({}, 0);
              discs(c);
              c.restore();
            }).light(),
            0);
}

TEST(Canvas, ColoursComeFromTheGradient) {
  // Paints the whole screen with the shader and reads one pixel. Colours are taken at pixel
  // centres, so x = 63 is looked up at 63.5.
  const auto at = [](const Shader& shader, int x, int y, Argb color = 0xFF000000) {
    return picture([&](Canvas& c) {
             Paint paint(color);
             paint.shader = shader;
             c.drawRect(0, 0, 128, 128, paint);
           })
        .at(x, y);
  };
  // A channel may be off by 3, which leaves room for rounding and for the noise in gradients.
  const auto near = [](Pixel a, Pixel b) {
    return std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b)}) <= 3;
  };
  const LinearGradient linear(14, 0, 114, 0, {RED, BLUE});
  EXPECT_PRED2(near, at(linear, 63, 5), (Pixel{128, 0, 128}));
  EXPECT_PRED2(near, at(linear, 2, 90), (Pixel{255, 0, 0}));
  EXPECT_PRED2(near, at(linear, 63, 5, 0x80123456), (Pixel{64, 0, 64}));  // of the colour only the alpha

  // Fading into transparent black doesn't darken the colour.
  EXPECT_PRED2(near, at(LinearGradient(0, 0, 128, 0, {RED, 0x00000000}), 64, 5), (Pixel{127, 0, 0}));

  // The pixel is 30.5 from the centre, 0.763 of the radius. Between the stops 0.5 and 1 that is
  // 0.525 of the way, so red keeps 255 · 0.475 ≈ 121.
  EXPECT_PRED2(near, at(RadialGradient(64, 64, 40, {RED, BLUE}, {0.5f, 1.0f}), 64, 94), (Pixel{121, 0, 134}));
  // The sweep begins at the right and runs clockwise, so straight below the centre a quarter of it
  // is done.
  EXPECT_PRED2(near, at(SweepGradient(64, 64, {RED, BLUE}), 64, 100), (Pixel{191, 0, 64}));

  // 110.5 / 20 = 5.525, and repeating keeps just the fraction 0.525.
  EXPECT_PRED2(near, at(LinearGradient(0, 0, 20, 0, {RED, BLUE}, {}, TileMode::REPEAT), 110, 5),
               (Pixel{121, 0, 134}));
  // 35.5 / 20 = 1.775 falls in a stretch that runs backwards: 2 − 1.775 = 0.225 of the way to
  // blue.
  EXPECT_PRED2(near, at(LinearGradient(0, 0, 20, 0, {RED, BLUE}, {}, TileMode::MIRROR), 35, 5),
               (Pixel{198, 0, 57}));

  Shader turned = linear;
  Matrix quarter;
  // The gradient now runs downwards from y = 14 to 114, so at 110.5 it is 0.965 of the way to
  // blue, whatever x is.
  quarter.setRotate(90, 64, 64);
  turned.setLocalMatrix(quarter);
  EXPECT_PRED2(near, at(turned, 5, 110), (Pixel{8, 0, 247}));

  // What counts is the mask's alpha: at y = 32.5 it is 1 − 32.5 / 128 ≈ 0.746, and 255 times that
  // is 190.
  const LinearGradient mask(0, 0, 0, 128, {WHITE, 0x00FFFFFF});
  EXPECT_PRED2(near, at(ComposeShader(RadialGradient(64, 64, 60, {RED, RED}), mask), 64, 32),
               (Pixel{190, 0, 0}));
  EXPECT_PRED2(near, at(ComposeShader(SweepGradient(64, 64, {RED, RED}), mask), 64, 32), (Pixel{190, 0, 0}));
}

// Large ones are drawn another way than the filling of a path.
TEST(Canvas, LargeGradientsLookLikeSmallOnes) {
  Paint paint;
  constexpr int SHADE = 3, EDGE = 20;  // round edges of paths are smoothed otherwise, whatever the colour
  // Uses the same paint once through drawPath and once through the shape's own call. The ground is
  // coloured so that errors in the transparent parts show too. The paint is captured by reference,
  // so the loop's current shader applies.
  const auto alike = [&paint](const Path& path, int most, auto draw) {
    const auto ground = [](Canvas& c) { c.drawColor(0xFF405060); };
    const Picture looked = picture([&](Canvas& c) { ground(c), c.drawPath(path, paint); });
    const Picture drawn = picture([&](Canvas& c) { ground(c), draw(c); });
    EXPECT_LE(drawn.distance(looked), most);
  };
  const Argb ORANGE = 0xC0FF9030, FAINT = 0x20FF9030;
  Path disc, box, rounded;
  disc.addCircle(62, 66, 58);
  box.addRect(4, 10, 124, 120);
  rounded.addRoundRect({4, 10, 124, 120}, 20, 20);
  // The radial ones end on the disc's rim, inside it, and beyond it from another centre, so the
  // last colour also has to carry on past the end.
  for (const Shader& shader : std::initializer_list<Shader>{
           RadialGradient(62, 66, 58, {ORANGE, FAINT, 0x00FF9030}, {0.2f, 0.5f, 1}),
           RadialGradient(62, 66, 40, {BLUE, ORANGE}), RadialGradient(30, 40, 90, {ORANGE, BLUE, FAINT}),
           LinearGradient(10, 20, 90, 70, {ORANGE, BLUE, FAINT})}) {
    paint.shader = shader;
    alike(disc, EDGE, [&](Canvas& c) { c.drawCircle(62, 66, 58, paint); });
    alike(box, SHADE, [&](Canvas& c) { c.drawRect(4, 10, 124, 120, paint); });
    alike(rounded, EDGE, [&](Canvas& c) { c.drawRoundRect({4, 10, 124, 120}, 20, 20, paint); });
  }
}

// At these places single pixels along the sides of triangles would be drawn twice, or not at all.
TEST(Canvas, LargeGradientsHaveNoSeams) {
  constexpr float DISCS[][3] = {{40.1273003f, 110.959503f, 50.6591988f},
                                {54.4039001f, 32.1763992f, 99.1744003f},
                                {42.3305016f, 74.5931015f, 193.777603f}};
  constexpr Argb VEIL = 0x80FFFFFF;
  for (const auto& [x, y, radius] : DISCS) {
    Paint paint;
    // The stops share one colour, so the picture should be an even 128. A pixel drawn twice would
    // be about 192 and a missed one 0.
    paint.shader = RadialGradient(x, y, radius, {VEIL, VEIL, VEIL, VEIL}, {0.1f, 0.25f, 0.5f, 1});
    const Picture veiled = picture([&](Canvas& c) { c.drawRect(0, 0, 128, 128, paint); });
    EXPECT_LE(veiled.distance(picture([](Canvas& c) { c.drawColor(0xFF808080); })), 1);
  }
}

TEST(Canvas, AGradientOverAllOfTheClipGoesWithItsNeighbours) {
  Paint paint;
  paint.shader = LinearGradient(0, 0, 128, 0, {RED, RED});
  const Picture shown = picture([&](Canvas& c) {
    c.drawCircle(10, 10, 5, Paint(WHITE));
    // The disc was recorded before this clip. The box then reaches past the clip on all sides, and
    // with equal colours the place along the gradient does not matter.
    c.clipRect(20, 20, 120, 120);
    c.drawRect(0, 0, 128, 128, paint);
  });
  EXPECT_EQ(shown.at(30, 100), (Pixel{255, 0, 0}));
}

TEST(Canvas, LargeBoxesAreCoveredOnce) {
  const Picture shown = picture([](Canvas& c) {
    // The ends are half discs 50.5 wide: (20, 60) lies in one, (80, 60) in the straight middle.
    // Overlapping parts would be lighter than the rest.
    c.drawRoundRect({0, 10, 1000, 111}, 50.5f, 50.5f, Paint(0x80FFFFFF));
  });
  EXPECT_EQ(shown.at(20, 60), shown.at(80, 60));
}

TEST(Canvas, TrianglesLookLikeAPathOfThem) {
  // Six numbers make a triangle. The third is a sliver that winds the other way round, the last
  // covers just 2.5 pixels. None overlap, so the path's fill rule cannot change the sum.
  const float corners[] = {10, 10,  100, 20,  40,  90,  110, 30, 120, 110, 50, 100,
                           5,  110, 60,  120, 100, 121, 20,  60, 21,  62,  19, 63};
  Paint paint(0xC0FFFFFF);
  const auto drawn = [&] { return picture([&](Canvas& c) { c.drawTriangles(corners, paint); }); };
  const auto filled = [&] {
    Path path;
    for (size_t i = 0; i < std::size(corners); i += 6) {
      path.moveTo(corners[i], corners[i + 1]);
      path.lineTo(corners[i + 2], corners[i + 3]);
      path.lineTo(corners[i + 4], corners[i + 5]);
      path.close();
    }
    return picture([&](Canvas& c) { c.drawPath(path, paint); });
  };
  // Both lambdas read the paint when called, so these lines compare plain colour and those after
  // the next assignment the gradient. Edges may differ a little, hence 1 % on the whole, but an
  // inner pixel has to match.
  EXPECT_NEAR(drawn().light(), filled().light(), 0.01 * filled().light());
  EXPECT_EQ(drawn().at(50, 40), filled().at(50, 40));
  paint.shader = LinearGradient(0, 0, 128, 128, {RED, BLUE});
  EXPECT_NEAR(drawn().at(50, 40).r, filled().at(50, 40).r, 2);
  EXPECT_NEAR(drawn().at(90, 80).b, filled().at(90, 80).b, 2);

  const Picture cut = picture([&](Canvas& c) {
    c.clipRect(40, 0, 128, 60);
    c.drawTriangles(corners, paint);
  });
  EXPECT_NEAR(cut.at(50, 40).r, filled().at(50, 40).r, 2) << "its corners lie beyond the clip";
}

TEST(Canvas, AnyNumberOfGradientsFitsAFrame) {
  // The largest index, 16383, gives 65532, which still fits into green and blue, so red stays 0.
  // For i = 300 the value is 1200: green 4, blue 176.
  const auto color = [](int i) { return 0xFF000000 | Argb(i) << 2; };
  const Picture shown = picture([&](Canvas& c) {
    Paint paint;
    // 16384 gradients in one frame, each in a colour of its own, so one that is dropped or
    // replaced by a later one gives a wrong pixel.
    for (int i = 0; i < 128 * 128; ++i) {
      const float x = float(i % 128), y = float(i / 128);
      paint.shader = LinearGradient(0, 0, 1, 0, {color(i), color(i)});
      c.drawRect(x, y, x + 1, y + 1, paint);
    }
  });
  // 77 shares no factor with 128, so the samples wander through all columns.
  for (int i = 0; i < 128 * 128; i += 77)
    EXPECT_EQ(shown.at(i % 128, i / 128), (Pixel{0, Color::green(color(i)), Color::blue(color(i))})) << i;
}

TEST(Canvas, PaintsOffScreenAsOnIt) {
  const Picture direct = picture(drawScene);
  const BitmapPtr bitmap = Bitmap::createBitmap(128, 128);
  // picture() starts on opaque black, so the bitmap needs the same ground before the two can be
  // compared.
  Canvas(bitmap).drawColor(0xFF000000);
  Canvas offScreen(bitmap);
  drawScene(offScreen);
  // The noise that smooths gradients follows the place on the texture, and each layer may round by it.
  EXPECT_LE(picture([&](Canvas& c) { c.drawBitmap(bitmap, 0, 0); }).distance(direct), 2);

  // Also what is mostly transparent: a tenth of white is that everywhere.
  const BitmapPtr faint = Bitmap::createBitmap(64, 64);
  // Alpha 0x1A is 26, so white over black gives 26. The detour through a transparent bitmap must
  // end at exactly the same value.
  Canvas(faint).drawRect(0, 0, 64, 64, Paint(0x1AFFFFFF));
  const Picture shown = picture([&](Canvas& c) {
    c.drawBitmap(faint, 0, 0);
    c.drawRect(64, 0, 128, 64, Paint(0x1AFFFFFF));
  });
  EXPECT_EQ(shown.at(30, 30), (Pixel{26, 26, 26}));
  EXPECT_EQ(shown.at(90, 30), (Pixel{26, 26, 26}));
}

TEST(Canvas, BitmapsShowWhatTheyHeldAtThatCall) {
  const BitmapPtr bitmap = Bitmap::createBitmap(32, 32);
  const Picture shown = picture([&](Canvas& c) {
    Canvas on(bitmap);
    // The bitmap changes between the calls that draw it, while the frame is still being recorded,
    // so work on the bitmap and on the screen has to keep its common order.
    bitmap->eraseColor(RED);
    c.drawBitmap(bitmap, 0, 0);
    on.drawRect(16, 0, 32, 32, Paint(BLUE));
    c.drawBitmap(bitmap, 40, 0);
    c.saveLayerAlpha({}, 128);
    bitmap->eraseColor(WHITE);
    c.drawBitmap(bitmap, 80, 0);
    c.restore();
  });
  // This is the right half of the first copy, still red although that half was painted blue before
  // the frame was replayed.
  EXPECT_EQ(shown.at(20, 5), (Pixel{255, 0, 0}));
  EXPECT_EQ(shown.at(45, 5), (Pixel{255, 0, 0}));
  EXPECT_EQ(shown.at(60, 5), (Pixel{0, 0, 255}));
  EXPECT_EQ(shown.at(90, 5), (Pixel{128, 128, 128}));
  EXPECT_EQ(picture([&](Canvas& c) { c.drawBitmap(bitmap, 0, 0); }).at(5, 5), (Pixel{255, 255, 255}));
}

// What is opaque and covers everything is copied instead of drawn.
TEST(Canvas, APictureOverEverythingTakesItsPlace) {
  const BitmapPtr sky = Bitmap::createBitmap(140, 150);
  sky->eraseColor(RED);
  Canvas(sky).drawRect(10, 20, 40, 50, Paint(BLUE));
  const BitmapPtr copy = Bitmap::createBitmap(TestScreen::SIZE, TestScreen::SIZE);
  const Picture direct = picture([&](Canvas& c) {
    c.drawRect(0, 0, 60, 60, Paint(WHITE));
    // At this offset the sky spans −4 to 136 by −9 to 141, more than the screen, and its blue box
    // lands on 6 to 36 by 11 to 41. The pixels checked lie on both sides of two of its corners, so
    // a shift by one would show.
    c.drawBitmap(sky, -4, -9);
    c.drawRect(100, 100, 110, 110, Paint(0x80000000));
  });
  EXPECT_EQ(direct.at(5, 10), (Pixel{255, 0, 0}));
  EXPECT_EQ(direct.at(6, 11), (Pixel{0, 0, 255}));
  EXPECT_EQ(direct.at(35, 40), (Pixel{0, 0, 255}));
  EXPECT_EQ(direct.at(36, 41), (Pixel{255, 0, 0}));
  EXPECT_EQ(direct.at(105, 105), (Pixel{127, 0, 0}));
  EXPECT_EQ(picture([&](Canvas& c) {
              Canvas(copy).drawBitmap(sky, -4, -9);
              c.drawBitmap(copy, 0, 0);
              c.drawRect(100, 100, 110, 110, Paint(0x80000000));
            }).distance(direct),
            0);

  // The size still covers everything, but the contents are transparent now, and copying them would
  // wipe out the white box.
  sky->eraseColor(0);
  const Picture clear = picture([&](Canvas& c) {
    c.drawRect(0, 0, 60, 60, Paint(WHITE));
    c.drawBitmap(sky, 0, 0);
  });
  EXPECT_EQ(clear.at(30, 30), (Pixel{255, 255, 255}));
}

TEST(Canvas, OvertakenFramesStillPaintTheirBitmaps) {
  TestScreen& screen = TestScreen::get();
  const Picture before = picture([](Canvas& c) { c.drawColor(RED); });
  BitmapPtr bitmap, other = Bitmap::createBitmap(16, 16);
  // Replayed with toScreen false, this frame must leave the red in view, yet do its drawing on the
  // bitmap, which the next frame uses.
  screen.replay(TestScreen::record([&](Canvas& c) {
                  bitmap = Bitmap::createBitmap(16, 16);
                  Canvas on(bitmap);
                  on.drawText("●", 0, 14, Paint(WHITE));
                  on.drawRect(0, 0, 8, 8, Paint(BLUE));
                  c.drawBitmap(other, 0, 0);
                  // The test's own handle is gone before the replay, so the recorded frame has to
                  // manage without it.
                  other.reset();
                }),
                false);
  EXPECT_EQ(screen.look().distance(before), 0);
  EXPECT_EQ(picture([&](Canvas& c) { c.drawBitmap(bitmap, 0, 0); }).at(4, 4), (Pixel{0, 0, 255}));
}

TEST(Canvas, TilesAndStretchesBitmaps) {
  const BitmapPtr bitmap = Bitmap::createBitmap(8, 8);
  bitmap->eraseColor(RED);
  Canvas(bitmap).drawRect(4, 0, 8, 8, Paint(BLUE));
  Paint tiled;
  tiled.shader = BitmapShader(bitmap, TileMode::REPEAT, TileMode::REPEAT);
  const Picture shown = picture([&](Canvas& c) {
    c.drawRect(0, 0, 64, 64, tiled);
    // Of this black paint the alpha alone takes part: the stretched blue half comes out at 128,
    // not black.
    Paint half(0x80000000);
    c.drawBitmap(bitmap, {4, 0, 8, 8}, {64, 64, 128, 128}, &half);
  });
  // The pattern repeats after 8 pixels: 2, 10 and 58 fall on its column 2, and 4 further on column
  // 6.
  for (int x : {2, 10, 58}) {
    EXPECT_EQ(shown.at(x, 30), (Pixel{255, 0, 0}));
    EXPECT_EQ(shown.at(x + 4, 30), (Pixel{0, 0, 255}));
  }
  EXPECT_EQ(shown.at(100, 100), (Pixel{0, 0, 128}));
}

TEST(Canvas, DrawsNothingThatHasNoPlaceOrSize) {
  constexpr float NONE = std::numeric_limits<float>::quiet_NaN(),
                  FAR = std::numeric_limits<float>::infinity();
  const Picture shown = picture([](Canvas& c) {
    // The pen must draw nothing either: a width of 3 does not turn a circle of radius 0 into a
    // dot.
    for (const Paint& p : {Paint(WHITE), stroke(3)}) {
      for (const float bad : {NONE, FAR, -FAR}) {
        c.drawCircle(bad, 10, 5, p);
        c.drawCircle(10, 10, bad, p);
        c.drawRect(10, 10, 20, bad, p);
        c.drawLine(10, 10, bad, 50, p);
        c.drawArc({0, 0, 50, 50}, 0, bad, true, p);
        c.drawText("x", bad, 20, p);
        Path path;
        path.moveTo(bad, 10);
        path.cubicTo(bad, 20, 5, bad, 9, bad);
        path.close();
        c.drawPath(path, p);
      }
      c.drawCircle(10, 10, 0, p);
      c.drawCircle(10, 10, -3, p);
      c.drawRect(20, 10, 10, 30, p);
      c.drawPath(Path(), p);
      c.drawText("", 20, 20, p);
      // Keeps the flat scale from reaching the second round of the loop, which would then pass
      // without testing anything.
      c.save();
      c.scale(0, 1);
      drawScene(c);
      c.restore();
    }
    c.restore();  // one too many
  });
  EXPECT_EQ(shown.light(), 0);
}

TEST(Canvas, KeepsShapesWholeFarBeyondTheScreen) {
  // The edge of a world as large as an orbit passes upright through the middle of the screen.
  const float radius = 3e5f;
  const Picture shown = picture([&](Canvas& c) {
    // Over the screen's height the edge strays from x = 64 by less than a hundredth of a pixel, so
    // 64 columns of red 128 are expected.
    c.drawCircle(64 - radius, 64, radius, Paint(0xFF800000));
    Paint dashed = stroke(2);
    // Dash and gap take 8 pixels, so 16 pairs fit the 128 rows and 64 rows are drawn 2 wide,
    // wherever the dashes begin. The whole circle would have over 235000 of them.
    dashed.setDash(4, 4);
    c.drawCircle(96 - radius, 64, radius, dashed);
  });
  EXPECT_NEAR(shown.light(), 64 * 128 * 128 / 255.0 + 2 * 64, 8);
}

TEST(Text, HasEverySignOfTheGame) {
  Paint paint(WHITE);
  paint.textSize = 60;
  const auto draw = [&](const std::string& text) {
    return picture([&](Canvas& c) { c.drawText(text, 20, 90, paint); });
  };
  // U+E000 is for private use, so this shows what stands in for a sign the font lacks. A real sign
  // has to differ from it and must not be blank.
  const Picture missing = draw("\uE000");
  for (const char* sign : {"⇄", "▸", "▾", "◈", "◎", "◌", "⚙", "⚡", "⚠", "✕", "✓", "✦", "★",   "·",
                           "×", "−", "–", "…", "•", "→", "←", "›", "²", "°", "≈", "🔒", "🛰"}) {
    const Picture shown = draw(sign);
    EXPECT_GT(shown.light(), 10) << sign;
    EXPECT_GT(shown.distance(missing), 100) << sign;
  }
}

TEST(Text, IsAsLongAsMeasured) {
  Paint paint(WHITE);
  for (const float size : {9.0f, 12.4f, 31.0f, 80.0f}) {
    paint.textSize = size;
    const float width = paint.measureText("H");
    const Picture left = picture([&](Canvas& c) { c.drawText("H", 20, 100, paint); });
    // Set to the right at 20 + width, the letter must land on the same pixels as set to the left
    // at 20.
    paint.textAlign = Paint::RIGHT;
    EXPECT_EQ(picture([&](Canvas& c) { c.drawText("H", 20 + width, 100, paint); }).distance(left), 0) << size;
    paint.textAlign = Paint::LEFT;
    paint.letterSpacing = 0.5f;
    // Spacing is in parts of the text size and follows the last letter too, so two letters gain
    // size / 2 each.
    EXPECT_FLOAT_EQ(paint.measureText("HH"), 2 * (width + size / 2));
    paint.letterSpacing = 0;
  }
}

TEST(Text, RunsAsItsScriptDoes) {
  Paint paint(WHITE);
  paint.textSize = 20;
  const auto draw = [&](std::string_view text) {
    return picture([&](Canvas& c) { c.drawText(text, 10, 90, paint); });
  };
  // Written from the first letter to the last; a pair of marks keeps the other line from being turned.
  EXPECT_EQ(draw("Io שלום b").distance(draw("Io \u202Dםולש\u202C b")), 0);
  // The right side spells out the joined shapes from left to right: the lone last letter, the
  // ligature of the middle two, the opening form of the first.
  EXPECT_EQ(draw("سلام").distance(draw("\u202D\uFEE1\uFEFC\uFEB3\u202C")), 0);
  EXPECT_LT(paint.measureText("سلام"), paint.measureText("س ل ا م"));
}

TEST(Text, BreaksBetweenCharacters) {
  const Paint paint;
  // The characters take 1, 2, 3, 4 and 1 bytes, so every length that UTF-8 has occurs.
  const std::string text = "añ€😀z";
  for (const bool forwards : {true, false}) {
    size_t before = 0;
    for (float width = 0; width < 60; width += 0.5f) {
      const size_t bytes = paint.breakText(text, width, forwards);
      const std::string part = forwards ? text.substr(0, bytes) : text.substr(text.size() - bytes);
      EXPECT_LE(paint.measureText(part), width);
      EXPECT_GE(bytes, before);
      // Bits 10xxxxxx mark the inside of a character. Going backwards the part begins at the cut,
      // so a split character shows here.
      EXPECT_TRUE(part.empty() || (part[0] & 0xC0) != 0x80);
      before = bytes;
    }
    EXPECT_EQ(before, text.size());
  }
}
