// Marks the entries of the browser's history before the router adds more of them.
import './backButton';
// Puts `velqReplay` into the page, and a replay that was running before a reload back to work.
import './fixSource';
