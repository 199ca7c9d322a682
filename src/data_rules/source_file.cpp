/*
 * Splits the JSON that designers write into named pieces, each with the file and line where it
 * begins, and leaves the decoding of values to others. The text first has its // comments blanked
 * out, then a Scanner walks over it once from front to back and counts lines as it goes. Nested
 * objects stay as text and can be passed to ReadSourceObject later, which goes on from the line
 * kept in their Place.
 */
#include "data_rules/source_file.h"

#include <algorithm>

#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/json.h"

namespace Tavren::Data {

namespace {

constexpr std::string_view Blanks = " \t\r\n";

bool IsOneOf(char letter, std::string_view letters) {
    return letters.find(letter) != std::string_view::npos;
}

// Blanks in place of comments, so that lines keep their numbers.
std::string WithoutComments(std::string text) {
    // True between two quotes, where // belongs to the text: in "a//b" // c only the last part
    // goes.
    bool isText = false;
    for (std::size_t at = 0; at < text.size(); ++at) {
        if (isText && text[at] == '\\') {
            ++at;
        } else if (text[at] == '"') {
            isText = !isText;
        } else if (!isText && text[at] == '/' && at + 1 < text.size() && text[at + 1] == '/') {
            while (at < text.size() && text[at] != '\n')
                text[at++] = ' ';
        }
    }
    return text;
}

// Reads one object and knows the line it has come to.
class Scanner {
public:
    Scanner(std::string_view text, std::string file, int line) : _text(text), _file(std::move(file)), _line(line) {}

    std::vector<SourceMember> ReadObject() {
        std::vector<SourceMember> members;
        Take('{', "an object");
        // At the end of the text Peek gives 0, so an object that isn't closed runs into Take or
        // TakeValue, which throw; the loop can't hang.
        while (Peek() != '}') {
            // After a comma a member must follow: in {"a": 1,} TakeValue meets the brace and
            // fails.
            if (!members.empty()) Take(',', "a comma or the end of the object");
            SourceMember member;
            const std::string place = Place();
            const std::string_view name = TakeValue();
            if (!name.starts_with('"')) Fail("a name in quotes");
            member.Name = Engine::FromJson<std::string>(name);
            if (std::ranges::find(members, member.Name, &SourceMember::Name) != members.end())
                throw Engine::FormatException(place + ": '" + member.Name + "' stands here twice.");
            Take(':', "a colon");
            const char kind = Peek();
            member.IsObject = kind == '{';
            member.IsList = kind == '[';
            // Peek has passed the blanks after the colon, so place and start belong to the value,
            // even if it stands on a later line than its name.
            member.Value.Place = Place();
            const std::size_t start = _at;
            if (member.IsList)
                member.Rows = ReadList();
            else
                TakeValue();
            member.Value.Json = _text.substr(start, _at - start);
            members.push_back(std::move(member));
        }
        Take('}', "the end of the object");
        return members;
    }

    void TakeEnd() {
        if (Peek() != '\0') Fail("the end of the file");
    }

private:
    std::vector<SourceText> ReadList() {
        std::vector<SourceText> rows;
        Take('[', "a list");
        while (Peek() != ']') {
            if (!rows.empty()) Take(',', "a comma or the end of the list");
            // Moves on to the element before its place is taken; otherwise an element on a new
            // line would get the line of the comma.
            Peek();
            const std::string place = Place();
            rows.push_back({std::string(TakeValue()), place});
        }
        Take(']', "the end of the list");
        return rows;
    }

    // The next letter that isn't blank; 0 at the end.
    char Peek() {
        while (_at < _text.size() && IsOneOf(_text[_at], Blanks))
            Step();
        return _at < _text.size() ? _text[_at] : '\0';
    }
    void Take(char letter, const char* wanted) {
        if (Peek() != letter) Fail(wanted);
        Step();
    }
    std::string_view TakeValue() {
        Peek();
        const std::size_t start = _at;
        int depth = 0;
        // depth counts open brackets, and the value ends when it is back at 0: [1, {"a": 2}], 3
        // goes 1, 2, 1, 0 and stops before the last comma. A text or a number at depth 0 ends the
        // loop after one pass.
        do {
            if (_at >= _text.size()) Fail("the rest of a value");
            const char letter = _text[_at];
            if (letter == '"') {
                do {
                    if (_text[_at] == '\\') Step();
                    Step();
                    if (_at >= _text.size()) Fail("the end of a text");
                } while (_text[_at] != '"');
                Step();
            } else if (letter == '{' || letter == '[') {
                ++depth;
                Step();
            } else if (letter == '}' || letter == ']') {
                if (--depth < 0) Fail("a value");
                Step();
            } else if (depth > 0) {
                Step();
            } else {
                // A bare value such as 12 or true runs up to a blank, comma or closing bracket,
                // which is left for the caller.
                while (_at < _text.size() && !IsOneOf(_text[_at], Blanks) && !IsOneOf(_text[_at], ",}]"))
                    Step();
                if (_at == start) Fail("a value");
            }
        } while (depth > 0);
        return _text.substr(start, _at - start);
    }
    void Step() {
        if (_at < _text.size() && _text[_at] == '\n') ++_line;
        ++_at;
    }
    std::string Place() const { return _file + ":" + std::to_string(_line); }
    [[noreturn]] void Fail(const std::string& wanted) const {
        throw Engine::FormatException(Place() + ": " + wanted + " is expected here.");
    }

    std::string_view _text;
    std::string _file;
    int _line;
    std::size_t _at = 0;
};

}

std::vector<SourceMember> ReadSourceFile(const std::filesystem::path& file, const std::string& shownName) {
    const std::string text = WithoutComments(Engine::ReadFile(file));
    Scanner scanner(text, shownName, 1);
    std::vector<SourceMember> members = scanner.ReadObject();
    scanner.TakeEnd();
    return members;
}

std::vector<SourceMember> ReadSourceObject(const SourceText& object) {
    // The last colon splits the place, as the file's name may hold one itself: hub.json:12 gives
    // hub.json and 12.
    const std::size_t colon = object.Place.rfind(':');
    return Scanner(object.Json, object.Place.substr(0, colon), std::stoi(object.Place.substr(colon + 1))).ReadObject();
}

std::vector<std::filesystem::path> ListSourceFiles(const std::filesystem::path& folder) {
    std::vector<std::filesystem::path> files;
    if (!std::filesystem::exists(folder)) return files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.path().extension() == ".json") files.push_back(entry.path());
    // The iterator promises no order, so sorting keeps the result the same from run to run.
    std::ranges::sort(files);
    return files;
}

}
