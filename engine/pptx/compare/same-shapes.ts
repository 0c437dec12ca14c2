// Which shapes of two versions of a slide are the same ones, also where another program numbered them anew.
import { childNamed, elementsNamed, plainAttribute } from '#pptx/building/find-elements.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { type ComparedShape, Pairs } from './same-things.ts';
import { textOf } from './shape-text.ts';

/** How far numbers may be apart that another program rounded; in English Metric Units. */
const rounding = 1270;

interface Signs {
  readonly kind: string;
  readonly name: string;
  readonly text: string;
  readonly place?: readonly number[];
  readonly holder?: { readonly type: string; readonly index: string };
}

function signsOf({ name, owner: { frame } }: ComparedShape): Signs {
  const place = placeOf(frame);
  const [holder] = elementsNamed(frame.children[0], 'ph');
  const [data] = frame.localName === 'graphicFrame' ? elementsNamed(frame, 'graphicData') : [];
  const type = plainAttribute(holder, 'type') ?? 'body';
  return {
    kind: data ? (plainAttribute(data, 'uri') ?? '') : frame.localName,
    name,
    text: textOf(frame),
    ...(place && { place }),
    ...(holder && {
      holder: { type: type === 'ctrTitle' ? 'title' : type, index: plainAttribute(holder, 'idx') ?? '' },
    }),
  };
}

/** From its left and upper edge to its width and height; nothing where the layout tells them. */
export function placeOf(frame: NativeElement): readonly number[] | undefined {
  const [place] = elementsNamed(frame, 'xfrm');
  const number = (name: string, of: string) => Number(plainAttribute(childNamed(place, name), of));
  const found = [number('off', 'x'), number('off', 'y'), number('ext', 'cx'), number('ext', 'cy')];
  return place && found.every(Number.isFinite) ? found : undefined;
}

export const isNear = (one: number, other: number): boolean => Math.abs(one - other) <= rounding;

type Fits = (one: Signs, other: Signs) => boolean;

const isSameSlot: Fits = (one, other) =>
  one.holder !== undefined &&
  one.holder.type === other.holder?.type &&
  one.holder.index === other.holder.index;

/** From the surest sign on. */
const fits: readonly Fits[] = [
  isSameSlot,
  (one, other) => one.text !== '' && one.text === other.text,
  (one, other) => one.place?.every((value, at) => isNear(value, other.place?.[at] ?? Number.NaN)) === true,
  (one, other) => one.holder !== undefined && one.holder.type === other.holder?.type,
  (one, other) => one.name !== '' && one.name === other.name,
];

/** Each shape of the first list with its counterpart in the second; none has two. */
export function shapePairs(
  ones: readonly ComparedShape[],
  others: readonly ComparedShape[],
): ReadonlyMap<ComparedShape, ComparedShape> {
  const signs = new Map([...ones, ...others].map(shape => [shape, signsOf(shape)]));
  const pairs = new Pairs(ones, others);
  const isMarked = (one: ComparedShape, other: ComparedShape) =>
    one.creationId !== undefined && other.creationId !== undefined;
  const isOfKind = (one: ComparedShape, other: ComparedShape) =>
    signs.get(one)!.kind === signs.get(other)!.kind;
  /** For shapes that don't both say when they were made. */
  const pair = (isSame: (one: ComparedShape, other: ComparedShape) => boolean) =>
    pairs.find((one, other) => !isMarked(one, other) && isOfKind(one, other) && isSame(one, other));
  const isAlike = (fit: Fits) => (one: ComparedShape, other: ComparedShape) =>
    fit(signs.get(one)!, signs.get(other)!);
  pairs.findMarked();
  // Files are about in which each save gave new placeholders other marks.
  pairs.find((one, other) => one.id === other.id && isOfKind(one, other) && isAlike(isSameSlot)(one, other));
  // A number alone may be the same by chance.
  pair((one, other) => one.id === other.id && fits.some(fit => isAlike(fit)(one, other)));
  for (const fit of fits) pair(isAlike(fit));
  pair((one, other) => one.id === other.id && one.creationId === other.creationId);
  return pairs.found;
}
