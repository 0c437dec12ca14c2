// Writes a placed diagram as the shapes of a drawing, back to front.
import {
  attr,
  attrIfAny,
  child,
  childElements,
  children,
  descendants,
  numberAttr,
  type XmlNode,
} from '#core/xml/node.ts';
import { SizedShape } from '#drawing/geometry/outline-paths.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import { type PresentationNode, withDescendants } from '#smartart/definition/walk.ts';
import { element } from '#smartart/model/element.ts';
import type { Connector } from '#smartart/placement/connectors.ts';
import type { Box } from '#smartart/placement/constraints.ts';
import type { Placed } from '#smartart/placement/pass.ts';
import { besideChanged } from '#smartart/placement/sizes.ts';
import type { Margins } from '#smartart/text-fit/shape-text.ts';
import { emuPerMillimeter } from '#types/units.ts';
import type { Looks } from './look.ts';
import { textBody } from './text-body.ts';

export interface DrawnDiagram {
  readonly placed: Placed;
  readonly connectors: ReadonlyMap<PresentationNode, Connector>;
  readonly fonts: ReadonlyMap<PresentationNode, number>;
  readonly margins: (node: PresentationNode, font: number) => Margins;
  readonly looks: Looks;
}

/** The `sp` elements of the shapes below a node. */
export function writeShapes(root: PresentationNode, diagram: DrawnDiagram): XmlNode[] {
  const labels = labelsOf(root);
  const isLabel = new Set(labels.values());
  return inDrawingOrder(root).flatMap(node => {
    if (isLabel.has(node)) return [];
    const connector = diagram.connectors.get(node);
    if (connector) return [writeConnector(node, connector, diagram)];
    const box = diagram.placed.get(node);
    const preset = attr(node.shape, 'type');
    const label = labels.get(node) ?? (node.algorithm === 'tx' ? node : undefined);
    const isSeen = (label && label.texts.length > 0) || !isHidden(node);
    return box && preset && preset !== 'conn' && isSeen ? [writeShape(node, box, label, diagram)] : [];
  });
}

/** Shapes whose text has an unseen shape of its own beside them, which only says where the text goes. */
function labelsOf(root: PresentationNode): Map<PresentationNode, PresentationNode> {
  const labels = new Map<PresentationNode, PresentationNode>();
  for (const { children: members } of withDescendants(root)) {
    const unseen = members.filter(each => each.algorithm === 'tx' && isHidden(each) && each.items.length > 0);
    for (const shape of members) {
      if (shape.algorithm !== 'sp' || !shape.shape || shape.items.length === 0) continue;
      const label = unseen.find(each => each.items[0] === shape.items[0]);
      if (label) labels.set(shape, label);
    }
  }
  return labels;
}

const isHidden = (node: PresentationNode) => ['1', 'true'].includes(attr(node.shape, 'hideGeom'));

/** A node's shapes from back to front: offsets count in the whole diagram, also places that show nothing. */
function inDrawingOrder(root: PresentationNode): PresentationNode[] {
  const nodes = [...withDescendants(root)];
  const keyed = nodes.map((each, at) => {
    const offset = numberAttr(each.shape, 'zOrderOff', 0);
    return { each, key: Math.min(nodes.length, Math.max(-1, at + offset)) + Math.sign(offset) / 2 };
  });
  return keyed.toSorted((a, b) => a.key - b.key).map(({ each }) => each);
}

/** Degrees that a shape is turned by: those of its layout, and those that somebody added. */
function turnOf(node: PresentationNode): number {
  const own = numberAttr(child(node.stored, 'prSet'), 'custAng', 0) / 60_000;
  return (((numberAttr(node.shape, 'rot', 0) + own) % 360) + 360) % 360;
}

const isOnSide = (turn: number) => Math.abs((turn % 180) - 90) < 45;

/** A layout's box is what is seen; a shape that lies on its side is stored standing. */
function storedBox(box: Box, turn: number): Box {
  if (!isOnSide(turn)) return box;
  return { x: box.x + (box.w - box.h) / 2, y: box.y + (box.h - box.w) / 2, w: box.h, h: box.w };
}

function adjustments(node: PresentationNode, preset: string): Readonly<Record<string, number>> {
  const names = presetShape(preset)?.av.map(guide => guide[0]) ?? [];
  return Object.fromEntries(
    children(child(node.shape, 'adjLst'), 'adj').flatMap(adjust => {
      const name = names[numberAttr(adjust, 'idx', 1) - 1];
      const value = numberAttr(adjust, 'val', 0);
      // Angles stand in degrees, all else in parts of the size.
      return name ? [[name, Math.round(value * (Math.abs(value) > 10 ? 60_000 : 100_000))]] : [];
    }),
  );
}

