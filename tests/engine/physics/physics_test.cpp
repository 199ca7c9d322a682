/*
 * Builds small scenes of colliders and bodies in a test world and compares what physics reports
 * with values that follow from geometry and mechanics. Rays, overlap tests and the changes made by
 * impulses are checked at once, without a frame in between. Motion, triggers and collisions need
 * frames to run first, and a behaviour that logs its callbacks shows who was told what and in
 * which order. Unless a test sets other sizes, the boxes are unit cubes around their object's
 * position, which most of the expected numbers build on.
 */
#include "engine/physics/physics.h"

#include <gmock/gmock.h>

#include "engine/stage/mesh.h"
#include "support/test_world.h"

namespace Engine {
namespace {

using testing::ElementsAre;

// Writes down what it is told.
class Listener final : public Behaviour {
public:
    // Holds "enter", "exit" or "hit" and the name of the other collider's object, in order of
    // arrival, so repeated or missing calls show up as well as wrong ones.
    std::vector<std::string> Heard;
    std::optional<Vector3> FirstPoint;
    // Optional reaction to an entering collider, for tests that change the scene from inside a
    // callback.
    std::function<void(Collider&)> OnEnter;

private:
    void OnTriggerEnter(Collider& other) override {
        Heard.push_back("enter " + other.Object().Name());
        // Comes last, after the name has been logged: the handler may destroy the other object or
        // this listener, so no member is touched after it. It also finds the current entry already
        // counted in Heard.
        if (OnEnter) OnEnter(other);
    }
    void OnTriggerExit(Collider& other) override { Heard.push_back("exit " + other.Object().Name()); }
    void OnCollisionEnter(const Contact& contact) override {
        Heard.push_back("hit " + contact.Other.Object().Name());
        // Keeps the first contact; later ones don't overwrite it.
        if (!FirstPoint) FirstPoint = contact.Point;
    }
};

// The position is relative to the parent if there is one. The scene keeps the object, so the
// reference stays good until the object is destroyed or the world ends.
SceneObject& Make(std::string name, Vector3 position, SceneObject* parent = nullptr) {
    SceneObject& object = *SceneObject::Create(std::move(name), parent);
    object.SetLocalPosition(position);
    return object;
}

// The box is 1 high and its middle lies at -0.5, so the surface is at height 0 and a unit cube
// lying on it has its middle at 0.5.
SceneObject& Floor(float size = 100.0f) {
    SceneObject& floor = Make("floor", {0, -0.5f, 0});
    floor.Add<BoxCollider>().SetBoxSize({size, 1, size});
    return floor;
}

// Compares by distance, so the tolerance holds for the three axes together.
void ExpectNear(Vector3 a, Vector3 b, float tolerance) {
    EXPECT_NEAR(Distance(a, b), 0.0f, tolerance)
        << a.X << " " << a.Y << " " << a.Z << "  instead of  " << b.X << " " << b.Y << " " << b.Z;
}

std::shared_ptr<Mesh> Slope() {
    // Rises by 1 over 10 along Z, 10 wide, in two triangles.
    MeshData data;
    data.Vertices = {{{-5, 0, 0}}, {{-5, 1, 10}}, {{5, 1, 10}}, {{5, 0, 0}}};
    // The corners run so that the cross product of the first two edges, (0, 100, -10), points up.
    // The height at Z is Z / 10, for example 0.5 at 5.
    data.Indices = {0, 1, 2, 0, 2, 3};
    return Mesh::Create(data);
}

TEST(Physics, RaysHitEveryShapeExactly) {
    TestWorld world;
    SceneObject& box = Make("box", {0, 1, 10});
    // Turned by 45 degrees and 2 wide, the box points an edge at the ray along Z. That edge is
    // half a diagonal, √2, in front of the middle, so the hit lies at 10 - 1.414 = 8.586.
    box.SetLocalAngles({0, 45, 0});
    box.SetLocalScale({2, 1, 2});
    box.Add<BoxCollider>();
    Make("sphere", {20, 1, 10}).Add<SphereCollider>().SetRadius(2);
    auto& capsule = Make("capsule", {40, 1, 10}).Add<CapsuleCollider>();
    capsule.SetAxis(CapsuleAxis::X);
    // The height includes the round ends: 6 along X reaches from 37 to 43 around 40, which is
    // where the ray from the side hits.
    capsule.SetHeight(6);
    auto& hull = Make("hull", {60, 0, 5}).Add<MeshCollider>();
    MeshData pyramid;
    // A pyramid 2 wide and 2 high. At height 1 it is half as wide, so a ray along Z meets it 0.5
    // before its middle, at 4.5. Its side rises by 2 over 1, hence the normal (0, 1, -2) before it
    // is scaled to length 1.
    pyramid.Vertices = {{{-1, 0, -1}}, {{1, 0, -1}}, {{1, 0, 1}}, {{-1, 0, 1}}, {{0, 2, 0}}};
    pyramid.Indices = {0, 1, 2, 0, 2, 3, 0, 4, 1, 1, 4, 2, 2, 4, 3, 3, 4, 0};
    hull.SetMesh(Mesh::Create(pyramid));
    hull.SetConvex(true);
    Make("slope", {80, 0, 0}).Add<MeshCollider>().SetMesh(Slope());

    const struct {
        const char* Name;
        // A zero normal means that it isn't checked, as an edge or a tip has no single right
        // answer. The first direction has length 2 on purpose: distances must still come out in
        // units of the world.
        Vector3 Origin, Direction, Point, Normal;
    } cases[] = {
        {"box", {0, 1, 0}, {0, 0, 2}, {0, 1, 10 - std::sqrt(2.0f)}, {0, 0, 0}},  // on its edge
        {"box", {0.5f, 9, 10}, {0, -1, 0}, {0.5f, 1.5f, 10}, {0, 1, 0}},
        {"sphere", {20, 1, 0}, {0, 0, 1}, {20, 1, 8}, {0, 0, -1}},
        {"capsule", {42, 1, 0}, {0, 0, 1}, {42, 1, 9.5f}, {0, 0, -1}},
        {"capsule", {50, 1, 10}, {-1, 0, 0}, {43, 1, 10}, {1, 0, 0}},
        {"hull", {60, 9, 5}, {0, -1, 0}, {60, 2, 5}, {0, 0, 0}},
        {"hull", {60, 1, 0}, {0, 0, 1}, {60, 1, 4.5f}, Vector3(0, 1, -2).Normalized()},
        {"slope", {81, 9, 5}, {0, -1, 0}, {81, 0.5f, 5}, Vector3(0, 10, -1).Normalized()},
        {"slope", {81, -9, 5}, {0, 1, 0}, {81, 0.5f, 5}, Vector3(0, -10, 1).Normalized()},  // from below too
    };
    for (const auto& each : cases) {
        const std::optional<RayHit> hit = Physics::Raycast(each.Origin, each.Direction);
        ASSERT_TRUE(hit) << each.Name;
        EXPECT_EQ(hit->Collider->Object().Name(), each.Name);
        ExpectNear(hit->Point, each.Point, 0.001f);
        if (each.Normal != Vector3{}) ExpectNear(hit->Normal, each.Normal, 0.001f);
        EXPECT_NEAR(hit->Distance, Distance(each.Origin, each.Point), 0.001f);
        // A ray that ends 0.01 before the hit must miss, which shows that the limit is a distance
        // in the world and not a multiple of the direction's length.
        EXPECT_FALSE(Physics::Raycast(each.Origin, each.Direction, hit->Distance - 0.01f)) << each.Name;
        EXPECT_FALSE(Physics::Raycast(each.Origin, -each.Direction)) << each.Name;
    }
    // A ray doesn't report the shape it starts in, here the sphere.
    EXPECT_FALSE(Physics::Raycast({20, 1, 10}, {0, 0, 1}));  // begins inside
}

TEST(Physics, RaysSeeTheWorldAsItIsAtThisMoment) {
    TestWorld world;
    // Looks straight down from a height of 50 and returns the height of the first surface, or -1
    // when nothing is hit. No frame runs in this test, so each change has to reach the next ray by
    // itself.
    const auto heightAt = [](float x, LayerMask layers = Physics::AllLayers) {
        const std::optional<RayHit> hit = Physics::Raycast({x, 50, 0}, {0, -1, 0}, 100, layers);
        return hit ? hit->Point.Y : -1.0f;
    };
    SceneObject& road = Make("road", {0, 0, 0});
    auto& collider = road.Add<BoxCollider>();
    EXPECT_FLOAT_EQ(heightAt(0), 0.5f);
    road.SetPosition({5, 1, 0});
    EXPECT_FLOAT_EQ(heightAt(0), -1.0f);
    EXPECT_FLOAT_EQ(heightAt(5), 1.5f);
    collider.SetBoxSize({1, 4, 1});
    // The object is at height 1 and the box now 4 high, so its top is at 1 + 2 = 3. Moving the
    // box's centre up by 1 then gives 4.
    EXPECT_FLOAT_EQ(heightAt(5), 3.0f);
    collider.SetCenter({0, 1, 0});
    EXPECT_FLOAT_EQ(heightAt(5), 4.0f);

    SceneObject& parent = Make("parent", {10, 0, 0});
    // With false the local position (5, 1, 0) is kept, so the road lands at X = 10 + 5 = 15.
    road.SetParent(&parent, false);
    EXPECT_FLOAT_EQ(heightAt(15), 4.0f);
    parent.SetLocalScale({1, 2, 1});
    // The parent's scale stretches the position, the centre and the half height alike: (1 + 1 + 2)
    // * 2 = 8.
    EXPECT_FLOAT_EQ(heightAt(15), 8.0f);

    road.SetLayer(Layer::Road);
    EXPECT_FLOAT_EQ(heightAt(15, MaskOf(Layer::Ground)), -1.0f);
    EXPECT_FLOAT_EQ(heightAt(15, MaskOf(Layer::Ground, Layer::Road)), 8.0f);
    collider.SetTrigger(true);
    // Triggers are left out unless the caller asks for them.
    EXPECT_FLOAT_EQ(heightAt(15), -1.0f);
    EXPECT_TRUE(Physics::Raycast({15, 50, 0}, {0, -1, 0}, 100, Physics::AllLayers, Triggers::Include));
    collider.SetTrigger(false);
    parent.SetActive(false);
    EXPECT_FLOAT_EQ(heightAt(15), -1.0f);
    parent.SetActive(true);
    EXPECT_FLOAT_EQ(heightAt(15), 8.0f);
    collider.SetEnabled(false);
    EXPECT_FLOAT_EQ(heightAt(15), -1.0f);
}

TEST(Physics, OverlapTestsFindShapes) {
    TestWorld world;
    for (int i = 0; i < 5; ++i)
        Make("box" + std::to_string(i), {float(i) * 2.0f, 0, 0}).Add<BoxCollider>();
    const auto names = [](const std::vector<Collider*>& found) {
        std::vector<std::string> names;
        for (const Collider* collider : found)
            names.push_back(collider->Object().Name());
        return names;
    };
    // The boxes end at 2.5 and begin again at 3.5, so the gap around 3 is 0.5 to either side. A
    // radius of 0.6 reaches both neighbours and 0.4 neither.
    EXPECT_THAT(names(Physics::OverlapSphere({3, 0, 0}, 0.6f)), ElementsAre("box1", "box2"));
    EXPECT_THAT(names(Physics::OverlapSphere({3, 0, 0}, 0.4f)), ElementsAre());
    EXPECT_THAT(names(Physics::OverlapBox({4, 3, 0}, {0.5f, 6, 0.5f})), ElementsAre("box2"));
    // Standing on its edge it reaches further down.
    EXPECT_THAT(names(Physics::OverlapBox({4, 1.15f, 0}, {1, 1, 1})), ElementsAre());
    // The size is the full extent, not half of it. Upright, the box reaches down to 1.15 - 0.5 =
    // 0.65 and misses the top of box2 at 0.5; turned by 45 degrees it reaches 1.15 - 0.707 = 0.443
    // and touches.
    EXPECT_THAT(names(Physics::OverlapBox({4, 1.15f, 0}, {1, 1, 1}, Quaternion::Euler({0, 0, 45}))),
                ElementsAre("box2"));
    EXPECT_THAT(names(Physics::OverlapSphere({8, 0, 0}, 1, MaskOf(Layer::Car))), ElementsAre());
}

TEST(Physics, BodiesFallAndRest) {
    TestWorld world;
    Floor();
    SceneObject& object = Make("crate", {0, 4, 0});
    object.SetLocalAngles({20, 0, 30});
    object.Add<BoxCollider>();
    auto& body = object.Add<Rigidbody>();
    EXPECT_EQ(body.Velocity(), Vector3{});
    world.Seconds(0.5);
    EXPECT_NEAR(body.Velocity().Y, -9.81f * 0.5f, 0.25f);
    world.Seconds(5);
    // At rest the velocity is exactly zero, not just small. The crate started tilted, so a height
    // of 0.5 also shows that it has settled flat on one of its faces.
    EXPECT_TRUE(body.IsAtRest());
    EXPECT_EQ(body.Velocity(), Vector3{});
    EXPECT_NEAR(object.Position().Y, 0.5f, 0.02f);

    // Its support goes.
    FindByName("floor")->Destroy();
    world.Seconds(0.5);
    // A body at rest has to wake up when what it lies on disappears, or it would hang in the air.
    EXPECT_LT(object.Position().Y, 0.0f);
}

TEST(Physics, ImpulsesShowAtOnce) {
    TestWorld world;
    SceneObject& object = Make("prop", {0, 0, 0});
    object.Add<BoxCollider>();
    auto& body = object.Add<Rigidbody>();
    body.SetMass(2);
    body.SetUseGravity(false);
    // Spends a few frames as a kinematic body first, so that the switch back is covered too: the
    // impulse right after it has to take full effect.
    body.SetKinematic(true);
    world.Frames(3);
    body.SetKinematic(false);
    body.SetAngularDrag(0);
    body.AddImpulse({4, 0, 0});
    // Impulse divided by mass, 4 / 2 = 2, readable before a step has run. Gravity is off so that
    // nothing else adds to it.
    ExpectNear(body.Velocity(), {2, 0, 0}, 1e-5f);
    body.AddTorqueImpulse({0, 1, 0});
    ExpectNear(body.AngularVelocity(), {0, 3, 0}, 1e-4f);  // a cube of mass 2 and size 1 has an inertia of 1/3
    // Positive yaw turns right.
    const float before = object.Forward().X;
    world.Frames(5);
    EXPECT_GT(object.Forward().X, before);

    body.SetVelocity({});
    body.SetAngularVelocity({});
    // Pushing the point half a unit off the middle at speed 1 gives a momentum of 2 with an arm of
    // 0.5, so a spin of 2 * 0.5 / (1/3) = 3, just under the limit below. The point itself then
    // moves at 1 + 3 * 0.5 = 2.5, faster than the speed that was added.
    body.AddVelocityAt({0, 1, 0}, object.Position() + Vector3(0, 0, 0.5f));
    ExpectNear(body.Velocity(), {0, 1, 0}, 1e-4f);
    EXPECT_LT(body.AngularVelocity().Length(), 3.1f);
    EXPECT_GT(body.VelocityAt(object.Position() + Vector3(0, 0, 0.5f)).Y, 1.5f);

    object.SetActive(false);
    object.SetActive(true);
    // Switching the object off and on drops its motion.
    EXPECT_EQ(body.Velocity(), Vector3{});
}

TEST(Physics, DragSlowsDown) {
    TestWorld world;
    auto& body = Make("prop", {}).Add<Rigidbody>();
    body.SetUseGravity(false);
    body.SetDrag(0.5f);
    body.SetVelocity({10, 0, 0});
    world.Seconds(1);
    // A physics step of 0.02 seconds multiplies the velocity by 1 - 0.5 * 0.02 = 0.99, and a
    // second has 50 of them, which leaves about 6.05. One step changes it by about 0.06, so the
    // tolerance allows for two more or fewer.
    EXPECT_NEAR(body.Velocity().X, 10.0f * std::pow(1.0f - 0.5f * 0.02f, 50.0f), 0.15f);
}

TEST(Physics, CenterOfMassFollowsTheColliders) {
    TestWorld world;
    SceneObject& object = Make("car", {});
    auto& body = object.Add<Rigidbody>();
    Make("front", {0, 0, 2}, &object).Add<BoxCollider>();
    auto& back = Make("back", {0, 0, -2}, &object).Add<BoxCollider>();
    ExpectNear(body.CenterOfMass(), {0, 0, 0}, 1e-5f);
    back.SetBoxSize({1, 1, 3});
    // The boxes weigh in by volume: (1 * 2 + 3 * -2) / 4 = -1. A disabled collider no longer
    // counts, which leaves the front one at 2.
    ExpectNear(body.CenterOfMass(), {0, 0, -1}, 1e-5f);
    back.SetEnabled(false);
    ExpectNear(body.CenterOfMass(), {0, 0, 2}, 1e-5f);
    // A centre set by hand replaces the computed one until it is reset.
    body.SetCenterOfMass({0, -1, 0});
    ExpectNear(body.CenterOfMass(), {0, -1, 0}, 1e-5f);
    body.ResetCenterOfMass();
    ExpectNear(body.CenterOfMass(), {0, 0, 2}, 1e-5f);
    // An off-centre body keeps its place when it is only asked for it.
    body.SetUseGravity(false);
    world.Seconds(0.5);
    ExpectNear(object.Position(), {}, 1e-5f);
}

TEST(Physics, ACollidersNearestBodyMayComeLater) {
    TestWorld world;
    SceneObject& car = Make("car", {});
    auto& carBody = car.Add<Rigidbody>();
    SceneObject& door = Make("door", {}, &car);
    auto& collider = door.Add<BoxCollider>();
    // The result is dropped; the query is there to make physics take in the scene before Body() is
    // read.
    Physics::OverlapSphere({}, 1);
    EXPECT_EQ(collider.Body(), &carBody);
    auto& doorBody = door.Add<Rigidbody>();
    Physics::OverlapSphere({}, 1);
    // The door's own body is nearer than the car's, so the collider changes over to it although it
    // already belonged to another.
    EXPECT_EQ(collider.Body(), &doorBody);
}

TEST(Physics, KinematicBodiesPushOthers) {
    TestWorld world;
    Floor();
    SceneObject& ram = Make("ram", {0, 0.5f, -3});
    ram.Add<BoxCollider>();
    auto& body = ram.Add<Rigidbody>();
    body.SetKinematic(true);
    SceneObject& crate = Make("crate", {0, 0.5f, 0});
    crate.Add<BoxCollider>();
    crate.Add<Rigidbody>();
    // The body moves 0.04 in a step of 0.02 seconds, which has to show as a velocity of 2. Two
    // seconds take it 4 units, from -3 to 1. The crate is pushed ahead with its middle 1 away,
    // half a cube for each of the two.
    const Subscription push =
        EveryPhysicsStep().Subscribe([&] { body.MovePosition(ram.Position() + Vector3(0, 0, 0.04f)); });
    world.Seconds(2);
    EXPECT_NEAR(body.Velocity().Z, 2.0f, 0.01f);
    EXPECT_NEAR(ram.Position().Z, 1.0f, 0.1f);
    EXPECT_NEAR(crate.Position().Z, ram.Position().Z + 1.0f, 0.1f);
    EXPECT_NEAR(crate.Position().Y, 0.5f, 0.05f);
    push.Dispose();
    world.Seconds(2);
    // Without a new target the kinematic body stands still and must not keep its last velocity.
    EXPECT_EQ(body.Velocity(), Vector3{});
}

TEST(Physics, TriggersTellWhoComesAndGoes) {
    TestWorld world;
    // A kinematic car with a trigger below it, driven by code through a zone of the scenery and a prop's trigger.
    SceneObject& car = Make("car", {0, 0, -5});
    auto& body = car.Add<Rigidbody>();
    body.SetKinematic(true);
    // The car has the body but no collider of its own. It still has to hear what its child's
    // trigger meets, so its log equals the bumper's.
    auto& carEars = car.Add<Listener>();
    SceneObject& bumper = Make("bumper", {}, &car);
    bumper.Add<BoxCollider>().SetTrigger(true);
    auto& bumperEars = bumper.Add<Listener>();
    SceneObject& zone = Make("zone", {0, 0, 0});
    zone.Add<BoxCollider>().SetTrigger(true);
    auto& zoneEars = zone.Add<Listener>();
    Make("wall", {0, 0, 4}).Add<BoxCollider>();
    SceneObject& far = Make("far", {50, 0, 0});
    far.SetLayer(Layer::Prop);
    far.Add<BoxCollider>().SetTrigger(true);

    for (int step = 0; step < 100; ++step) {
        body.MovePosition({0, 0, -5.0f + 0.1f * float(step)});
        // Two frames last a thirtieth of a second, longer than a physics step, so no position is
        // skipped.
        world.Frames(2);
    }
    // The last position is -5 + 9.9 = 4.9. There the bumper still covers 4.4 to 5.4 and the wall
    // ends at 4.5, so the wall has been entered but not left.
    EXPECT_THAT(bumperEars.Heard, ElementsAre("enter zone", "exit zone", "enter wall"));
    EXPECT_THAT(carEars.Heard, ElementsAre("enter zone", "exit zone", "enter wall"));
    // The other side is told about the collider's own object, the bumper, and not about the car
    // that carries the body. Two triggers do meet each other.
    EXPECT_THAT(zoneEars.Heard, ElementsAre("enter bumper", "exit bumper"));

    // Going away counts as leaving, standing still changes nothing, and layers that don't meet stay apart.
    world.Seconds(1);
    FindByName("wall")->SetActive(false);
    world.Frames(2);
    EXPECT_EQ(bumperEars.Heard.back(), "exit wall");
    Physics::SetLayersMeet(Layer::Default, Layer::Prop, false);
    car.SetPosition({50, 0, 0});
    world.Frames(5);
    // Still the four entries up to "exit wall", though the car now stands inside the far trigger.
    EXPECT_EQ(bumperEars.Heard.size(), 4u);
    Physics::SetLayersMeet(Layer::Default, Layer::Prop, true);
    // The small move makes physics look at the pair again now that the layers meet.
    car.SetPosition({50.1f, 0, 0});
    world.Frames(5);
    EXPECT_EQ(bumperEars.Heard.back(), "enter far");
}

TEST(Physics, ScenerySweptByCodeMeetsTriggers) {
    TestWorld world;
    SceneObject& collector = Make("collector", {0, 0, 0});
    collector.Add<BoxCollider>().SetTrigger(true);
    auto& ears = collector.Add<Listener>();
    Make("gem", {0, 0, 5}).Add<SphereCollider>().SetTrigger(true);
    world.Frames(5);
    collector.SetPosition({0, 0, 5});
    world.Frames(5);
    // Neither object has a body and both are triggers, yet moving one onto the other by its
    // position is noticed, and told once over five frames.
    EXPECT_THAT(ears.Heard, ElementsAre("enter gem"));
}

TEST(Physics, CollisionsTellTheirFirstPoint) {
    TestWorld world;
    auto& floorEars = Floor().Add<Listener>();
    SceneObject& ball = Make("ball", {3, 2, 0});
    ball.Add<SphereCollider>();
    ball.Add<Rigidbody>();
    auto& ears = ball.Add<Listener>();
    world.Seconds(3);
    // The ball lies on the floor for most of the three seconds, but the beginning of the contact
    // is told once. The floor hears it too, without a body of its own.
    EXPECT_THAT(ears.Heard, ElementsAre("hit floor"));
    EXPECT_THAT(floorEars.Heard, ElementsAre("hit ball"));
    ExpectNear(ears.FirstPoint.value(), {3, 0, 0}, 0.1f);
}

TEST(Physics, HearersMayDestroyWhatTheyHear) {
    TestWorld world;
    SceneObject& collector = Make("collector", {0, 0, 0});
    collector.Add<Rigidbody>().SetKinematic(true);
    collector.Add<SphereCollider>().SetTrigger(true);
    auto& ears = collector.Add<Listener>();
    // Destroys the gem while its entry is being told, and with the third one the collector that is
    // listening. The size is read before that, as the log goes with the collector.
    ears.OnEnter = [&](Collider& other) {
        other.Object().DestroyNow();
        if (ears.Heard.size() == 3) collector.DestroyNow();
    };
    for (int i = 0; i < 5; ++i) {
        SceneObject& gem = Make("gem", {0.1f * float(i), 0, 0});
        gem.Add<SphereCollider>().SetTrigger(true);
        gem.Add<Listener>();
    }
    world.Frames(10);
    EXPECT_FALSE(FindByName("collector"));
    // The collector is gone after three of the five overlapping gems, so the others must be left
    // untouched.
    EXPECT_TRUE(FindByName("gem"));
}

TEST(Physics, OverlapsArePartedAtTheSetSpeed) {
    for (const float speed : {0.5f, 5.0f}) {
        TestWorld world;
        // The default is set before the body is made.
        Physics::SetDefaultDepenetrationSpeed(speed);
        SceneObject& wall = Make("wall", {0, 0, 0});
        wall.Add<BoxCollider>().SetBoxSize({4, 4, 4});
        SceneObject& car = Make("car", {0, 0, 1.5f});
        car.Add<BoxCollider>().SetFriction(0);
        auto& body = car.Add<Rigidbody>();
        body.SetUseGravity(false);
        world.Seconds(0.2);
        // The wall's face is at 2 and the car's back at 1, so they overlap by 1. At speed 0.5 the
        // car is at 1.5 + 0.1 = 1.6 after 0.2 seconds; at speed 5 it has just come free at 2.5.
        EXPECT_NEAR(car.Position().Z, 1.5f + 0.2f * speed, 0.12f * speed) << speed;
        world.Seconds(4);
        EXPECT_NEAR(car.Position().Z, 2.5f, 0.05f);
        // The speed used for parting must not stay behind as motion, or the car would drift away
        // from the wall.
        EXPECT_LT(body.Velocity().Length(), 0.05f);
    }
}

TEST(Physics, SlidesOverTheSeamsOfAMesh) {
    TestWorld world;
    MeshData strip;
    for (int i = 0; i <= 40; ++i) {
        strip.Vertices.push_back({{-3, 0, float(i)}});
        strip.Vertices.push_back({{3, 0, float(i)}});
        // The first row has no row before it to join to. Each later one adds two triangles, for
        // example 0, 2, 3 and 0, 3, 1 for row 1, wound so that they face up.
        if (i == 0) continue;
        const auto at = std::uint32_t(i * 2);
        strip.Indices.insert(strip.Indices.end(), {at - 2, at, at + 1, at - 2, at + 1, at - 1});
    }
    Make("road", {}).Add<MeshCollider>().SetMesh(Mesh::Create(strip));
    SceneObject& car = Make("car", {0, 0.3f, 1});
    auto& box = car.Add<BoxCollider>();
    box.SetBoxSize({0.8f, 0.6f, 1.6f});
    box.SetFriction(0);
    auto& body = car.Add<Rigidbody>();
    // In two seconds the car covers 32 of the strip's 40 units and crosses a seam at each of them.
    // Half its height is 0.3, so it starts lying exactly on the road.
    body.SetVelocity({0, 0, 16});
    float highest = 0.0f;
    for (int i = 0; i < 120; ++i) {
        world.Frames(1);
        // Taken in each frame, as a short hop at a seam would be over by the end. The limit leaves
        // 0.03 above the resting height, and without friction the speed has to stay near 16.
        highest = std::max(highest, car.Position().Y);
    }
    EXPECT_LT(highest, 0.33f);
    EXPECT_NEAR(body.Velocity().Z, 16.0f, 0.3f);
}

TEST(Physics, CapsulesLieOnWhateverIsUnderThem) {
    // Builds a mesh from bare points, which keeps the shapes in the table readable.
    const auto mesh = [](std::vector<Vector3> points, std::vector<std::uint32_t> indices) {
        MeshData data;
        for (const Vector3 point : points)
            data.Vertices.push_back({point});
        data.Indices = std::move(indices);
        return Mesh::Create(data);
    };
    // A lies along Z, half a unit thick, its round ends 1.5 from its middle.
    const struct {
        // The expected height is the top of the ground plus the capsule's radius of 0.5: the faces
        // lie at 0 and the ridges at 1. The second case is the first with its triangles wound the
        // other way, and it must carry the log as well. In the cases with ridges the contact lies
        // under the middle, near the ends or along the whole length.
        const char* Name;
        std::shared_ptr<Mesh> Ground;
        float Height;  // of its middle
    } cases[] = {
        {"a face", mesh({{-9, 0, -9}, {-9, 0, 9}, {9, 0, 9}, {9, 0, -9}}, {0, 1, 2, 0, 2, 3}), 0.5f},
        {"a face from below", mesh({{-9, 0, -9}, {-9, 0, 9}, {9, 0, 9}, {9, 0, -9}}, {0, 2, 1, 0, 3, 2}), 0.5f},
        {"a sharp ridge across its middle",
         mesh({{-9, 1, 0}, {9, 1, 0}, {-9, -9, -3}, {9, -9, -3}, {-9, -9, 3}, {9, -9, 3}},
              {0, 1, 2, 1, 3, 2, 0, 4, 1, 1, 4, 5}),
         1.5f},
        {"two ridges under its ends",
         mesh({{-9, 1, -1}, {9, 1, -1}, {0, -9, -1}, {-9, 1, 1}, {9, 1, 1}, {0, -9, 1}}, {0, 1, 2, 3, 4, 5}), 1.5f},
        {"a ridge along it", mesh({{0, 1, -9}, {0, 1, 9}, {0, -9, 0}}, {0, 1, 2}), 1.5f},
    };
    for (const auto& each : cases) {
        TestWorld world;
        Make("ground", {}).Add<MeshCollider>().SetMesh(each.Ground);
        // Starts 0.3 above its resting place, a fall of about a quarter of a second, so it has
        // time to settle within the one second.
        SceneObject& object = Make("log", {0, each.Height + 0.3f, 0});
        auto& capsule = object.Add<CapsuleCollider>();
        capsule.SetAxis(CapsuleAxis::Z);
        capsule.SetHeight(4);
        object.Add<Rigidbody>();
        world.Seconds(1);
        EXPECT_NEAR(object.Position().Y, each.Height, 0.03f) << each.Name;
    }
}

// The same steps give the same numbers.
TEST(Physics, RepeatsItself) {
    // Builds the whole scene anew in its own world and returns plain numbers, because the dice end
    // with that world.
    const auto run = [] {
        TestWorld world;
        Floor();
        std::vector<SceneObject*> dice;
        for (int i = 0; i < 12; ++i) {
            // Makes four layers of three. Die 7 gets X = 1 * 0.7 and height 2 + 2 = 4, as 7 / 3 is
            // rounded down. The spacing of 0.7 is less than a die's width, so neighbours overlap
            // from the start and the pile has many contacts to solve.
            SceneObject& die = Make("die", {float(i % 3) * 0.7f, 2.0f + float(i / 3), 0});
            die.SetLocalAngles({float(i) * 31.0f, float(i) * 17.0f, 0});
            die.Add<BoxCollider>();
            die.Add<Rigidbody>().AddTorqueImpulse({1, float(i) * 0.1f, 0});
            dice.push_back(&die);
        }
        world.Seconds(3);
        std::vector<float> places;
        for (const SceneObject* die : dice) {
            const Vector3 position = die->Position();
            const Quaternion rotation = die->Rotation();
            places.insert(places.end(), {position.X, position.Y, position.Z, rotation.X, rotation.Y, rotation.Z});
        }
        return places;
    };
    // The floats are compared exactly, without a tolerance: any dependence on leftovers from the
    // first world or on an unstable order of contacts would soon grow into a visible difference in
    // such a pile.
    EXPECT_EQ(run(), run());
}

}
}
