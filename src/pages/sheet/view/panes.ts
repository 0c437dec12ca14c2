// The panes of workbooks: one record each.

import { commentsPane } from '#pages/shared/comments/comments-pane.tsx';
import { diagramTextPane } from '#pages/shared/diagrams/text-pane.tsx';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { linksPane } from '#pages/shared/links/links-pane.tsx';
import { objectPanes } from '#pages/shared/objects/panes/object-panes.tsx';
import { spellingPane } from '#pages/shared/spelling/spelling-pane.tsx';
import { synonymsPane } from '#pages/shared/synonyms/synonyms-pane.tsx';
import { checkPanes } from '#pages/sheet/checks/check-panes.tsx';
import { pivotPane } from '#pages/sheet/pivots/pivot-pane.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { sheetSpelling } from '#pages/sheet/spelling/sheet-spelling.ts';
import { wordInCell } from '#pages/sheet/spelling/word-in-cell.ts';

/**
 * Collects the side panes that a workbook offers into one list, in the order written here. Charts,
 * comments, diagrams, links and spelling are passed as functions, so they are looked up when a
 * pane asks for them and not while the list is built. The other builders get the editor, or what
 * `wordInCell` makes of it, at once. Each call builds a new list.
 */
export const sheetPanes = (view: SheetEditor): readonly SidePane[] => [
  ...objectPanes(view, () => view.charts),
  diagramTextPane(() => ({ view, desk: view.diagrams, host: view.host })),
  spellingPane(() => sheetSpelling(view)),
  synonymsPane(wordInCell(view)),
  pivotPane(view),
  ...checkPanes(view),
  commentsPane(view, () => view.comments),
  linksPane(() => ({ view, host: view.host, desk: view.links })),
];
