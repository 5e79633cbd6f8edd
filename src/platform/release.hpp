#pragma once

namespace platform {

// Lets a std::unique_ptr own a thing of a C library: std::unique_ptr<xmlDoc, Release<xmlFreeDoc>>.
template <auto release>
struct Release {
    void operator()(auto* thing) const { release(thing); }
};

} // namespace platform
