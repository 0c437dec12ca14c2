// What is pasted over several cells comes into each of them.
import { cloneTree, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { endsSection } from '#docx/edit/sections/section-properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { replaceCell, replaceText } from '#docx/edit/tables/commands/copied-cells.ts';
import { ownersIn, paragraphLike, tableCommand } from '#docx/edit/tables/commands/table-command.ts';
import { paragraphsBelow, selectedCells } from '#docx/edit/tables/grid/table-at.ts';
import { tableGrid } from '#docx/edit/tables/grid/table-grid.ts';
import { lineOf } from '#docx/edit/text/replace-range.ts';
import { typeText } from '#docx/edit/typing/type-text.ts';
import { renewIds } from './carried/carried-parts.ts';
import { marksIn } from './carried/carried-ranges.ts';

/**
 * For paragraphs and for a single copied cell. Notes and comments stand at one place only. `isMerged` has paragraphs without
 * a setting of their own take on that of the cell.
 */
export function pastedIntoCells(
  { document, selection }: WordEdit,
  blocks: readonly LosslessNode[],
  isMerged = false,
): WordCommand | undefined {
  const content = blocks.every(each => hasLocalName(each, 'p')) ? blocks : contentOfOnlyCell(blocks);
  if (!content || !selectedCells(document, selection) || content.some(isUnique)) return undefined;
  return tableCommand(table => {
    const { edit, prefix } = table;
    const cells = ownersIn(table).map(({ cell }) => cell);
    for (const [at, cell] of cells.entries()) {
      const copies = at === 0 ? content : anotherCopy(edit, content);
      // One paragraph by itself is text for the one that is there.
      const isText = copies.length === 1 && content === blocks;
      const takesSetting = (each: LosslessNode) => isText || (isMerged && !first(each, 'pPr'));
      const set = copies.map(each => (takesSetting(each) ? setAsIn(cell, each, prefix) : each));
      replaceCell(edit, cell, set);
    }
    return cells;
  });
}

/** Text without any look of its own. */
export const pasteText =
  (text: string): WordCommand =>
  edit => {
    if (!selectedCells(edit.document, edit.selection)) return typeText(text)(edit);
    const fill = tableCommand(table => {
      const cells = ownersIn(table).map(({ cell }) => cell);
      for (const cell of cells) replaceText(edit, cell, text.split('\n'));
      return cells;
    });
    return fill(edit);
  };

function contentOfOnlyCell([table, ...others]: readonly LosslessNode[]): readonly LosslessNode[] | undefined {
  if (
    !table ||
    !hasLocalName(table, 'tbl') ||
    others.some(each => !hasLocalName(each, 'p') || first(each, 'r'))
  )
    return undefined;
  const [only, ...more] = tableGrid(table).flat();
  return only && more.length === 0
    ? elements(only.cell).filter(each => !hasLocalName(each, 'tcPr'))
    : undefined;
}

const isUnique = (block: LosslessNode): boolean =>
  endsSection(block) ||
  ['footnoteReference', 'endnoteReference', 'commentReference'].some(name => walk(block, name).length > 0);

/** Bookmarks stay with the first one. */
function anotherCopy(edit: WordEdit, content: readonly LosslessNode[]): readonly LosslessNode[] {
  const copies = content.map(cloneTree);
  for (const { node, parent } of copies.flatMap(marksIn)) remove(parent, node);
  renewIds(edit, copies);
  return copies;
}

/** The paragraph's text, set as the first one of the cell. */
function setAsIn(cell: LosslessNode, paragraph: LosslessNode, prefix: string): LosslessNode {
  const own = paragraphLike(paragraphsBelow(cell)[0], prefix);
  own.children.push(...lineOf(paragraph).content);
  return own;
}
