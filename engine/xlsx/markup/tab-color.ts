// The color of a sheet's tab, which sheets of all kinds store alike.
import { ensureChild, putChild, removeChildren } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first, isBlank } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';

/** Gives the sheet's markup the color "#RRGGBB", or takes it away. */
export function writeTabColor(root: LosslessNode, color: string | undefined): void {
  if (!color && !first(root, 'sheetPr')) return;
  const properties = ensureChild(root, 'sheetPr');
  const element =
    color && create(sameNamespace(root, 'tabColor'), { rgb: `FF${color.slice(1).toUpperCase()}` });
  putChild(properties, 'tabColor', element || undefined);
  if (isBlank(properties)) removeChildren(root, 'sheetPr');
}
