// Which floating drawings lie over which: those in front of the text are one stack, those behind it another.
import { setAttribute } from '#core/lossless/attributes.ts';
import { elements, walkShared } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import {
  type Drawing,
  type DrawingPlace,
  drawingCommand,
  drawingsIn,
  isFloating,
} from '#docx/edit/objects/find-drawing.ts';
import { layerOfOlder, setOlderLayer } from '#docx/edit/objects/older/older-layout.ts';
import { numberOf } from '#docx/edit/objects/stored-numbers.ts';
import { setVmlStyle, vmlStyle } from '#docx/edit/objects/vml-style.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { zIndexOf } from '#docx/read/drawings/vml/placement.ts';

/** Word gives its first drawing the number after this one. */
const lowestNewLayer = 251658239;

/** The uppermost drawing's number, in whichever markup and text of the part it is. */
export const highestLayer = (tree: LosslessNode): number =>
  Math.max(
    lowestNewLayer,
    ...walkShared(tree, 'anchor').map(each => numberOf(each, 'relativeHeight')),
    ...walkShared(tree, 'pict').flatMap(each => elements(each).map(layerOfOlder)),
  );

export function setLayer({ position, vml }: Drawing, layer: number): void {
  setAttribute(position, 'relativeHeight', String(layer));
  setVmlStyle(vml, { 'z-index': String(zIndexOf(layer, liesBehindText(position))) });
}

const liesBehindText = (position: LosslessNode) => numberOf(position, 'behindDoc') === 1;

interface Layered {
  /** The element that says where it lies. */
  readonly node: LosslessNode;
  readonly layer: number;
  readonly isBehind: boolean;
  readonly set: (layer: number) => void;
}

/** The floating drawings that a paragraph holds itself, in both markups. */
const layeredIn = (paragraph: LosslessNode): readonly Layered[] => [
  ...[...drawingsIn(paragraph)].filter(isFloating).map(drawing => ({
    node: drawing.position,
    layer: numberOf(drawing.position, 'relativeHeight'),
    isBehind: liesBehindText(drawing.position),
    set: (layer: number) => setLayer(drawing, layer),
  })),
  ...olderFloating(paragraph).map(node => ({
    node,
    layer: layerOfOlder(node),
    isBehind: vmlStyle(node).get('z-index')?.startsWith('-') === true,
    set: (layer: number) => setOlderLayer(node, layer),
  })),
];

/** Without those that only stand for a drawing in older programs. */
const olderFloating = (node: LosslessNode): readonly LosslessNode[] =>
  elements(node).flatMap(each => {
    const name = localName(each);
    if (name === 'txbxContent' || name === 'Fallback') return [];
    if (name !== 'pict' && name !== 'object') return olderFloating(each);
    return elements(each).filter(shape => vmlStyle(shape).get('position') === 'absolute');
  });

interface Neighbor extends Layered {
  readonly paragraph: number;
  readonly at: number;
}

/** The drawings of the text on one side of it, from the lowest to the highest. */
const stackOf = (edit: WordEdit, isBehind: boolean): readonly Neighbor[] =>
  edit.document.paragraphs
    .flatMap(({ node }, paragraph) =>
      layeredIn(edit.current(node)).map((each, at) => ({ ...each, paragraph, at })),
    )
    .filter(each => each.isBehind === isBehind)
    .sort((one, other) => one.layer - other.layer);

/** Has all of these, which lie in front of a number, keep clear of it. */
function lift(edit: WordEdit, above: readonly Neighbor[], number: number): void {
  let taken = number;
  for (const { paragraph, at, layer } of above) {
    if (layer > taken) return;
    taken += 1;
    layeredIn(edit.paragraph(paragraph))[at]!.set(taken);
  }
}

/** Has that many numbers right in front of a drawing be free. */
export function makeRoom({ position }: Drawing, edit: WordEdit, count: number): void {
  const stack = stackOf(edit, liesBehindText(position));
  const own = stack.findIndex(({ node }) => node === position);
  lift(edit, stack.slice(own + 1), numberOf(position, 'relativeHeight') + count);
}

/** In front of all other drawings or behind them, or past the next one on that side. */
export const stackDrawing = (
  place: DrawingPlace,
  to: 'front' | 'forward' | 'backward' | 'back',
): WordCommand =>
  drawingCommand(
    place,
    ({ position }, edit) => restack(edit, place, position, to),
    ({ shape }, edit) => restack(edit, place, shape, to),
  );

function restack(
  edit: WordEdit,
  { paragraph }: DrawingPlace,
  node: LosslessNode,
  to: 'front' | 'forward' | 'backward' | 'back',
): void {
  const own = layeredIn(edit.paragraph(paragraph)).find(each => each.node === node);
  if (!own) return;
  const stack = stackOf(edit, own.isBehind);
  const others = stack.filter(each => each.node !== node);
  const now = stack.findIndex(each => each.node === node);
  const at = { front: others.length, forward: now + 1, backward: now - 1, back: 0 }[to];
  if (at === now || at < 0 || at > others.length) return;
  const [below, above] = [others[at - 1], others[at]];
  const layer = below ? below.layer + 1 : Math.max(0, above!.layer - 1);
  own.set(layer);
  lift(edit, others.slice(at), layer);
}
