// A selection paragraph by paragraph.
import { localName } from '#core/lossless/node.ts';
import { cellParagraphs, selectedCells } from '#docx/edit/tables/grid/table-at.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import type { WordEditingDocument } from './editing-document.ts';
import { ordered, type WordSelection } from './positions.ts';

export interface SelectedPart {
  readonly paragraph: number;
  readonly from: number;
  readonly to: number;
  /** The paragraph's end is selected too. */
  readonly withMark: boolean;
}

/**
 * What is selected of each paragraph; of cells of a table, everything. One whose very beginning alone ends the
 * selection isn't among them, unless the whole story is selected.
 */
export function selectedParts(
  document: WordEditingDocument,
  selection: WordSelection,
): readonly SelectedPart[] {
  const { paragraphs } = document;
  const cells = selectedCells(document, selection);
  if (cells) {
    const whole = (paragraph: number) => ({ from: 0, to: paragraphs[paragraph]!.text.length });
    return [...cellParagraphs(document, cells)].map(paragraph => ({
      paragraph,
      ...whole(paragraph),
      withMark: true,
    }));
  }
  const { start, end } = ordered(selection);
  const parts: SelectedPart[] = [];
  for (let paragraph = start.paragraph; paragraph <= end.paragraph; paragraph++) {
    const isLast = paragraph === end.paragraph;
    const from = paragraph === start.paragraph ? start.offset : 0;
    const to = isLast ? end.offset : paragraphs[paragraph]!.text.length;
    if (isLast && to === 0 && start.paragraph < paragraph && !selection.whole) continue;
    parts.push({ paragraph, from, to, withMark: !isLast || selection.whole === true });
  }
  return parts;
}

/** The selected characters, a line for each paragraph; objects are U+FFFC. */
export function selectedText(document: WordEditingDocument, selection: WordSelection): string {
  const { start, end } = ordered(selection);
  const texts = document.paragraphs.slice(start.paragraph, end.paragraph + 1).map(({ text }) => text);
  texts[texts.length - 1] = texts.at(-1)!.slice(0, end.offset);
  texts[0] = texts[0]!.slice(start.offset);
  return texts.join('\n');
}

/**
 * The selection for programs that take plain text: the cells of a row are parted by tabs. `textOf` gives what is shown of
 * a paragraph, `hasEnd` whether it shows as one: text whose end was deleted runs on into the next.
 */
export function plainText(
  document: WordEditingDocument,
  selection: WordSelection,
  textOf: (part: SelectedPart) => string,
  hasEnd: (paragraph: number) => boolean = () => true,
): string {
  const parts = selectedParts(document, selection);
  const paths = parts.map(({ paragraph }) => document.pathOf(paragraph));
  const lineEnd = (paragraph: number) => (hasEnd(paragraph) ? '\n' : '');
  const texts = parts.map((part, at) => {
    const isLast = at + 1 === parts.length;
    return textOf(part) + (isLast ? '' : markBetween(paths[at]!, paths[at + 1]!) || lineEnd(part.paragraph));
  });
  const last = parts.at(-1)?.paragraph ?? 0;
  const endsWithMark =
    selectedCells(document, selection) || (ordered(selection).end.paragraph > last && hasEnd(last));
  return texts.join('') + (endsWithMark ? '\n' : '');
}

/** What parts a paragraph from one of another cell or row; nothing within a cell. */
function markBetween(path: TreePath, next: TreePath): string {
  const inNext = (name: string, below: number) => {
    const found = path.slice(0, below).findLast(node => localName(node) === name);
    return found !== undefined && next.includes(found);
  };
  let marks = '';
  for (let at = path.length - 1; at >= 0; at--) {
    if (localName(path[at]!) !== 'tc' || next.includes(path[at]!)) continue;
    if (inNext('tr', at)) return `${marks}\t`;
    marks += '\n';
    if (inNext('tbl', at)) return marks;
  }
  return marks;
}
