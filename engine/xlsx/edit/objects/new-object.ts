// New shapes, lines, pictures, charts and diagrams on a worksheet.
import {
  addChartPart,
  type ChartLink,
  chartGraphic,
  olderText,
  withFallback,
} from '#charts/create/chart-part.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { escapeXml } from '#core/xml/entities.ts';
import type { LineEnd } from '#drawing/model/paint.ts';
import { blipElement } from '#drawing/write/fill.ts';
import { applyObjectDefault } from '#shapes/format/object-defaults.ts';
import { ownIdentity } from '#shapes/format/object-parts.ts';
import { type NewDiagram, newDiagram } from '#smartart/edit/new-diagram.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { emuPerPoint } from '#types/units.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { placeAnchor } from './anchors/place-anchor.ts';
import { contentOf as contentIn, editDrawing } from './drawing-edit.ts';
import { ensureDrawing } from './ensure-drawing.ts';
import { refreshOlderCopy } from './text/older-copy.ts';

/**
 * What insertObject needs for one new object. The kind decides which parts are stored, which
 * markup contentOf writes and how the anchor behaves when cells change.
 */
export type NewObject = {
  /** What it is called; its number comes behind it. */
  readonly label: string;
  /** In points. */
  readonly box: Box;
} & (
  | { readonly kind: 'shape'; readonly preset: string }
  | { readonly kind: 'textBox' }
  | { readonly kind: 'line'; readonly preset: string; readonly headEnd?: LineEnd; readonly tailEnd?: LineEnd }
  | {
      readonly kind: 'picture';
      readonly bytes: Uint8Array;
      /**
       * The media type, such as image/png; the extension of the stored file is made from it.
       */
      readonly type: string;
      /** The drawing (SVG) that it was made from, for programs that show it sharp in any size. */
      readonly vector?: Uint8Array;
      /**
       * Written as the description of the picture; when absent or empty, the attribute is left
       * out.
       */
      readonly altText?: string;
    }
  | { readonly kind: 'chart'; readonly chart: LosslessNode }
  | { readonly kind: 'diagram'; readonly diagram: NewDiagram }
  /** A box that fits its formula, whose markup this is. */
  | { readonly kind: 'equation'; readonly markup: string }
  /** A slicer or timeline, by what it filters. Its name is the label alone. */
  | { readonly kind: 'slicer'; readonly filters: 'table' | 'pivot' | 'timeline' }
);

/** What a program has to know to show the frame, and the element that names what stands in it. */
const slicerFrames = {
  table: ['sle15', 'drawing/2012/slicer', 'sle:slicer', 'drawing/2010/slicer'],
  pivot: ['a14', 'drawing/2010/main', 'sle:slicer', 'drawing/2010/slicer'],
  timeline: ['tsle', 'drawing/2012/timeslicer', 'tsle:timeslicer', 'drawing/2012/timeslicer'],
} as const;

/** By which the drawing names the parts that the object shows. */
interface ContentLink extends ChartLink {
  /**
   * The link to the SVG, there only if the picture came with one.
   */
  readonly vectorId?: string;
  /** What stands in the frame of a diagram. */
  readonly graphic?: LosslessNode;
}

/**
 * NaN equals nothing, not even itself, so no side of a new object can pass for one that stayed
 * where it was and keep its makeshift marker.
 */
const nowhere: Box = { x: Number.NaN, y: Number.NaN, width: Number.NaN, height: Number.NaN };

