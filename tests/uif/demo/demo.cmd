Save HelpText "Saves the volume" ShortCut Ctrl+S
Grid Toggle HelpText "Shows the grid"
Close
