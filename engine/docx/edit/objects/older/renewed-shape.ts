// Writes a shape, or a group of some, that is stored in the older markup alone in the newer one, which can say more of it.
// The older one stays beside it, as the version for older programs.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeXml } from '#core/xml/entities.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { newDrawingId } from '#docx/edit/objects/drawing-ids.ts';
import { declared, emu, namespaces } from '#docx/edit/objects/namespaces.ts';
import { vmlStyle } from '#docx/edit/objects/vml-style.ts';
import { withPrefix } from '#docx/edit/parts/main-parts.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';
import { vmlShapeNames } from '#docx/read/drawings/vml/groups.ts';
import { vmlShapetype } from '#docx/read/drawings/vml/shapetypes.ts';
import { vmlShapeProperties } from '#shapes/older/shape-look.ts';
import { turnOfOlder } from '#shapes/older/turn.ts';
import { type OlderShape, olderName } from './older-names.ts';

/**
 * Builds the newer markup as text, parses it and puts it where the picture stood, with the picture
 * itself moved into the fallback. isRenewable and isRenewableFrom should hold first, since
 * renewShape pairs members with models by index and checks neither. shapeXml writes the look and
 * frame of one shape, and anchorXml the place and wrapping of a drawing outside the line. Text in
 * boxes isn't written as a string: it is copied as nodes once the new tree exists.
 */
const outlines = /^(?:shape|rect|roundrect|oval)$/;

/**
 * Pictures, lines from point to point, stretched letters and rules stay as they are, and so do several in one place. Groups
 * of outlines and lines alone are written anew, those with groups in them aren't.
 */
export function isRenewable({ picture, shape }: OlderShape): boolean {
  // A shapetype only describes an outline for shapes to use, so it doesn't count as drawn.
  const drawn = elements(picture).filter(
    each => each.name.startsWith('v:') && localName(each) !== 'shapetype',
  );
  if (localName(picture) !== 'pict' || drawn.length !== 1) return false;
  const members = shapesIn(shape);
  // A nested group is neither an outline nor a line, so it rules out the whole. An empty group has
  // no members and fails isOutline by its own name.
  return members.length > 0
    ? members.every(each => isOutline(each) || localName(each) === 'line')
    : isOutline(shape);
}

const shapesIn = (group: LosslessNode): readonly LosslessNode[] =>
  localName(group) === 'group' ? elements(group).filter(each => vmlShapeNames.has(localName(each))) : [];

const isOutline = (shape: LosslessNode): boolean =>
  outlines.test(localName(shape)) &&
  !first(shape, 'imagedata') &&
  !first(shape, 'textpath') &&
  !/^(?:t|true|1)$/.test(attribute(shape, 'hr') ?? '');

/** Whether pages have as many shapes of it as there are. */
export const isRenewableFrom = ({ shape }: OlderShape, models: number): boolean =>
  models === (shapesIn(shape).length || 1);

type Model = DrawingImage | DrawingTextBox;

