! What menus, tool bars and keys can run
Clear HelpText "Empties the message area" ShortCut Ctrl+L
Reports Toggle HelpText "Components tell what happens to them" ShortCut Ctrl+R
ShowLists HelpText "Opens the window of lists"
ShowTexts HelpText "Opens the window of texts"
