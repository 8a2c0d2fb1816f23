#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace Zel::H3M {

// Reads one line of text by a form in the manner of scanf, alike in every locale:
//
//     int32_t index = 0;
//     float value = 0.0f;
//     if (LineScanner(line).scan("Param %d: %f", index, value) == 2) ...
//
// White space in the form matches any run of it, even none. A field is read as the type of its variable; of
// its conversion only a width counts, which limits the length of a word ("%4s"). Numbers that are too large
// saturate.
class LineScanner {
public:
    explicit LineScanner(std::string_view line) : rest(line) {}

    // Returns how many fields were read before the first mismatch; the others keep their values. The fields
    // are int32_t, float, double or std::string_view, which then points into the line.
    template <class... Fields>
    int32_t scan(std::string_view form, Fields&... fields) {
        int32_t count = 0;
        (void)((matchUpToField(form) && read(fields) && ++count) && ...);
        return count;
    }

private:
    bool matchUpToField(std::string_view& form);  // takes the text and the conversion off the form
    bool read(int32_t& value);
    bool read(float& value);
    bool read(double& value);
    bool read(std::string_view& word);

    std::string_view rest;
    size_t width = 0;  // of the present field; 0 for any
};

// Takes the first line off the text and returns it without its break, which is a CR, an LF or both.
std::string_view takeLine(std::string_view& text);
// Without the white space at both ends.
std::string_view trimmed(std::string_view text);

}  // namespace Zel::H3M
