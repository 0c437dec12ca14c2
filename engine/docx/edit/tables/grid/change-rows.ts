// Takes rows and cells out of a stored table and puts others in, with an eye on the content controls around them.
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { cellEntries, losslessTree } from '#docx/model/addresses.ts';

/** A control that loses its last row goes with it. */
export const removeTableRows = (table: LosslessNode, rows: readonly LosslessNode[]): void =>
  prune(table, new Set(rows), 'tr');

/** A control that loses its last cell goes with it. */
export const removeRowCells = (row: LosslessNode, cells: readonly LosslessNode[]): void =>
  prune(row, new Set(cells), 'tc');

function prune(holder: LosslessNode, gone: ReadonlySet<LosslessNode>, member: 'tr' | 'tc'): void {
  holder.children = holder.children.filter(each => {
    if (typeof each === 'string') return true;
    if (gone.has(each)) return false;
    if (!hasLocalName(each, 'sdt') || !holds(each, member)) return true;
    prune(first(each, 'sdtContent') ?? each, gone, member);
    return holds(each, member);
  });
}

function holds(control: LosslessNode, member: string): boolean {
  const content = first(control, 'sdtContent') ?? control;
  return elements(content).some(
    each => hasLocalName(each, member) || (hasLocalName(each, 'sdt') && holds(each, member)),
  );
}

/** Puts cells where the first of the replaced ones stood; they may be among the replaced ones. */
export function replaceRowCells(
  row: LosslessNode,
  replaced: readonly LosslessNode[],
  created: readonly LosslessNode[],
): void {
  const entry = cellEntries(losslessTree, row).find(({ element }) => element === replaced[0]);
  if (!entry) throw new Error('The cell is not in the row');
  const { parent, element } = entry;
  // It keeps the control around the cells from going with them.
  const placeholder = create(element.name);
  parent.children.splice(parent.children.indexOf(element), 0, placeholder);
  removeRowCells(row, replaced);
  parent.children.splice(parent.children.indexOf(placeholder), 1, ...created);
}

export interface Slot {
  readonly holder: LosslessNode;
  /** In the holder's list of children. */
  readonly index: number;
}

/** Where new cells go beside a cell: outside a control whose first or last cell it is. */
export function cellSlot(row: LosslessNode, cell: LosslessNode, side: 'before' | 'after'): Slot {
  const slot = slotIn(row, cell, side);
  if (!slot) throw new Error('The cell is not in the row');
  return slot;
}

function slotIn(holder: LosslessNode, cell: LosslessNode, side: 'before' | 'after'): Slot | undefined {
  for (const [at, each] of holder.children.entries()) {
    const index = side === 'before' ? at : at + 1;
    if (each === cell) return { holder, index };
    if (typeof each === 'string' || !hasLocalName(each, 'sdt')) continue;
    const content = first(each, 'sdtContent');
    const slot = content && slotIn(content, cell, side);
    if (!slot) continue;
    return slot.holder === content && isAtEdge(slot, side) ? { holder, index } : slot;
  }
  return undefined;
}

function isAtEdge({ holder, index }: Slot, side: 'before' | 'after'): boolean {
  const beyond = side === 'before' ? holder.children.slice(0, index) : holder.children.slice(index);
  return !beyond.some(
    each => typeof each !== 'string' && (hasLocalName(each, 'tc') || hasLocalName(each, 'sdt')),
  );
}
