#include "desktop/sliding.hpp"

namespace desktop {

using namespace window;

namespace {

constexpr int step_milliseconds = 15;
constexpr const char* motion_key = "motion";

class Motion {
public:
    Motion(GtkWidget* window, Size size, Slide slide)
        : window_(window)
        , size_(size)
        , slide_(slide)
    {
        place(0);
    }
    ~Motion() { g_source_remove(timer_); }
    Motion(const Motion&) = delete;
    Motion& operator=(const Motion&) = delete;

    Point offset() const { return offset_; }

private:
    static gboolean tick(gpointer motion)
    {
        static_cast<Motion*>(motion)->step();
        return G_SOURCE_CONTINUE;
    }

    // The last step frees this.
    void step()
    {
        const double done = static_cast<double>(g_get_monotonic_time() - start_) / 1000 / slide_.milliseconds;
        GtkWidget* window = window_;
        if (done < 1)
            return place(done);
        const Slide::Way way = slide_.way;
        g_object_set_data(G_OBJECT(window), motion_key, nullptr);
        if (way == Slide::Way::out)
            return gtk_widget_destroy(window);
        gtk_widget_shape_combine_region(window, nullptr);
        gtk_widget_queue_draw(window);
    }

    void place(double done)
    {
        const double shift = slide_.way == Slide::Way::in ? done - 1 : done;
        offset_ = {static_cast<int>(shift * int{slide_.across} * size_.width),
                   static_cast<int>(shift * int{slide_.down} * size_.height)};
        const cairo_rectangle_int_t seen{offset_.x, offset_.y, size_.width, size_.height};
        cairo_region_t* shape = cairo_region_create_rectangle(&seen);
        gtk_widget_shape_combine_region(window_, shape);
        cairo_region_destroy(shape);
        gtk_widget_queue_draw(window_);
    }

    GtkWidget* window_;
    Size size_;
    Slide slide_;
    Point offset_;
    gint64 start_ = g_get_monotonic_time();
    guint timer_ = g_timeout_add(step_milliseconds, tick, this);
};

template <typename Object>
void keep_with(GtkWidget* window, const char* key, std::unique_ptr<Object> object)
{
    g_object_set_data_full(G_OBJECT(window), key, object.release(),
                           [](gpointer kept) { std::default_delete<Object>{}(static_cast<Object*>(kept)); });
}

} // namespace

void start_slide(GtkWidget* window, Size size, Slide slide)
{
    keep_with(window, motion_key, std::make_unique<Motion>(window, size, slide));
}

// Cairo only reads the pixels, and has forgotten them when this returns.
void draw_picture(GtkWidget* window, cairo_t* cairo, const canvas::Bitmap& picture)
{
    if (picture.empty())
        return;
    const auto* motion = static_cast<Motion*>(g_object_get_data(G_OBJECT(window), motion_key));
    const Point corner = motion ? motion->offset() : Point{};
    auto* bytes = reinterpret_cast<unsigned char*>(const_cast<canvas::Pixel*>(picture.pixels().data()));
    cairo_surface_t* image = cairo_image_surface_create_for_data(bytes, CAIRO_FORMAT_RGB24, picture.width(),
                                                                 picture.height(), 4 * picture.width());
    cairo_save(cairo);
    cairo_set_source_surface(cairo, image, corner.x, corner.y);
    cairo_paint(cairo);
    cairo_restore(cairo);
    cairo_surface_finish(image);
    cairo_surface_destroy(image);
}

void slide_likeness_out(Window& top, Slide slide)
{
    const Rect rect = top.rect();
    if (rect.empty())
        return;
    GtkWidget* likeness = gtk_window_new(GTK_WINDOW_POPUP);
    auto picture = std::make_unique<canvas::Bitmap>(top.picture());
    connect(
        likeness, "draw",
        [](GtkWidget* window, cairo_t* cairo, canvas::Bitmap* shown) -> gboolean {
            draw_picture(window, cairo, *shown);
            return true;
        },
        picture.get());
    keep_with(likeness, "picture", std::move(picture));
    gtk_window_move(GTK_WINDOW(likeness), rect.left, rect.top);
    gtk_window_resize(GTK_WINDOW(likeness), rect.width(), rect.height());
    start_slide(likeness, rect.size(), slide);
    gtk_widget_show(likeness);
}

} // namespace desktop
