#pragma once

#include "forms/form.hpp"
#include "print/exports.hpp"

namespace print {

// Shows the pages of a report while it is being made. The two take turns: the report goes on only when the
// user asks for a page beyond the newest.
class Cimppre : public forms::Cven {
public:
    enum class Answer { go_on, closed, failed };
    enum class Report { running, ended };

    std::function<std::string()> mail_recipients = [] { return std::string{}; };

    explicit Cimppre(const Cimpresora& job)
        : job_(job)
    {
    }

    void add_page(const drawing::Cdibemf& page);
    [[nodiscard]] Answer presenta(Report report); // the newest page

    int handle_event(forms::EventMessage& event) override;

private:
    int open_window();
    void run_command(int id);
    void go_to(int number);
    void run_to_the_end(Export then);
    void make_export(Export what);
    void export_page_emf();
    void show_export_menu(canvas::Point in_button);
    void show_print_menu();
    void run_menu(const forms::Cmenu& menu, int button, canvas::Point in_button);
    void zoom(int mode);
    void update_caption();
    void paint_page();
    void show_failure(int result);

    const Cimpresora& job_;
    PageStore pages_;
    drawing::Cdibemf newest_; // it can be shown even when the disk takes nothing
    drawing::Cdibemf page_;
    int shown_ = 0;
    bool pages_on_disk_ = true;
    bool has_ended_ = false;
    std::optional<Export> at_the_end_; // while it has one, the report runs without a stop
    std::optional<forms::ModalGuard> other_forms_;
};

} // namespace print
