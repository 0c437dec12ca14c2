// The corner of an object's anchor: a column or row, and how far it stands within.
import { first, textContent } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

/** `index` counts lines from 1, `offset` is in EMU. */
export function writeMarker(marker: LosslessNode, line: 'col' | 'row', index: number, offset: number): void {
  for (const [name, value] of [
    [line, index - 1],
    [`${line}Off`, offset],
  ] as const) {
    const present = first(marker, name);
    if (present && textContent(present) !== String(value)) present.children = [String(value)];
  }
}
