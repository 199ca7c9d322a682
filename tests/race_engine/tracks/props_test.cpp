/*
 * Throws track props and watches their physics: a cone tumbles and comes to rest, a floating duck
 * slides aside. The fixture lays down flat ground, copies a prop template onto it and lets two
 * frames pass before a test throws the prop.
 */
#include <gtest/gtest.h>

#include "engine/physics/physics.h"
#include "engine/scene/template.h"
#include "race_engine/tracks/track_props.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Services;

namespace {

struct Props : ::testing::Test {
    TestWorld World{{.FrameSeconds = 0.02}};

    Ref<TrackProps> Put(const char* path) {
        const Ref<SceneObject> ground = SceneObject::Create("ground");
        ground->SetLayer(Layer::Ground);
        // The box is one unit high and centred at -0.5, so its top lies at height zero, where the
        // props stand.
        ground->SetPosition({0, -0.5f, 0});
        ground->Add<BoxCollider>().SetBoxSize({40, 1, 40});
        const auto prop = Copy<TrackProps>(Templates::Load(path));
        World.Frames(2);
        return prop;
    }
    // A prop is solid while the collider on its "coll" child is enabled, which is the case only
    // between the throw and coming to rest.
    static bool IsSolid(const TrackProps& prop) { return prop.Object().Child("coll")->Get<Collider>()->Enabled(); }
};

TEST_F(Props, TumbleAwayAndLieStill) {
    const Ref<TrackProps> cone = Put("tracks/props/Prop");
    EXPECT_EQ(cone->Object().Position(), Vector3());
    EXPECT_FALSE(IsSolid(*cone));
    cone->ThrowProp({2, 2, 0}, {0, 0, 0.1f});
    EXPECT_TRUE(IsSolid(*cone));
    World.Seconds(0.5);
    EXPECT_GT(cone->Object().Position().X, 0.5f);
    World.Seconds(5.5);
    // Six seconds after the throw the collider is off and the body is kinematic. Both are needed:
    // without a collider, a body still moved by gravity would sink through the ground.
    EXPECT_FALSE(IsSolid(*cone));
    EXPECT_TRUE(cone->Object().Get<Rigidbody>()->IsKinematic());
    const Vector3 place = cone->Object().Position();
    EXPECT_GT(place.Y, -0.1f);
    World.Seconds(1);
    // Exact equality, since a kinematic body mustn't drift at all.
    EXPECT_EQ(cone->Object().Position(), place);
}

TEST_F(Props, FloatOutOfTheWayOfACarFromBehind) {
    const Ref<TrackProps> duck = Put("tracks/props/Floating");
    duck->ThrowProp({0, 0.5f, 2}, {});
    // Read before another frame passes, so this is the velocity set by the throw itself. A push
    // straight along Z keeps its 2 units and gains 3 sideways.
    const Vector3 velocity = duck->Object().Get<Rigidbody>()->Velocity();
    EXPECT_NEAR(velocity.X, 3.0f, 1e-3f);
    EXPECT_NEAR(velocity.Z, 2.0f, 1e-3f);
    EXPECT_FALSE(duck->Object().Child("disableGo")->IsActive());
}

}
