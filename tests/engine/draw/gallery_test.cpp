/*
 * Draws one page of test pictures with the 2D renderer and checks it at three window sizes.
 * AddGallery fills a DrawList in canvas units, from the background up to the text panel;
 * DrawGallery makes a target of the wanted width, clears it, lets Renderer2D draw the list there
 * and captures the pixels. The first test saves the pictures and measures contrast in five bands,
 * the second draws twice over different atlas memory and compares. State set on the list, such as
 * transform, look, masks and clip, lasts until it is reset, so each group has to put it back.
 */
#include <gtest/gtest.h>

#include "engine/draw/frame_output.h"
#include "engine/draw/picture_atlas.h"
#include "engine/draw/renderer_2d.h"
#include "support/picture.h"

// Pictures for the eye: type, shapes, fills and masks at three window sizes.
namespace Engine {
namespace {

// All positions below are in these units, with y growing upwards: the type stands near 2240 and
// the text panel near 100.
constexpr Vector2 Canvas{1125.0f, 2436.0f};

// Canvas and view both cover the whole target, so nothing is left free at the sides. That holds
// only while the height follows the canvas's proportions, which DrawGallery sees to. The scale
// comes from the width alone: 375 / 1125 gives a third of a pixel per unit.
std::shared_ptr<const FrameOutput> MakeOutput(int width, int height) {
    RenderTargetSettings settings;
    settings.Width = width;
    settings.Height = height;
    auto output = std::make_shared<FrameOutput>();
    output->Target = std::make_shared<RenderTarget>(settings);
    output->Canvas = output->View = output->Target->Area();
    output->PixelsPerUnit = float(width) / Canvas.X;
    return output;
}

SpritePtr Coin() {
    return Sprites::Parse("coin", R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96">
        <circle cx="48" cy="48" r="46" fill="#E89A1C"/><circle cx="48" cy="45" r="43" fill="#FFC53D"/>
        <circle cx="48" cy="45" r="31" fill="#F5AE25"/>
        <path d="M48 24l7 14 15 2-11 11 3 15-14-7-14 7 3-15-11-11 15-2z" fill="#FFF1C2"/></svg>)");
}

// The borders keep the round corners out of the stretched middle. A radius of 40 fits within 44,
// and 54 suits the bottom, where the lower corners of the upper rectangle begin at 116 - 40 = 76,
// which is 130 - 76 = 54 above the edge.
SpritePtr Button() {
    return Sprites::Parse("button", R"(<svg xmlns="http://www.w3.org/2000/svg" width="120" height="130"
        data-border="44 44 44 54"><rect y="10" width="120" height="120" rx="40" fill="#1E8E3E"/>
        <rect width="120" height="116" rx="40" fill="#34C759"/>
        <rect x="10" y="8" width="100" height="40" rx="30" fill="#fff" fill-opacity=".22"/></svg>)");
}

// The two lighter squares stand on a diagonal, so tiles laid side by side join into one unbroken
// chessboard.
SpritePtr Checks() {
    return Sprites::Parse("checks", R"(<svg xmlns="http://www.w3.org/2000/svg" width="60" height="60">
        <rect width="60" height="60" fill="#22335C"/><rect width="30" height="30" fill="#2D4275"/>
        <rect x="30" y="30" width="30" height="30" fill="#2D4275"/></svg>)");
}

TextLayoutPtr Line(std::string_view text, float size, FontWeight weight = FontWeight::Bold) {
    TextSettings settings;
    settings.Size = size;
    settings.Weight = weight;
    return LayOutText(text, settings);
}

void AddType(DrawList& list) {
    float y = 2240.0f;
    // Captures y by reference: every line moves it down by its own height plus 8 units, so
    // changing the size of one line shifts all those after it.
    const auto add = [&](std::string_view text, float size, FontWeight weight, const TextLook& look) {
        const TextLayoutPtr line = Line(text, size, weight);
        list.AddText(line, {60.0f, y}, look);
        y -= line->Box().Y + 8.0f;
    };
    add("GRAND PRIX", 140, FontWeight::ExtraBold,
        {.Colors = CornerColors::Vertical(Color::Hex(0xFFF3B0FF), Color::Hex(0xFF9F1CFF)),
         .OutlineWidth = 10,
         .OutlineColor = Color::Hex(0x4A1D00FF),
         .ShadowColor = Color::Hex(0x00000088),
         .ShadowOffset = {0, -10},
         .ShadowSoftness = 12});
    add("Гонка начинается", 84, FontWeight::ExtraBold,
        {.Colors = Color::White(),
         .ShadowColor = Color::Hex(0x00000080),
         .ShadowOffset = {0, -5},
         .ShadowSoftness = 8});
    add("Upgrade your car to level 12", 56, FontWeight::Bold, {.Colors = Color::White()});
    add("Every surface needs another pilot skill: train them all.", 38, FontWeight::SemiBold,
        {.Colors = Color::Hex(0xB9C6E8FF)});
    add("Small print: 3 of 5 checkpoints, 1 204 copies, ÄÖÜß éèç АВТОМОБИЛЬ", 28, FontWeight::Medium,
        {.Colors = Color::Hex(0xB9C6E8FF)});
}

void AddShapes(DrawList& list) {
    const Color blue = Color::Hex(0x3D7BFFFF);
    // The soft shadow lies 20 units lower than the shape that follows and is added first, so the
    // shape covers all of it but the edge.
    list.AddShape({60, 1560, 300, 180}, {.Colors = Color::Hex(0x00000070), .Radius = 48, .Softness = 50});
    list.AddShape({60, 1580, 300, 180},
                  {.Colors = CornerColors::Vertical(Color::Hex(0x5B93FFFF), Color::Hex(0x2C5FE0FF)), .Radius = 48});
    list.AddShape({400, 1580, 300, 180}, {.Colors = Color::White(), .Radius = 48, .Border = 10});
    // A radius of half the side, 90 of 180, makes a full circle.
    list.AddShape({740, 1580, 180, 180}, {.Colors = blue, .Radius = 90});
    list.AddShape({960, 1580, 100, 180}, {.Colors = {Color::Hex(0xFF3B30FF), Color::Hex(0xFFCC00FF),
                                                     Color::Hex(0xAF52DEFF), Color::Hex(0x34C759FF)}});
    // Turns the squares by 0 to 45 degrees while their radius grows from 0 to 50. The last one,
    // with a radius of half its side, is a circle.
    for (int i = 0; i < 6; ++i) {
        const float angle = float(i) * 9.0f * DegToRad;
        list.SetTransform({{std::cos(angle), std::sin(angle)},
                           {-std::sin(angle), std::cos(angle)},
                           {130.0f + float(i) * 170.0f, 1470.0f}});
        // The rectangle is centred on the origin, so it turns about its own middle; the third
        // column of the transform then moves it into the row.
        list.AddShape({-50, -50, 100, 100}, {.Colors = blue, .Radius = float(i) * 10.0f});
    }
    // Without this the sprites and masks that follow would be turned and moved like the last
    // square.
    list.SetTransform({});
}

void AddSprites(DrawList& list) {
    const SpritePtr coin = Coin();
    float x = 60;
    for (const float size : {40.0f, 64.0f, 96.0f, 160.0f}) {
        list.AddSprite(coin, {x, 1220, size, size});
        // The steps are 60, 84, 116 and 180 units, so x goes from 60 to 500, where the grey coin
        // is put.
        x += size + 20;
    }
    list.SetLook({.Gray = 1.0f});
    list.AddSprite(coin, {x, 1220, 96, 96});
    // This look does not name Gray, which therefore falls back to its default for the button.
    list.SetLook({.ShineAt = 0.5f, .ShineStrength = 0.7f, .ShineWidth = 0.4f});
    list.AddSprite(Button(), {580, 1220, 480, 150}, {.Mode = SpriteMode::Sliced});
    // The label is added after the reset, so that the shine does not run over the letters.
    list.SetLook({});
    list.AddText(Line("RACE", 72, FontWeight::ExtraBold), {720, 1252}, {.Colors = Color::White()});

    // Both arrays are read with the same index: the third coin is filled from the left to 0.4. A
    // new fill needs an amount and a higher loop limit, too.
    const FillMode fills[] = {FillMode::Clockwise, FillMode::CounterClockwise, FillMode::FromLeft, FillMode::FromTop};
    const float amounts[] = {0.2f, 0.62f, 0.4f, 0.7f};
    for (int i = 0; i < 4; ++i) {
        const Rect area{60.0f + float(i) * 130.0f, 1080, 110, 110};
        // The dark disc lies under the coin and shows the part that the fill leaves out.
        list.AddShape(area, {.Colors = Color::Hex(0x22335CFF), .Radius = 55});
        list.AddSprite(coin, area, {.Fill = fills[i], .FillAmount = amounts[i]});
    }
    list.AddShape({600, 1110, 460, 50}, {.Colors = Color::Hex(0x0D1730FF), .Radius = 25});
    // The same rectangle again, filled to 0.63: about 290 of its 460 units turn green.
    list.AddShape({600, 1110, 460, 50},
                  {.Colors = Color::Hex(0x34C759FF), .Radius = 25, .Fill = FillMode::FromLeft, .FillAmount = 0.63f});
}

void AddMasks(DrawList& list) {
    const SpritePtr checks = Checks();
    list.AddSprite(checks, {60, 760, 480, 260}, {.Mode = SpriteMode::Tiled});
    // Shapes added between BeginMask and ShowMasked form the mask; what comes after ShowMasked is
    // seen through it. Here a circle cuts the orange out of a rectangle as large as the checks.
    list.BeginMask();
    list.AddShape({80, 780, 220, 220}, {.Colors = Color::White(), .Radius = 110});
    list.ShowMasked();
    list.AddShape({60, 760, 480, 260}, {.Colors = Color::Hex(0xFF9F1CFF)});
    // Begun while the first mask still holds, so the blue is limited by both: at most x from 190
    // to 300 and y from 780 to 960, where circle and rounded square overlap.
    list.BeginMask();
    list.AddShape({190, 760, 200, 200}, {.Colors = Color::White(), .Radius = 60});
    list.ShowMasked();
    list.AddShape({60, 760, 480, 260}, {.Colors = Color::Hex(0x3D7BFFFF)});
    list.SetMaskInverted(true);
    list.AddShape({60, 880, 480, 30}, {.Colors = Color::White()});
    // One end for each of the two masks that are open. With one too few, everything drawn later
    // would still be masked.
    list.EndMask();
    list.EndMask();

    list.BeginMask();
    list.AddShape({690, 800, 260, 180}, {.Colors = Color::White(), .Radius = 50});
    list.ShowMasked();
    // Inverted, the mask lets through what lies outside its shape: the dark sheet covers the
    // checkless right half and leaves a rounded window of 260 by 180.
    list.SetMaskInverted(true);
    list.AddShape({580, 760, 480, 260}, {.Colors = Color::Hex(0x000000B0)});
    list.EndMask();

    // The row of shapes is larger than the clip on three sides: the first loses 30 units at the
    // left, the last 50 at the right and all of them 20 at the bottom.
    list.BeginClip({60, 640, 480, 90});
    for (int i = 0; i < 5; ++i)
        list.AddShape({30.0f + float(i) * 115.0f, 620, 100, 100}, {.Colors = Color::Hex(0xAF52DEFF), .Radius = 30});
    list.EndClip();
    list.AddText(Line("Clipped at its edges", 40), {600, 660}, {.Colors = Color::White()});
}

void AddGallery(DrawList& list) {
    // Comes first, because later entries are painted over earlier ones; it would hide whatever was
    // added before it.
    list.AddShape({0, 0, Canvas.X, Canvas.Y},
                  {.Colors = CornerColors::Vertical(Color::Hex(0x27407AFF), Color::Hex(0x111B38FF))});
    AddType(list);
    AddShapes(list);
    AddSprites(list);
    AddMasks(list);
    list.AddShape({120, 100, 880, 440}, {.Colors = Color::Hex(0xFFFFFF60), .Radius = 60, .Border = 4});
    TextSettings settings;
    settings.Size = 52;
    // The box lies inside the frame of 880 by 440 with 40 units free at the sides and 20 above and
    // below. Its width of 800 is what makes the text wrap.
    settings.Box = {800, 400};
    settings.Align = TextAlign::Center;
    list.AddText(LayOutText("A <color=#FFC53D>golden</color> word in a text that wraps over "
                            "<size=80><b>several</b></size> lines and stays in the middle.",
                            settings),
                 {160, 120}, {.Colors = Color::White()});
}

Picture DrawGallery(int width) {
    DrawList list;
    AddGallery(list);
    Renderer2D renderer;
    // Holds only a pointer, so the list has to live until Draw has returned.
    const PlacedList placed[] = {{&list}};
    // Keeps the canvas's proportions: 375 gives 812, 563 gives 1219 (rounded from 1219.08) and
    // 1125 gives 2436.
    const auto output = MakeOutput(width, int(std::lround(float(width) * Canvas.Y / Canvas.X)));
    Device::SetTarget(*output->Target);
    Device::Clear(Color::Black());
    renderer.Draw(*output, placed);
    return Capture(*output->Target);
}

TEST(Gallery, LooksRightAtThreeWindowSizes) {
    // The scales are a third, about a half and one pixel per unit. The bands are parts of the
    // height: 0.9 begins at 2192 units, among the type, and 0.5 at 1218, at the row of coins. An
    // empty band would have too little contrast.
    for (const int width : {375, 563, 1125}) {
        const Picture picture = DrawGallery(width);
        SavePicture(picture, "gallery_" + std::to_string(width));
        // Type, shapes, sprites and masks are all there.
        for (const float y : {0.9f, 0.62f, 0.5f, 0.35f, 0.1f})
            EXPECT_GT(Contrast(picture, {0, y, 1, 0.04f}), 0.3f) << y;
    }
}

// A page of the atlas begins with whatever was in the card's memory before.
TEST(Gallery, ShowsNothingOfWhatLiesBesideAPictureInTheAtlas) {
    constexpr int size = PictureAtlas::PageSize;
    const auto drawOver = [](std::uint32_t before) {
        // Cleared first, so that the pictures are placed and drawn anew over the written memory
        // instead of being found from the run before.
        PictureAtlas::Get().Clear();
        // The cast makes the product a std::size_t instead of an int.
        const std::vector<std::uint32_t> memory(std::size_t(size) * size, before);
        std::const_pointer_cast<Texture>(PictureAtlas::Get().Pages())->Write({0, 0, size, size}, memory.data());
        return DrawGallery(563).Pixels;
    };
    // Zero against opaque green: a sample that reaches beyond its picture would differ between the
    // two. Comparing inside EXPECT_TRUE keeps the pixels out of a failure's message.
    EXPECT_TRUE(drawOver(0) == drawOver(0xFF00FF00u));
}

}
}