/** Puts it in front of all others as a step of that name; gives its id. `geometry` is in points. */
export function insertObject(
  editor: WorkbookEditor,
  ref: SheetRef,
  name: string,
  object: NewObject,
  geometry: SheetGeometry,
): string {
  let id = '';
  // One transaction around both edits, so that a drawing made just for this object belongs to the
  // same step as the object.
  editor.transact(name, () => {
    // Comes first, since a sheet that had no objects may have no drawing to edit.
    ensureDrawing(editor, ref);
    editDrawing(editor, ref, name, (root, parts, part) => {
      // The hidden twins of form controls are numbered with these.
      const own = walk(root, 'cNvPr').filter(each => walk(each, 'compatExt').length === 0);
      const ids = own.map(each => Number(attribute(each, 'id')) || 0);
      // Begins at 2 in an empty drawing, so that the number in the name, which is one less, begins
      // at 1. With ids 2 and 7 the new object gets 8.
      id = String(Math.max(1, ...ids) + 1);
      // Stores an image and gives the id of the link to it, which is what the markup names.
      const store = (bytes: Uint8Array, type: string) => {
        // Leaves the bare extension: image/png gives png, image/x-emf gives emf and image/svg+xml
        // gives svg.
        const extension = type.replace(/^image\/(?:x-)?|\+xml$/g, '');
        return parts.relate(part, 'image', parts.addOnce(`xl/media/image1.${extension}`, bytes, type));
      };
      // Adds the parts that the object shows and gives their links. It has to run before the
      // markup is built, because the markup names those ids.
      const content = (): ContentLink => {
        if (object.kind === 'chart') return addChartPart(parts, part, object.chart);
        if (object.kind === 'diagram') {
          const { width, height } = object.box;
          // A diagram is laid out for the size of its frame, which is handed over in EMU like
          // other sizes in drawings.
          const frame = { width: width * emuPerPoint, height: height * emuPerPoint };
          const language = editor.options.locale;
          return { id: '', graphic: newDiagram(parts, part, object.diagram, { frame, language }) };
        }
        // The kinds left over have no part of their own, and contentOf doesn't read the id for
        // them.
        if (object.kind !== 'picture') return { id: '' };
        const { bytes, type, vector } = object;
        // Without a vector the spread adds nothing, so vectorId stays absent rather than empty.
        return { id: store(bytes, type), ...(vector && { vectorId: store(vector, 'image/svg+xml') }) };
      };
      const anchor = anchorOf(object, id, content());
      // An equation brings its own plain style and doesn't take the defaults for new objects.
      // Either way the anchor is finished before it enters the drawing.
      if (object.kind === 'equation') refreshOlderCopy(anchor);
      else applyObjectDefault(themeIn(parts, editor.book.part), contentIn(anchor)!);
      // What comes last in a drawing is shown in front.
      root.children.push(anchor);
      // Gives the anchor its real cells in place of the makeshift ones from anchorOf.
      placeAnchor(anchor, nowhere, object.box, geometry);
    });
  });
  return id;
}

function themeIn(parts: StagedParts, book: string): LosslessNode | undefined {
  const theme = parts.related(book, 'theme');
  // Undefined if the workbook links to no theme, or if the part that it links to isn't there.
  return theme && parts.has(theme) ? first(parts.read(theme)) : undefined;
}

/**
 * Each anchor is parsed as an element of its own, so it must declare the prefixes that its markup
 * uses.
 */
const addresses =
  'xmlns:xdr="http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"';
/**
 * A makeshift marker at the first cell, used for both corners until placeAnchor writes the real
 * ones.
 */
const cell = '<xdr:col>0</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>0</xdr:row><xdr:rowOff>0</xdr:rowOff>';

/**
 * Builds the anchor as text and parses it once. Names and alt text come from outside and must go
 * through escapeXml, or a quote or ampersand in them would break the markup.
 */
function anchorOf(object: NewObject, id: string, link: ContentLink): LosslessNode {
  // With id 5, the label Rectangle becomes Rectangle 4. A slicer's label goes out unchanged, since
  // the element in its frame carries the same name.
  const name = object.kind === 'slicer' ? object.label : `${object.label} ${Number(id) - 1}`;
  const altText = object.kind === 'picture' && object.altText;
  const described = altText ? ` descr="${escapeXml(altText)}"` : '';
  const identity = `<xdr:cNvPr id="${id}" name="${escapeXml(name)}"${described}/>`;
  const { width, height } = object.box;
  // Rounded, since the format takes whole EMU only: a width of 100 points becomes 1270000.
  const size = `cx="${Math.round(width * emuPerPoint)}" cy="${Math.round(height * emuPerPoint)}"`;
  const form = (preset: string) =>
    `<a:xfrm><a:off x="0" y="0"/><a:ext ${size}/></a:xfrm><a:prstGeom prst="${preset}"><a:avLst/></a:prstGeom>`;
  // A slicer hides rows itself, and would become smaller with them; pictures keep their proportions.
  const stays = { slicer: ' editAs="absolute"', picture: ' editAs="oneCell"' }[object.kind as string] ?? '';
  const xml = `<xdr:twoCellAnchor${stays} ${addresses}><xdr:from>${cell}</xdr:from><xdr:to>${cell}</xdr:to>${contentOf(object, identity, form, link)}<xdr:clientData/></xdr:twoCellAnchor>`;
  return parseElement(xml);
}

