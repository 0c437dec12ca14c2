// A cell's content as it is laid out.
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { cellContent, type WordTableCell } from '#docx/model/table.ts';

const made = new WeakMap<readonly WordBlock[], readonly WordBlock[]>();

/** Every cell must end with a paragraph; the empty one behind a table inside the cell takes no room. */
export function cellBlocks(cell: WordTableCell): readonly WordBlock[] {
  const blocks = cellContent(cell);
  const last = blocks.at(-1);
  if (blocks.at(-2)?.kind !== 'table' || last?.kind !== 'paragraph' || last.runs.length > 0) return blocks;
  let found = made.get(blocks);
  if (!found) made.set(blocks, (found = [...blocks.slice(0, -1), flat(last)]));
  return found;
}

const flat = (paragraph: WordParagraph): WordParagraph => ({
  ...paragraph,
  style: { ...paragraph.style, before: 0, after: 0, lineRule: 'exact', line: 1 },
});
