// Number formats of the stylesheet.
import { builtInFormatId } from '#formats/locale/built-in-formats.ts';
import {
  elementChildren,
  findDescendants,
  type RawElement,
  rawChild,
  rawElement,
  sameNamespace,
} from '#xlsx/raw-xml/element.ts';

/** The id of a number format's code, which is stored when it is new. */
export function numberFormatId(root: RawElement, code: string): number {
  const builtIn = builtInFormatId(code);
  if (builtIn !== undefined) return builtIn;
  let list = rawChild(root, 'numFmts');
  if (!list) {
    list = rawElement(sameNamespace(root, 'numFmts'), { count: 0 });
    root.children.unshift(list);
  }
  const idOf = (element: RawElement) => Number(element.attrs.get('numFmtId') ?? 0);
  const same = elementChildren(list).find(each => each.attrs.get('formatCode') === code && idOf(each) >= 164);
  if (same) return idOf(same);
  const id = Math.max(163, ...findDescendants(root, 'numFmt').map(idOf)) + 1;
  list.children.push(rawElement(sameNamespace(root, 'numFmt'), { numFmtId: id, formatCode: code }));
  list.attrs.set('count', String(elementChildren(list).length));
  return id;
}
