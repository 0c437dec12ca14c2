// The panes of presentations.

import { commentsPane } from '#pages/shared/comments/comments-pane.tsx';
import { diagramTextPane } from '#pages/shared/diagrams/text-pane.tsx';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { linksPane } from '#pages/shared/links/links-pane.tsx';
import { objectPanes } from '#pages/shared/objects/panes/object-panes.tsx';
import { spellingPane } from '#pages/shared/spelling/spelling-pane.tsx';
import { synonymsPane } from '#pages/shared/synonyms/synonyms-pane.tsx';
import { chartDataPane } from '#pages/sheet/embedded/chart-data-pane.tsx';
import { animationPane } from '#pages/slides/animations/animation-pane.tsx';
import { reusePane } from '#pages/slides/other-decks/reuse-pane.tsx';
import { revisionsPane } from '#pages/slides/other-decks/revisions-pane.tsx';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { slideSpelling } from '#pages/slides/spelling/slide-spelling.ts';
import { wordAtCaret } from '#pages/slides/spelling/word-at-caret.ts';
import { backgroundPane } from './background-pane.tsx';

/**
 * Builds the list of side panes for one view, those for objects first and then the ones for
 * slides, text, comments, links, diagrams and charts. Some panes are handed the view itself.
 * Others get a function, so that comments, links, diagrams or chart data are looked up when the
 * pane asks and not when the list is built; the data of a chart in particular is taken as present
 * at that moment. `wordAtCaret` is the exception, being called with the view right away.
 */
export const slidePanes = (view: SlideTools): readonly SidePane[] => [
  ...objectPanes(view, () => view.charts),
  backgroundPane(view),
  reusePane(view),
  revisionsPane(view),
  spellingPane(() => slideSpelling(view)),
  synonymsPane(wordAtCaret(view)),
  animationPane(view),
  commentsPane(view, () => view.comments),
  linksPane(() => ({ view, host: view.host, desk: view.links })),
  diagramTextPane(() => ({ view, desk: view.diagrams, host: view.host })),
  chartDataPane(() => ({ view, host: view.host, data: view.charts.host.data! })),
];
