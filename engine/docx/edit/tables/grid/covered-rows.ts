// A selection that leaves a table covers whole rows of it: text beside a table and half a row are never selected together.
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import {
  isBefore,
  ordered,
  samePosition,
  type WordPosition,
  type WordSelection,
} from '#docx/edit/document/positions.ts';
import { blockIndexes, paragraphsBelow } from './table-at.ts';

interface Covered {
  readonly document: WordEditingDocument;
  readonly selection: WordSelection;
}

const lastCovered = new WeakMap<WordSelection, Covered>();

/** The selection with whole rows at its ends; the same one where it leaves no table. */
export function coveredRows(document: WordEditingDocument, selection: WordSelection): WordSelection {
  if (selection.anchor.paragraph === selection.focus.paragraph) return selection;
  const last = lastCovered.get(selection);
  if (last?.document === document) return last.selection;
  const covered = leavesTables(document, selection) ? withWholeRows(document, selection) : selection;
  lastCovered.set(selection, { document, selection: covered });
  return covered;
}

/** Whether the ends of a selection don't stand in the same table, so that tables between them are selected as a whole. */
export function leavesTables(document: WordEditingDocument, { anchor, focus }: WordSelection): boolean {
  const table = outerRow(document, anchor.paragraph)?.table;
  return table === undefined || table !== outerRow(document, focus.paragraph)?.table;
}

function withWholeRows(document: WordEditingDocument, selection: WordSelection): WordSelection {
  const { start, end } = ordered(selection);
  const from = rowEdge(document, start, 'start');
  const to = rowEdge(document, end, 'end');
  if (samePosition(from, start) && samePosition(to, end)) return selection;
  return isBefore(selection.focus, selection.anchor)
    ? { ...selection, anchor: to, focus: from }
    : { ...selection, anchor: from, focus: to };
}

/** Where the row around a place begins or ends; the place itself outside tables. */
function rowEdge(document: WordEditingDocument, place: WordPosition, edge: 'start' | 'end'): WordPosition {
  const row = outerRow(document, place.paragraph)?.row;
  if (!row) return place;
  const node = paragraphsBelow(row).at(edge === 'start' ? 0 : -1);
  const paragraph = (node && blockIndexes(document, place.paragraph).get(node)) ?? place.paragraph;
  return { paragraph, offset: edge === 'start' ? 0 : document.paragraph(paragraph)!.text.length };
}

interface OuterRow {
  readonly table: LosslessNode;
  readonly row: LosslessNode | undefined;
}

/** The outermost table around a paragraph, and its row there. */
function outerRow(document: WordEditingDocument, paragraph: number): OuterRow | undefined {
  if (document.blockOf(paragraph) === document.paragraph(paragraph)!.node) return undefined;
  const below = document.pathOf(paragraph).slice(document.bodyPath.length);
  const at = below.findIndex(node => hasLocalName(node, 'tbl'));
  if (at < 0) return undefined;
  return { table: below[at]!, row: below.slice(at).find(node => hasLocalName(node, 'tr')) };
}
