// New shapes as operations describe them, in the words of the deck model.
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { withColorNames } from '#drawing/colors/color-names.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { type LengthUnit, toEmu } from '#pptx/edit/batch/operation.ts';
import { type ChartInsert, newChartFrame } from '#pptx/edit/charts/new-chart.ts';
import { ensurePresentationDefaultTextStyle } from '#pptx/edit/presentation/default-text-style.ts';
import { languageBeside } from '#pptx/edit/presentation/language.ts';
import { alignConnector } from '#pptx/edit/shapes/connectors/follow-shapes.ts';
import { type GeometryChange, geometryKeys, withUnitSizes } from '#pptx/edit/shapes/transform.ts';
import { type ShapeFormat, type ShapeWriting, writeFormat } from '#pptx/edit/shapes/update/shape-update.ts';
import { type TableInsert, tableFrame } from '#pptx/edit/tables/new-table.ts';
import type { EditedLine } from '#pptx/edit/text/body/edited-line.ts';
import { textPartOf } from '#pptx/edit/text/text-part.ts';
import { writeShapeText } from '#pptx/edit/text/write-shape-text.ts';
import { detectImageExtension, readRawImageDimensions } from '#pptx/stored/media/picture-size.ts';
import { appendNativeShapeFragments } from '#pptx/stored/shape-index/append-shapes.ts';
import type { FillWithPicture } from '#shapes/format/object-format.ts';
import { decodeImageBase64 } from '#shapes/pictures/picture-data.ts';
import { orientationOf } from '#shapes/place/group-transform.ts';
import { writeBox } from '#shapes/place/write-box.ts';
import { tr } from '#types/tr.ts';
import { makeInsertedShapeIdAllocator } from './free-ids.ts';
import {
  newAutoShape,
  newConnector,
  newGroup,
  newPicture,
  newPlaceholder,
  newTextBox,
  type PlaceholderSlot,
} from './new-shape.ts';
import {
  applyDefinition,
  type DefaultKind,
  formatSchemeOf,
  slideObjectDefinition,
} from './theme-defaults.ts';

export interface ShapeInsert extends ShapeFormat, GeometryChange {
  /**
   * Not the only thing that decides the kind: `baseElement` looks at `children`, picture data and
   * `placeholder` before it, and a connector preset wins over `TEXT_BOX`.
   */
  readonly shapeType?: 'PLACEHOLDER' | 'TEXT_BOX' | 'AUTO_SHAPE' | 'FREEFORM' | 'PICTURE' | 'LINE' | 'GROUP';
  /** Stands where its layout has it, unless a place is given and `inheritGeometry` isn't. */
  readonly placeholder?: PlaceholderSlot & { readonly inheritGeometry?: boolean };
  /**
   * Any array makes a group, even an empty one.
   */
  readonly children?: readonly GroupChildInsert[] | null;
  /** Lines separated by line feeds. */
  readonly textContent?: string | null;
  /**
   * Wins over `textContent` unless it is empty.
   */
  readonly textLines?: readonly EditedLine[] | null;
  /**
   * This and the other font fields down to `fontColor` style the lines made from `textContent`;
   * `textLines` carry their own look.
   */
  readonly fontName?: string | null;
  readonly fontSizePt?: number | null;
  readonly fontBold?: boolean | null;
  readonly fontItalic?: boolean | null;
  readonly fontUnderline?: boolean | null;
  readonly fontColor?: string | null;
  /**
   * The insertion reads it from the outermost shape, and members of a group share it.
   */
  readonly lang?: string | null;
  /** Base64, or the name of a picture's part. */
  readonly imageData?: string | null;
  readonly imageContentType?: string | null;
  readonly imageFallbackData?: string | null;
  /** `contain` keeps a picture's proportions within its box. */
  readonly imageFit?: 'stretch' | 'contain' | null;
}

/** A member of a new group; its place counts from the group's top left corner. */
export interface GroupChildInsert {
  readonly id?: string | null;
  /** One of these. */
  readonly shape?: ShapeInsert;
  /**
   * A table wins where a chart is given too; with neither, the member is built as a shape.
   */
  readonly table?: TableInsert;
  readonly chart?: ChartInsert;
}

/** What insertions share: the ids that are free, and what was asked for. */
interface Insertion {
  readonly scope: EditScope;
  readonly part: string;
  readonly unit: LengthUnit | undefined;
  /**
   * One allocator serves the whole insertion, so a group and its members can't get the same id
   * although none of them is on the slide yet.
   */
  readonly allocate: (requested?: string | null) => string;
  readonly writing: ShapeWriting;
  readonly lang: string;
  /**
   * Texts wait here until the markup is on the slide, because `writeShapeText` finds its shape in
   * the part by id.
   */
  readonly texts: { readonly id: string; readonly lines: readonly EditedLine[] }[];
}

