// The color of a sheet's tab, which sheets of all kinds store alike.
import {
  elementChildren,
  ensureChild,
  type RawElement,
  rawChild,
  rawElement,
  sameNamespace,
  setRawChild,
} from './element.ts';
import { worksheetOrder } from './schema-order.ts';

/** Gives the sheet's markup the color "#RRGGBB", or takes it away. */
export function writeTabColor(root: RawElement, color: string | undefined): void {
  if (!color && !rawChild(root, 'sheetPr')) return;
  const properties = ensureChild(root, 'sheetPr', worksheetOrder);
  const element = color
    ? rawElement(sameNamespace(root, 'tabColor'), { rgb: `FF${color.slice(1).toUpperCase()}` })
    : undefined;
  setRawChild(properties, element, 'tabColor', ['tabColor', 'outlinePr', 'pageSetUpPr']);
  if (properties.attrs.size === 0 && elementChildren(properties).length === 0) {
    setRawChild(root, undefined, 'sheetPr', worksheetOrder);
  }
}