/** The sides of a pyramid go on from level to level. */
function slopeOf(node: PresentationNode, { w, h }: Box, { placed }: DrawnDiagram) {
  const pyramid = node.parent?.parent;
  if (pyramid?.algorithm !== 'pyra' || attr(node.shape, 'type') !== 'trapezoid') return undefined;
  const step = (placed.get(pyramid)?.w ?? 0) / pyramid.children.length;
  return { adj: Math.round((step / 2 / Math.min(w, h)) * 100_000) };
}

/** Where a shape's text lies, upright, within the box that is seen. */
export function textBoxOf(node: PresentationNode, box: Box): Box {
  const turn = turnOf(node);
  const stored = storedBox(box, turn);
  const inner = insideBox(node, stored);
  // The inner box's center, turned with the shape around the shape's own.
  const across = inner.x + inner.w / 2 - (stored.x + stored.w / 2);
  const down = inner.y + inner.h / 2 - (stored.y + stored.h / 2);
  const quarter = (Math.round(turn / 90) * Math.PI) / 2;
  const x = box.x + box.w / 2 + across * Math.cos(quarter) - down * Math.sin(quarter);
  const y = box.y + box.h / 2 + across * Math.sin(quarter) + down * Math.cos(quarter);
  const [width, height] = isOnSide(turn) ? [inner.h, inner.w] : [inner.w, inner.h];
  return { x: x - width / 2, y: y - height / 2, w: width, h: height };
}

/** The room for text within a shape before it is turned. */
function insideBox(node: PresentationNode, box: Box): Box {
  const preset = attr(node.shape, 'type');
  // Somebody may have given it another form.
  const chosen = attr(
    chosenLook(node).find(({ name }) => name === 'prstGeom'),
    'prst',
  );
  const definition = presetShape(chosen || preset);
  if (!definition || box.w <= 0 || box.h <= 0) return box;
  const sized = new SizedShape(
    definition,
    box.w * emuPerMillimeter,
    box.h * emuPerMillimeter,
    chosen ? {} : adjustments(node, preset),
  );
  const { left, top, right, bottom } = sized.textBox();
  return {
    x: box.x + left / emuPerMillimeter,
    y: box.y + top / emuPerMillimeter,
    w: (right - left) / emuPerMillimeter,
    h: (bottom - top) / emuPerMillimeter,
  };
}

function writeShape(
  node: PresentationNode,
  box: Box,
  label: PresentationNode | undefined,
  diagram: DrawnDiagram,
): XmlNode {
  const turn = turnOf(node);
  const preset = attr(node.shape, 'type');
  const font = label && diagram.fonts.get(label);
  const look = diagram.looks(node);
  const adjusted = slopeOf(node, box, diagram) ?? adjustments(node, preset);
  const guides = Object.entries(adjusted).map(([name, value]) =>
    element('gd', { name, fmla: `val ${value}` }),
  );
  const stored = child(node.stored, 'prSet');
  const flips = {
    ...(attrIfAny(stored, 'custFlipHor') === '1' && { flipH: 1 }),
    ...(attrIfAny(stored, 'custFlipVert') === '1' && { flipV: 1 }),
  };
  const properties = element('spPr', {}, [
    transform('xfrm', storedBox(box, turn), {
      ...(turn !== 0 && { rot: Math.round(turn * 60_000) }),
      ...flips,
    }),
    ...withSolid(
      withClearFill(
        ownLook(node, element('prstGeom', { prst: preset }, [element('avLst', {}, guides)])),
        look.style,
      ),
      look.solid,
    ),
  ]);
  const text = label && font !== undefined ? [textBody(label, font, diagram.margins(label, font))] : [];
  const upright = numberAttr(node.shape, 'rot', 0);
  const labelBox = label && diagram.placed.get(label);
  const room = label && labelBox && label !== node ? besideChanged(labelBox, node, box) : labelBox;
  // Text that its layout leaves as it lies turns with the shape.
  const textRoom = (owner: PresentationNode, of: Box) =>
    upright === 0 && owner === node ? insideBox(node, storedBox(of, turn)) : textBoxOf(owner, of);
  const textPlace =
    label && room && font !== undefined
      ? [
          transform('txXfrm', textRoom(label, room), {
            ...(upright && { rot: Math.round(-upright * 60_000) }),
          }),
        ]
      : [];
  return shapeElement(node, [properties, look.style, ...text, ...textPlace]);
}

/** What somebody set on the shape or, for all shapes of an item, on the item. */
function chosenLook(node: PresentationNode): XmlNode[] {
  const own = childElements(child(node.stored, 'spPr'));
  return (own.length > 0 ? own : lookOfItem(node)).filter(each => each.name !== 'xfrm');
}

