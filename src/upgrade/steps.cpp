#include "upgrade/step.hpp"

namespace upgrade {

std::span<const Steps> upgrade_steps()
{
    static const Steps lists[] = {
        steps_2000_2003(), steps_2003(),      steps_2003_2005(), steps_2005(),      steps_2005_2006(),
        steps_2006_2007(), steps_2007_2009(), steps_2009_2012(), steps_2012_2013(), steps_2013_2015(),
        steps_2015_2017(), steps_2017_2019(), steps_2019_2023(),
    };
    return lists;
}

} // namespace upgrade
