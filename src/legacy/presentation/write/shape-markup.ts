/*
 * Turns the shapes of a page into PresentationML, each as a table, group, picture, connector, word
 * art or text shape. shapeXml takes the shape's number, works out its frame and look, and hands
 * them on as one Drawn record to the writer that fits. Most writers make bare markup first and let
 * `written` apply the look to it. Groups call shapesXml again for their members, and a shape that
 * throws is counted as left out without stopping its neighbors. The page is shared state: it gives
 * out numbers and collects relations and animated shapes.
 */
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { ShapeSize } from '#legacy/art/adjustments.ts';
import { drawnWords } from '#legacy/art/drawn-words.ts';
import { rotationOf, scaledSize, scaleWithin, unturned } from '#legacy/art/frames.ts';
import type { ArtJoint } from '#legacy/art/joints.ts';
import { lookOf, textBodyOf } from '#legacy/art/look.ts';
import { switchOf } from '#legacy/art/properties.ts';
import type { ArtRect } from '#legacy/art/shape.ts';
import type { PlaceholderType, PptShape } from '#legacy/presentation/read/shapes.ts';
import { tableOf } from '#legacy/presentation/read/tables.ts';
import { tried } from '#legacy/shared/bytes.ts';
import { attributes, attributeText } from '#legacy/shared/markup.ts';
import type { FormatChange, TextBodyFormat } from '#shapes/format/object-format.ts';
import { writeFormat } from '#shapes/format/write-format.ts';
import type { PagePart } from './page-part.ts';
import { tableXml } from './table-markup.ts';
import { paragraphsXml } from './text-markup.ts';
import { textKind } from './text-styles.ts';

const PICTURE = 0x104;
const FILL_TYPE = 0x180;
/**
 * The fill type of a shape that shows the slide's background; textShapeXml turns it into
 * useBgFill.
 */
const slideBackground = 9;

/** Each text body property, by the number whose presence states it. */
const bodyProperties: readonly (readonly [number, readonly (keyof TextBodyFormat)[]])[] = [
  [0x81, ['marginLeftPt']],
  [0x82, ['marginTopPt']],
  [0x83, ['marginRightPt']],
  [0x84, ['marginBottomPt']],
  [0x85, ['wordWrap']],
  [0x87, ['verticalAlign', 'anchorCtr']],
  [0x88, ['textDirection']],
  [0xbf, ['autoSize']],
];

/** A placeholder takes over from its layout what it doesn't state itself. */
function statedLook(shape: PptShape, look: FormatChange, body: TextBodyFormat): FormatChange {
  const { properties } = shape.art;
  // Without a placeholder there is no layout to inherit from, so everything known is written, and
  // the body's values win over the look's.
  if (!shape.placeholder) return { ...look, ...body };
  const states = (...numbers: readonly number[]) => numbers.some(number => properties.has(number));
  const isStated = (number: number, bit: number) => switchOf(properties, number, bit) !== undefined;
  const { fill, outline, ...rest } = look;
  // One number can state two values: 0x87 lets both verticalAlign and anchorCtr through, each only
  // if the body has it.
  const stated = bodyProperties
    .filter(([number]) => properties.has(number))
    .flatMap(([, names]) => names.filter(name => name in body).map(name => [name, body[name]] as const));
  // Fill and outline are kept only if the shape's own properties state them. Writing a mere
  // default would cover what the layout gives.
  return {
    ...rest,
    ...(fill && (states(0x181, FILL_TYPE) || isStated(0x1bf, 4)) && { fill }),
    ...(outline && (states(0x1c0, 0x1cb) || isStated(0x1ff, 3)) && { outline }),
    ...Object.fromEntries(stated),
  };
}

const isLine = ({ art: { type } }: PptShape) => type === 20 || (type >= 32 && type <= 40);
const whole = Math.round;

/**
 * Angles are counted in 60,000ths of a degree, so 90 becomes 5400000, and no rotation leaves the
 * attribute out. Sizes are rounded and held at 0 or more, as the format allows no negative extent.
 * A group passes its child space as `inner`.
 */
