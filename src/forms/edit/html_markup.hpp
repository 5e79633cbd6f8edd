#pragma once

#include <array>
#include <string>
#include <string_view>

namespace forms {

// Stored texts name their images in this folder; the editor puts the real one in its place.
constexpr std::string_view images_placeholder = "***RUTAIMG***";
std::string& html_images_folder();

// A link, an image or a mail address of an HTML text.
struct HtmlInsertion {
    enum class Kind { link = 1, image, mail };

    Kind kind = Kind::link;
    std::string text = {};
    std::string address = {};
    std::string source = {};
    int target = 0;    // codes of the two tables in html_markup.cpp
    int alignment = 0; //
    int width = 0;
    int height = 0;
    std::array<int, 4> margins = {};   // top, right, bottom, left
    std::string before = {};           // what was selected around it
    std::string after = {};            //
    std::string other_attributes = {}; // that the dialog does not know
};

std::string_view html_target_name(int code);
std::string_view html_align_name(int code);
int html_target_code(std::string_view name);
int html_align_code(std::string_view name);

HtmlInsertion read_markup(HtmlInsertion::Kind kind, std::string_view selected);
std::string markup_of(const HtmlInsertion& insertion);

// 0 when the user accepts; an image has been copied into its folder then.
int open_insert_dialog(HtmlInsertion& insertion);

} // namespace forms
