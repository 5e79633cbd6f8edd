#include "print/page_store.hpp"

#include "core/files/standard_folders.hpp"
#include "core/text/text_printf.hpp"
#include "platform/file.hpp"

#include <random>

namespace print {

PageStore::PageStore()
    : prefix_(static_cast<int>(std::random_device{}() >> 1))
{
}

PageStore::~PageStore()
{
    keep_only_newest(0);
}

std::string PageStore::path_of(int number) const
{
    return core::temp_path(core::text_printf("pag%d-%d.emf", prefix_, number));
}

int PageStore::add(const drawing::Cdibemf& page)
{
    return page.save(path_of(++count_));
}

int PageStore::load(int number, drawing::Cdibemf& page) const
{
    return page.load(path_of(number));
}

void PageStore::keep_only_newest(int pages)
{
    for (; oldest_ <= count_ - pages; ++oldest_)
        platform::remove_file(path_of(oldest_));
}

} // namespace print
