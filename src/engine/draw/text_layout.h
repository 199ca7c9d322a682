#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/enum.h"
#include "engine/core/math.h"

// Lines of type: measured and placed without drawing, and without a device. DrawList::AddText draws them.
//
// Texts are rich unless they are literal. Tags, in any case and in any nesting: <b>, <size=36>, <size=150%>,
// <color=red>, <color="red">, <color=#98FF67>, <uppercase>, <sprite=2> (an icon of SetTextSprites; -1 is none) and
// <br>. What isn't a tag stays as it stands.
namespace Engine {

enum class FontWeight { Light = 300, Regular = 400, Medium = 500, SemiBold = 600, Bold = 700, ExtraBold = 800 };
ENUM_NAMES(FontWeight, Light, Regular, Medium, SemiBold, Bold, ExtraBold)
enum class TextAlign { Left, Center, Right };
ENUM_NAMES(TextAlign, Left, Center, Right)
enum class TextAnchor { Top, Middle, Bottom };
ENUM_NAMES(TextAnchor, Top, Middle, Bottom)
// What happens to a text that is too long for its box.
enum class TextOverflow { Show, Ellipsis };
ENUM_NAMES(TextOverflow, Show, Ellipsis)

struct TextSettings {
    FontWeight Weight = FontWeight::Bold;
    float Size = 48.0f;         // canvas units; capitals are 0.72 of it
    float SmallestSize = 0.0f;  // above 0: takes the largest size from here to Size with which the text fits its box
    Vector2 Box;                // 0 is endless; the text then has a box of its own size on that axis
    bool Wraps = true;          // at the box's width
    TextAlign Align = TextAlign::Left;
    TextAnchor Anchor = TextAnchor::Middle;
    TextOverflow Overflow = TextOverflow::Show;
    float LineHeight = 1.2f;     // in sizes
    float LetterSpacing = 0.0f;  // in sizes
    float WordSpacing = 0.0f;    // what blanks have more, in sizes
    bool IsLiteral = false;      // for what players typed
    bool IsUpperCase = false;
    bool HasEvenDigits = false;  // all digits are equally wide, so that counters don't tremble

    bool operator==(const TextSettings&) const = default;
};

// Never changes, so widgets and draw lists can share it. Positions are canvas units from the bottom left corner of its
// box.
class TextLayout {
public:
    virtual ~TextLayout() = default;
    virtual Vector2 Box() const = 0;
    virtual Rect Bounds() const = 0;  // of the lines inside the box
    virtual float FontSize() const = 0;
    virtual int LineCount() const = 0;
    virtual bool Fits() const = 0;
    // For text fields: letters of the shown text, without tags. The caret stands before that letter, on its line.
    virtual Rect CaretAt(int letter) const = 0;  // without width
    virtual int LetterAt(Vector2 position) const = 0;
};
using TextLayoutPtr = std::shared_ptr<const TextLayout>;

TextLayoutPtr LayOutText(std::string_view text, const TextSettings& settings);

// The icons behind <sprite=0>, <sprite=1> and so on, by sprite name. The theme sets them.
void SetTextSprites(std::vector<std::string> names);
// Named colours besides the common ones. The theme sets them.
void SetTextColors(std::vector<std::pair<std::string, Color>> colors);

}