/** `holder` has the picture among its children; `models` are the shape, or the members of the group, as pages have them. */
export function renewShape(
  edit: WordEdit,
  holder: LosslessNode,
  { picture, shape }: OlderShape,
  models: readonly Model[],
): void {
  const members = shapesIn(shape);
  // For a group, the first model also gives the size and place of the whole drawing; the members'
  // own places come from their memberFrame.
  const model = models[0]!;
  const id = newDrawingId(edit);
  const name = escapeXml(olderName(shape));
  const alt = attribute(shape, 'alt');
  const description = alt ? ` descr="${escapeXml(alt)}"` : '';
  const size = `cx="${emu(model.width)}" cy="${emu(model.height)}"`;
  const named = `<wp:docPr id="${id}" name="${name}"${description}>${linkXml(edit, shape)}</wp:docPr><wp:cNvGraphicFramePr/>`;
  const own = { x: 0, y: 0, width: model.width, height: model.height, ...turnOfOlder(vmlStyle(shape)) };
  // The group's inner extent equals its outer one, so member frames are written at their real size
  // with no scaling.
  const content =
    members.length > 0
      ? `<wpg:wgp${declared('wps')}><wpg:cNvGrpSpPr/><wpg:grpSpPr><a:xfrm><a:off x="0" y="0"/><a:ext ${size}/><a:chOff x="0" y="0"/><a:chExt ${size}/></a:xfrm></wpg:grpSpPr>${members
          .map((each, at) =>
            shapeXml(each, picture, edit, models[at]!, memberOf(each, models[at]!, Number(id) + at + 1)),
          )
          .join('')}</wpg:wgp>`
      : shapeXml(shape, picture, edit, model, own);
  const kind = members.length > 0 ? 'wpg' : 'wps';
  const graphic = `<a:graphic${declared('a')}><a:graphicData uri="${namespaces[kind]}">${content}</a:graphicData></a:graphic>`;
  // The two kinds of model tell it differently: one has an inline flag, the other counts as inline
  // when it has an inlineId.
  const drawing = ('inline' in model ? model.inline : model.inlineId !== undefined)
    ? `<wp:inline${declared('wp')} distT="0" distB="0" distL="0" distR="0"><wp:extent ${size}/><wp:effectExtent l="0" t="0" r="0" b="0"/>${named}${graphic}</wp:inline>`
    : anchorXml(model, size, named + graphic);
  const both = `<mc:AlternateContent${declared('mc', kind)}><mc:Choice Requires="${kind}"><w:drawing>${drawing}</w:drawing></mc:Choice><mc:Fallback/></mc:AlternateContent>`;
  const made = parseElement(withPrefix(both, edit.prefix));
  // The new shapes are paired with the old ones by index, so both lists have to run in the same
  // order.
  const written = members.length > 0 ? walk(made, 'wsp') : [made];
  for (const [at, each] of (members.length > 0 ? members : [shape]).entries()) {
    const text = first(first(each, 'textbox'), 'txbxContent');
    // shapeXml writes a txbx only for a model with paragraphs. Without one, the text stays in the
    // older shape alone.
    const room = text && walk(written[at]!, 'txbx')[0];
    if (!room) continue;
    // The copy comes before dropRanges, so the newer text keeps its bookmarks and comment marks
    // and only the older one loses them. The other way round, both would lose them.
    opened(room).children = [cloneTree(text)];
    // Ranges have their marks once.
    dropRanges(text);
  }
  opened(first(made, 'Fallback')!).children = [picture];
  // The picture is looked up by identity, so it has to be a direct child of the holder.
  holder.children[holder.children.indexOf(picture)] = made;
}

function linkXml({ parts, document }: WordEdit, shape: LosslessNode): string {
  const address = attribute(shape, 'href');
  if (!address) return '';
  // This adds a relation to the part of the story, so each call for a shape with an address
  // changes more than the text it returns.
  const id = parts.relateOutside(document.story.part, 'hyperlink', address);
  const tip = attribute(shape, 'title');
  return `<a:hlinkClick${declared('a', 'r')} r:id="${id}"${tip ? ` tooltip="${escapeXml(tip)}"` : ''}/>`;
}

/**
 * Where one shape is written: a lone shape at 0,0 with the turn from its style, a member at its
 * memberFrame.
 */
interface OwnFrame {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly rotation?: number;
  readonly flipH?: boolean;
  readonly flipV?: boolean;
  /** Of a member of a group: it has an element of its own for its name. */
  readonly named?: string;
}

/**
 * The model must have a memberFrame. Numbers follow that of the drawing: when it is 7, the members
 * get 8, 9 and so on.
 */
function memberOf(shape: LosslessNode, { memberFrame }: Model, id: number): OwnFrame {
  const named = `<wps:cNvPr id="${id}" name="${escapeXml(olderName(shape))}"/>`;
  return { ...memberFrame!, named };
}