/** Adds a shape in front of all others, and gives its id. */
export function insertShape(
  scope: EditScope,
  part: string,
  asked: string | null | undefined,
  shape: ShapeInsert,
  unit?: LengthUnit,
): string {
  const text = scope.text(part);
  const surroundings = textPartOf(scope, part);
  const insertion: Insertion = {
    scope,
    part,
    unit,
    allocate: makeInsertedShapeIdAllocator(text),
    writing: {
      picture: surroundings.picture,
      shapeId: id => scope.shapeId(part, id),
      formatScheme: () => formatSchemeOf(scope.parts, part),
    },
    lang: shape.lang ?? languageBeside(scope.builder, text),
    texts: [],
  };
  // Color names are resolved once, for the whole description, before anything is built.
  const { element, id } = build(insertion, asked, withColorNames(shape, surroundings.color));
  // Pictures may have changed the relationships, but not the text.
  scope.write(part, text, appendNativeShapeFragments(text, [serialize(element)]));
  if (insertion.texts.length > 0) ensurePresentationDefaultTextStyle(scope.builder, insertion.lang);
  for (const { id: each, lines } of insertion.texts) writeShapeText(scope, part, each, lines);
  // Comes last, since the connector must already be on the slide to be aligned with the shapes it
  // is attached to.
  if (shape.connectorStart || shape.connectorEnd) alignConnector(scope, part, id);
  return id;
}

function build(insertion: Insertion, asked: string | null | undefined, shape: ShapeInsert) {
  const { scope, part } = insertion;
  // The id is taken before the members are built, so a group comes before its members: with 1 to 3
  // in use and none asked for, a group of two gets 4 and its members 5 and 6.
  const id = insertion.allocate(asked);
  scope.nameShape(part, asked, id);
  const element = baseElement(insertion, id, shape);
  const isPlaced = geometryKeys.some(key => shape[key] !== undefined);
  // A shape outside a placeholder is always given a box, with zeros for what is missing. A
  // placeholder gets one only if some geometry key is set and `inheritGeometry` isn't.
  if (!shape.placeholder || (isPlaced && !shape.placeholder.inheritGeometry))
    place(insertion, element, shape);
  // The name is already in the element from `baseElement`, so it is kept out of the format.
  const { name: _, ...format } = shape;
  writeFormat(element, format, insertion.writing);
  const lines = insertedTextLines(shape);
  if (lines.length > 0) insertion.texts.push({ id, lines });
  return { element, id };
}

function groupMember(
  insertion: Insertion,
  { id: asked, shape, table, chart }: GroupChildInsert,
): LosslessNode {
  const { scope, part, unit, lang } = insertion;
  if (!table && !chart) return build(insertion, asked, shape ?? {}).element;
  const id = insertion.allocate(asked);
  scope.nameShape(part, asked, id);
  const named = (kind: string) => table?.name ?? chart?.name ?? `${kind} ${Number(id) - 1}`;
  return table
    ? tableFrame(id, named('Table'), table, unit, lang)
    : newChartFrame(scope, part, chart!, unit)(id, named('Chart'));
}

/**
 * Matches `line`, `straightConnector1` or `bentConnector3`, and nothing that merely begins like
 * them, such as `lineInv`.
 */
const connectors = /^(?:line|(?:straight|bent|curved)Connector\d)$/;

/**
 * The order of the tests matters. A picture is tested before a placeholder, so that an image meant
 * for a `pic` placeholder becomes a picture filling that slot and not an empty placeholder.
 */
function baseElement(insertion: Insertion, id: string, shape: ShapeInsert): LosslessNode {
  const { scope, part, lang } = insertion;
  const preset = shape.autoShapeType ?? (shape.shapeType === 'LINE' ? 'line' : 'rect');
  const named = (kind: string) => shape.name ?? `${kind} ${Number(id) - 1}`;
  // Applies the theme's default for the kind, if there is one. Groups, pictures and placeholders
  // don't pass through here.
  const defined = (element: LosslessNode, kind: DefaultKind) => {
    const definition = slideObjectDefinition(scope.parts, part, kind);
    if (definition !== undefined) applyDefinition(element, definition);
    return element;
  };
  if (shape.children) {
    // Members may be groups themselves: `groupMember` calls `build`, which comes back here.
    const members = shape.children.map(child => groupMember(insertion, child));
    return newGroup(id, named('Group'), members);
  }
  if (isPictureInsert(shape)) return picture(insertion, id, named('Picture'), shape);
  if (shape.placeholder) return newPlaceholder(id, named(tr('Placeholder')), shape.placeholder, lang);
  if (connectors.test(preset)) return defined(newConnector(id, named('Connector'), preset), 'lnDef');
  if (shape.shapeType === 'TEXT_BOX')
    return defined(newTextBox(id, named('TextBox'), lang, shape.wordWrap !== false), 'txDef');
  return defined(newAutoShape(id, named('Shape'), preset, lang), 'spDef');
}

