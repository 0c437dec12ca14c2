// A diagram's file keeps it as it was last drawn, which is what most programs show: a new size needs a new drawing. Shapes
// keep their looks there; only their places and the sizes of their text change.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { attr, child, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { DiagramParts } from '#smartart/drawing/diagram-parts.ts';
import { drawDiagram } from '#smartart/drawing/draw-diagram.ts';

/** In EMU. */
export interface FrameSize {
  readonly width: number;
  readonly height: number;
}

/** Fits a saved drawing to its frame, which had another size before. `parts` are what the diagram is made from. */
export function refitDrawing(
  drawing: LosslessNode,
  parts: DiagramParts | undefined,
  before: FrameSize,
  after: FrameSize,
): void {
  if (!(before.width > 0 && before.height > 0)) return;
  const [old, next] = [before, after].map(size => drawnShapes(parts, size)) as [DrawnShapes, DrawnShapes];
  const shapes = walk(drawing, 'sp').map(shape => ({ shape, id: attribute(shape, 'modelId') ?? '' }));
  // Where the layout doesn't find the places of the saved drawing, the drawing itself tells more.
  const isKnown = shapes.every(({ shape, id }) => next.has(id) && isAlike(shape, old.get(id), before));
  for (const { shape, id } of shapes) {
    if (isKnown) place(shape, old.get(id)!, next.get(id)!, before);
    else scale(shape, after.width / before.width, after.height / before.height);
  }
}

/** Gives the texts of a saved drawing the sizes that its layout has for other letters. */
export function resizeTexts(
  drawing: LosslessNode,
  before: DiagramParts,
  after: DiagramParts,
  frame: FrameSize,
): void {
  const [old, next] = [before, after].map(parts => drawnShapes(parts, frame)) as [DrawnShapes, DrawnShapes];
  for (const shape of walk(drawing, 'sp')) {
    const id = attribute(shape, 'modelId') ?? '';
    const [was, is] = [old.get(id), next.get(id)];
    if (was && is) resizeText(shape, was, is);
  }
}

type DrawnShapes = ReadonlyMap<string, XmlNode>;

function drawnShapes(parts: DiagramParts | undefined, size: FrameSize): DrawnShapes {
  const tree = parts && drawDiagram(parts, size);
  return new Map(descendants(tree, 'sp').map(shape => [attr(shape, 'modelId'), shape]));
}

const corners = [
  ['off', 'x', 'y'],
  ['ext', 'cx', 'cy'],
] as const;

type Transform = 'xfrm' | 'txXfrm';

const drawnTransform = (shape: XmlNode, name: Transform) =>
  child(shape, name) ?? child(child(shape, 'spPr'), name);

/** Whether a shape, or its text, lies where the layout puts it, up to some hundredths of the frame. */
export function isAlike(
  shape: LosslessNode,
  drawn: XmlNode | undefined,
  frame: FrameSize,
  name: Transform = 'xfrm',
): boolean {
  const [stored] = walk(shape, name);
  const found = drawn && drawnTransform(drawn, name);
  if (!stored || !found) return false;
  return corners.every(([corner, x, y]) => {
    const [one, other] = [first(stored, corner), child(found, corner)];
    const across = Math.abs(Number(attribute(one, x)) - numberAttr(other, x, 0)) / frame.width;
    const down = Math.abs(Number(attribute(one, y)) - numberAttr(other, y, 0)) / frame.height;
    return across < 0.03 && down < 0.03;
  });
}

/** Puts a shape where a new layout has it; `old` is the layout before, with which the shape agrees. */
export function place(shape: LosslessNode, old: XmlNode, next: XmlNode, frame: FrameSize): void {
  const [stored, text] = [walk(shape, 'xfrm')[0], walk(shape, 'txXfrm')[0]];
  const before = stored && seenBox(stored);
  const isTextKnown = isAlike(shape, old, frame, 'txXfrm');
  turn(shape, old, next);
  if (stored) takeOver(stored, drawnTransform(next, 'xfrm'));
  if (text && isTextKnown) takeOver(text, drawnTransform(next, 'txXfrm'));
  else if (text && stored && before) follow(text, stored, before);
  reform(shape, old, next);
  resizeText(shape, old, next);
}

