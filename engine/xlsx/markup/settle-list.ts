// Lists in workbook parts say how many entries they have.
import { setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

/** Call it once entries came or went: a list tells how many it has, and an empty one may not stand. */
export function settleList(parent: LosslessNode, name: string): void {
  const list = first(parent, name);
  const { length } = elements(list);
  if (length === 0) removeChildren(parent, name);
  else setAttribute(list!, 'count', length);
}
