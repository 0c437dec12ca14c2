// Where a table of contents, an index or a bibliography comes to stand.
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { coverAround } from '#docx/edit/blocks/cover-page.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { markBlockInserted } from '#docx/edit/tables/tracking/tracked-parts.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { contentsTables } from './find-contents.ts';

/**
 * At the caret: text before it stays above the table, and there is a line to go on below. Whoever has just made a cover
 * page means the page behind it.
 */
export function placeTable(edit: WordEdit, ...tables: readonly LosslessNode[]): void {
  const { document, prefix } = edit;
  const { start } = edit.range;
  const { node } = document.paragraph(start.paragraph)!;
  const cover = coverAround(document, start.paragraph);
  if (cover) {
    const { children } = edit.body;
    children.splice(children.indexOf(edit.current(cover)) + 1, 0, ...tables);
    return;
  }
  const text = paragraphText(node);
  if (
    text === '' &&
    contentsTables(document).some(({ first, last }) => first < last && last === start.paragraph)
  ) {
    placeBehind(edit, tables);
    return;
  }
  const isEnd = start.offset >= text.length;
  const isLast =
    start.paragraph + 1 >= document.paragraphs.length ||
    document.parentOf(start.paragraph + 1) !== document.parentOf(start.paragraph);
  const isSplit = !isEnd || first(first(node, 'pPr'), 'sectPr') || (isLast && edit.track);
  const putBefore = (paragraph: LosslessNode) => {
    const { children } = edit.holder(start.paragraph);
    children.splice(children.indexOf(paragraph), 0, ...tables);
    if (edit.track) for (const table of tables) markBlockInserted(edit, table, edit.track);
  };
  if (start.offset === 0) {
    putBefore(edit.current(node));
    return;
  }
  // The rest of a text that ends its section stays there.
  if (isSplit) {
    putBefore(replaceWith(edit, { start, end: start }, [{ content: [] }, { content: [] }]).caret.paragraph);
    return;
  }
  const { children } = edit.holder(start.paragraph);
  const at = children.indexOf(edit.current(node));
  children.splice(at + 1, 0, ...tables, ...(isLast ? [create(`${prefix}:p`)] : []));
}

/** The empty line below a table belongs to that, and to the control around it: a new one stands behind both. */
function placeBehind(edit: WordEdit, tables: readonly LosslessNode[]): void {
  const { document, prefix, range, track } = edit;
  const path = document.pathOf(range.start.paragraph);
  const inBody = path.slice(document.bodyPath.length);
  const control = inBody.find(each => hasLocalName(each, 'sdt'));
  const before = control ?? path.at(-1)!;
  const { children } = edit.open(path.slice(0, path.indexOf(before)));
  const at = children.indexOf(edit.current(before)) + 1;
  const goesOn = children.slice(at).some(each => typeof each !== 'string' && !hasLocalName(each, 'sectPr'));
  children.splice(at, 0, ...tables, ...(goesOn ? [] : [create(`${prefix}:p`)]));
  if (track) for (const table of tables) markBlockInserted(edit, table, track);
}