/** Stated too, since a workbook may have no theme whose styles could tell. */
const fill = '<a:solidFill><a:schemeClr val="accent1"/></a:solidFill>';
/**
 * Arrowheads must stand inside the line element and after its fill, so they are passed in here
 * instead of being appended.
 */
const outline = (ends = '') =>
  `<a:ln w="12700"><a:solidFill><a:schemeClr val="accent1"><a:shade val="50000"/></a:schemeClr></a:solidFill>${ends}</a:ln>`;

/** The look that the theme has for new shapes and lines. */
const styleOf = (line: number, fill: number, ink: string) =>
  `<xdr:style><a:lnRef idx="${line}"><a:schemeClr val="accent1"/></a:lnRef><a:fillRef idx="${fill}"><a:schemeClr val="accent1"/></a:fillRef><a:effectRef idx="0"><a:schemeClr val="accent1"/></a:effectRef><a:fontRef idx="minor"><a:schemeClr val="${ink}"/></a:fontRef></xdr:style>`;

/** Nothing of the theme but its text. */
const plainStyle = `<xdr:style>${['lnRef', 'fillRef', 'effectRef']
  .map(name => `<a:${name} idx="0"><a:scrgbClr r="0" g="0" b="0"/></a:${name}>`)
  .join('')}<a:fontRef idx="minor"><a:schemeClr val="tx1"/></a:fontRef></xdr:style>`;

/**
 * An empty paragraph that still states its size, in hundredths of a point, so that text typed
 * later begins at 11 points.
 */
const noText =
  '<xdr:txBody><a:bodyPr vertOverflow="clip" horzOverflow="clip" rtlCol="0" anchor="t"/><a:lstStyle/><a:p><a:pPr algn="l"/><a:endParaRPr sz="1100"/></a:p></xdr:txBody>';
/** White, with a thin gray line, and text that begins at the top. */
const paper =
  '<a:solidFill><a:schemeClr val="lt1"/></a:solidFill><a:ln w="9525"><a:solidFill><a:schemeClr val="lt1"><a:shade val="50000"/></a:schemeClr></a:solidFill></a:ln>';
const topText =
  '<xdr:txBody><a:bodyPr vertOverflow="clip" wrap="square" rtlCol="0" anchor="t"/><a:lstStyle/><a:p><a:endParaRPr sz="1100"/></a:p></xdr:txBody>';
/**
 * Without a line end the element is left out altogether.
 */
const end = (name: string, line: LineEnd | undefined) => (line ? `<a:${name} type="${line.type}"/>` : '');

/**
 * The frame's own transform stays at zero, because the anchor decides where it stands and how
 * large it is.
 */
const frameOf = (identity: string, graphic: string) =>
  `<xdr:graphicFrame macro=""><xdr:nvGraphicFramePr>${identity}<xdr:cNvGraphicFramePr/></xdr:nvGraphicFramePr><xdr:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/></xdr:xfrm>${graphic}</xdr:graphicFrame>`;

/** What programs show that don't know what stands in a frame. */
const olderShape = (identity: string, form: string, text: string): string =>
  `<xdr:sp macro="" textlink=""><xdr:nvSpPr>${identity}<xdr:cNvSpPr><a:spLocks noTextEdit="1"/></xdr:cNvSpPr></xdr:nvSpPr><xdr:spPr>${form}</xdr:spPr><xdr:txBody><a:bodyPr/><a:lstStyle/><a:p><a:r><a:rPr lang="en-US" sz="1100"/><a:t>${escapeXml(text)}</a:t></a:r></a:p></xdr:txBody></xdr:sp>`;

/**
 * Writes the markup between the markers and the client data. It is not the function of the same
 * name in drawing-edit.ts, which finds content in an anchor and is imported here as contentIn.
 */
