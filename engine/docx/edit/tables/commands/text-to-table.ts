// Selected text becomes a table: a row for each paragraph with a cell for each part of it, or whole paragraphs side by side.
import { attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordSelection } from '#docx/edit/document/positions.ts';
import { selectedParts } from '#docx/edit/document/selected-text.ts';
import { drawingsIn } from '#docx/edit/objects/find-drawing.ts';
import { resize, sizeOf } from '#docx/edit/objects/size-and-turn.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { rowCells, tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { cellMargins, textWidthAt } from '#docx/edit/tables/grid/text-width.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { createTable } from './create-table.ts';
import { cellsSelected, paragraphLike } from './table-command.ts';

/** What divides the selected paragraphs into parts: tabs; without any, semicolons or commas. */
export function separatorIn(document: WordEditingDocument, selection: WordSelection): string | undefined {
  const texts = selectedParts(document, selection).map(
    ({ paragraph }) => document.paragraph(paragraph)!.text,
  );
  // The order decides, not how often a character occurs: with "a;b" and "c,d" the semicolon wins
  // and "c,d" stays one part.
  return ['\t', ';', ','].find(each => texts.some(text => text.includes(each)));
}

/** `across` is how many paragraphs stand side by side where nothing divides them into parts. */
export const textToTable =
  (across = 1): WordCommand =>
  edit => {
    const { document, prefix, range } = edit;
    const parts = selectedParts(document, edit.selection);
    const holder = document.parentOf(range.start.paragraph);
    const nodes = parts.map(({ paragraph }) => document.paragraph(paragraph)!.node);
    // The paragraphs must be direct children of one holder, because they are taken out of that
    // single list below. A section break sits in its paragraph's properties and would end up
    // inside a cell.
    if (nodes.some(node => !holder.children.includes(node) || first(first(node, 'pPr'), 'sectPr')))
      throw new UserFacingError(tr('Select text without tables and section breaks to make a table of it.'));
    const separator = separatorIn(document, edit.selection);
    // Both ways work on clones. A separator takes precedence over `across`; without one, five
    // paragraphs with two across make ceil(5 / 2) = 3 rows, the last with one paragraph.
    const rows = separator
      ? nodes.map(node => cut(cloneTree(node), separator, edit))
      : Array.from({ length: Math.ceil(nodes.length / across) }, (_, row) =>
          nodes.slice(row * across, (row + 1) * across).map(node => cloneTree(node)),
        );
    // The row with the most parts sets the number of columns; shorter rows keep the cells that
    // createTable gave them.
    const columns = separator ? Math.max(...rows.map(row => row.length)) : across;
    const width = textWidthAt(document, range.start.paragraph);
    const table = createTable(rows.length, columns, width, prefix);
    // A drawing may take up its column's share of the text width less the cell's margins.
    for (const paragraph of rows.flat()) fitDrawings(paragraph, width / columns - cellMargins, edit);
    for (const [at, row] of tableRows(table).entries()) {
      for (const [column, cell] of rowCells(row).entries()) {
        const paragraph = rows[at]![column];
        if (paragraph)
          cell.children = [...elements(cell).filter(each => hasLocalName(each, 'tcPr')), paragraph];
      }
    }
    const place = edit.holder(range.start.paragraph);
    // Taken before the paragraphs are removed, as afterwards the first one is no longer in the
    // list. `edit.current` is asked because the nodes were collected before the holder was opened
    // for writing.
    const from = place.children.indexOf(edit.current(nodes[0]!));
    place.children = place.children.filter(each => !nodes.some(node => edit.current(node) === each));
    // After the removal, this index holds what followed the selection.
    const next = place.children[from];
    // Where no paragraph follows, an empty one is added: a table cell has to end with a paragraph,
    // and a table directly behind would run together with the new one.
    const isLast = typeof next !== 'object' || !hasLocalName(next, 'p');
    place.children.splice(from, 0, table, ...(isLast ? [paragraphLike(undefined, prefix)] : []));
    return cellsSelected(tableRows(table).flatMap(rowCells));
  };

/** What filled the page's width would lie over the next cell. */
function fitDrawings(paragraph: LosslessNode, room: number, edit: WordEdit): void {
  for (const drawing of drawingsIn(paragraph)) {
    const { width, height } = sizeOf(drawing);
    // Only drawings in the line of text are shrunk, and only if too wide. The height follows in
    // proportion: 400 by 200 in a room of 100 becomes 100 by 50.
    if (hasLocalName(drawing.position, 'inline') && width > room)
      resize(drawing, { width: room, height: (height * room) / width }, edit);
  }
}

/** A paragraph for each part, set like the whole one; the first one is that itself. */
function cut(
  paragraph: LosslessNode,
  separator: string,
  { prefix, nextId, newParaId }: WordEdit,
): LosslessNode[] {
  const text = flattenInline(paragraph)
    .map(item => item.text)
    .join('');
  // Two breaks for each separator, before and behind it, so that it becomes a piece of its own.
  // "a;bc" gives 1 and 2.
  const breaks = [...text].flatMap((character, at) => (character === separator ? [at, at + 1] : []));
  // After this no item straddles a break, which lets the filter below assign whole items to parts.
  const items = positioned(splitItems(flattenInline(paragraph), breaks, prefix, nextId));
  // Pairs of start and end: "a;bc" gives 0, 1, 2, 4, so the parts are 0 to 1 and 2 to 4. The
  // separator, 1 to 2, lies in neither and vanishes. Two separators in a row give an empty part
  // and so an empty cell.
  const edges = [0, ...breaks, text.length];
  return Array.from({ length: edges.length / 2 }, (_, part) => {
    const [from, to] = [edges[part * 2]!, edges[part * 2 + 1]!];
    // The clone brings the paragraph's properties along; its inline content is then replaced by
    // the items of this part.
    const copy = cloneTree(paragraph);
    rebuildInline(
      copy,
      items.filter(item => item.start >= from && item.end <= to),
      nextId,
    );
    // These ids must not occur twice in a document. The first part keeps the original ones, later
    // parts get new ones, and an attribute that the paragraph lacks isn't added.
    for (const name of part > 0 ? ['paraId', 'textId'] : []) {
      const own = attributeName(copy, name);
      if (own) setAttribute(copy, own, newParaId());
    }
    return copy;
  });
}
