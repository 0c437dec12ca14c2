// Numbers in the attributes of drawings.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

/** 0 where the attribute is missing or no number. */
export const numberOf = (node: LosslessNode | undefined, name: string): number =>
  Number(attribute(node, name)) || 0;

/** Writes whole numbers, as the schema wants them. */
export function setNumbers(node: LosslessNode | undefined, numbers: Readonly<Record<string, number>>): void {
  if (!node) return;
  for (const [name, value] of Object.entries(numbers)) setAttribute(node, name, String(Math.round(value)));
}