/** Adjust values that depend on a shape's proportions, such as the slope of a pyramid's sides, follow the layout. */
function reform(shape: LosslessNode, old: XmlNode, next: XmlNode): void {
  const form = first(first(shape, 'spPr'), 'prstGeom');
  const [was, is] = [old, next].map(drawn => child(child(drawn, 'spPr'), 'prstGeom'));
  const prst = attribute(form, 'prst');
  if (!form || prst !== attr(was, 'prst') || prst !== attr(is, 'prst')) return;
  for (const guide of walk(form, 'gd')) {
    const [before, after] = [was, is].map(drawn =>
      guideValue(
        descendants(drawn, 'gd').find(({ attributes }) => attributes.name === attribute(guide, 'name')),
      ),
    );
    const own = Number(attribute(guide, 'fmla')?.replace('val ', ''));
    // A person may have pulled it elsewhere.
    const isLaidOut = before !== undefined && Math.abs(own - before) <= Math.abs(before) * 0.02;
    if (isLaidOut && after !== undefined && after !== before) setAttribute(guide, 'fmla', `val ${after}`);
  }
}

const guideValue = (guide: XmlNode | undefined): number | undefined =>
  guide && Number(attr(guide, 'fmla').replace('val ', ''));

/** Of the first words; a shape without any says how large they would be. */
export const textSize = (drawn: XmlNode): number | undefined =>
  ['rPr', 'endParaRPr'].map(name => Number(attr(descendants(drawn, name)[0], 'sz'))).find(Boolean);

/** Scales a text as much as the layout did. */
export function resizeText(shape: LosslessNode, old: XmlNode, next: XmlNode): void {
  const [was, is] = [textSize(old), textSize(next)];
  if (!was || !is) return;
  // Margins follow the letters in some layouts, and the room in others.
  const margin = (drawn: XmlNode, key: string) => Number(attr(descendants(drawn, 'bodyPr')[0], key));
  const share = (key: string) => (margin(old, key) > 0 ? margin(next, key) / margin(old, key) : is / was);
  scaleText(shape, is / was, share);
}

/** Moves and sizes a shape that stands elsewhere than its layout says by as much as the layout changed. */
export function shift(shape: LosslessNode, old: XmlNode, next: XmlNode): void {
  const [stored, text] = [walk(shape, 'xfrm')[0], walk(shape, 'txXfrm')[0]];
  const [was, is] = [old, next].map(drawn => drawnBox(drawnTransform(drawn, 'xfrm')));
  if (!stored || !was || !is) return;
  const before = seenBox(stored);
  const middle = (at: 0 | 1) => before.middle[at] + is.middle[at] - was.middle[at];
  const size = (at: 0 | 1) => before.size[at] * (was.size[at] > 0 ? is.size[at] / was.size[at] : 1);
  turn(shape, old, next);
  writeSeenBox(stored, { middle: [middle(0), middle(1)], size: [size(0), size(1)] });
  if (text) follow(text, stored, before);
  reform(shape, old, next);
  resizeText(shape, old, next);
}

/** Turns a shape and its text by as much as the layout did, as with arrows of a circle that has more items now. */
function turn(shape: LosslessNode, old: XmlNode, next: XmlNode): void {
  for (const name of ['xfrm', 'txXfrm'] as const) {
    const [stored] = walk(shape, name);
    const [was, is] = [old, next].map(drawn => numberAttr(drawnTransform(drawn, name), 'rot', 0));
    if (!stored || was === is) continue;
    const turned = (number(stored, 'rot') + is! - was!) % fullTurn;
    setAttribute(stored, 'rot', String(turned < 0 ? turned + fullTurn : turned));
  }
}

const fullTurn = 360 * 60_000;

function drawnBox(transform: XmlNode | undefined): SeenBox | undefined {
  const [off, ext] = [child(transform, 'off'), child(transform, 'ext')];
  if (!off || !ext) return undefined;
  const [width, height] = [numberAttr(ext, 'cx', 0), numberAttr(ext, 'cy', 0)];
  return {
    middle: [numberAttr(off, 'x', 0) + width / 2, numberAttr(off, 'y', 0) + height / 2],
    size: isOnSide(numberAttr(transform, 'rot', 0) / 60_000) ? [height, width] : [width, height],
  };
}

