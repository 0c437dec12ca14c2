// A diagram's file keeps it as it was last drawn, which is what most programs show: a new size needs a new drawing. Shapes
// keep their looks there; only their places and the sizes of their text change.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { attr, child, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import type { SlideDiagram } from '#pptx/deck-model/shape.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';
import { drawDiagram } from '#smartart/draw-diagram.ts';

export interface FrameSize {
  readonly width: number;
  readonly height: number;
}

/** Fits the saved drawing to its frame, whose size in EMU has changed. */
export function redrawDiagram(
  scope: EditScope,
  diagram: SlideDiagram,
  before: FrameSize,
  after: FrameSize,
): void {
  const { drawingPart } = diagram;
  // Without a saved drawing there is nothing to fit, and a former width or height of 0 would give
  // no usable factor.
  if (!drawingPart || !scope.parts.has(drawingPart) || !(before.width > 0 && before.height > 0)) return;
  // The layout at the former size serves as a test of whether it finds the saved places; the one
  // at the new size gives the places to write.
  const [old, next] = [layOut(scope, diagram, before), layOut(scope, diagram, after)];
  editPart(scope, drawingPart, drawing => {
    const shapes = walk(drawing, 'sp').map(shape => ({ shape, id: attribute(shape, 'modelId') ?? '' }));
    // Where the layout doesn't find the places of the saved drawing, the drawing itself tells more.
    const isKnown = shapes.every(({ shape, id }) => next.has(id) && isAlike(shape, old.get(id), before));
    // It is all or nothing: one shape that the layout doesn't find where it was saved has the
    // whole drawing scaled, so that the two ways don't mix.
    for (const { shape, id } of shapes) {
      if (isKnown) place(shape, old.get(id)!, next.get(id)!);
      else scale(shape, after.width / before.width, after.height / before.height);
    }
  });
}

function layOut(scope: EditScope, diagram: SlideDiagram, size: FrameSize): ReadonlyMap<string, XmlNode> {
  const part = (path: string | undefined) =>
    path && scope.parts.has(path) ? parseXmlText(scope.text(path)) : undefined;
  const [data, layout] = [part(diagram.dataPart), part(diagram.layoutPart)];
  const looks = { quickStyle: part(diagram.quickStylePart), colors: part(diagram.colorsPart) };
  // Without data or layout no tree is drawn and the map stays empty, which leads to scaling. Style
  // and colors may be missing.
  const tree = data && layout && drawDiagram({ data, layout, ...looks }, size);
  return new Map(descendants(tree, 'sp').map(shape => [attr(shape, 'modelId'), shape]));
}

const transforms = ['xfrm', 'txXfrm'] as const;
const corners = [
  ['off', 'x', 'y'],
  ['ext', 'cx', 'cy'],
] as const;

/**
 * A transform may stand directly in the shape, as txXfrm does, or within its spPr, as xfrm does.
 */
const newTransform = (shape: XmlNode, name: string) =>
  child(shape, name) ?? child(child(shape, 'spPr'), name);

function isAlike(shape: LosslessNode, drawn: XmlNode | undefined, frame: FrameSize): boolean {
  const [stored] = walk(shape, 'xfrm');
  const found = drawn && newTransform(drawn, 'xfrm');
  if (!stored || !found) return false;
  return corners.every(([name, x, y]) => {
    const [one, other] = [first(stored, name), child(found, name)];
    // The distance counts as a share of the frame: at a width of 1905000, anything under 57150
    // passes. A missing number in the saved shape becomes NaN, which fails the comparison, so the
    // shape counts as not alike.
    const across = Math.abs(Number(attribute(one, x)) - numberAttr(other, x, 0)) / frame.width;
    const down = Math.abs(Number(attribute(one, y)) - numberAttr(other, y, 0)) / frame.height;
    return across < 0.03 && down < 0.03;
  });
}

function place(shape: LosslessNode, old: XmlNode, next: XmlNode): void {
  for (const name of transforms) {
    const drawn = newTransform(next, name);
    const [stored] = walk(shape, name);
    // A transform that just one side has is left as it is, so no element is added to the drawing.
    if (!drawn || !stored) continue;
    for (const [corner, ...keys] of corners) {
      const own = first(stored, corner);
      for (const key of keys) if (own) setAttribute(own, key, attr(child(drawn, corner), key, '0'));
    }
  }
  const size = (drawn: XmlNode) => Number(attr(descendants(drawn, 'rPr')[0], 'sz')) || undefined;
  // Only the ratio of the two layouts is used, so runs of different sizes keep their proportions:
  // from 2000 to 1500, a run saved at 2400 gets 1800.
  const [was, is] = [size(old), size(next)];
  if (was && is) scaleText(shape, is / was);
}

function scale(shape: LosslessNode, across: number, down: number): void {
  for (const stored of transforms.flatMap(name => walk(shape, name))) {
    // Angles are stored in 60000ths of a degree. Half turns drop out, so 5400000 and 16200000,
    // which are 90 and 270 degrees, both give 90.
    const turn = Math.abs((Number(attribute(stored, 'rot') ?? 0) / 60_000) % 180);
    const [off, ext] = [first(stored, 'off'), first(stored, 'ext')];
    if (!off || !ext) continue;
    const [x, y, width, height] = [
      Number(attribute(off, 'x')),
      Number(attribute(off, 'y')),
      Number(attribute(ext, 'cx')),
      Number(attribute(ext, 'cy')),
    ];
    // A shape that lies on its side is stored standing.
    const [wider, higher] = Math.abs(turn - 90) < 45 ? [down, across] : [across, down];
    // A turn goes around the middle of the box, so the middle is scaled and the corner worked out
    // from it. Unturned, with x and width 952500 and a factor of 2, that is 1428750 * 2 - 952500 =
    // 1905000.
    const values = [
      [off, 'x', (x + width / 2) * across - (width * wider) / 2],
      [off, 'y', (y + height / 2) * down - (height * higher) / 2],
      [ext, 'cx', width * wider],
      [ext, 'cy', height * higher],
    ] as const;
    for (const [node, key, value] of values) setAttribute(node, key, String(Math.round(value)));
  }
  // The smaller factor keeps the text from outgrowing the side that grew less.
  scaleText(shape, Math.min(across, down));
}

/**
 * Insets and indents that are lengths in EMU; they shrink and grow with the text.
 */
const lengths: Readonly<Record<string, readonly string[]>> = {
  bodyPr: ['lIns', 'tIns', 'rIns', 'bIns'],
  pPr: ['marL', 'marR', 'indent'],
};

function scaleText(shape: LosslessNode, by: number): void {
  const body = first(shape, 'txBody');
  if (!body || by === 1) return;
  for (const [name, keys] of Object.entries(lengths)) {
    for (const node of walk(body, name)) {
      for (const key of keys) {
        const value = Number(attribute(node, key) ?? 0);
        // A length that is 0 or not stated stays so, and a left inset of 38100 at 0.5 becomes
        // 19050.
        if (value) setAttribute(node, key, String(Math.round(value * by)));
      }
    }
  }
  // The end of a paragraph has a size of its own, which counts in empty paragraphs, so it is
  // scaled with the runs.
  const sized = [...walk(body, 'rPr'), ...walk(body, 'endParaRPr')];
  for (const node of sized) {
    // Sizes are hundredths of a point: 1100 at 0.5 is 550, which rounds to 600. Nothing gets
    // smaller than one point.
    const value = Number(attribute(node, 'sz') ?? 0);
    // Whole points, as a new layout would give.
    if (value) setAttribute(node, 'sz', String(Math.max(100, Math.round((value * by) / 100) * 100)));
  }
}
