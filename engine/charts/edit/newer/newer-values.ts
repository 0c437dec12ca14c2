// Single values of newer chart parts: attributes, where others have elements.
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

/** Sets the value, takes it away for null, and leaves it where nothing is said. */
export function writeAttribute(
  node: LosslessNode,
  name: string,
  value: string | number | boolean | null | undefined,
): void {
  if (value === undefined) return;
  if (value === null) removeAttribute(node, name);
  else setAttribute(node, name, typeof value === 'boolean' ? String(Number(value)) : String(value));
}
