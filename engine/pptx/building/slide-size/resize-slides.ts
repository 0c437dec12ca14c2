// Gives a deck another slide size, and everything on its slides, layouts and masters a place on the new ones.
import {
  attributeSplice,
  childNamed,
  elementsNamed,
  noSlot,
  plainAttribute,
} from '#pptx/building/find-elements.ts';
import { linksOf } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import {
  type AxisChange,
  fitSlideFrameAxis,
  placeFrameAxis,
  type Scale,
  type Span,
  scaleDrawing,
  scaleExtent,
  scaleTextStyleAttributes,
} from './fit-frames.ts';

export interface SlideSize {
  readonly widthEmu: number;
  readonly heightEmu: number;
}

/** What the presentation says; nothing when it says nothing readable. */
export function getSlideSize(builder: PptxBuilder): SlideSize | undefined {
  const size = childNamed(rootElement(builder.getPresentationXml()), 'sldSz');
  const [widthEmu, heightEmu] = ['cx', 'cy'].map(name => plainAttribute(size, name));
  const isNumber = (text: string | undefined): text is string => /^\d+$/.test(text ?? '');
  return isNumber(widthEmu) && isNumber(heightEmu) && Number(widthEmu) > 0 && Number(heightEmu) > 0
    ? { widthEmu: Number(widthEmu), heightEmu: Number(heightEmu) }
    : undefined;
}

/** Only the number that the presentation tells: frames stay where they are. */
function setSlideSize(builder: PptxBuilder, { widthEmu, heightEmu }: SlideSize): void {
  const text = builder.getPresentationXml();
  const root = rootElement(text);
  const written = childNamed(root, 'sldSz');
  const prefix = root.name.includes(':') ? `${root.name.split(':')[0]}:` : '';
  const element = `<${prefix}sldSz cx="${widthEmu}" cy="${heightEmu}"/>`;
  const place = childNamed(root, 'notesSz')?.start ?? root.closingStart;
  const splice = written
    ? { start: written.start, end: written.end, text: element }
    : { start: place, end: place, text: element };
  builder.setPresentationXml(spliced(text, [splice]));
}

/**
 * Gives all slides a new size. What stands on slides is scaled as a whole until it fits and lies in the middle; what
 * their design is made of follows the edges of the slide, with pictures in their proportions. Fails when the
 * presentation doesn't tell its size.
 */
export function resizeSlides(builder: PptxBuilder, size: SlideSize): void {
  const before = getSlideSize(builder);
  if (before === undefined) throw new Error('Presentation has no readable slide dimensions');
  if (before.widthEmu === size.widthEmu && before.heightEmu === size.heightEmu) return;
  const change = new SizeChange(before, size);
  for (const master of builder.getSlideMasterCatalog())
    for (const { partPath } of [master, ...master.layouts]) resizePart(builder, partPath, change, true);
  for (const path of new Set(builder.getSlidePartPaths())) resizePart(builder, path, change, false);
  scaleCharts(builder, change.factor);
  builder.setPresentationXml(scaleTextStyleAttributes(builder.getPresentationXml(), change.factor));
  setSlideSize(builder, size);
}

/** The text of charts, and all that diagrams show. */
function scaleCharts(builder: PptxBuilder, factor: number): void {
  const kinds = ['chart', 'chartEx', 'diagramData', 'diagramDrawing'];
  const links = builder.getSlidePartPaths().flatMap(slide => linksOf(builder.parts, slide));
  const parts = new Map(
    links.flatMap(({ kind, target, external }) =>
      kinds.includes(kind) && !external ? [[target, kind] as const] : [],
    ),
  );
  for (const [part, kind] of parts) {
    const text = builder.getPartXml(part);
    const scale = kind === 'diagramDrawing' ? scaleDrawing : scaleTextStyleAttributes;
    if (text !== undefined) builder.setPartXml(part, scale(text, factor));
  }
}

/** From one size to another: along both axes, and as the scale at which a whole slide fits or covers the new one. */
class SizeChange {
  readonly x: AxisChange;
  readonly y: AxisChange;
  readonly fit: Scale;
  readonly cover: Scale;
  readonly factor: number;

  constructor(before: SlideSize, after: SlideSize) {
    this.x = { from: before.widthEmu, to: after.widthEmu };
    this.y = { from: before.heightEmu, to: after.heightEmu };
    const byWidth = { numerator: this.x.to, denominator: this.x.from };
    const byHeight = { numerator: this.y.to, denominator: this.y.from };
    const widthIsTighter = this.x.to / this.x.from <= this.y.to / this.y.from;
    this.fit = widthIsTighter ? byWidth : byHeight;
    this.cover = widthIsTighter ? byHeight : byWidth;
    this.factor = this.fit.numerator / this.fit.denominator;
  }
}

