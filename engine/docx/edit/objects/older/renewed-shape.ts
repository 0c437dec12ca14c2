// Writes a shape that is stored in the older markup alone in the newer one, which can say more of it. The older one stays
// beside it, as the version for older programs.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { escapeXml } from '#core/xml/entities.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { newDrawingId } from '#docx/edit/objects/drawing-ids.ts';
import { declared, emu, namespaces } from '#docx/edit/objects/namespaces.ts';
import { vmlStyle } from '#docx/edit/objects/vml-style.ts';
import { withPrefix } from '#docx/edit/parts/main-parts.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';
import { vmlShapetype } from '#docx/read/drawings/vml/shapetypes.ts';
import { vmlShapeProperties } from '#shapes/older/shape-look.ts';
import { turnOfOlder } from '#shapes/older/turn.ts';
import { type OlderShape, olderName } from './older-names.ts';

const outlines = /^(?:shape|rect|roundrect|oval)$/;

/** Pictures, lines from point to point, groups, stretched letters and rules stay as they are, and so do several in one place. */
export function isRenewable({ picture, shape }: OlderShape): boolean {
  const drawn = elements(picture).filter(
    each => each.name.startsWith('v:') && localName(each) !== 'shapetype',
  );
  const has = (name: string) => first(shape, name) !== undefined;
  return (
    localName(picture) === 'pict' &&
    drawn.length === 1 &&
    outlines.test(localName(shape)) &&
    !has('imagedata') &&
    !has('textpath') &&
    !/^(?:t|true|1)$/.test(attribute(shape, 'hr') ?? '')
  );
}

/** `holder` has the picture among its children; `model` is the shape as pages have it. */
export function renewShape(
  edit: WordEdit,
  holder: LosslessNode,
  { picture, shape }: OlderShape,
  model: DrawingImage | DrawingTextBox,
): void {
  const id = newDrawingId(edit);
  const name = escapeXml(olderName(shape));
  const alt = attribute(shape, 'alt');
  const description = alt ? ` descr="${escapeXml(alt)}"` : '';
  const size = `cx="${emu(model.width)}" cy="${emu(model.height)}"`;
  const named = `<wp:docPr id="${id}" name="${name}"${description}/><wp:cNvGraphicFramePr/>`;
  const graphic = `<a:graphic${declared('a')}><a:graphicData uri="${namespaces.wps}">${shapeXml(shape, picture, edit, model, size)}</a:graphicData></a:graphic>`;
  const drawing = ('inline' in model ? model.inline : model.inlineId !== undefined)
    ? `<wp:inline${declared('wp')} distT="0" distB="0" distL="0" distR="0"><wp:extent ${size}/><wp:effectExtent l="0" t="0" r="0" b="0"/>${named}${graphic}</wp:inline>`
    : anchorXml(model, size, named + graphic);
  const both = `<mc:AlternateContent${declared('mc', 'wps')}><mc:Choice Requires="wps"><w:drawing>${drawing}</w:drawing></mc:Choice><mc:Fallback/></mc:AlternateContent>`;
  const made = first(parseLossless(withPrefix(both, edit.prefix)))!;
  const text = first(first(shape, 'textbox'), 'txbxContent');
  const content = elements(made).flatMap(each => elements(each))[0];
  if (text && content) {
    const room = findIn(content, 'txbx')!;
    opened(room).children = [cloneTree(text)];
    // Ranges have their marks once.
    dropRanges(text);
  }
  opened(first(made, 'Fallback')!).children = [picture];
  holder.children[holder.children.indexOf(picture)] = made;
}