function takeOver(stored: LosslessNode, drawn: XmlNode | undefined): void {
  for (const [corner, ...keys] of drawn ? corners : []) {
    const own = first(stored, corner);
    for (const key of keys) if (own) setAttribute(own, key, attr(child(drawn, corner), key, '0'));
  }
}

interface SeenBox {
  readonly middle: readonly [x: number, y: number];
  readonly size: readonly [width: number, height: number];
}

const number = (node: LosslessNode | undefined, name: string) => Number(attribute(node, name) ?? 0) || 0;
const turnOf = (transform: LosslessNode) => number(transform, 'rot') / 60_000;
const isOnSide = (degrees: number) => Math.abs((Math.abs(degrees) % 180) - 90) < 45;

/** A shape that lies on its side is stored standing. */
function seenBox(transform: LosslessNode, turn = turnOf(transform)): SeenBox {
  const [off, ext] = [first(transform, 'off'), first(transform, 'ext')];
  const [width, height] = [number(ext, 'cx'), number(ext, 'cy')];
  return {
    middle: [number(off, 'x') + width / 2, number(off, 'y') + height / 2],
    size: isOnSide(turn) ? [height, width] : [width, height],
  };
}

function writeSeenBox(transform: LosslessNode, { middle, size }: SeenBox, turn = turnOf(transform)): void {
  const [off, ext] = [first(transform, 'off'), first(transform, 'ext')];
  const [width, height] = isOnSide(turn) ? [size[1], size[0]] : size;
  const values = [
    [off, 'x', middle[0] - width / 2],
    [off, 'y', middle[1] - height / 2],
    [ext, 'cx', width],
    [ext, 'cy', height],
  ] as const;
  for (const [node, key, value] of values) if (node) setAttribute(node, key, String(Math.round(value)));
}

/** The text of a turned shape is mostly turned back again: both turns count for how it lies. */
const textTurn = (text: LosslessNode, shape: LosslessNode | undefined) =>
  turnOf(text) + (shape ? turnOf(shape) : 0);

/** Keeps the place that a text has within its shape. */
function follow(text: LosslessNode, shape: LosslessNode, before: SeenBox): void {
  const after = seenBox(shape);
  const turn = textTurn(text, shape);
  const own = seenBox(text, turn);
  const by = (at: 0 | 1) => (before.size[at] > 0 ? after.size[at] / before.size[at] : 1);
  const middle = (at: 0 | 1) => after.middle[at] + (own.middle[at] - before.middle[at]) * by(at);
  writeSeenBox(
    text,
    { middle: [middle(0), middle(1)], size: [own.size[0] * by(0), own.size[1] * by(1)] },
    turn,
  );
}

function scale(shape: LosslessNode, across: number, down: number): void {
  const [stored, text] = [walk(shape, 'xfrm')[0], walk(shape, 'txXfrm')[0]];
  const scaled = ({ middle, size }: SeenBox): SeenBox => ({
    middle: [middle[0] * across, middle[1] * down],
    size: [size[0] * across, size[1] * down],
  });
  if (text) {
    const turn = textTurn(text, stored);
    writeSeenBox(text, scaled(seenBox(text, turn)), turn);
  }
  if (stored) writeSeenBox(stored, scaled(seenBox(stored)));
  scaleText(shape, Math.min(across, down));
}

const lengths: Readonly<Record<string, readonly string[]>> = {
  bodyPr: ['lIns', 'tIns', 'rIns', 'bIns'],
  pPr: ['marL', 'marR', 'indent'],
};

function scaleText(shape: LosslessNode, by: number, marginBy = (_side: string) => by): void {
  const body = first(shape, 'txBody');
  if (!body || by === 1) return;
  for (const [name, keys] of Object.entries(lengths)) {
    for (const node of walk(body, name)) {
      for (const key of keys) {
        const value = number(node, key);
        const share = name === 'bodyPr' ? marginBy(key) : by;
        if (value) setAttribute(node, key, String(Math.round(value * share)));
      }
    }
  }
  const sized = [...walk(body, 'rPr'), ...walk(body, 'endParaRPr')];
  for (const node of sized) {
    const value = number(node, 'sz');
    // Whole points, as a new layout would give.
    if (value) setAttribute(node, 'sz', String(Math.max(100, Math.round((value * by) / 100) * 100)));
  }
}
