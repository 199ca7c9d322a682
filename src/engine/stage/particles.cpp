/*
 * Runs an effect of many short-lived pieces: starts them with random values, moves and ages them,
 * and works out a matrix for each. OnEnable decides whether pieces live in the object's space or
 * in the world, and Start, Advance and PlaceOf all follow that choice. Play and Emit start pieces
 * at once, while Advance first moves those in flight and then adds new ones by the rate. The
 * object's last two positions are kept, so that new pieces can be spread along its way and inherit
 * its speed.
 */
#include "engine/stage/particles.h"

#include "engine/core/error.h"
#include "engine/core/random.h"
#include "engine/stage/model_text.h"
#include "engine/stage/stage_system.h"

namespace Engine {

BEHAVIOUR(Particles)

Particles::Particles() = default;

void Particles::OnEnable() {
    StageSystem::Current().Effects.Add(*this);
    // Inside a screen pieces would lose their place when it scrolls.
    _isLocal = _staysWithObject || StageSystem::ScreenOf(Object()) != nullptr;
    // Both positions are the same at first, so no piece is spread along a way from where the
    // object stood before.
    _lastPosition = _position = Object().Position();
    Clear();
    _isPlaying = false;
    if (_playsOnEnable) Play();
}

void Particles::OnDisable() {
    StageSystem::Current().Effects.Remove(*this);
    _isPlaying = false;
    Clear();
}

// Looks up the colour names at the first start after a value has changed. A colour given by
// SetColor stays in force, whatever the names say.
void Particles::Resolve() {
    if (!std::exchange(_isStale, false) || _hasOwnColor) return;
    _startColors.clear();
    for (const std::string& name : _colors.Get()) {
        Color color;
        if (!Modelling::FindColor(name, color)) throw FormatException("There is no colour " + name + ".");
        _startColors.push_back(color);
    }
}

// The choice is kept in the field that SetMaterial fills, so a material set there goes first.
// Setting null makes the next call choose anew.
const std::shared_ptr<Material>& Particles::ShownMaterial() {
    if (_shownMaterial) return _shownMaterial;
    if (!_material->empty()) {
        _shownMaterial = Material::Load(_material.Get());
        if (!_shownMaterial) throw ArgumentException("There is no material " + _material.Get() + ".", "material");
        return _shownMaterial;
    }
    static const auto make = [](MaterialKind kind, bool isTwoSided) {
        const std::shared_ptr<Material> material = Material::Create(kind);
        material->CastsShadow = false;
        material->IsTwoSided = isTwoSided;
        return material;
    };
    // These three are shared by all effects without a material of their own; a change to one shows
    // in all of them.
    static const std::shared_ptr<Material> solid = make(MaterialKind::Lit, true);
    static const std::shared_ptr<Material> flat = make(MaterialKind::Flat, true);
    static const std::shared_ptr<Material> glow = make(MaterialKind::Additive, true);
    if (_shape == ParticleShape::Glow) return _shownMaterial = glow;
    return _shownMaterial =
               _shape == ParticleShape::Spark || _shape == ParticleShape::Star || _shape == ParticleShape::Disc ? flat
                                                                                                                : solid;
}

void Particles::Play() {
    if (_isPlaying || !IsActiveAndEnabled()) return;
    _isPlaying = true;
    _time = 0.0f;
    _due = 0.0f;
    Emit(_burst);
}

void Particles::Stop() {
    _isPlaying = false;
}

void Particles::Clear() {
    _pieces.clear();
}

void Particles::Restart() {
    Clear();
    // Play returns at once while this is set.
    _isPlaying = false;
    Play();
}

void Particles::Emit(int count) {
    if (!IsActiveAndEnabled()) return;
    // The object may have moved since the last Advance.
    FindPlace();
    for (int i = 0; i < count; ++i)
        Start(1.0f);
}

void Particles::FindPlace() {
    const Matrix4& place = Object().ToWorld();
    _position = place.Translation();
    _rotation = place.Rotation();
    // Only the Y scale counts, so sizes and speeds stay even under an uneven scale.
    _scale = place.LossyScale().Y;
}

void Particles::SetColor(Color color) {
    _hasOwnColor = true;
    _startColors = {color};
}

void Particles::SetMaterial(std::shared_ptr<Material> material) {
    _shownMaterial = std::move(material);
}

void Particles::Start(float share) {
    Resolve();
    // Pieces above the limit are dropped, not put off until there is room.
    if (int(_pieces.size()) >= _limit) return;
    const auto between = [](Vector2 range) { return SharedRandom::Between(range.X, range.Y); };
    Piece piece;
    const Vector3 area = _area.Get() * 0.5f;
    const Vector3 offset{between({-area.X, area.X}), between({-area.Y, area.Y}), between({-area.Z, area.Z})};
    // Evenly over the cap of a ball.
    const float cosine = SharedRandom::Between(std::cos(Clamp(_spread, 0.0f, 180.0f) * DegToRad), 1.0f);
    const float sine = std::sqrt(std::max(0.0f, 1.0f - cosine * cosine));
    const float around = SharedRandom::Between(0.0f, 2.0f * Pi);
    const Vector3 direction{std::cos(around) * sine, std::sin(around) * sine, cosine};
    piece.Position = offset;
    piece.Velocity = direction * between(_speed);
    piece.Rotation = SharedRandom::Rotation();
    piece.SpinAxis = SharedRandom::InUnitSphere().Normalized();
    piece.Spin = between(_spin);
    // PlaceOf divides by the life, so it must not be zero.
    piece.Life = std::max(between(_life), 0.01f);
    piece.Size = between(_sizes);
    if (!_startColors.empty())
        piece.Color = _startColors[std::size_t(SharedRandom::Between(0, int(_startColors.size())))];
    if (!_isLocal) {
        piece.Position = LerpUnclamped(_lastPosition, _position, share) + _rotation * (offset * _scale);
        piece.Velocity = _rotation * (piece.Velocity * _scale);
        piece.Size *= _scale;
        // Way divided by time is the object's speed. There is none before the first Advance or in
        // a step of zero seconds.
        if (_frameSeconds > 0.0f) piece.Velocity += (_position - _lastPosition) * (_inheritance / _frameSeconds);
    }
    _pieces.push_back(piece);
}

void Particles::Advance() {
    // At rest only what pieces take along has to be known: the object's speed.
    if (!IsVisible() && _inheritance == 0.0f) return;
    // In real time a stall of two seconds counts as 0.1, so pieces don't leap.
    const float seconds = _unscaled ? std::min(Time::UnscaledDelta(), 0.1f) : Time::Delta();
    _frameSeconds = seconds;
    _lastPosition = std::exchange(_position, Object().Position());
    if (!IsVisible()) return;
    if (_isLocal) FindPlace();
    // The power makes the loss independent of the frame rate: with a drag of 0.5, two steps of
    // half a second keep 0.707 each, together one half.
    const float drag = std::pow(std::max(0.0f, 1.0f - _drag), seconds);
    // The force is given in the world, so for local pieces it is turned into the object's space.
    const Vector3 push = (_isLocal ? _rotation.Inverse() * _force.Get() : _force.Get()) * seconds;
    std::erase_if(_pieces, [&](Piece& piece) {
        piece.Age += seconds;
        if (piece.Age >= piece.Life) return true;
        piece.Velocity = piece.Velocity * drag + push;
        piece.Position += piece.Velocity * seconds;
        if (piece.Spin != 0.0f)
            piece.Rotation = Quaternion::AngleAxis(piece.Spin * seconds, piece.SpinAxis) * piece.Rotation;
        return false;
    });
    if (!_isPlaying) return;
    _time += seconds;
    // The fraction is carried over: 20 a second at 60 frames adds a third each frame, about one
    // piece every third frame.
    _due += _rate * seconds;
    const int count = int(_due);
    _due -= float(count);
    if (count > 0) FindPlace();
    for (int i = 0; i < count; ++i)
        Start((float(i) + 1.0f) / float(count));
    if (_loops || _time < _duration) return;
    _isPlaying = false;
}

Matrix4 Particles::PlaceOf(const Piece& piece, const Quaternion& toCamera) const {
    const float share = piece.Age / piece.Life;
    const Vector3 growth = _growth;
    // The middle value is reached after a fifth of its life.
    const float size = piece.Size * (share < 0.2f ? LerpUnclamped(growth.X, growth.Y, share / 0.2f)
                                                  : LerpUnclamped(growth.Y, growth.Z, (share - 0.2f) / 0.8f));
    Quaternion rotation = piece.Rotation;
    Vector3 scale = Vector3::One() * size;
    if (_shape == ParticleShape::Spark) {
        rotation = Quaternion::LookRotation(piece.Velocity);
        // The stretch is relative to the size: at size 0.3 and speed 10 the streak is twice as
        // long.
        scale.Z *= 1.0f + piece.Velocity.Length() * 0.15f / std::max(piece.Size, 0.01f) * 0.2f;
    } else if (_shape == ParticleShape::Star || _shape == ParticleShape::Disc || _shape == ParticleShape::Glow) {
        // The random axis also serves as a starting angle between -180 and 180 degrees, so pieces
        // don't all begin alike.
        const float turn = piece.Spin * piece.Age + piece.SpinAxis.X * 180.0f;
        const Quaternion facing = toCamera * Quaternion::Euler({0.0f, 0.0f, turn});
        // Takes out the object's rotation, which the last line puts back in.
        rotation = _isLocal ? _rotation.Inverse() * facing : facing;
    }
    const Matrix4 place = Matrix4::Place(piece.Position, rotation, scale);
    return _isLocal ? Object().ToWorld() * place : place;
}

}
