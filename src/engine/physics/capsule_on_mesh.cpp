/*
 * Works out contacts between a capsule and a triangle mesh for Bullet, treating the capsule as a
 * middle line with a radius around it. processCollision brings that line into the mesh's space and
 * visits the grid's triangles near it. For each, Touches finds the points, and TouchedTriangle
 * tells Bullet which triangle they belong to while they are added. One manifold lives as long as
 * the algorithm, so contacts last from step to step.
 */
#include "engine/physics/capsule_on_mesh.h"

#include <BulletCollision/CollisionShapes/btTriangleShape.h>

#include <new>

#include "engine/physics/triangle_grid.h"

namespace Engine {

namespace {

bool IsCapsule(const btCollisionObjectWrapper& object) {
    return object.getCollisionShape()->getShapeType() == CAPSULE_SHAPE_PROXYTYPE;
}

struct Closest {
    Vector3 OnCapsule;  // on its middle line
    Vector3 OnTriangle;
    bool IsInside = false;  // of the triangle, and not on its edge
    float Square() const { return (OnCapsule - OnTriangle).SqrLength(); }
};

using Corners = std::array<Vector3, 3>;

// Tries the corners and edges first; what is left lies over the face. For corners (0,0,0),
// (1,0,0), (0,1,0) and the point (0.25,0.25,2), the weights ofA, ofB and ofC are 0.5, 0.25 and
// 0.25, which gives (0.25,0.25,0), inside.
Closest ClosestTo(Vector3 point, const Corners& triangle) {
    const auto& [a, b, c] = triangle;
    const Vector3 ab = b - a;
    const Vector3 ac = c - a;
    const Vector3 ap = point - a;
    const float d1 = Dot(ab, ap);
    const float d2 = Dot(ac, ap);
    if (d1 <= 0.0f && d2 <= 0.0f) return {point, a};
    const Vector3 bp = point - b;
    const float d3 = Dot(ab, bp);
    const float d4 = Dot(ac, bp);
    if (d3 >= 0.0f && d4 <= d3) return {point, b};
    const float ofC = d1 * d4 - d3 * d2;
    // A weight of zero or less means that the point lies on or beyond the edge opposite that
    // corner; here the edge from a to b.
    if (ofC <= 0.0f && d1 >= 0.0f && d3 <= 0.0f) return {point, a + ab * (d1 / (d1 - d3))};
    const Vector3 cp = point - c;
    const float d5 = Dot(ab, cp);
    const float d6 = Dot(ac, cp);
    if (d6 >= 0.0f && d5 <= d6) return {point, c};
    const float ofB = d5 * d2 - d1 * d6;
    if (ofB <= 0.0f && d2 >= 0.0f && d6 <= 0.0f) return {point, a + ac * (d2 / (d2 - d6))};
    const float ofA = d3 * d6 - d5 * d4;
    if (ofA <= 0.0f && d4 >= d3 && d5 >= d6) return {point, b + (c - b) * ((d4 - d3) / (d4 - d3 + d5 - d6))};
    const float whole = ofA + ofB + ofC;
    return {point, a + ab * (ofB / whole) + ac * (ofC / whole), true};
}

// Between two lines of some length.
Closest ClosestBetween(Vector3 from, Vector3 to, Vector3 edgeFrom, Vector3 edgeTo) {
    const Vector3 line = to - from;
    const Vector3 edge = edgeTo - edgeFrom;
    const Vector3 between = from - edgeFrom;
    const float lineSquare = line.SqrLength();
    const float edgeSquare = edge.SqrLength();
    const float along = Dot(line, edge);
    const float lineWay = Dot(line, between);
    const float edgeWay = Dot(edge, between);
    // Zero when the two are parallel or one has no length. Then there is no single crossing to
    // solve for, and the search starts from the line's beginning.
    const float turned = lineSquare * edgeSquare - along * along;
    float onLine = turned > 0.0f ? Clamp01((along * edgeWay - lineWay * edgeSquare) / turned) : 0.0f;
    float onEdge = edgeSquare > 0.0f ? (along * onLine + edgeWay) / edgeSquare : 0.0f;
    // Once the edge's end is reached, the line's nearest point has to be found anew. For a line
    // from (0,0,0) to (4,0,0) and an edge from (1,1,0) to (3,3,0), the first result is 0 and -0.5;
    // clamping the edge to 0 moves the line's part to 0.25, the point (1,0,0).
    if (onEdge < 0.0f || onEdge > 1.0f) {
        onEdge = Clamp01(onEdge);
        onLine = lineSquare > 0.0f ? Clamp01((along * onEdge - lineWay) / lineSquare) : 0.0f;
    }
    return {from + line * onLine, edgeFrom + edge * onEdge};
}

struct Touch {
    Vector3 Point;  // on the triangle
    Vector3 Normal;
    float Distance = 0.0f;  // of the capsule's middle line
};

// Two at most: where both of its ends lie over the triangle, or where one does and where it leaves it.
class Touches {
public:
    // Those of a capsule with this middle line that are no further away than that.
    Touches(Vector3 from, Vector3 to, const Corners& triangle, float most) : _most(most) {
        const Vector3 up = Cross(triangle[1] - triangle[0], triangle[2] - triangle[0]).Normalized();
        const float fromHeight = Dot(from - triangle[0], up);
        const float toHeight = Dot(to - triangle[0], up);
        // Both ends are too far off on the same side of the plane. A line that crosses the plane
        // goes on.
        if (std::min(fromHeight, toHeight) > most || std::max(fromHeight, toHeight) < -most) return;

        // One that lies across the face is on the side where most of it is.
        const Vector3 normal = fromHeight + toHeight >= 0.0f ? up : -up;
        const std::array ends{ClosestTo(from, triangle), ClosestTo(to, triangle)};
        // The distance is signed. With ends at heights 0.8 and -0.2 the normal is up, and the
        // lower end, if over the face, counts with -0.2; a radius of 0.5 then makes it 0.7 deep.
        for (const Closest& end : ends)
            if (end.IsInside) Add({end.OnTriangle, normal, Dot(end.OnCapsule - end.OnTriangle, normal)});
        // Needed for the array as well: it has room for two, and the step below may add one more.
        if (ends[0].IsInside && ends[1].IsInside) return;

        Closest nearest = ends[1].Square() < ends[0].Square() ? ends[1] : ends[0];
        for (std::size_t i = 0; i < 3; ++i) {
            const Closest edge = ClosestBetween(from, to, triangle[i], triangle[(i + 1) % 3]);
            if (edge.Square() < nearest.Square()) nearest = edge;
        }
        // An end over the face has already been offered to Add above.
        if (nearest.IsInside) return;
        const float distance = std::sqrt(nearest.Square());
        // At an edge or corner the normal leads from there to the middle line. When they all but
        // coincide, that has no usable direction, and the face's normal stands in.
        Add({nearest.OnTriangle, distance > 1e-5f ? (nearest.OnCapsule - nearest.OnTriangle) / distance : normal,
             distance});
    }

