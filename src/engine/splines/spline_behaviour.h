#pragma once

#include "engine/scene/object.h"
#include "engine/splines/spline.h"

namespace Engine {

enum class Space { Local, World };

// A spline of a template or scene, in its object's space:
//   <SplineBehaviour name="_road" isClosed="true" points="0 0 0; 10 0 5; 20 0 0"/>
class SplineBehaviour final : public Behaviour {
public:
    std::vector<SplinePoint> Points(Space space) const;
    void SetPoints(std::vector<SplinePoint> points, Space space);
    bool IsClosed() const { return _isClosed; }
    int SampleRate() const { return _sampleRate; }
    void SetSampleRate(int perSegment) { _sampleRate = perSegment; }

    // As it lies in the world at this moment: what was changed or moved before is in it.
    const Spline& Curve() const;
    SplineSample Evaluate(float percent) const { return Curve().Evaluate(percent); }
    float Length(float from = 0.0f, float to = 1.0f) const { return Curve().Length(from, to); }

private:
    void OnValueChanged() override { _isDirty = true; }

    VALUE(std::vector<SplinePoint>, _points);
    VALUE(bool, _isClosed, false);
    VALUE(int, _sampleRate, 10);  // samples for each segment between two points
    mutable Spline _curve;
    mutable bool _isDirty = true;
    mutable std::uint32_t _placeVersion = 0;
};

// Sits at a place of a spline.
class SplinePositioner : public Behaviour {
public:
    void SetSpline(SplineBehaviour* spline);
    SplineBehaviour* Spline() const { return _spline.Get(); }
    float Percent() const { return _percent; }
    void SetPercent(float percent);

protected:
    void OnEnable() override { Place(); }
    void Place();

private:
    OPTIONAL_FIELD(SplineBehaviour, _spline);
    VALUE(float, _percent, 0.0f);
    VALUE(Vector3, _placeOffset);   // to the right, up and forward from the curve
    VALUE(bool, _isTurning, true);  // looks along the curve
};

// Travels along a spline, frame by frame: round and round a closed one, to the end of an open one.
class SplineFollower final : public SplinePositioner {
public:
    float Speed() const { return _speed; }
    void SetSpeed(float unitsPerSecond) { _speed = unitsPerSecond; }

private:
    void OnStep() override;
    VALUE(float, _speed, 1.0f);
};

// Keeps the place on a spline that is nearest to something that moves, and stands there itself.
class SplineProjector : public Behaviour {
public:
    void SetSpline(SplineBehaviour* spline) { _spline.Set(spline); }
    void SetTarget(SceneObject* target) { _target.Set(target); }
    SceneObject* Target() const { return _target.Get(); }
    float Percent() const { return _percent; }
    // Where the next search begins.
    void SetPercent(float percent) { _percent = percent; }
    // Looks around the last percent and gives the new one. Nothing calls this by itself.
    float Project();

private:
    OPTIONAL_FIELD(SplineBehaviour, _spline);
    OPTIONAL_FIELD(SceneObject, _target);
    VALUE(float, _percent, 0.0f);
};

}