function anchorXml(model: DrawingImage | DrawingTextBox, size: string, content: string): string {
  const { wrap = 'none', wrapText = 'bothSides', wrapDistance, behindText, relativeHeight } = model;
  const distance = (side: 'top' | 'bottom' | 'left' | 'right') => emu(wrapDistance?.[side] ?? 0);
  const place = (axis: 'H' | 'V', from: string, align: string | undefined, offset: number) =>
    `<wp:position${axis} relativeFrom="${from}">${align ? `<wp:align>${align}</wp:align>` : `<wp:posOffset>${emu(offset)}</wp:posOffset>`}</wp:position${axis}>`;
  const frame = [
    [0, 0],
    [0, 21600],
    [21600, 21600],
    [21600, 0],
    [0, 0],
  ]
    .map(([x, y], at) => `<wp:${at ? 'lineTo' : 'start'} x="${x}" y="${y}"/>`)
    .join('');
  const wraps = {
    none: '<wp:wrapNone/>',
    square: `<wp:wrapSquare wrapText="${wrapText}"/>`,
    tight: `<wp:wrapTight wrapText="${wrapText}"><wp:wrapPolygon edited="0">${frame}</wp:wrapPolygon></wp:wrapTight>`,
    through: `<wp:wrapThrough wrapText="${wrapText}"><wp:wrapPolygon edited="0">${frame}</wp:wrapPolygon></wp:wrapThrough>`,
    topAndBottom: '<wp:wrapTopAndBottom/>',
  };
  const flag = (isOn: boolean | undefined) => (isOn === false ? 0 : 1);
  return `<wp:anchor${declared('wp')} distT="${distance('top')}" distB="${distance('bottom')}" distL="${distance('left')}" distR="${distance('right')}" simplePos="0" relativeHeight="${Math.abs(relativeHeight)}" behindDoc="${behindText ? 1 : 0}" locked="0" layoutInCell="${flag(model.layoutInCell)}" allowOverlap="${flag(model.allowOverlap)}"><wp:simplePos x="0" y="0"/>${place('H', model.horizontalFrom, model.horizontalAlign, model.x)}${place('V', model.verticalFrom, model.verticalAlign, model.y)}<wp:extent ${size}/><wp:effectExtent l="0" t="0" r="0" b="0"/>${wraps[wrap]}${content}</wp:anchor>`;
}

function shapeXml(
  shape: LosslessNode,
  picture: LosslessNode,
  { document }: WordEdit,
  model: DrawingImage | DrawingTextBox,
  size: string,
): string {
  const [node, around] = [shape, picture].map(each => parseXmlText(serialize(each))) as [XmlNode, XmlNode];
  const type = vmlShapetype(node, around, document.package.xml(document.story.part));
  const { children } = vmlShapeProperties(node, type, model.width, model.height);
  const { rotation, flipH, flipV } = turnOfOlder(vmlStyle(shape));
  const turn = `${rotation ? ` rot="${Math.round(rotation * 60000)}"` : ''}${flipH ? ' flipH="1"' : ''}${flipV ? ' flipV="1"' : ''}`;
  const look = children.filter(each => each.name !== 'xfrm').map(drawingXml);
  const frame = `<a:xfrm${turn}><a:off x="0" y="0"/><a:ext ${size}/></a:xfrm>`;
  const box = 'paragraphs' in model ? model : undefined;
  const { left = 7.2, top = 3.6, right = 7.2, bottom = 3.6 } = box?.margin ?? {};
  const text = box ? '<wps:txbx/>' : '';
  const fit = box?.textOverflow ? '<a:spAutoFit/>' : '<a:noAutofit/>';
  const body = `<wps:bodyPr rot="0" vert="${box?.vertical ?? 'horz'}" wrap="${box?.noWrap ? 'none' : 'square'}" lIns="${emu(left)}" tIns="${emu(top)}" rIns="${emu(right)}" bIns="${emu(bottom)}" anchor="${box?.anchor ?? 't'}" anchorCtr="0" upright="1">${fit}</wps:bodyPr>`;
  return `<wps:wsp><wps:cNvSpPr${box ? ' txBox="1"' : ''}/><wps:spPr>${frame}${look.join('')}</wps:spPr>${text}${body}</wps:wsp>`;
}

function drawingXml({ name, attributes, children }: XmlNode): string {
  const says = Object.entries(attributes).map(([key, value]) => ` ${key}="${escapeXml(value)}"`);
  const inside = children.map(drawingXml).join('');
  return `<a:${name}${says.join('')}${inside ? `>${inside}</a:${name}>` : '/>'}`;
}

function findIn(node: LosslessNode, name: string): LosslessNode | undefined {
  for (const each of elements(node)) {
    const found = localName(each) === name ? each : findIn(each, name);
    if (found) return found;
  }
  return undefined;
}

function dropRanges(node: LosslessNode): void {
  const isMark = (each: LosslessNode | string) =>
    typeof each !== 'string' &&
    (/^(?:bookmark|commentRange|perm)(?:Start|End)$/.test(localName(each)) ||
      first(each, 'commentReference') !== undefined);
  if (node.children.some(isMark)) node.children = node.children.filter(each => !isMark(each));
  for (const each of elements(node)) dropRanges(each);
}
