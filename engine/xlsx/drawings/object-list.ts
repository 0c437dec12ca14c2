// The pictures, shapes and charts of a worksheet as commands name them. Boxes are points of the sheet.
import type { OfficePackage } from '#core/package/office-package.ts';
import {
  attr,
  attrIfAny,
  booleanAttr,
  child,
  childElements,
  descendants,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import { usualColors } from '#drawing/colors/color-names.ts';
import { drawingTheme } from '#objects/placed/drawing-theme.ts';
import {
  composeGroupPlacement,
  type DrawingTransform,
  readDrawingTransform,
} from '#objects/placed/group-placement.ts';
import { anchorBox, anchorContents, objectIdentity, uprightBox } from '#objects/placed/placed-drawing.ts';
import type { ObjectFormat } from '#shapes/format/object-format.ts';
import { type FormatReading, readFormat } from '#shapes/format/read-format.ts';
import type { Box } from '#types/scene.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { markerPoint } from './marker-point.ts';
import type { ObjectsOptions } from './shown-object.ts';

export type ObjectKind = 'picture' | 'shape' | 'textBox' | 'connector' | 'group' | 'frame';

/** A place in the workbook, or an address outside of it. */
export type ObjectLink = { readonly tip?: string } & (
  | { readonly location: string }
  | { readonly address: string }
);

/** An object moves and grows with its cells, only moves with them, or does neither. */
export type CellsFollowed = 'moveAndSize' | 'move' | 'nothing';

export interface SheetObject {
  /** As the drawing names it. */
  readonly id: string;
  readonly name: string;
  readonly kind: ObjectKind;
  /** What the object covers; one that lies on its side has width and height exchanged. */
  readonly box: Box;
  readonly rotation: number;
  readonly flipH: boolean;
  readonly flipV: boolean;
  readonly description: string;
  /** Neither a fill nor text: what lies below can be reached through it. */
  readonly isHollow: boolean;
  /** Its corners keep the proportion. */
  readonly keepsRatio: boolean;
  /** The protection of a sheet covers it. */
  readonly locked: boolean;
  /** It comes onto paper with its sheet. */
  readonly printed: boolean;
  /** What changes with the cells below it. */
  readonly follows: CellsFollowed;
  readonly link?: ObjectLink;
  /** What lies in a group and in the groups there, back to front. */
  readonly members?: readonly SheetObject[];
  /** The outermost group that it is a member of. */
  readonly group?: string;
  /** The slicer or timeline that stands in the frame. */
  readonly filter?: { readonly kind: 'slicer' | 'timeline'; readonly name: string };
  readonly format: ObjectFormat;
}

const kinds: Readonly<Record<string, ObjectKind>> = {
  pic: 'picture',
  sp: 'shape',
  cxnSp: 'connector',
  grpSp: 'group',
  graphicFrame: 'frame',
};

/** Back to front, hidden ones among them; none for a sheet without a drawing. */
export function objectList(
  book: Workbook,
  sheet: Pick<Sheet, 'part'>,
  geometry: Pick<ObjectsOptions, 'geometry' | 'pointsPerUnit'>,
): readonly SheetObject[] {
  const source = book.package;
  const part = source.has(sheet.part) && source.related(sheet.part, 'drawing');
  if (!part || !source.has(part)) return [];
  const marker = (node: XmlNode) => markerPoint(node, geometry);
  const theme = source.related(book.part, 'theme');
  const { format: formats } = drawingTheme(theme && source.has(theme) ? source.xml(theme) : undefined);
  return childElements(source.xml(part)).flatMap(anchor => {
    const [content] = anchorContents(anchor);
    const box = anchorBox(anchor, { marker });
    const identity = content && objectIdentity(content);
    if (!box || !identity) return [];
    const drawing = {
      source,
      part,
      formats,
      data: child(anchor, 'clientData'),
      follows: followedBy(anchor.name, attr(anchor, 'editAs')),
    };
    const { rotation = 0, flipH = false, flipV = false } = transformOf(content) ?? {};
    return [describe(drawing, content, identity, { box, rotation, flipH, flipV })];
  });
}

interface ReadDrawing {
  readonly source: OfficePackage;
  readonly part: string;
  readonly formats: FormatReading['formats'];
  /** What the anchor says of the object's duties. */
  readonly data: XmlNode | undefined;
  readonly follows: CellsFollowed;
}

/** Anchors with a size of their own, and without a cell, say it by their form. */
function followedBy(anchor: string, mode: string): CellsFollowed {
  if (anchor === 'absoluteAnchor' || mode === 'absolute') return 'nothing';
  return anchor === 'oneCellAnchor' || mode === 'oneCell' ? 'move' : 'moveAndSize';
}

type Place = Pick<SheetObject, 'box' | 'rotation' | 'flipH' | 'flipV'>;

function describe(drawing: ReadDrawing, content: XmlNode, identity: XmlNode, place: Place): SheetObject {
  const { source, part, formats, data, follows } = drawing;
  const own = childElements(childElements(content)[0]).find(each => each.name !== 'cNvPr');
  const isTextBox = content.name === 'sp' && booleanAttr(own, 'txBox') === true;
  const locks = childElements(own).find(each => each.name.endsWith('Locks'));
  const link = linkOf(source, part, identity);
  return {
    id: attr(identity, 'id'),
    name: attr(identity, 'name'),
    kind: isTextBox ? 'textBox' : (kinds[content.name] ?? 'frame'),
    ...place,
    description: attr(identity, 'descr'),
    isHollow: isHollow(content),
    keepsRatio: content.name === 'pic' || booleanAttr(locks, 'noChangeAspect') === true,
    locked: booleanAttr(data, 'fLocksWithSheet') ?? true,
    printed: booleanAttr(data, 'fPrintsWithSheet') ?? true,
    follows,
    ...(link && { link }),
    ...(content.name === 'grpSp' && {
      members: membersOf(drawing, content, attr(identity, 'id'), place.box),
    }),
    ...filterIn(content),
    format: readFormat(content, { colors: usualColors, formats }),
  };
}

const transformOf = (object: XmlNode) =>
  readDrawingTransform(child(child(object, 'spPr') ?? child(object, 'grpSpPr') ?? object, 'xfrm'));

function membersOf(drawing: ReadDrawing, group: XmlNode, id: string, box: Box): readonly SheetObject[] {
  const frame = uprightBox(box, transformOf(group)?.rotation ?? 0);
  const within = (outer: XmlNode, groups: readonly DrawingTransform[]): readonly SheetObject[] =>
    childElements(outer).flatMap(member => {
      const identity = objectIdentity(member);
      const own = identity && transformOf(member);
      if (!own) return [];
      if (member.name === 'grpSp') return within(member, [...groups, own]);
      const { x, y, width, height, ...turn } = composeGroupPlacement(groups, own, frame);
      const covered = uprightBox({ x, y, width, height }, turn.rotation);
      const place = { box: covered, rotation: turn.rotation, flipH: turn.flipH, flipV: turn.flipV };
      return [{ ...describe(drawing, member, identity, place), group: id }];
    });
  return within(group, [transformOf(group) ?? { ...frame, rotation: 0, flipH: false, flipV: false }]);
}

function filterIn(content: XmlNode): Pick<SheetObject, 'filter'> {
  if (content.name !== 'graphicFrame') return {};
  const [slicer] = descendants(content, 'slicer');
  const [timeline] = descendants(content, 'timeslicer');
  if (slicer) return { filter: { kind: 'slicer', name: attr(slicer, 'name') } };
  return timeline ? { filter: { kind: 'timeline', name: attr(timeline, 'name') } } : {};
}

/** Neither its own properties nor its style tell a fill, and it says nothing that somebody could click. */
function isHollow(shape: XmlNode): boolean {
  if (shape.name !== 'sp') return false;
  const body = child(shape, 'txBody');
  const saysSomething = ['t', 'oMath'].some(name =>
    (body ? descendants(body, name) : []).some(each => textContent(each) !== ''),
  );
  if (saysSomething) return false;
  const properties = child(shape, 'spPr');
  if (child(properties, 'noFill')) return true;
  const hasFill = childElements(properties).some(each => each.name.endsWith('Fill'));
  return !hasFill && attr(child(child(shape, 'style'), 'fillRef'), 'idx', '0') === '0';
}

function linkOf(source: OfficePackage, part: string, identity: XmlNode): ObjectLink | undefined {
  const click = child(identity, 'hlinkClick');
  const id = attr(click, 'id');
  const link = id ? source.relationships(part).find(each => each.id === id) : undefined;
  if (!link) return undefined;
  const tip = attrIfAny(click, 'tooltip');
  const told = tip ? { tip } : {};
  if (link.external) return link.target ? { address: link.target, ...told } : undefined;
  const location = decoded(link.target.replace(/^.*#/, ''));
  return location ? { location, ...told } : undefined;
}

/** A percent sign that begins no code stands for itself. */
const decoded = (place: string) =>
  place.replace(/%[\da-f]{2}/gi, code => String.fromCharCode(Number.parseInt(code.slice(1), 16)));
