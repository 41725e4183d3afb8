// The lines that the world, the computer pilots and a player report, kept as a list.
