/*
 * Parses a small scene with a closed road, a follower and a projector, and checks that both find
 * their place on the road by percent. It then moves the parent object and edits the points in
 * world space, to see that the spline keeps its points locally and converts both ways.
 */
#include "engine/splines/spline_behaviour.h"

#include <gmock/gmock.h>

#include "support/test_world.h"

namespace Engine {
namespace {

constexpr const char* Road = R"(
<Object>
  <SplineBehaviour name="road" isClosed="true" points="0 0 10; 10 0 0; 0 0 -10; -10 0 0"/>
  <SplineFollower name="cart" spline="#road" percent="0.9" placeOffset="1 0 0" speed="10"/>
  <SplineProjector name="shadow" spline="#road" target="#walker" percent="0.25"/>
  <Object name="walker" position="14 0 0"/>
</Object>)";

void ExpectNear(Vector3 a, Vector3 b) {
    EXPECT_NEAR(Distance(a, b), 0.0f, 0.02f) << a.X << " " << a.Y << " " << a.Z;
}

TEST(SplineBehaviour, LiesInTheWorldAndCarriesThings) {
    TestWorld world;
    const auto source = Templates::Parse(Road);
    const Ref<SceneObject> top = source->Copy();
    auto& road = *top->Find<SplineBehaviour>();
    EXPECT_NEAR(road.Length(), 20.0f * Pi, 0.05f);
    ExpectNear(road.Evaluate(0.25f).Position, {10, 0, 0});

    // The ring turns right, so an offset to the right lies inside.
    SplineFollower& cart = *top->Find<SplineFollower>();
    // The ring has a radius of 10 and the cart is placed 1 to the right, which leaves 9 from the
    // middle.
    EXPECT_NEAR(cart.Object().Position().Length(), 9.0f, 0.02f);
    world.Seconds(1);
    // In one second the cart drives 10 of about 62.8 units, so 0.9 becomes 1.059 and wraps through
    // the seam to 0.059.
    EXPECT_NEAR(cart.Percent(), 0.9f + 10.0f / road.Length() - 1.0f, 0.005f);

    SplineProjector& shadow = *top->Find<SplineProjector>();
    // The walker stands at X 14, outside the ring, and the nearest point is (10, 0, 0), a quarter
    // of the way round.
    EXPECT_NEAR(shadow.Project(), 0.25f, 0.001f);
    ExpectNear(shadow.Object().Position(), {10, 0, 0});

    // It moves with its object at once, and takes points of the world.
    top->SetPosition({0, 5, 0});
    ExpectNear(road.Evaluate(0.25f).Position, {10, 5, 0});
    std::vector<SplinePoint> points = road.Points(Space::World);
    ExpectNear(points[1].Position, {10, 5, 0});
    for (SplinePoint& point : points)
        point.Transform(Matrix4::Place({1, 0, 0}, {}, Vector3::One()));
    road.SetPoints(points, Space::World);
    ExpectNear(road.Evaluate(0.25f).Position, {11, 5, 0});
    // The points were given at a height of 5 in the world, where the parent stands, so locally
    // they are back at 0.
    EXPECT_EQ(road.Points(Space::Local)[1].Position.Y, 0.0f);
}

}
}
