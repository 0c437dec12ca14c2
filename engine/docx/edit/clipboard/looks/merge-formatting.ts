// Pasted text that takes on the look of the text around it.

import { insertInOrder } from '#core/lossless/child-order.ts';
import { cloneTree, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { PastedBlocks } from '#docx/edit/blocks/pasted-blocks.ts';
import { pastedIntoCells } from '#docx/edit/clipboard/fill-cells.ts';
import { putBlocks, spaced } from '#docx/edit/clipboard/paste-document.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { InsertedLine } from '#docx/edit/text/replace-range.ts';
import { runText } from '#docx/edit/text/run-text.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';

const EMPHASIS = new Set(['b', 'bCs', 'i', 'iCs', 'u', 'vertAlign']);
/**
 * A run with anything else in it, such as a drawing or a line break, stays a node with its own
 * look, since turning it into a string would lose that part.
 */
const TEXT = new Set(['rPr', 't', 'tab', 'noBreakHyphen', 'softHyphen', 'lastRenderedPageBreak']);

/** Emphasis, lists, links and objects stay as they were. Tables keep their look. */
export const pasteMerged =
  (from: PastedBlocks, isWords = false): WordCommand =>
  edit => {
    const blocks = from(edit);
    // A single block that is no paragraph, such as a table, sends all the blocks down the other
    // way, with their looks as they are.
    if (!blocks.every(block => hasLocalName(block, 'p'))) return putBlocks(edit, blocks);
    // The cells get stripped copies, because the blocks themselves are still read below where no
    // cells are to be filled.
    const intoCells = pastedIntoCells(edit, blocks.map(withEmphasisAlone), true);
    if (intoCells) return intoCells(edit);
    const emphases: (readonly LosslessNode[])[] = [];
    const contentOf = (node: LosslessNode): string | LosslessNode => {
      const isText = hasLocalName(node, 'r') && elements(node).every(part => TEXT.has(localName(part)));
      if (!isText || runText(node) === '') return node;
      const look = first(node, 'rPr');
      // A text without emphasis adds an empty entry too. There has to be one entry for each string
      // returned, or the looks after it would land on the wrong texts: bold "a", plain "b" and
      // italic "c" give [b], [] and [i].
      emphases.push(look ? elements(look).filter(each => EMPHASIS.has(localName(each))) : []);
      return runText(node);
    };
    const lines = blocks.map((block): InsertedLine => {
      const content = elements(block).filter(each => !hasLocalName(each, 'pPr'));
      // An entry of a list hands its paragraph along with its content; other lines bring their
      // content alone.
      const isItem = first(first(block, 'pPr'), 'numPr') !== undefined;
      return { content: content.map(contentOf), ...(isItem && { paragraph: block }) };
    });
    const put = spaced(edit, lines, isWords, blocks);
    // The texts are written in the order in which they were read, behind a blank that may have come before them.
    const left = [...(put[0]?.content[0] === ' ' && put !== lines ? [[]] : []), ...emphases].values();
    // Takes the next entry at each call, so a call too many or too few would shift the emphasis of
    // the texts that follow. Once the entries have run out, a run gets nothing.
    const format = (run: LosslessNode) => {
      for (const each of left.next().value ?? [])
        insertInOrder(opened(ensure(run, `${edit.prefix}:rPr`)), cloneTree(each));
    };
    return { anchor: replaceWith(edit, edit.range, put, { format }).caret };
  };

/** A copy that may stand in each of several cells. */
function withEmphasisAlone(block: LosslessNode): LosslessNode {
  const copy = cloneTree(block);
  for (const run of walk(copy, 'r'))
    for (const look of elements(run, 'rPr'))
      look.children = elements(look).filter(each => EMPHASIS.has(localName(each)));
  const setting = first(copy, 'pPr');
  // The properties go as a whole unless they name a list; then they stay as a whole, with whatever
  // else they say.
  if (setting && !first(setting, 'numPr')) remove(copy, setting);
  return copy;
}
