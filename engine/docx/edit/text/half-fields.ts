// Fields of which a selection takes only one end, such as half a table of contents. What they show stays as text: an
// end alone would make a field of all that follows it.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened, remove } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { InlineItem } from './inline-items.ts';

/** A field's begin, separator, end or code, in its run. */
export interface FieldMark {
  readonly node: LosslessNode;
  readonly run: LosslessNode;
  readonly parent: LosslessNode;
}

/** Takes the ends and codes of divided fields out of blocks that may be written. */
export function dropHalfFields(blocks: readonly LosslessNode[]): void {
  for (const { node, run, parent } of fieldMarks(blocks).halves) {
    remove(run, node);
    if (elements(run).every(each => localName(each) === 'rPr')) remove(parent, run);
  }
}

/**
 * The marks and codes of divided fields as runs of their own, for the text that is left of the fields: the ends of those
 * that began before the blocks, and all that begins those that go on behind.
 */
export function halfFieldRuns(blocks: readonly LosslessNode[]): {
  readonly ends: readonly LosslessNode[];
  readonly beginnings: readonly LosslessNode[];
} {
  const { halves } = fieldMarks(blocks);
  const runs = halves.map(({ node, run }) =>
    opened({ ...run, children: [...elements(run, 'rPr'), node].map(cloneTree) }),
  );
  const first = halves.findIndex(({ node }) => attribute(node, 'fldCharType') === 'begin');
  const from = first < 0 ? runs.length : first;
  return { ends: runs.slice(0, from), beginnings: runs.slice(from) };
}

/** Which end of a field an item is, if it isn't a whole one. */
export function halfOf(item: InlineItem): 'begin' | 'end' | undefined {
  const marks = (item.parts ?? [item]).flatMap(({ node }) =>
    elements(node, 'fldChar').map(mark => attribute(mark, 'fldCharType')),
  );
  const [begins, ends] = ['begin', 'end'].map(type => marks.filter(mark => mark === type).length);
  return begins === ends ? undefined : begins! > ends! ? 'begin' : 'end';
}

/** The marks of fields that begin and end in the blocks, and those of fields that don't. */
export function fieldMarks(blocks: readonly LosslessNode[]): {
  readonly whole: readonly FieldMark[];
  readonly halves: readonly FieldMark[];
} {
  const open: FieldMark[][] = [];
  const whole: FieldMark[] = [];
  const halves: FieldMark[] = [];
  for (const mark of blocks.flatMap(marksIn)) {
    const type = attribute(mark.node, 'fldCharType');
    if (type === 'begin') open.push([mark]);
    else if (open.length === 0) halves.push(mark);
    else if (type === 'end') whole.push(...open.pop()!, mark);
    else open.at(-1)!.push(mark);
  }
  return { whole, halves: [...halves, ...open.flat()] };
}

/** All that makes up fields, in the order of the text. */
function marksIn(parent: LosslessNode): FieldMark[] {
  return elements(parent).flatMap(run => {
    if (localName(run) !== 'r') return marksIn(run);
    return elements(run).flatMap(node =>
      /^(?:fldChar|(?:instr|delInstr)Text)$/.test(localName(node)) ? [{ node, run, parent }] : marksIn(node),
    );
  });
}
