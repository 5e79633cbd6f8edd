// The precompiled headers need one file to hang on.