function transform(rect: ArtRect, { rotation = 0, flipH, flipV }: FormatChange, inner = ''): string {
  const turn = attributes({
    rot: rotation ? whole(rotation * 60_000) : undefined,
    flipH: flipH === true,
    flipV: flipV === true,
  });
  const [cx, cy] = [rect.right - rect.left, rect.bottom - rect.top].map(length => Math.max(0, whole(length)));
  return `<a:xfrm${turn}><a:off x="${whole(rect.left)}" y="${whole(rect.top)}"/><a:ext cx="${cx}" cy="${cy}"/>${inner}</a:xfrm>`;
}

const footers: ReadonlySet<string | undefined> = new Set(['hdr', 'dt', 'ftr', 'sldNum']);

const placeholderXml = (type: PlaceholderType | undefined, page: PagePart): string => {
  if (!type) return '<p:nvPr/>';
  const isTitle = type === 'title' || type === 'ctrTitle';
  const isSmall = footers.has(type);
  // "obj" is the format's default type and stays unsaid. Titles and headers go without an index;
  // the others get theirs from the page.
  const values = attributes({
    type: type === 'obj' ? undefined : type,
    sz: isSmall ? 'quarter' : undefined,
    idx: isTitle || type === 'hdr' ? undefined : page.indexOf(type),
  });
  return `<p:nvPr><p:ph${values}/></p:nvPr>`;
};

const form = '<a:prstGeom prst="rect"><a:avLst/></a:prstGeom>';

/** What can't be written is left out and counted. Members of a group have its `scale`. */
export const shapesXml = (shapes: readonly PptShape[], page: PagePart, scale?: ShapeSize): string =>
  shapes
    .map(
      shape =>
        tried(
          () => shapeXml(shape, page, scale),
          () => page.shared.leftOut.add('objects'),
        ) ?? '',
    )
    .join('');

/** A shape on its way into the markup. */
interface Drawn {
  readonly shape: PptShape;
  readonly page: PagePart;
  /** Before it is turned. */
  readonly own: ArtRect;
  /** Of the group that it lies in. */
  readonly scale: ShapeSize | undefined;
  readonly look: FormatChange;
  /** The look without what the markup below tells itself. */
  readonly paint: FormatChange;
  /** Its number and name, for which the kind stands in, and what a click on it does. */
  readonly named: (kind: string) => string;
  readonly frame: string;
}

function shapeXml(shape: PptShape, page: PagePart, scale?: ShapeSize): string {
  const { art, rect, action, members } = shape;
  // Numbers are taken in the order of writing, a group before its members.
  const id = page.takeId(art.id);
  if (shape.animation) page.animated.push({ id, animation: shape.animation });
  const own = unturned(rect, rotationOf(art));
  // The size passed on includes the scale of the surrounding groups, because a member's rectangle
  // is in its group's units.
  const look = lookOf(art, { color: page.color, picture: page.picture, size: scaledSize(own, scale) });
  // Turn, flips, name and alternative text are taken out, since the frame and `named` already
  // write them.
  const { rotation: _, flipH: __, flipV: ___, name, altText, ...paint } = look;
  const click = action ? page.click(action) : '';
  // An unnamed shape is called after its kind and number less one, so a shape with id 2 becomes
  // "Shape 1".
  const named = (kind: string) => {
    const values = attributes({
      id,
      name: attributeText(name ?? `${kind} ${id - 1}`),
      descr: altText ? attributeText(altText) : undefined,
    });
    return click ? `<p:cNvPr${values}>${click}</p:cNvPr>` : `<p:cNvPr${values}/>`;
  };
  const frame = `<p:spPr>${transform(own, look)}${form}</p:spPr>`;
  const drawn = { shape, page, own, scale, look, paint, named, frame };
  // A table is stored as a group too, so that reading is tried first.
  if (members) return tableFrame(drawn) ?? groupXml(drawn, members);
  const picture = art.properties.get(PICTURE)?.value ?? 0;
  if (picture > 0) return pictureXml(drawn, picture);
  const hasText = shape.text?.paragraphs.some(({ runs }) => runs.length > 0) ?? false;
  // A connector element has no room for text or a placeholder, so a line with either is written as
  // a text shape.
  if (isLine(shape) && !hasText && !shape.placeholder) return lineXml(drawn);
  return wordsXml(drawn) ?? textShapeXml(drawn);
}