function contentOf(
  object: NewObject,
  identity: string,
  form: (preset: string) => string,
  link: ContentLink,
): string {
  // There is no default branch: with strict null checks, a kind without a case of its own fails to
  // compile, since the function must return a string.
  switch (object.kind) {
    case 'chart':
      // Goes from text to nodes and back because withFallback works on nodes. The older shape is
      // passed as a function, so it is built only when called for.
      return serialize(
        withFallback(parseElement(frameOf(identity, serialize(chartGraphic(link)))), link, () =>
          parseElement(olderShape(identity, form('rect'), olderText())),
        ),
      );
    case 'diagram':
      // Set for every diagram by insertObject, which builds the graphic together with its parts.
      return frameOf(identity, serialize(link.graphic!));
    case 'slicer': {
      // For a table these say that the reader must know sle15, that is drawing/2012/slicer, while
      // the element sle:slicer itself belongs to drawing/2010/slicer.
      const [needed, known, element, space] = slicerFrames[object.filters];
      const office = 'http://schemas.microsoft.com/office';
      // The prefix is what stands before the colon: sle:slicer gives sle, which the element then
      // declares for itself.
      const prefix = element.slice(0, element.indexOf(':'));
      const named = `<${element} xmlns:${prefix}="${office}/${space}" name="${escapeXml(object.label)}"/>`;
      const frame = frameOf(
        identity,
        `<a:graphic><a:graphicData uri="${office}/${space}">${named}</a:graphicData></a:graphic>`,
      );
      const text =
        object.filters === 'timeline'
          ? tr('This shape is a timeline. Older programs can’t show it.')
          : tr('This shape is a slicer. Older programs can’t show it.');
      const older = olderShape(identity, form('rect'), text);
      // A program that knows the namespace behind the required prefix reads the choice, others the
      // fallback. Requires holds a prefix, not an address, so that prefix must be declared on the
      // choice. Both branches carry the same id and name, as they stand for one object.
      return `<mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"><mc:Choice xmlns:${needed}="${office}/${known}" Requires="${needed}">${frame}</mc:Choice><mc:Fallback>${older}</mc:Fallback></mc:AlternateContent>`;
    }
    case 'picture':
      return `<xdr:pic><xdr:nvPicPr>${identity}<xdr:cNvPicPr><a:picLocks noChangeAspect="1"/></xdr:cNvPicPr></xdr:nvPicPr><xdr:blipFill>${serialize(blipElement(link.id, link.vectorId))}<a:stretch><a:fillRect/></a:stretch></xdr:blipFill><xdr:spPr>${form('rect')}</xdr:spPr></xdr:pic>`;
    case 'line':
      // A line has nothing to fill, so it refers to line style 1 and fill style 0 of the theme.
      return `<xdr:cxnSp macro=""><xdr:nvCxnSpPr>${identity}<xdr:cNvCxnSpPr/></xdr:nvCxnSpPr><xdr:spPr>${form(object.preset)}${outline(end('headEnd', object.headEnd) + end('tailEnd', object.tailEnd))}</xdr:spPr>${styleOf(1, 0, 'tx1')}</xdr:cxnSp>`;
    case 'equation':
      // Without wrapping or insets, and with a shape that fits its text, the box closes tightly
      // around the formula.
      return `<xdr:sp macro="" textlink=""><xdr:nvSpPr>${identity}<xdr:cNvSpPr txBox="1"/></xdr:nvSpPr><xdr:spPr>${form('rect')}<a:noFill/></xdr:spPr>${plainStyle}<xdr:txBody><a:bodyPr vertOverflow="clip" horzOverflow="clip" wrap="none" lIns="0" tIns="0" rIns="0" bIns="0" rtlCol="0" anchor="t"><a:spAutoFit/></a:bodyPr><a:lstStyle/><a:p><a14:m>${object.markup}</a14:m><a:endParaRPr lang="en-US" sz="1100"/></a:p></xdr:txBody></xdr:sp>`;
    case 'textBox':
      // The paper look is stated in full, so the style refers to no line or fill of the theme and
      // gives only the font and its color.
      return `<xdr:sp macro="" textlink=""><xdr:nvSpPr>${identity}<xdr:cNvSpPr txBox="1"/></xdr:nvSpPr><xdr:spPr>${form('rect')}${paper}</xdr:spPr>${styleOf(0, 0, 'dk1')}${topText}</xdr:sp>`;
    case 'shape':
      return `<xdr:sp macro="" textlink=""><xdr:nvSpPr>${identity}<xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr>${form(object.preset)}${fill}${outline()}</xdr:spPr>${styleOf(2, 1, 'lt1')}${noText}</xdr:sp>`;
  }
}

/** The shape that older programs show for a chart in a frame that is there already. */
export function olderFrame(frame: LosslessNode): LosslessNode {
  // The frame must have an identity. The older shape takes it over whole, so both carry the same
  // id and name.
  const identity = serialize(ownIdentity(frame)!);
  // No box is known here, so the shape is written without a size.
  const form =
    '<a:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom>';
  return parseElement(olderShape(identity, form, olderText()));
}
