#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/enum.h"
#include "engine/core/math.h"
#include "engine/stage/mesh.h"

namespace Engine {

class Texture;

enum class MaterialKind {
    Lit,          // light, shade, highlight
    Flat,         // its colour, whatever the light
    Transparent,  // lit, and blended by its alpha
    Ghost,        // flat, and blended by its alpha
    Additive      // adds its colour to what is behind: fire, lamps, shine
};
ENUM_NAMES(MaterialKind, Lit, Flat, Transparent, Ghost, Additive)

// How a surface looks. Everything can change at any moment; renderers that look the same are drawn together.
//
// Materials with a name are files under assets/materials/, each with any number of them:
//   <Materials>
//     <Material name="BeetleRed" main="#E4483B" second="white" gloss="0.4"/>
//   </Materials>
// Colours are "#RRGGBB[AA]", names of assets/models/palette.xml, or names of the theme.
class Material {
public:
    // Null when there is none of that name. Shared: copy it before you change it for one object only.
    static std::shared_ptr<Material> Load(std::string_view name);
    static std::shared_ptr<Material> Create(MaterialKind kind = MaterialKind::Lit, Color color = Color::White());
    std::shared_ptr<Material> Copy() const { return std::make_shared<Material>(*this); }

    // By the names that effects and animations use:
    //   _Color          tints everything; its alpha counts for blended kinds
    //   _ColorMain      tints what the light reaches
    //   _MidColor       tints what lies in the shade
    //   _SpecColor      the colour of highlights
    //   _EmissionColor  added, whatever the light
    //   _OutlineWidth   in hundredths of a unit, 0 for none
    //   _StencilComp    how images compare with the mask around them: 3 inside, 6 outside
    // Others raise an argument error.
    void SetColor(std::string_view property, Color color);
    void SetFloat(std::string_view property, float value);
    void SetInt(std::string_view property, int value) { SetFloat(property, float(value)); }
    Color GetColor(std::string_view property) const;
    float GetFloat(std::string_view property) const;
    int GetInt(std::string_view property) const { return int(GetFloat(property)); }

    void SetPaint(Paint paint, Color color) { Paints[std::size_t(paint)] = color; }

    std::string Name;
    MaterialKind Kind = MaterialKind::Lit;
    Color Tint = Color::White();
    Color LightTint = Color::White();
    Color ShadeTint = Color::White();
    Color Highlight = Color::White();
    Color Emission = Color::Black();
    Color OutlineColor = Color::Hex(0x1D2433FF);
    float OutlineWidth = 0.0f;
    float Gloss = 0.0f;  // 0..1, on top of what the faces bring
    float Waves = 0.0f;  // 0..1: water, on which they move and mirror the sky
    int StencilComp = 8;
    bool CastsShadow = true;
    bool IsTwoSided = false;
    // By Engine::Paint; the first one stays white. A model that nobody has painted is a red toy.
    std::array<Color, 8> Paints{Color::White(),         Color::Hex(0xE8483FFF), Color::Hex(0xFFF8ECFF),
                                Color::Hex(0x5C6578FF), Color::Hex(0xFFC93CFF), Color::Hex(0xC3CCD8FF),
                                Color::Hex(0xC3CCD8FF), Color::Hex(0x4A6A86FF)};
    std::shared_ptr<Texture> Picture;
    Vector2 PictureScale{1.0f, 1.0f};
    Vector2 PictureOffset;

private:
    friend struct StageAccess;
    // What can be drawn together has the same one. Worked out once a frame.
    mutable std::uint64_t _lookKey = 0;
    mutable std::int64_t _lookFrame = -1;
};

}
