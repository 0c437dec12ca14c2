// A group of plain shapes in the place of a diagram: they show what was drawn last, where it was drawn.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { declarePrefixes } from '#core/lossless/declare-prefixes.ts';
import { cloneTree, create, renamed } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { SizedShape } from '#drawing/geometry/outline-paths.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import { copyReferencedRelationships } from '#pptx/stored/copied-parts/copy-related.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import { drawingNamespaces } from '#smartart/drawing/drawing-part.ts';
import type { FrameSize } from '#smartart/edit/refit-drawing.ts';

export interface DrawnFrame {
  readonly id: string;
  readonly name: string;
  /** In EMU, as the slide or the group around it counts. */
  readonly box: { readonly x: number; readonly y: number; readonly cx: number; readonly cy: number };
  /** In which the diagram is seen: its drawing is as large as that, also in a group of another scale. */
  readonly seen: FrameSize;
  /** The `dsp:sp` elements. */
  readonly shapes: readonly LosslessNode[];
  /** The model ids of shapes whose text has a size that somebody chose. */
  readonly sized?: ReadonlySet<string>;
}

interface Route {
  readonly parts: PartMap;
  readonly slide: string;
  /** The part whose links the shapes name. */
  readonly source: string;
}

/** The `p:grpSp`; `allocate` gives free ids for its members. It keeps the frame's id, and with it the animations. */
export function diagramGroup(
  { id, name, box, seen, shapes, sized }: DrawnFrame,
  { parts, slide, source }: Route,
  allocate: () => string,
): LosslessNode {
  const members = shapes.flatMap(drawn => {
    const own = cloneTree(drawn);
    declarePrefixes(own, drawingNamespaces, {});
    const route = { parts, destination: slide, sourceParts: parts, source, samePresentation: true };
    const copied = copyReferencedRelationships(serialize(own), route);
    const shape = parseElement(copied.replace(/(<\/?)dsp:/g, '$1p:'));
    const isSized = sized?.has(attribute(drawn, 'modelId') ?? '') ?? false;
    return plainShapes(shape, isSized).map(each => named(each, allocate()));
  });
  const round = (value: number) => Math.round(value);
  return create('p:grpSp', {}, [
    create('p:nvGrpSpPr', {}, [create('p:cNvPr', { id, name }), create('p:cNvGrpSpPr'), create('p:nvPr')]),
    create('p:grpSpPr', {}, [
      create('a:xfrm', {}, [
        create('a:off', { x: round(box.x), y: round(box.y) }),
        create('a:ext', { cx: round(box.cx), cy: round(box.cy) }),
        create('a:chOff', { x: 0, y: 0 }),
        create('a:chExt', { cx: round(seen.width), cy: round(seen.height) }),
      ]),
    ]),
    ...members,
  ]);
}

interface Place {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly turn: number;
}

function placeIn(transform: LosslessNode | undefined): Place | undefined {
  const [off, ext] = [first(transform, 'off'), first(transform, 'ext')];
  if (!transform || !off || !ext) return undefined;
  const number = (node: LosslessNode, key: string) => Number(attribute(node, key)) || 0;
  return {
    x: number(off, 'x'),
    y: number(off, 'y'),
    width: number(ext, 'cx'),
    height: number(ext, 'cy'),
    turn: number(transform, 'rot'),
  };
}

