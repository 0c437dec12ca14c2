// Tables that fit their text say how wide their columns are shown: other programs go by that.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { keepShownGrid } from '#docx/edit/tables/commands/sizes.ts';
import { paragraphsBelow } from '#docx/edit/tables/grid/table-at.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import type { TableBox } from '#docx/layout/tables/table-box.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { nodeMeasurer } from '#main/canvas/measurer.ts';

/** Writes the grid of those that aren't in `before`, the earlier file, as they are now. */
export function fitGrids(session: WordEditorSession, before: Uint8Array | undefined): void {
  // Both early returns come before the pages are laid out, so a document without new or changed
  // tables of this kind is spared that work.
  const tables = fittingTables(session.document);
  if (tables.length === 0) return;
  // Tables are compared by their markup, not their position, so one that merely moved is still
  // known. Without an earlier file the set is empty, and all fitting tables are measured.
  const known = new Set(
    before && fittingTables(new WordEditorSession(parseDocx(before)).document).map(serialize),
  );
  const changed = tables.filter(table => !known.has(serialize(table)));
  if (changed.length === 0) return;
  const { paragraphs } = session.document;
  // Paragraphs and boxes are read once, before the first command runs. The indexes below hold only
  // as long as keepShownGrid adds or removes no paragraphs.
  const boxes = shownTables(session.document);
  for (const table of changed) {
    const [start] = paragraphsBelow(table);
    // If the paragraph isn't found, the index is -1, `id` and `widths` stay undefined, and the
    // table is skipped.
    const paragraph = paragraphs.findIndex(({ node }) => node === start);
    const id = paragraphs[paragraph]?.id;
    // The slash ends the address, so that a table at 1 doesn't claim a paragraph below 12.
    const box = boxes.find(({ table: { source } }) => id?.startsWith(`${source.address}/`));
    // Edges at 0, 20 and 90 give the widths 20 and 70: one fewer than there are edges.
    const widths = box?.edges.slice(1).map((edge, at) => edge - box.edges[at]!);
    if (widths) session.run('', keepShownGrid(widths), { on: caretAt(paragraph, 0) });
  }
}

/** Neither they nor their cells ask for a width. */
function fittingTables({ body }: WordEditingDocument): readonly LosslessNode[] {
  const isAuto = (width: LosslessNode | undefined) => attribute(width, 'type') === 'auto';
  return elements(body, 'tbl').filter(
    table =>
      isAuto(first(first(table, 'tblPr'), 'tblW')) &&
      walk(table, 'tc').every(cell => isAuto(first(first(cell, 'tcPr'), 'tcW'))),
  );
}

/**
 * Lays the document out and collects the boxes from the rows on its pages. A table that runs over
 * several pages has rows on each, and the set keeps a shared box once.
 */
function shownTables({ model }: WordEditingDocument): readonly TableBox[] {
  const pages = new WordPages(model, nodeMeasurer());
  pages.layOut();
  const found = new Set<TableBox>();
  for (let page = 0; page < pages.count; page++)
    for (const item of pages.page(page).items) if (item.kind === 'row') found.add(item.table);
  return [...found];
}
