// Which controls lie over which others. All of them lie over the other objects of their sheet.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { editPart, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { orderNames } from '#xlsx/edit/objects/object-commands.ts';
import { shapeNumber } from '#xlsx/edit/older-shapes/shape-numbers.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { guarded } from './change-controls.ts';
import { changeOlderRoot } from './control-markup.ts';
import { controlsOf } from './set-control.ts';

/**
 * The keys of orderNames. reordered knows front, back and forward by name and treats any other as
 * one place backward.
 */
type ControlMove = keyof typeof orderNames;

/** All places that tell of controls list them in the new order, each where it listed controls before. */
export function orderControls(
  editor: WorkbookEditor,
  ref: SheetRef,
  ids: readonly string[],
  to: ControlMove,
): void {
  if (ids.length === 0) return;
  guarded(editor, ref, ids);
  const all = controlsOf(editor, ref).map(({ shapeId }) => shapeId);
  const order = reordered(all, new Set(ids), to);
  // A move that changes nothing, such as bringing the front control to the front, makes no step.
  if (order.every((id, at) => id === all[at])) return;
  editor.transact(orderNames[to], () => {
    editSheetMarkup(editor, ref, root => {
      // An entry is either the control itself or a wrapper around it, so the id is looked for on
      // the element first and then on the control inside.
      const idOf = (entry: LosslessNode) =>
        (attribute(entry, 'shapeId') ?? attribute(walk(entry, 'control')[0], 'shapeId')) || undefined;
      for (const list of walk(root, 'controls')) putInOrder(list, idOf, order);
      return true;
    });
    changeOlderRoot(editor, ref, root => {
      // The shapes share out the levels they had before. Levels 5, 2 and 9 are sorted to 2, 5 and
      // 9 and given out in the new order, so no level comes into use that these shapes didn't
      // have. The shapes are walked after putInOrder, when they already stand in that order.
      const levels = putInOrder(root, shapeNumber, order).map(levelOf);
      const sorted = levels.toSorted((one, other) => one - other);
      const shapes = walk(root, 'shape').filter(shape => order.includes(shapeNumber(shape) ?? ''));
      for (const [at, shape] of shapes.entries()) setLevel(shape, sorted[at]!);
      return true;
    });
    const { package: source } = editor.book;
    const drawing = source.related(editor.sheet(ref).part, 'drawing');
    // A sheet may have no newer drawing, and then there are no twins to sort.
    if (drawing) editPart(editor, drawing, root => putInOrder(root, twinOf, order).length > 0);
  });
}

/**
 * The list runs from back to front, and the moved ids keep their order among themselves. For [a,
 * b, c, d] with b moved forward, the others are [a, c, d], one of them lies before b, and b goes
 * in at 2: [a, c, b, d]. If a and c move forward, they end up together: [b, d, a, c].
 */
function reordered(all: readonly string[], moved: ReadonlySet<string>, to: ControlMove): readonly string[] {
  const [own, others] = [all.filter(id => moved.has(id)), all.filter(id => !moved.has(id))];
  if (to === 'front') return [...others, ...own];
  if (to === 'back') return [...own, ...others];
  const before = others.filter(
    id => all.indexOf(id) < (to === 'forward' ? all.indexOf(own.at(-1)!) : all.indexOf(own[0]!)),
  );
  const at = before.length + (to === 'forward' ? 1 : -1);
  // The place is kept from going below 0, as toSpliced would count a negative one from the end of
  // the list.
  return others.toSpliced(Math.max(at, 0), 0, ...own);
}

/** Gives the children that were put in order; all others stay where they are. */
function putInOrder(
  parent: LosslessNode,
  idOf: (child: LosslessNode) => string | undefined,
  order: readonly string[],
): readonly LosslessNode[] {
  const placeOf = (child: LosslessNode) => order.indexOf(idOf(child) ?? '');
  const listed = parent.children.filter(
    child => typeof child !== 'string' && placeOf(child) >= 0,
  ) as LosslessNode[];
  const sorted = listed.toSorted((one, other) => placeOf(one) - placeOf(other));
  // All places are looked up before the first write, because the loop overwrites the array that
  // indexOf searches. Children [X, c1, Y, c2] with the order c2, c1 become [X, c2, Y, c1].
  const places = listed.map(child => parent.children.indexOf(child));
  places.forEach((place, at) => {
    parent.children[place] = sorted[at]!;
  });
  return sorted;
}

/**
 * An element with compatExt stands for a control. Other objects give undefined, and putInOrder
 * leaves them in place.
 */
const twinOf = (holder: LosslessNode): string | undefined =>
  walk(holder, 'compatExt').length > 0 ? attribute(walk(holder, 'cNvPr')[0], 'id') : undefined;

/**
 * The first group keeps the property's name and spacing for the replacement, the second is the
 * number. An element without a level counts as 0.
 */
const level = /(z-index\s*:\s*)(-?\d+)/i;
const levelOf = (element: LosslessNode): number =>
  Number(level.exec(attribute(element, 'style') ?? '')?.[2] ?? 0);

function setLevel(element: LosslessNode, value: number): void {
  const style = attribute(element, 'style');
  // A style without a z-index stays as it is. The digits of the value directly follow "$1", which
  // is read as the first group because the pattern has fewer than ten.
  if (style) setAttribute(element, 'style', style.replace(level, `$1${value}`));
}