/** A text that is turned against its shape gets a box of its own; others lie within their shape's margins. */
function plainShapes(shape: LosslessNode, isSized: boolean): LosslessNode[] {
  const [textPlace, body] = [first(shape, 'txXfrm'), first(shape, 'txBody')];
  const [own, text] = [placeIn(first(first(shape, 'spPr'), 'xfrm')), placeIn(textPlace)];
  removeAttribute(shape, 'modelId');
  removeChildren(shape, 'extLst');
  shape.children = shape.children.filter(each => each !== textPlace);
  if (!own || !text || !textPlace || !body || walk(body, 't').length === 0) return [shape];
  if (!isSized && isWithin(text, own)) shrinkToFit(body);
  const isFlipped = ['flipH', 'flipV'].some(name => attribute(walk(shape, 'xfrm')[0], name) === '1');
  if (own.turn === 0 && text.turn === 0 && !isFlipped) {
    foldInto(shape, body, own, text);
    return [shape];
  }
  removeChildren(shape, 'txBody');
  const place = renamed(textPlace, 'xfrm');
  const transform = create('a:xfrm', {}, elements(place));
  const turn = (((own.turn + text.turn) % 21_600_000) + 21_600_000) % 21_600_000;
  if (turn !== 0) setAttribute(transform, 'rot', String(turn));
  const box = create('p:sp', {}, [
    create('p:nvSpPr', {}, [create('p:cNvPr', { id: 0, name: '' }), create('p:cNvSpPr', { txBox: 1 })]),
    create('p:spPr', {}, [
      transform,
      create('a:prstGeom', { prst: 'rect' }, [create('a:avLst')]),
      create('a:noFill'),
      create('a:ln', {}, [create('a:noFill')]),
      create('a:effectLst'),
    ]),
    ...elements(shape, 'style').map(cloneTree),
    body,
  ]);
  return [shape, box];
}

/** Whichever way the two are turned: they lie around their middles. */
const isWithin = (text: Place, shape: Place): boolean => {
  const off = (start: 'x' | 'y', size: 'width' | 'height') =>
    Math.abs(text[start] + text[size] / 2 - shape[start] - shape[size] / 2);
  const [wide, high] = [Math.max(shape.width, shape.height), Math.max(shape.width, shape.height)];
  return off('x', 'width') < wide / 2 && off('y', 'height') < high / 2;
};

/** The layout had found its size, which other fonts may not fit. */
function shrinkToFit(body: LosslessNode): void {
  const properties = first(body, 'bodyPr');
  const fixed = first(properties, 'noAutofit');
  if (properties && fixed)
    properties.children = properties.children.map(each => (each === fixed ? create('a:normAutofit') : each));
}

const insets = { lIns: 91_440, tIns: 45_720, rIns: 91_440, bIns: 45_720 } as const;

/** Text has the room that its shape's form leaves: where the drawing gives it another one, the margins make up for it. */
function foldInto(shape: LosslessNode, body: LosslessNode, own: Place, text: Place): void {
  const room = textRoom(shape, own);
  const off = {
    lIns: text.x - room.left,
    tIns: text.y - room.top,
    rIns: room.right - text.x - text.width,
    bIns: room.bottom - text.y - text.height,
  };
  const properties = first(body, 'bodyPr');
  if (!properties || Object.values(off).every(each => Math.abs(each) < 1000)) return;
  for (const [name, usual] of Object.entries(insets)) {
    const value = Number(attribute(properties, name) ?? usual) + off[name as keyof typeof insets];
    setAttribute(properties, name, String(Math.round(value)));
  }
}

function textRoom(shape: LosslessNode, { x, y, width, height }: Place) {
  const whole = { left: x, top: y, right: x + width, bottom: y + height };
  const [form] = walk(shape, 'prstGeom');
  const definition = form && presetShape(attribute(form, 'prst') ?? '');
  if (!definition || width <= 0 || height <= 0) return whole;
  const adjustments = walk(form, 'gd').map(guide => [
    attribute(guide, 'name') ?? '',
    Number((attribute(guide, 'fmla') ?? '').replace('val ', '')) || 0,
  ]);
  const box = new SizedShape(definition, width, height, Object.fromEntries(adjustments)).textBox();
  return { left: x + box.left, top: y + box.top, right: x + box.right, bottom: y + box.bottom };
}

function named(shape: LosslessNode, id: string): LosslessNode {
  const names = first(shape, 'nvSpPr')!;
  const [identity] = walk(names, 'cNvPr');
  setAttribute(identity!, 'id', id);
  if (!attribute(identity, 'name')) setAttribute(identity!, 'name', `Shape ${Number(id) - 1}`);
  if (!first(names, 'nvPr')) setChild(names, create('p:nvPr'));
  return shape;
}

/** The shapes of a saved drawing. */
export function drawnShapes(drawing: string): readonly LosslessNode[] {
  const tree = first(parseElement(drawing), 'spTree');
  return tree ? elements(tree).filter(each => localName(each) === 'sp') : [];
}