function resizePart(builder: PptxBuilder, path: string, change: SizeChange, isDesign: boolean): void {
  const text = builder.getPartXml(path);
  if (text === undefined) return;
  const root = rootElement(text);
  const tree = childNamed(childNamed(root, 'cSld'), 'spTree');
  const splices = [
    ...topObjects(tree).flatMap(object => resized(object, change, isDesign)),
    ...marginSplices(tree, change.factor, root.localName === 'sldMaster'),
  ];
  builder.setPartXml(path, scaleTextStyleAttributes(spliced(text, splices), change.factor));
}

const aside = 91_440;
const above = 45_720;
const textMargins = { lIns: aside, tIns: above, rIns: aside, bIns: above };
const cellMargins = { marL: aside, marR: aside, marT: above, marB: above };

/** Text keeps its lines only when its margins follow; those that nothing tells are the usual ones. */
function marginSplices(tree: NativeElement | undefined, factor: number, isMaster: boolean): Splice[] {
  const scaled = (
    element: NativeElement | undefined,
    margins: Readonly<Record<string, number>>,
    isInherited = false,
  ) =>
    Object.entries(element ? margins : {}).flatMap(([name, usual]) => {
      const margin = Number(plainAttribute(element, name) ?? (isInherited ? Number.NaN : usual));
      const isLength = Number.isSafeInteger(margin);
      return isLength ? [attributeSplice(element!, name, String(Math.round(margin * factor)))] : [];
    });
  const texts = elementsNamed(tree, 'sp').flatMap(shape => {
    const body = childNamed(childNamed(shape, 'txBody'), 'bodyPr');
    return scaled(body, textMargins, isPlaceholder(shape) && !isMaster);
  });
  const cells = elementsNamed(tree, 'tc').flatMap(cell => scaled(childNamed(cell, 'tcPr'), cellMargins));
  return [...texts, ...cells];
}

const wrappers = new Set(['AlternateContent', 'Choice', 'Fallback']);

/** The objects of a slide; those in groups follow their group. */
function topObjects(tree: NativeElement | undefined): NativeElement[] {
  return (tree?.children ?? []).flatMap(each => (wrappers.has(each.localName) ? topObjects(each) : [each]));
}

/** Objects that must not lose their proportions. */
const rigid = new Set(['pic', 'grpSp', 'graphicFrame', 'contentPart']);

function resized(object: NativeElement, change: SizeChange, isDesign: boolean): Splice[] {
  const transform = transformOf(object);
  const [offset, extent] = [childNamed(transform, 'off'), childNamed(transform, 'ext')];
  const x = spanOf(offset, 'x', extent, 'cx');
  const y = spanOf(offset, 'y', extent, 'cy');
  if (!offset || !extent || !x || !y) return [];
  const followsEdges = isDesign || hasSlot(object);
  const scale = isRigid(object, x, y, change) ? rigidScale(x, y, change) : undefined;
  const band = isDesign && scale && !isOnItsSide(transform) ? bandFrame(x, y, change) : undefined;
  const [newX, newY] = !followsEdges
    ? [fitSlideFrameAxis(x, change.x, change.fit), fitSlideFrameAxis(y, change.y, change.fit)]
    : (band ??
      (scale
        ? [
            placeFrameAxis(x, scaleExtent(x.extent, scale), change.x),
            placeFrameAxis(y, scaleExtent(y.extent, scale), change.y),
          ]
        : stretched(x, y, change, isOnItsSide(transform))));
  return [
    attributeSplice(offset, 'x', String(newX.offset)),
    attributeSplice(offset, 'y', String(newY.offset)),
    attributeSplice(extent, 'cx', String(newX.extent)),
    attributeSplice(extent, 'cy', String(newY.extent)),
    ...tableSplices(object, followsEdges && scale ? scale : change.fit),
  ];
}

/** Drawn bands go on reaching from one edge of the slide to the other. */
function isRigid(object: NativeElement, x: Span, y: Span, change: SizeChange): boolean {
  if (!rigid.has(object.localName)) return false;
  const isDrawn = object.localName === 'grpSp' && !elementsNamed(object, 'pic').length;
  return !isDrawn || covers(x, change.x) === covers(y, change.y);
}

/** What covered the whole slide goes on covering it. */
function rigidScale(x: Span, y: Span, change: SizeChange): Scale {
  return covers(x, change.x) && covers(y, change.y) ? change.cover : change.fit;
}