/** Nothing for a group that is no table. */
function tableFrame({ shape, page, own, look, named }: Drawn): string | undefined {
  const table = tableOf(shape);
  return (
    table &&
    graphicFrame({
      head: `${named('Table')}<p:cNvGraphicFramePr><a:graphicFrameLocks noGrp="1"/></p:cNvGraphicFramePr>${placeholderXml(shape.placeholder, page)}`,
      place: transform(own, look),
      uri: 'http://schemas.openxmlformats.org/drawingml/2006/table',
      content: tableXml(table, own, page),
    })
  );
}

/**
 * A group whose members all yield nothing is dropped. The child space is the group's own or else
 * its rectangle, and its extent is at least 1, because members are scaled by dividing by it.
 */
function groupXml({ shape, page, own, scale, look, named }: Drawn, members: readonly PptShape[]): string {
  const within = shape.art.space ?? shape.rect;
  const content = shapesXml(members, page, scaleWithin(within, own, scale));
  if (!content) return '';
  const { left, top, right, bottom } = within;
  const space = `<a:chOff x="${left}" y="${top}"/><a:chExt cx="${Math.max(1, right - left)}" cy="${Math.max(1, bottom - top)}"/>`;
  return `<p:grpSp><p:nvGrpSpPr>${named('Group')}<p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr>${transform(own, look, space)}</p:grpSpPr>${content}</p:grpSp>`;
}

/** Also objects of other programs, which their pictures stand for. */
function pictureXml({ shape, page, own, look, paint, named, frame }: Drawn, number: number): string {
  const picture = page.picture(number);
  if (!picture) {
    page.shared.leftOut.add('pictures');
    return '';
  }
  // The frame of an object is written without rotation, so a turned object is kept as a plain
  // picture.
  const object = shape.object === undefined || look.rotation ? undefined : page.object(shape.object);
  const mark = placeholderXml(shape.placeholder, page);
  // With an object, the surrounding frame carries the placeholder, and the picture inside must not
  // claim it again.
  const shown = written(
    `<p:pic><p:nvPicPr>${named('Picture')}<p:cNvPicPr><a:picLocks noChangeAspect="1"/></p:cNvPicPr>${object ? '<p:nvPr/>' : mark}</p:nvPicPr><p:blipFill><a:blip r:embed="${picture}"/><a:stretch><a:fillRect/></a:stretch></p:blipFill>${frame}</p:pic>`,
    paint,
  );
  if (!object) return shown;
  const size = attributes({ imgW: whole(own.right - own.left), imgH: whole(own.bottom - own.top) });
  const embedded = (inner: string) => `<p:oleObj name="Object"${object}${size}><p:embed/>${inner}</p:oleObj>`;
  return graphicFrame({
    head: `${named('Object')}<p:cNvGraphicFramePr><a:graphicFrameLocks noChangeAspect="1"/></p:cNvGraphicFramePr>${mark}`,
    place: transform(own, {}),
    uri: 'http://schemas.openxmlformats.org/presentationml/2006/ole',
    // Some programs draw the object themselves, and others show its picture.
    content: `<mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"><mc:Choice xmlns:v="urn:schemas-microsoft-com:vml" Requires="v">${embedded('')}</mc:Choice><mc:Fallback>${embedded(shown)}</mc:Fallback></mc:AlternateContent>`,
  });
}

interface GraphicFrame {
  readonly head: string;
  readonly place: string;
  readonly uri: string;
  readonly content: string;
}

/**
 * A graphic frame needs its transform in the p namespace, while `transform` writes it in a; both
 * the opening and the closing tag are changed.
 */
const graphicFrame = ({ head, place, uri, content }: GraphicFrame): string =>
  `<p:graphicFrame><p:nvGraphicFramePr>${head}</p:nvGraphicFramePr>${place.replaceAll('a:xfrm', 'p:xfrm')}<a:graphic><a:graphicData uri="${uri}">${content}</a:graphicData></a:graphic></p:graphicFrame>`;

const lineXml = ({ shape, page, named, frame, paint }: Drawn): string =>
  written(
    `<p:cxnSp><p:nvCxnSpPr>${named('Line')}<p:cNvCxnSpPr>${jointsXml(shape, page)}</p:cNvCxnSpPr><p:nvPr/></p:nvCxnSpPr>${frame}</p:cxnSp>`,
    paint,
  );

