// The game library starts here.
