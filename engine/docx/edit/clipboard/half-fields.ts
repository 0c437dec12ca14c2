// Fields of which a selection takes only one end, such as half a table of contents. What they show stays as text: an
// end alone would make a field of all that follows it.
import { attribute } from '#core/lossless/attributes.ts';
import { remove } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';

interface Mark {
  readonly node: LosslessNode;
  readonly run: LosslessNode;
  readonly parent: LosslessNode;
}

/** Takes the ends and codes of divided fields out of blocks that may be written. */
export function dropHalfFields(blocks: readonly LosslessNode[]): void {
  const open: Mark[][] = [];
  const halves: Mark[] = [];
  for (const mark of blocks.flatMap(marksIn)) {
    const type = attribute(mark.node, 'fldCharType');
    if (type === 'begin') open.push([mark]);
    else if (open.length === 0) halves.push(mark);
    else if (type === 'end') open.pop();
    else open.at(-1)!.push(mark);
  }
  for (const { node, run, parent } of [...halves, ...open.flat()]) {
    remove(run, node);
    if (elements(run).every(each => localName(each) === 'rPr')) remove(parent, run);
  }
}

/** All that makes up fields, in the order of the text. */
function marksIn(parent: LosslessNode): Mark[] {
  return elements(parent).flatMap(run => {
    if (localName(run) !== 'r') return marksIn(run);
    return elements(run).flatMap(node =>
      /^(?:fldChar|(?:instr|delInstr)Text)$/.test(localName(node)) ? [{ node, run, parent }] : marksIn(node),
    );
  });
}