function jointsXml({ art: { joints = {} } }: PptShape, page: PagePart): string {
  // An end that joins nothing is omitted. The number is asked for by the old shape id, which also
  // works for a shape written later.
  const joint = (name: string, to: ArtJoint | undefined) =>
    to ? `<a:${name}${attributes({ id: page.idOf(to.shape), idx: to.site })}/>` : '';
  return joint('stCxn', joints.start) + joint('endCxn', joints.end);
}

/** Nothing for a shape that draws no words. */
function wordsXml({ shape, page, named, frame, paint }: Drawn): string | undefined {
  // The paragraphs go in after the look has been applied, in place of the empty one. The
  // replacement is a function because a plain string would have dollar signs in the text read as
  // patterns.
  const words = drawnWords(shape.art, paint);
  return (
    words &&
    written(
      `<p:sp><p:nvSpPr>${named('WordArt')}<p:cNvSpPr/>${placeholderXml(shape.placeholder, page)}</p:nvSpPr>${frame}<p:txBody><a:bodyPr/><a:lstStyle/><a:p/></p:txBody></p:sp>`,
      words.look,
    ).replace('<a:p/>', () => words.paragraphs)
  );
}

function textShapeXml({ shape, page, named, frame, paint }: Drawn): string {
  const { art, placeholder } = shape;
  const isBox = art.type === 202 && !placeholder;
  // An explicit lack of fill wins over the slide's background. Where the background does show, the
  // fill is held back below.
  const showsSlide = art.properties.get(FILL_TYPE)?.value === slideBackground && paint.fill?.type !== 'none';
  const kind = placeholder ? 'Placeholder' : isBox ? 'TextBox' : 'Shape';
  const locks = placeholder ? '<a:spLocks noGrp="1"/>' : '';
  const head = `${named(kind)}<p:cNvSpPr${isBox ? ' txBox="1"' : ''}>${locks}</p:cNvSpPr>${placeholderXml(placeholder, page)}`;
  const { fill, ...unfilled } = statedLook(shape, paint, textBodyOf(art.properties));
  // A text body needs at least one paragraph, so a shape without text gets an empty one.
  const text = shape.text ? paragraphsXml(shape.text, page.text) : '<a:p><a:endParaRPr/></a:p>';
  // Some programs draw a footer without a place in the looks of the window, and not in those of its master.
  if (shape.followsMaster)
    return `<p:sp><p:nvSpPr>${head}</p:nvSpPr>${frame}<p:txBody><a:bodyPr/><a:lstStyle/>${text}</p:txBody></p:sp>`;
  return written(
    `<p:sp${showsSlide ? ' useBgFill="1"' : ''}><p:nvSpPr>${head}</p:nvSpPr>${frame}<p:txBody><a:bodyPr/><a:lstStyle>${listStyle(shape, page)}</a:lstStyle><a:p/></p:txBody></p:sp>`,
    showsSlide || !fill ? unfilled : { ...unfilled, fill },
  ).replace('<a:p/>', () => text);
}

/** What a text looks like by its kind, where neither its placeholder nor the master says it. */
function listStyle({ text, placeholder }: PptShape, page: PagePart): string {
  const { styles } = page;
  const kind = text?.type ?? textKind.other;
  // Outside a placeholder the master's other style applies, so text of another kind must bring all
  // its levels along.
  if (!placeholder && kind !== textKind.other) return page.levels(styles.of(kind));
  // Those of new slides look like the master's, whose text only stands for theirs.
  const [first] = footers.has(placeholder) ? (text?.paragraphs ?? []) : [];
  // A footer's first level is taken from its first paragraph: the properties of the first run, or
  // those of the paragraph mark if there is no run. The language is dropped, as it belongs to the
  // text and not to its style.
  if (first) {
    const { language: _, ...char } = first.runs[0]?.props ?? first.mark;
    return page.levels([{ para: first.props, char }], styles.of(kind));
  }
  // Where the layout covers this kind with another, inheriting would give the wrong look, so the
  // levels are written out in full.
  if (page.isOverlaid(kind)) return page.levels(styles.of(kind));
  // From centeredBody upward only a kind's own levels are written; lower kinds write nothing and
  // inherit.
  const own = kind >= textKind.centeredBody ? styles.ownOf(kind) : undefined;
  return own ? page.levels(own, styles.of(kind)) : '';
}

function written(markup: string, look: FormatChange): string {
  const object = parseElement(markup);
  writeFormat(object, look);
  return serialize(object);
}