function anchorXml(model: Model, size: string, content: string): string {
  const { wrap = 'none', wrapText = 'bothSides', wrapDistance, behindText, relativeHeight } = model;
  const distance = (side: 'top' | 'bottom' | 'left' | 'right') => emu(wrapDistance?.[side] ?? 0);
  // An alignment wins over the offset, which is written only where there is none.
  const place = (axis: 'H' | 'V', from: string, align: string | undefined, offset: number) =>
    `<wp:position${axis} relativeFrom="${from}">${align ? `<wp:align>${align}</wp:align>` : `<wp:posOffset>${emu(offset)}</wp:posOffset>`}</wp:position${axis}>`;
  // One start and four lines back to it, a closed box around the whole shape. Tight and through
  // wrapping thus follow the frame, not the outline.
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
  // Only an explicit false gives 0; a value that isn't set counts as on.
  const flag = (isOn: boolean | undefined) => (isOn === false ? 0 : 1);
  return `<wp:anchor${declared('wp')} distT="${distance('top')}" distB="${distance('bottom')}" distL="${distance('left')}" distR="${distance('right')}" simplePos="0" relativeHeight="${relativeHeight}" behindDoc="${behindText ? 1 : 0}" locked="0" layoutInCell="${flag(model.layoutInCell)}" allowOverlap="${flag(model.allowOverlap)}"><wp:simplePos x="0" y="0"/>${place('H', model.horizontalFrom, model.horizontalAlign, model.x)}${place('V', model.verticalFrom, model.verticalAlign, model.y)}<wp:extent ${size}/><wp:effectExtent l="0" t="0" r="0" b="0"/>${wraps[wrap]}${content}</wp:anchor>`;
}

function shapeXml(
  shape: LosslessNode,
  picture: LosslessNode,
  { document }: WordEdit,
  model: Model,
  own: OwnFrame,
): string {
  // The readers of shape looks take plain XML nodes, not lossless ones, so both are written out
  // and parsed again.
  const [node, around] = [shape, picture].map(each => parseXmlText(serialize(each))) as [XmlNode, XmlNode];
  const type = vmlShapetype(node, around, document.package.xml(document.story.part));
  const { x, y, width, height, rotation, flipH, flipV, named = '' } = own;
  const { children } = vmlShapeProperties(node, type, width, height);
  // Turns are stored in 60000ths of a degree: 90 becomes 5400000. A turn of 0 is left out.
  const turn = `${rotation ? ` rot="${Math.round(rotation * 60000)}"` : ''}${flipH ? ' flipH="1"' : ''}${flipV ? ' flipV="1"' : ''}`;
  // The xfrm among the properties is dropped because the frame below is built from `own`; keeping
  // it would give the shape two.
  const look = children.filter(each => each.name !== 'xfrm').map(drawingXml);
  const frame = `<a:xfrm${turn}><a:off x="${emu(x)}" y="${emu(y)}"/><a:ext cx="${emu(width)}" cy="${emu(height)}"/></a:xfrm>`;
  const box = 'paragraphs' in model ? model : undefined;
  const { left = 7.2, top = 3.6, right = 7.2, bottom = 3.6 } = box?.margin ?? {};
  // Left empty here; renewShape looks for this element and fills it with the copied text.
  const text = box ? '<wps:txbx/>' : '';
  const fit = box?.textOverflow ? '<a:spAutoFit/>' : '<a:noAutofit/>';
  const body = `<wps:bodyPr rot="0" vert="${box?.vertical ?? 'horz'}" wrap="${box?.noWrap ? 'none' : 'square'}" lIns="${emu(left)}" tIns="${emu(top)}" rIns="${emu(right)}" bIns="${emu(bottom)}" anchor="${box?.anchor ?? 't'}" anchorCtr="0" upright="1">${fit}</wps:bodyPr>`;
  return `<wps:wsp>${named}<wps:cNvSpPr${box ? ' txBox="1"' : ''}/><wps:spPr>${frame}${look.join('')}</wps:spPr>${text}${body}</wps:wsp>`;
}

/**
 * Puts the a: prefix on the element and everything under it, and escapes attribute values again,
 * since parsing has resolved them.
 */
function drawingXml({ name, attributes, children }: XmlNode): string {
  const says = Object.entries(attributes).map(([key, value]) => ` ${key}="${escapeXml(value)}"`);
  const inside = children.map(drawingXml).join('');
  return `<a:${name}${says.join('')}${inside ? `>${inside}</a:${name}>` : '/>'}`;
}

function dropRanges(node: LosslessNode): void {
  // An element that holds a comment reference goes as a whole, not just the reference in it.
  const isMark = (each: LosslessNode | string) =>
    typeof each !== 'string' &&
    (/^(?:bookmark|commentRange|perm)(?:Start|End)$/.test(localName(each)) ||
      first(each, 'commentReference') !== undefined);
  // Children are replaced only where a mark is found; the walk then goes on into what is left.
  if (node.children.some(isMark)) node.children = node.children.filter(each => !isMark(each));
  for (const each of elements(node)) dropRanges(each);
}
