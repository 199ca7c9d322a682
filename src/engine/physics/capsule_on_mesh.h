#pragma once

#include <btBulletCollisionCommon.h>

// Inside of the physics folder only.
namespace Engine {

// Where a capsule touches a mesh of triangles, worked out exactly. Bullet itself would search for it, triangle by
// triangle, and cars do nothing but slide over roads.
class CapsuleOnMesh final : public btCollisionAlgorithm {
public:
    struct CreateFunc final : btCollisionAlgorithmCreateFunc {
        btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                       const btCollisionObjectWrapper* first,
                                                       const btCollisionObjectWrapper* second) override;
    };

    CapsuleOnMesh(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper& capsule,
                  const btCollisionObjectWrapper& mesh);
    ~CapsuleOnMesh() override;

    void processCollision(const btCollisionObjectWrapper* first, const btCollisionObjectWrapper* second,
                          const btDispatcherInfo& info, btManifoldResult* result) override;
    btScalar calculateTimeOfImpact(btCollisionObject*, btCollisionObject*, const btDispatcherInfo&,
                                   btManifoldResult*) override {
        return 1.0f;  // nothing here moves that fast
    }
    void getAllContactManifolds(btManifoldArray& manifolds) override { manifolds.push_back(_manifold); }

private:
    btPersistentManifold* _manifold;
};

}