    const Touch* begin() const { return _all.data(); }
    const Touch* end() const { return _all.data() + _count; }
    bool IsEmpty() const { return _count == 0; }

private:
    void Add(const Touch& touch) {
        if (touch.Distance <= _most) _all[_count++] = touch;
    }

    float _most;
    std::array<Touch, 2> _all;
    std::size_t _count = 0;
};

// Bullet smooths the edges between triangles, and asks for that which one is touched. While this lives, it is this one.
class TouchedTriangle {
public:
    // The fields are initialized in the order of their declaration, and later ones use earlier
    // ones: _isFirst picks the wrapper to keep in _mesh, and _object points to _shape.
    TouchedTriangle(btManifoldResult& result, const btCollisionObjectWrapper& mesh, int index, const Corners& corners)
        : _result(result),
          _isFirst(result.getBody0Internal() == mesh.getCollisionObject()),
          _mesh(_isFirst ? result.getBody0Wrap() : result.getBody1Wrap()),
          _shape(ToBullet(corners[0]), ToBullet(corners[1]), ToBullet(corners[2])),
          _object(&mesh, &_shape, mesh.getCollisionObject(), mesh.getWorldTransform(), 0, index) {
        _shape.setMargin(mesh.getCollisionShape()->getMargin());
        Name(&_object);
        if (_isFirst)
            result.setShapeIdentifiersA(0, index);
        else
            result.setShapeIdentifiersB(0, index);
    }
    // The result holds a pointer to _object inside this very object, so a copy would leave it
    // pointing at the wrong one.
    TouchedTriangle(const TouchedTriangle&) = delete;
    TouchedTriangle& operator=(const TouchedTriangle&) = delete;
    // Puts the mesh's own wrapper back; otherwise the result would point to an object that is
    // gone.
    ~TouchedTriangle() { Name(_mesh); }

private:
    void Name(const btCollisionObjectWrapper* object) {
        if (_isFirst)
            _result.setBody0Wrap(object);
        else
            _result.setBody1Wrap(object);
    }

