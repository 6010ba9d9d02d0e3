// Puts `velqReplay` into the page, and a replay that was running before a reload back to work.
import './fixSource';
