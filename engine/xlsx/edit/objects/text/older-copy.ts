// Shapes with equations stand in a drawing twice: as they are, and with formulas on one line for programs that know none.
import { attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { writeOutEquations } from '#text/reading/written-out.ts';

const drawing = 'http://schemas.microsoft.com/office/drawing/2010/main';
const compatibility = 'http://schemas.openxmlformats.org/markup-compatibility/2006';

/** Gives a shape the copy that it needs now, or takes away one that it needs no more. */
export function refreshOlderCopy(anchor: LosslessNode): void {
  const both = first(anchor, 'AlternateContent');
  const choice = first(both, 'Choice');
  if (both && !/\sRequires\s*=\s*["']a14["']/.test(choice?.open ?? '')) return;
  const shape = elements(choice ?? anchor).find(each => localName(each) === 'sp');
  if (!shape) return;
  const hasEquations = walk(shape, 'oMath').length > 0;
  if (!both && !hasEquations) return;
  if (both && !hasEquations) {
    carryNamespaces(shape, [both, choice!]);
    anchor.children[anchor.children.indexOf(both)] = shape;
    return;
  }
  const copy = cloneTree(shape);
  writeOutEquations(copy);
  const fallback = create('mc:Fallback', {}, [copy]);
  if (both) {
    const old = first(both, 'Fallback');
    if (old) opened(old).children = [copy];
    else both.children.push(fallback);
    return;
  }
  anchor.children[anchor.children.indexOf(shape)] = create(
    'mc:AlternateContent',
    { 'xmlns:mc': compatibility },
    [create('mc:Choice', { 'xmlns:a14': drawing, Requires: 'a14' }, [shape]), fallback],
  );
}

/** Declares on a shape what it uses of the elements that stood around it. */
export function carryNamespaces(shape: LosslessNode, around: readonly LosslessNode[]): void {
  const text = serialize(shape);
  const own = new Set(attributeEntries(shape).map(([name]) => name));
  for (const [name, value] of around.flatMap(attributeEntries)) {
    const prefix = /^xmlns:(.+)$/.exec(name)?.[1];
    if (prefix && !own.has(name) && text.includes(`${prefix}:`)) setAttribute(shape, name, value);
  }
}
