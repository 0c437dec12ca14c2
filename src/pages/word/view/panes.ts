// The panes of Word documents: one record each.

import { commentsPane } from '#pages/shared/comments/comments-pane.tsx';
import { diagramTextPane } from '#pages/shared/diagrams/text-pane.tsx';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { linksPane } from '#pages/shared/links/links-pane.tsx';
import { objectPanes } from '#pages/shared/objects/panes/object-panes.tsx';
import { spellingPane } from '#pages/shared/spelling/spelling-pane.tsx';
import { synonymsPane } from '#pages/shared/synonyms/synonyms-pane.tsx';
import { chartDataPane } from '#pages/sheet/embedded/chart-data-pane.tsx';
import { autoTextPane } from '#pages/word/blocks/auto-text-pane.tsx';
import { changesPane } from '#pages/word/comments/changes-pane.tsx';
import { wordSpellingWalk } from '#pages/word/spelling/spelling-walk.ts';
import { wordAtCaret } from '#pages/word/spelling/word-at-caret.ts';
import { revealPane } from '#pages/word/styles/reveal-pane.tsx';
import { stylesPane } from '#pages/word/styles/styles-pane.tsx';
import type { WordWriting } from '#pages/word/word-writing.ts';

/**
 * Panes that need the chart, diagram, links or comments of the moment get a function instead of a
 * value, so the list can be made once while those still change. It matters most for the chart's
 * data: `data!` claims that there is some, and this is evaluated only when the pane calls the
 * function, not while the list is built. Whoever opens that pane has to see to it that a chart's
 * data is there.
 */
export const wordPanes = (view: WordWriting): readonly SidePane[] => [
  ...objectPanes(view, () => view.objects.charts),
  chartDataPane(() => ({ view, host: view.host, data: view.objects.charts.host.data! })),
  diagramTextPane(() => ({ view, desk: view.objects.diagrams, host: view.host })),
  spellingPane(() => wordSpellingWalk(view)),
  synonymsPane(wordAtCaret(view)),
  commentsPane(view, () => view.comments),
  linksPane(() => ({ view, host: view.host, desk: view.links })),
  changesPane(view),
  stylesPane(view),
  autoTextPane(view),
  revealPane(view),
];
