#pragma once

#include "core/system/library_environment.hpp"
#include "editor/source_editor.hpp"
#include "editor/start.hpp"
#include "forms/form_fixture.hpp"
#include "temporary_folder.hpp"

namespace editor {

// Forms with editors and viewers, in an installation of their own. The control under test has the id 10.
struct EditorTest : forms::FormTest {
    TemporaryFolder folder;

    EditorTest()
    {
        core::library_start(folder / "program.so");
        core::state_store().keep_in_memory();
        core::users_store().keep_in_memory();
        start_editors();
    }

    forms::EditorInterface& edited() { return *form.get_child_interface<forms::EditorInterface>(10); }
    std::string shown() { return form.get_child_text(10); }

    // The text of the message that is open by then, which is closed.
    void take_message(std::string& text)
    {
        then([&] { text = forms::open_forms().back()->get_child_text(201); });
        script("click 1000");
    }
};

} // namespace editor