/** Whether a picture is inserted; shapes that hold text may be filled with one and stay shapes. */
function isPictureInsert({ shapeType, placeholder, imageData }: ShapeInsert): boolean {
  // A `pic` placeholder goes on to the last test, so it counts as a picture only when it has image
  // data.
  if (shapeType === 'PLACEHOLDER' && placeholder?.type !== 'pic') return false;
  if (shapeType === 'TEXT_BOX' || shapeType === 'AUTO_SHAPE' || shapeType === 'FREEFORM') return false;
  return shapeType === 'PICTURE' || Boolean(imageData);
}

function picture(insertion: Insertion, id: string, name: string, shape: ShapeInsert): LosslessNode {
  const fill: FillWithPicture = {
    type: 'picture',
    imageData: shape.imageData ?? '',
    ...(shape.imageContentType && { imageContentType: shape.imageContentType }),
    ...(shape.imageFallbackData && { imageFallbackData: shape.imageFallbackData }),
  };
  // Registers the picture with the part and gives the relationship ids that the new markup refers
  // to.
  const registered = insertion.writing.picture!(fill);
  return newPicture(id, name, registered, shape.placeholder);
}

function place({ unit }: Insertion, element: LosslessNode, shape: ShapeInsert): void {
  const {
    left = 0,
    top = 0,
    width = 0,
    height = 0,
    rotation = 0,
    flipH = false,
    flipV = false,
  } = withUnitSizes(shape, unit);
  const box = {
    x: toEmu(left, unit),
    y: toEmu(top, unit),
    cx: toEmu(width, unit),
    cy: toEmu(height, unit),
  };
  const fitted = shape.imageFit === 'contain' && shape.imageData ? contained(box, shape.imageData) : box;
  // Later keys win, so the rotation and flips asked for replace those of the neutral orientation.
  writeBox(element, { ...fitted, ...orientationOf(undefined), rotation, flipH, flipV });
  if (shape.children) {
    // Members count from the group's corner.
    const properties = element.children[1] as LosslessNode;
    const transform = properties.children[0] as LosslessNode;
    setChild(transform, create('a:chOff', { x: 0, y: 0 }));
  }
}

type EmuBox = { readonly x: number; readonly y: number; readonly cx: number; readonly cy: number };

/** The largest box of the picture's proportions within another, in its middle. */
function contained(box: EmuBox, data: string): EmuBox {
  const bytes = decodeImageBase64(data)?.bytes;
  const size = bytes && readRawImageDimensions(bytes, detectImageExtension(bytes) ?? '');
  // Data whose size can't be read, or a box without area, leaves the box as asked.
  if (!size || box.cx <= 0 || box.cy <= 0) return box;
  // A 400 by 200 picture in a 1000 by 1000 box scales by 2.5, the smaller of 2.5 and 5. It becomes
  // 1000 by 500 and moves down by 250 to stand in the middle.
  const scale = Math.min(box.cx / size.width, box.cy / size.height);
  const [cx, cy] = [Math.round(size.width * scale), Math.round(size.height * scale)];
  return { x: box.x + Math.round((box.cx - cx) / 2), y: box.y + Math.round((box.cy - cy) / 2), cx, cy };
}

/** The paragraphs of a new shape; none when it has no text. */
function insertedTextLines(shape: ShapeInsert): readonly EditedLine[] {
  if (shape.textLines?.length) return shape.textLines;
  if (!shape.textContent) return [];
  const look = {
    fontName: shape.fontName,
    fontSize: shape.fontSizePt,
    bold: shape.fontBold,
    italic: shape.fontItalic,
    underline: shape.fontUnderline,
    color: shape.fontColor,
  };
  // Drops only null and undefined. An explicit `false` stays, so text can be stated as not bold.
  const stated = Object.fromEntries(Object.entries(look).filter(([, value]) => value != null));
  // The pair `\r\n` is tried first, so it ends one line and not two. An empty line in between is
  // kept as a paragraph without text.
  return shape.textContent.split(/\r\n|\r|\n/).map(text => ({ ...stated, text }));
}
