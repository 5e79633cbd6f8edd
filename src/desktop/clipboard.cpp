#include "canvas/images/image_file.hpp"
#include "core/text/encoding.hpp"
#include "desktop/toolkit.hpp"

namespace desktop {

using canvas::ClipboardContent;

namespace {

struct Format {
    const char* name;
    std::string ClipboardContent::*bytes;
};
constexpr Format formats[] = {{"text/rtf", &ClipboardContent::rtf},
                              {"image/x-emf", &ClipboardContent::emf},
                              {"image/x-wmf", &ClipboardContent::wmf}};
constexpr guint as_text = std::size(formats);
constexpr guint as_picture = as_text + 1;
constexpr const char* picture_format = "image/png";

class SystemClipboard : public canvas::Clipboard {
public:
    // A clipboard manager takes over what this program has copied.
    ~SystemClipboard() override
    {
        if (!offered_)
            return;
        gtk_clipboard_store(clipboard_);
        if (offered_)
            gtk_clipboard_clear(clipboard_);
    }

    ClipboardContent content() override
    {
        if (offered_)
            return *offered_;
        ClipboardContent found{.text = taken(gtk_clipboard_wait_for_text(clipboard_))};
        for (const Format& format : formats)
            found.*format.bytes = read(format.name);
        if (const std::string picture = read(picture_format); !picture.empty())
            found.bitmap = canvas::decode_image(picture).value_or(canvas::DecodedImage{}).bitmap;
        return found;
    }

    void put(ClipboardContent content) override
    {
        GtkTargetList* list = gtk_target_list_new(nullptr, 0);
        if (!content.text.empty())
            gtk_target_list_add_text_targets(list, as_text);
        if (!content.bitmap.empty())
            gtk_target_list_add(list, gdk_atom_intern(picture_format, false), 0, as_picture);
        for (guint i = 0; i < std::size(formats); ++i)
            if (!(content.*formats[i].bytes).empty())
                gtk_target_list_add(list, gdk_atom_intern(formats[i].name, false), 0, i);
        int count = 0;
        GtkTargetEntry* targets = gtk_target_table_new_from_list(list, &count);
        gtk_clipboard_clear(clipboard_);
        if (count > 0 && gtk_clipboard_set_with_data(clipboard_, targets, count, give, forget, this)) {
            offered_ = std::move(content);
            gtk_clipboard_set_can_store(clipboard_, nullptr, 0);
        }
        gtk_target_table_free(targets, count);
        gtk_target_list_unref(list);
    }

private:
    std::string read(const char* format) const
    {
        const GdkAtom target = gdk_atom_intern(format, false);
        GtkSelectionData* data = gtk_clipboard_wait_is_target_available(clipboard_, target)
                                     ? gtk_clipboard_wait_for_contents(clipboard_, target)
                                     : nullptr;
        if (!data)
            return {};
        const guchar* start = gtk_selection_data_get_data(data);
        std::string bytes(start, start + std::max(gtk_selection_data_get_length(data), 0));
        gtk_selection_data_free(data);
        return bytes;
    }

    static void give(GtkClipboard*, GtkSelectionData* data, guint format, gpointer self)
    {
        const ClipboardContent& content = *static_cast<SystemClipboard*>(self)->offered_;
        if (format == as_text) {
            gtk_selection_data_set_text(data, core::as_utf8(content.text).c_str(), -1);
            return;
        }
        const std::string bytes = format == as_picture
                                      ? canvas::encode_image(content.bitmap, "png").value_or("")
                                      : content.*formats[format].bytes;
        gtk_selection_data_set(data, gtk_selection_data_get_target(data), 8,
                               reinterpret_cast<const guchar*>(bytes.data()), static_cast<int>(bytes.size()));
    }

    static void forget(GtkClipboard*, gpointer self)
    {
        static_cast<SystemClipboard*>(self)->offered_.reset();
    }

    GtkClipboard* clipboard_ = gtk_clipboard_get(GDK_SELECTION_CLIPBOARD);
    std::optional<ClipboardContent> offered_;
};

} // namespace

std::unique_ptr<canvas::Clipboard> create_clipboard()
{
    return std::make_unique<SystemClipboard>();
}

} // namespace desktop
