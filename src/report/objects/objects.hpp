#pragma once

#include "report/device.hpp"
#include "script/object.hpp"

namespace report {

// Without a table it stands for the document: its body, or the header or footer that is being built.
std::shared_ptr<script::ScriptObject> new_band_object(Cimp& device, std::shared_ptr<Cbanda> table = {});
void add_band_names(script::Names& names);

std::shared_ptr<script::ScriptObject> new_chart_object();
std::shared_ptr<const chart::Cdibgrf> chart_of(const script::Value& value); // null for any other value
void add_chart_names(script::Names& names);

std::shared_ptr<script::ScriptObject> new_cube_object(const Cimppag& host);
void add_cube_names(script::Names& names);

// Of a signed invoice: a status, 0 when all is well, and a text on who signed it.
script::Value certificate_information(std::string_view invoice_file);

} // namespace report
