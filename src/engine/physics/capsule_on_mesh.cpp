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
};

using Corners = std::array<Vector3, 3>;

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
    const float turned = lineSquare * edgeSquare - along * along;
    float onLine = turned > 0.0f ? Clamp01((along * edgeWay - lineWay * edgeSquare) / turned) : 0.0f;
    float onEdge = edgeSquare > 0.0f ? (along * onLine + edgeWay) / edgeSquare : 0.0f;
    if (onEdge < 0.0f || onEdge > 1.0f) {
        onEdge = Clamp01(onEdge);
        onLine = lineSquare > 0.0f ? Clamp01((along * onEdge - lineWay) / lineSquare) : 0.0f;
    }
    return {from + line * onLine, edgeFrom + edge * onEdge};
}

}

btCollisionAlgorithm* CapsuleOnMesh::CreateFunc::CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                                          const btCollisionObjectWrapper* first,
                                                                          const btCollisionObjectWrapper* second) {
    void* memory = info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(CapsuleOnMesh));
    if (!IsCapsule(*first)) std::swap(first, second);
    return new (memory) CapsuleOnMesh(info, *first, *second);
}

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
    const float margin = mesh.getCollisionShape()->getMargin();
    const float radius = shape.getRadius() + margin;
    result->setPersistentManifold(_manifold);

    // In the mesh's own space.
    const btTransform& place = mesh.getWorldTransform();
    const btTransform own = place.inverseTimes(capsule.getWorldTransform());
    const btVector3 half = own.getBasis().getColumn(1) * shape.getHalfHeight();
    const Vector3 from = FromBullet(own.getOrigin() - half);
    const Vector3 to = FromBullet(own.getOrigin() + half);
    Bounds box;
    box.Add(from);
    box.Add(to);
    const float reach = radius + result->m_closestPointDistanceThreshold;
    box.Min -= Vector3::One() * reach;
    box.Max += Vector3::One() * reach;

    grid.Visit(box, [&](int triangle) {
        const Corners corners = grid.Corners(triangle);
        const Vector3 up = Cross(corners[1] - corners[0], corners[2] - corners[0]).Normalized();
        const float most = radius + std::max(_manifold->getContactBreakingThreshold(), reach - radius);
        const float fromHeight = Dot(from - corners[0], up);
        const float toHeight = Dot(to - corners[0], up);
        if (std::min(fromHeight, toHeight) > most || std::max(fromHeight, toHeight) < -most) return;

        btTriangleShape face(ToBullet(corners[0]), ToBullet(corners[1]), ToBullet(corners[2]));
        face.setMargin(margin);
        const btCollisionObjectWrapper faceObject(&mesh, &face, mesh.getCollisionObject(), place, 0, triangle);
        const bool isMeshFirst = result->getBody0Internal() == mesh.getCollisionObject();
        const btCollisionObjectWrapper* before = isMeshFirst ? result->getBody0Wrap() : result->getBody1Wrap();
        if (isMeshFirst) {
            result->setBody0Wrap(&faceObject);
            result->setShapeIdentifiersA(0, triangle);
        } else {
            result->setBody1Wrap(&faceObject);
            result->setShapeIdentifiersB(0, triangle);
        }
        const auto touch = [&](Vector3 point, Vector3 normal, float distance) {
            if (distance <= most)
                result->addContactPoint(place.getBasis() * ToBullet(normal), place * ToBullet(point),
                                        distance - radius);
        };
        // One that lies across the face is on the side where most of it is.
        const Vector3 normal = fromHeight + toHeight >= 0.0f ? up : -up;
        Closest nearest;
        float nearestSquare = std::numeric_limits<float>::max();
        const auto tryNearest = [&](const Closest& at) {
            const float square = (at.OnCapsule - at.OnTriangle).SqrLength();
            if (square >= nearestSquare) return;
            nearestSquare = square;
            nearest = at;
        };
        int insideCount = 0;
        for (const Vector3 end : {from, to}) {
            const Closest at = ClosestTo(end, corners);
            if (at.IsInside) {
                touch(at.OnTriangle, normal, Dot(end - at.OnTriangle, normal));
                ++insideCount;
            }
            tryNearest(at);
        }
        if (insideCount < 2) {
            for (std::size_t i = 0; i < 3; ++i)
                tryNearest(ClosestBetween(from, to, corners[i], corners[(i + 1) % 3]));
            const float distance = std::sqrt(nearestSquare);
            if (!nearest.IsInside)
                touch(nearest.OnTriangle,
                      distance > 1e-5f ? (nearest.OnCapsule - nearest.OnTriangle) / distance : normal, distance);
        }
        if (isMeshFirst)
            result->setBody0Wrap(before);
        else
            result->setBody1Wrap(before);
    });
    result->refreshContactPoints();
}

}