    btManifoldResult& _result;
    bool _isFirst;
    const btCollisionObjectWrapper* _mesh;
    btTriangleShape _shape;
    btCollisionObjectWrapper _object;
};

}

btCollisionAlgorithm* CapsuleOnMesh::CreateFunc::CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                                          const btCollisionObjectWrapper* first,
                                                                          const btCollisionObjectWrapper* second) {
    void* memory = info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(CapsuleOnMesh));
    // Bullet may pass the pair in either order, while the constructor wants the capsule first.
    if (!IsCapsule(*first)) std::swap(first, second);
    return new (memory) CapsuleOnMesh(info, *first, *second);
}

// The manifold names the capsule first whatever the order of the pair. The contacts count on that:
// their points lie on the mesh, and their normals lead from it to the capsule.
CapsuleOnMesh::CapsuleOnMesh(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper& capsule,
                             const btCollisionObjectWrapper& mesh)
    : btCollisionAlgorithm(info),
      _manifold(m_dispatcher->getNewManifold(capsule.getCollisionObject(), mesh.getCollisionObject())) {}

CapsuleOnMesh::~CapsuleOnMesh() {
    m_dispatcher->releaseManifold(_manifold);
}

void CapsuleOnMesh::processCollision(const btCollisionObjectWrapper* first, const btCollisionObjectWrapper* second,
                                     const btDispatcherInfo&, btManifoldResult* result) {
    const bool isFirst = IsCapsule(*first);
    const btCollisionObjectWrapper& capsule = isFirst ? *first : *second;
    const btCollisionObjectWrapper& mesh = isFirst ? *second : *first;
    const auto& shape = *static_cast<const btCapsuleShape*>(capsule.getCollisionShape());
    const auto& grid = *static_cast<const TriangleGrid*>(mesh.getCollisionShape()->getUserPointer());
    const float radius = shape.getRadius() + mesh.getCollisionShape()->getMargin();
    // Must come before any contact is added, since this is where the result puts them.
    result->setPersistentManifold(_manifold);

    // In the mesh's own space.
    const btTransform& place = mesh.getWorldTransform();
    const btTransform own = place.inverseTimes(capsule.getWorldTransform());
    // Bullet's capsule stands along its Y axis, and its half height leaves out the caps: one 2
    // high with a radius of 0.5 has a middle line from -0.5 to 0.5.
    const btVector3 half = own.getBasis().getColumn(1) * shape.getHalfHeight();
    const Vector3 from = FromBullet(own.getOrigin() - half);
    const Vector3 to = FromBullet(own.getOrigin() + half);
    const float threshold = result->m_closestPointDistanceThreshold;
    Bounds box;
    box.Add(from);
    box.Add(to);
    box.Min -= Vector3::One() * (radius + threshold);
    box.Max += Vector3::One() * (radius + threshold);

    const float most = radius + std::max(_manifold->getContactBreakingThreshold(), threshold);
    grid.Visit(box, [&](int index) {
        const Corners corners = grid.Corners(index);
        const Touches touches(from, to, corners, most);
        if (touches.IsEmpty()) return;
        const TouchedTriangle triangle(*result, mesh, index, corners);
        for (const Touch& touch : touches)
            result->addContactPoint(place.getBasis() * ToBullet(touch.Normal), place * ToBullet(touch.Point),
                                    touch.Distance - radius);
    });
    // Also when no triangle was touched: it drops old contacts that have drifted apart.
    result->refreshContactPoints();
}

}