/** So far from an edge, things still lie at it: many designs stop some points short. */
const nearEdge = ({ from }: AxisChange) => from / 100;

const covers = ({ offset, extent }: Span, axis: AxisChange) =>
  offset <= nearEdge(axis) && offset + extent >= axis.from - nearEdge(axis);

const scaleOf = ({ from, to }: AxisChange): Scale => ({ numerator: to, denominator: from });

/** A picture that reached from one edge of the slide to the other goes on doing so, in its proportions. */
function bandFrame(x: Span, y: Span, change: SizeChange): [Span, Span] | undefined {
  const isAcross = covers(x, change.x);
  if (isAcross === covers(y, change.y)) return undefined;
  const scale = scaleOf(isAcross ? change.x : change.y);
  const place = (span: Span, axis: AxisChange, isLong: boolean) =>
    (isLong ? placeFrameAxis : placeAtEdge)(span, scaleExtent(span.extent, scale), axis);
  return [place(x, change.x, isAcross), place(y, change.y, !isAcross)];
}

/**
 * What lies at an edge stays there. A thin band, which may hold a logo, is higher then; a large photo runs over the edge,
 * instead of over the text beside it.
 */
function placeAtEdge(span: Span, extent: number, axis: AxisChange): Span {
  const [start, end] = [span.offset, span.offset + span.extent];
  const near = nearEdge(axis);
  const isThin = span.extent <= axis.from / 4;
  if (start <= near) {
    const inner = scaleExtent(end, scaleOf(axis));
    return { extent, offset: isThin ? 0 : Math.min(0, inner - extent) };
  }
  if (end >= axis.from - near) {
    const inner = scaleExtent(start, scaleOf(axis));
    return { extent, offset: isThin ? axis.to - extent : Math.max(axis.to - extent, inner) };
  }
  return placeFrameAxis(span, extent, axis);
}

/** The width of an object that lies on its side runs along the slide's height. */
function stretched(x: Span, y: Span, change: SizeChange, onItsSide: boolean): [Span, Span] {
  const [alongX, alongY] = onItsSide ? [change.y, change.x] : [change.x, change.y];
  const extent = (span: Span, { from, to }: AxisChange) =>
    scaleExtent(span.extent, { numerator: to, denominator: from });
  return [placeFrameAxis(x, extent(x, alongX), change.x), placeFrameAxis(y, extent(y, alongY), change.y)];
}

function isOnItsSide(transform: NativeElement | undefined): boolean {
  const quarterTurns = Math.round(Number(plainAttribute(transform, 'rot') ?? 0) / 5_400_000);
  return Math.abs(quarterTurns % 2) === 1;
}

function transformOf(object: NativeElement): NativeElement | undefined {
  const properties = childNamed(object, 'spPr') ?? childNamed(object, 'grpSpPr') ?? object;
  return childNamed(properties, 'xfrm');
}

function spanOf(
  offset: NativeElement | undefined,
  start: string,
  extent: NativeElement | undefined,
  length: string,
): Span | undefined {
  const span = {
    offset: Number(plainAttribute(offset, start)),
    extent: Number(plainAttribute(extent, length)),
  };
  return Number.isSafeInteger(span.offset) && Number.isSafeInteger(span.extent) ? span : undefined;
}

const isPlaceholder = (object: NativeElement): boolean => placeholderOf(object) !== undefined;

/** Its layout has a place for it. */
function hasSlot(object: NativeElement): boolean {
  const placeholder = placeholderOf(object);
  return placeholder !== undefined && plainAttribute(placeholder, 'idx') !== noSlot;
}

function placeholderOf(object: NativeElement): NativeElement | undefined {
  const nonVisual = object.children.find(each => /^nv\w+Pr$/.test(each.localName));
  return childNamed(childNamed(nonVisual, 'nvPr'), 'ph');
}

/** A table's frame says nothing about its columns and rows: they tell their own sizes. */
function tableSplices(object: NativeElement, scale: Scale): Splice[] {
  if (object.localName !== 'graphicFrame') return [];
  const sizes: [NativeElement[], string][] = [
    [elementsNamed(object, 'gridCol'), 'w'],
    [elementsNamed(object, 'tr'), 'h'],
  ];
  return sizes.flatMap(([elements, name]) =>
    elements.flatMap(element => {
      const size = Number(plainAttribute(element, name));
      return Number.isSafeInteger(size)
        ? [attributeSplice(element, name, String(scaleExtent(size, scale)))]
        : [];
    }),
  );
}
