/** The page's own shell, and in the same caches what an evening of play brings into them. */
import "../../site/gameplay-shell.ts";
import "./large-monsters-in-page.ts";
import "./songs-in-page.ts";
