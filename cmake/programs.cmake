# What the build leaves behind: the module that a host loads, the host and the administration tool.
