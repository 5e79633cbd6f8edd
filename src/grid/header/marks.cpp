#include "grid/header/header_list.hpp"

namespace grid {

namespace {

// Signed positions as signed columns, or back; 0 stays.
template <typename Convert>
std::vector<int> converted(std::vector<int> signed_numbers, Convert convert)
{
    for (int& number : signed_numbers) {
        if (number != 0)
            number = (number < 0 ? -1 : 1) * (convert(std::abs(number) - 1) + 1);
    }
    return signed_numbers;
}

std::vector<int> as_columns(const Headings& headings, std::vector<int> signed_positions)
{
    return converted(std::move(signed_positions),
                     [&](int number) { return headings.index_at(Position{number}); });
}

} // namespace

void CvenH::set_sort_column(int signed_position)
{
    sort_list_.clear();
    sort_column_ = signed_position;
    invalidate();
}

void CvenH::request_sort(int signed_position)
{
    window::HandlerRunning running{window()};
    if (tell(header_code::sort, signed_position) == 0)
        set_sort_column(signed_position);
}

void CvenH::sort_by_list(std::vector<int> signed_positions)
{
    sort_list_ = as_columns(headings_, std::move(signed_positions));
    report_sort_list(header_code::sort_by_list);
}

std::vector<int> CvenH::sort_positions() const
{
    return converted(sort_list_, [this](int index) { return headings_.position_of(index).value; });
}

void CvenH::report_sort_list(int code)
{
    if (code == header_code::sort_by_list)
        sort_column_ = 0;
    invalidate();
    std::vector<int> positions = sort_positions();
    tell(code, 0, &positions);
}

int CvenH::handle_marks(EventMessage& event)
{
    std::vector<int>* list = event.record<std::vector<int>>();
    if (list && event.code() == header_code::sort_by_list) {
        sort_by_list(*list);
    } else if (list && event.code() == header_code::get_sort_list) {
        *list = sort_list_;
    } else if (list && event.code() == header_code::set_sort_list) {
        sort_list_ = *list;
        report_sort_list(header_code::sort_by_list);
    } else if (auto* request = event.record<FilterRequest>()) {
        set_filter(Position{event.lparam}, request->setting);
    } else if (event.code() == header_code::filter_open) {
        set_open_filter(Position{event.lparam - 1});
    }
    return 0;
}

void CvenH::remember_sort()
{
    remembered_column_ = sort_column_;
    remembered_list_ = sort_list_;
}

void CvenH::add_filter(Position position, FilterSetting filter)
{
    HeaderColumn* column = headings_.find(position);
    if (column && !filter.operator_name.empty()) {
        std::erase_if(column->filters, [&](const FilterSetting& other) { return other.reads_like(filter); });
        column->filters.push_back(std::move(filter));
    }
    invalidate();
}

void CvenH::set_filter(Position position, FilterSetting filter)
{
    if (HeaderColumn* column = headings_.find(position); column && column->has_filter())
        column->filters.pop_back();
    add_filter(position, std::move(filter));
}

void CvenH::clear_filters()
{
    for (HeaderColumn& column : headings_.defined())
        column.filters.clear();
    invalidate();
}

void CvenH::set_open_filter(std::optional<Position> position)
{
    open_filter_ = position;
    invalidate();
}

void CvenH::open_filter(Position position)
{
    FilterRequest request = filter_request(headings_, position);
    set_open_filter(position);
    tell(header_code::filter, 0, &request);
    set_open_filter({});
}

void CvenH::apply_filter()
{
    window::HandlerRunning running{window()};
    FilterRequest request =
        filter_request(headings_, headings_[menu_position_].has_filter() ? menu_position_ : Position{-1});
    request.applied = true;
    if (request.column == FilterRequest::only_the_items && request.items.empty())
        request.column = FilterRequest::no_filter;
    tell(header_code::filter, 0, &request);
    if (remembered_column_ != 0) {
        request_sort(remembered_column_);
    } else if (!remembered_list_.empty()) {
        sort_list_ = remembered_list_;
        report_sort_list(header_code::sort_by_list);
    }
}

void CvenH::set_filters(FilterRequest request)
{
    clear_filters();
    for (const FilterItem& item : request.items)
        add_filter(item.position, item.setting);
    request.applied = true;
    if (request.items.empty())
        request.column = FilterRequest::no_filter;
    tell(header_code::filter, 0, &request);
}

void CvenH::remove_filters()
{
    clear_filters();
    FilterRequest request = active_filters();
    tell(header_code::filter, 0, &request);
}

} // namespace grid