/** The picture of an item goes into the place that the layout has for it. */
function lookOfItem(node: PresentationNode): XmlNode[] {
  const look = (item: XmlNode | undefined) => childElements(child(item, 'spPr'));
  const isPicture = ({ name }: XmlNode) => name === 'blipFill';
  if (isForPicture(node)) return look(node.point.stored).filter(isPicture);
  const hasPlace = node.parent?.children.some(each => isForPicture(each) && each.point === node.items[0]);
  return look(node.items[0]?.stored).filter(each => !hasPlace || !isPicture(each));
}

const isForPicture = ({ shape }: PresentationNode) => ['1', 'true'].includes(attr(shape, 'blipPhldr'));

/** Its form, fill and line; fills of hidden shapes don't show. */
function ownLook(node: PresentationNode, geometry: XmlNode): XmlNode[] {
  const none = element('noFill');
  if (isHidden(node)) return [geometry, none, element('ln', {}, [none])];
  const look = chosenLook(node);
  return look.some(each => each.name.endsWith('Geom')) ? look : [geometry, ...look];
}

/** Some programs take how clear a fill is only from the shape itself, not from its style. */
function withClearFill(own: readonly XmlNode[], style: XmlNode): readonly XmlNode[] {
  const fill = child(style, 'fillRef');
  const isClear = descendants(fill, 'alpha').length + descendants(fill, 'alphaOff').length > 0;
  if (!isClear || attr(fill, 'idx') !== '1' || own.some(({ name }) => name.endsWith('Fill'))) return own;
  const at = own.findIndex(({ name }) => !name.endsWith('Geom'));
  return own.toSpliced(at < 0 ? own.length : at, 0, element('solidFill', {}, childElements(fill)));
}

/** What somebody chose in 3-D goes before what the diagram's style gives. */
function withSolid(own: readonly XmlNode[], styled: readonly XmlNode[]): readonly XmlNode[] {
  return [...own, ...styled.filter(({ name }) => own.every(each => each.name !== name))];
}

function writeConnector(node: PresentationNode, connector: Connector, diagram: DrawnDiagram): XmlNode {
  const turn = Math.round((((connector.turn % 360) + 360) % 360) * 60_000);
  const look = childElements(child(node.stored, 'spPr')).filter(
    each => each.name === 'ln' || !connector.isLine,
  );
  const properties = element('spPr', {}, [
    transform('xfrm', connector, { rot: turn }),
    connector.corners
      ? brokenLine(connector, connector.corners)
      : element('prstGeom', { prst: connector.isLine ? 'line' : 'rightArrow' }, [element('avLst')]),
    ...look.filter(each => each.name !== 'xfrm' && !each.name.endsWith('Geom') && each.name !== 'ln'),
    ...lineOf(node, look, connector.isLine),
  ]);
  return shapeElement(node, [properties, diagram.looks(node).style]);
}

/** The line that somebody set, with the arrow heads of the layout where it is all that is drawn. */
function lineOf({ parameters }: PresentationNode, look: readonly XmlNode[], isLine: boolean): XmlNode[] {
  const own = look.find(each => each.name === 'ln');
  const heads = [
    ...(parameters.begSty === 'arr' ? ['headEnd'] : []),
    ...(parameters.endSty === 'arr' ? ['tailEnd'] : []),
  ].filter(name => isLine && !child(own, name));
  if (heads.length === 0) return own ? [own] : [];
  const ends = heads.map(name => element(name, { type: 'arrow' }));
  return [{ ...(own ?? element('ln')), children: [...(own?.children ?? []), ...ends] }];
}

function brokenLine({ w, h }: Box, corners: readonly { readonly x: number; readonly y: number }[]): XmlNode {
  const emu = (length: number) => Math.round(length * emuPerMillimeter);
  const path = corners.map(({ x, y }, at) =>
    element(at === 0 ? 'moveTo' : 'lnTo', {}, [element('pt', { x: emu(x), y: emu(y) })]),
  );
  const size = { w: emu(w), h: emu(h), fill: 'none' };
  return element('custGeom', {}, [element('avLst'), element('pathLst', {}, [element('path', size, path)])]);
}

function shapeElement(node: PresentationNode, content: readonly XmlNode[]): XmlNode {
  const names = element('nvSpPr', {}, [element('cNvPr', { id: 0, name: '' }), element('cNvSpPr')]);
  return element('sp', { modelId: attr(node.stored, 'modelId') }, [names, ...content]);
}

function transform(name: string, box: Box, attributes: Readonly<Record<string, string | number>>): XmlNode {
  const emu = (length: number) => Math.round(length * emuPerMillimeter);
  return element(name, attributes, [
    element('off', { x: emu(box.x), y: emu(box.y) }),
    element('ext', { cx: emu(Math.max(0, box.w)), cy: emu(Math.max(0, box.h)) }),
  ]);
}
