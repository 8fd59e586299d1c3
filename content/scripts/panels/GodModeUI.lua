-- The tuning panel is written in the program: scripts only open it.
return {}
