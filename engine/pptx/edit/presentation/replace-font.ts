// Has all text that shows one font show another, whether it names the font itself or has it from the theme. The theme
// keeps its fonts: text that had one from there names its own then.
import { writeFont } from '#charts/edit/looks.ts';
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { anyLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { ensure } from '#core/lossless/properties.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart, placeholderOf } from '#pptx/edit/shapes/edit-shape.ts';
import { themePartOf } from '#pptx/edit/shapes/insert/theme-defaults.ts';

/** The Latin fonts of a theme by the names that styles have for them. */
interface ThemeFaces {
  readonly major?: string | undefined;
  readonly minor?: string | undefined;
}

const fontNames = ['latin', 'ea', 'cs', 'sym', 'buFont'];
const references: Readonly<Record<string, keyof ThemeFaces>> = { '+mj-lt': 'major', '+mn-lt': 'minor' };

export function replaceFont(scope: EditScope, from: string, to: string): void {
  const { parts, builder } = scope;
  const known = new Map<string | undefined, ThemeFaces>();
  const facesIn = (theme: string | undefined) => {
    if (!known.has(theme)) known.set(theme, facesOf(scope, theme));
    return known.get(theme)!;
  };
  const masters = builder.getSlideMasterCatalog().map(({ partPath }) => themePartOf(parts, partPath));
  // Text boxes of all slides have their font from one place, which means another one in each design.
  const usual = usualFont(scope);
  const isShared = new Set(masters.map(theme => usual && facesIn(theme)[usual])).size < 2;
  for (const part of [...parts.keys()]) {
    if (!/^\/ppt\/.*\.xml$/i.test(part) || /\/(?:theme|embeddings)\//i.test(part)) continue;
    // The presentation names its notes master, too; its texts follow the slides' theme.
    const isOfSlides = linkedPart(parts, part, 'slideMaster') !== undefined;
    const owner = (isOfSlides ? undefined : linkedPart(parts, part, 'notesMaster')) ?? part;
    // Charts may bring fonts of their own along.
    const theme = linkedPart(parts, part, 'themeOverride') ?? themePartOf(parts, owner) ?? masters[0];
    const isForAll = part === builder.presentationPartPath;
    const faces = isForAll && !isShared ? {} : facesIn(theme);
    const isInherited = faces.major === from || faces.minor === from;
    if (isInherited || scope.text(part).includes(`"${escapeXml(from)}"`))
      editPart(scope, part, root => replaceIn(root, faces, from, to, { isShared, usual }));
  }
}

/** What text boxes and tables show unless they say otherwise. */
interface UsualText {
  /** The theme's font that they have; nothing where the presentation names one itself. */
  readonly usual: keyof ThemeFaces | undefined;
  /** Whether this is the same font on all slides. */
  readonly isShared: boolean;
}

function usualFont({ builder }: EditScope): UsualText['usual'] {
  const levels = first(parseElement(builder.getPresentationXml()), 'defaultTextStyle');
  const face = attribute(first(first(first(levels, 'lvl1pPr'), 'defRPr'), 'latin'), 'typeface');
  return face === undefined ? 'minor' : references[face];
}

function facesOf(scope: EditScope, theme: string | undefined): ThemeFaces {
  const root = theme ? parseElement(scope.text(theme)) : undefined;
  const fonts = first(first(root, 'themeElements') ?? root, 'fontScheme');
  const face = (name: string) =>
    attribute(first(fonts ? first(fonts, name) : undefined, 'latin'), 'typeface');
  return { major: face('majorFont'), minor: face('minorFont') };
}

function replaceIn(root: LosslessNode, faces: ThemeFaces, from: string, to: string, texts: UsualText): void {
  // What has its font from a style has to be known before anything names another one.
  const shapes = walk(root, 'sp').filter(shape => faceOfStyle(shape, faces, texts) === from);
  const cells = texts.usual && faces[texts.usual] === from ? walk(root, 'tc') : [];
  const points = faces.minor === from ? walk(root, 'pt').filter(holdsText) : [];
  const bodies = [...shapes, ...cells].map(each => first(each, 'txBody'));
  const styled = [...bodies, ...points.map(point => first(point, 't'))].filter(body => body !== undefined);
  for (const name of fontNames)
    for (const font of walk(root, name)) {
      const face = attribute(font, 'typeface') ?? '';
      const shown = (name === 'latin' && references[face] && faces[references[face]]) || face;
      if (shown !== from) continue;
      // These describe the face that was named.
      for (const detail of ['panose', 'pitchFamily', 'charset']) removeAttribute(font, detail);
      setAttribute(font, 'typeface', to);
    }
  for (const body of styled) nameFont(body, to);
  // All texts of a chart have their font from here.
  const isChart = anyLocalName(root, ['chartSpace']) && faces.minor === from;
  const own = walk(first(root, 'txPr') ?? create('c:txPr'), 'latin');
  if (isChart && own.length === 0) writeFont(root, { fontName: to });
}

/** The items of a diagram; what stands for the lines between them has no text. */
const holdsText = (point: LosslessNode): boolean =>
  ['node', 'asst'].includes(attribute(point, 'type') ?? 'node') && first(point, 't') !== undefined;

function faceOfStyle(
  shape: LosslessNode,
  faces: ThemeFaces,
  { usual, isShared }: UsualText,
): string | undefined {
  const index = attribute(first(first(shape, 'style'), 'fontRef'), 'idx');
  if (index === 'major' || index === 'minor') return faces[index];
  const own = first(first(shape, 'txBody'), 'lstStyle');
  const namesFont = own !== undefined && walk(own, 'latin').length > 0;
  return isShared || namesFont || !usual || placeholderOf(shape) ? undefined : faces[usual];
}

/** For all text of a shape, a cell or a diagram's item that doesn't name a font. */
function nameFont(body: LosslessNode, face: string): void {
  for (const paragraph of elements(body, 'p'))
    for (const piece of elements(paragraph)) {
      if (!anyLocalName(piece, ['r', 'fld', 'br', 'endParaRPr'])) continue;
      const properties = piece.name.endsWith('endParaRPr') ? piece : ensure(piece, 'a:rPr');
      if (!first(properties, 'latin')) setChild(properties, create('a:latin', { typeface: face }));
    }
}
