// Number formats of the stylesheet.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { builtInFormatId } from '#formats/locale/built-in-formats.ts';

/** The id of a number format's code, which is stored when it is new. */
export function numberFormatId(root: LosslessNode, code: string): number {
  // A code with a built-in id needs no entry, so the stylesheet stays untouched.
  const builtIn = builtInFormatId(code);
  if (builtIn !== undefined) return builtIn;
  let list = first(root, 'numFmts');
  if (!list) {
    list = create(sameNamespace(root, 'numFmts'), { count: 0 });
    // The schema wants numFmts before all other lists of the stylesheet.
    root.children.unshift(list);
  }
  const idOf = (element: LosslessNode) => Number(attribute(element, 'numFmtId') ?? 0);
  // Ids below 164 are reserved for built-in formats, so an entry with such an id isn't reused.
  const same = elements(list).find(each => attribute(each, 'formatCode') === code && idOf(each) >= 164);
  if (same) return idOf(same);
  // The whole tree is searched, so ids outside this list count too. A highest id of 170 gives 171;
  // without custom ids the first is 164.
  const id = Math.max(163, ...walk(root, 'numFmt').map(idOf)) + 1;
  list.children.push(create(sameNamespace(root, 'numFmt'), { numFmtId: id, formatCode: code }));
  setAttribute(list, 'count', elements(list).length);
  return id;
}
