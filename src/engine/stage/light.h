#pragma once

#include "engine/scene/behaviour.h"

// The light of the 3D world. Of each kind the last one that was enabled counts; without any there is a friendly noon.
// Models inside screens have a light of their own, the same in every screen.
namespace Engine {

// The sun: shines along its object's forward axis and throws crisp shadows.
class DirectionalLight : public Behaviour {
public:
    // For the whole game; slow devices go without.
    static void SetShadowsEnabled(bool enabled);
    static bool ShadowsEnabled();

    VALUE(Color, _color, Color::Hex(0xFFF6E0FF));
    VALUE(float, _intensity, 1.0f);
    VALUE(bool, _shadows, true);
    VALUE(float, _shadowStrength, 0.75f);  // 0..1, how much of the sun they take away
    VALUE(float, _shadowDistance, 70.0f);  // from the camera; the less, the sharper they are

private:
    void OnEnable() override;
    void OnDisable() override;
};

// What reaches the shade: from above, and thrown back by the ground.
class Ambient : public Behaviour {
public:
    VALUE(Color, _sky, Color::Hex(0x808BA3FF));
    VALUE(Color, _ground, Color::Hex(0x6F6A70FF));

private:
    void OnEnable() override;
    void OnDisable() override;
};

// The background, from the horizon up and down, and the colour that things far away fade to.
class Sky : public Behaviour {
public:
    VALUE(Color, _top, Color::Hex(0x5CB3EEFF));
    VALUE(Color, _horizon, Color::Hex(0xD3EEF8FF));
    VALUE(Color, _bottom, Color::Hex(0xD3EEF8FF));
    VALUE(float, _stars, 0.0f);  // 0..1, how brightly they shine

private:
    void OnEnable() override;
    void OnDisable() override;
};

// Fades what is far away into the horizon.
class Fog : public Behaviour {
public:
    VALUE(float, _start, 60.0f);
    VALUE(float, _end, 320.0f);
    VALUE(float, _strength, 0.9f);  // 0..1, at the end

private:
    void OnEnable() override;
    void OnDisable() override;
};

}
