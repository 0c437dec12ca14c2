// The parts of a diagram, which the frame that shows it names: a slide, a Word document and a worksheet store it alike.
import { attribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { readThemeScheme, type ThemeScheme } from '#drawing/theme/theme-scheme.ts';
import type { DiagramParts } from '#smartart/drawing/diagram-parts.ts';
import { widthsIn } from '#smartart/model/letter-widths.ts';
import { type FrameSize, refitDrawing, resizeTexts } from './refit-drawing.ts';

export interface StoredDiagram {
  readonly parts: StagedParts;
  /** The part whose frame shows the diagram. */
  readonly owner: string;
  /** By their names. */
  readonly data: string;
  readonly layout?: string | undefined;
  readonly quickStyle?: string | undefined;
  readonly colors?: string | undefined;
  readonly drawing?: string | undefined;
}

/** The diagram that a frame, or anything in it, names; nothing where there is none or its data is missing. */
export function diagramIn(parts: StagedParts, owner: string, frame: LosslessNode): StoredDiagram | undefined {
  const [names] = walk(frame, 'relIds');
  const links = parts.relationships(owner);
  const part = (id: string | undefined, kind = '') => {
    const link = id === undefined ? undefined : links.find(each => each.id === id);
    const isIt = link && !link.external && link.type.endsWith(kind) && parts.has(link.target);
    return isIt ? parts.partName(link.target) : undefined;
  };
  const data = names && part(attribute(names, 'dm'));
  if (data === undefined) return undefined;
  return {
    parts,
    owner,
    data,
    layout: part(attribute(names, 'lo')),
    quickStyle: part(attribute(names, 'qs')),
    colors: part(attribute(names, 'cs')),
    drawing:
      part(attribute(walk(parts.read(data), 'dataModelExt')[0], 'relId'), '/diagramDrawing') ??
      pairedDrawing(parts, owner, data),
  };
}

/** Files whose data doesn't name the drawing pair the two by their numbers. */
function pairedDrawing(parts: StagedParts, owner: string, data: string): string | undefined {
  const drawings = parts
    .relationships(owner)
    .filter(({ type, target }) => type.endsWith('/diagramDrawing') && parts.has(target));
  const number = /(\d*)\.xml$/i.exec(data)?.[1];
  const found = drawings.find(({ target }) => target.toLowerCase().endsWith(`drawing${number}.xml`));
  const only = drawings.length === 1 ? drawings[0] : undefined;
  const target = (found ?? only)?.target;
  return target && parts.partName(target);
}

/** What a diagram is laid out from; nothing for one without a definition. */
export function diagramParts(diagram: StoredDiagram): DiagramParts | undefined {
  const root = (part: string | undefined) =>
    part === undefined ? undefined : parseXmlText(serialize(diagram.parts.read(part)));
  const [data, layout] = [root(diagram.data), root(diagram.layout)];
  if (!data || !layout) return undefined;
  const theme = themeOf(diagram);
  return {
    data,
    layout,
    quickStyle: root(diagram.quickStyle),
    colors: root(diagram.colors),
    theme: theme?.colors,
    widthOf: widthsIn(theme?.fonts.minor.latin),
  };
}

function themeOf({ parts, owner }: StoredDiagram): ThemeScheme | undefined {
  const layout = parts.related(owner, 'slideLayout');
  const holder = layout ? parts.related(layout, 'slideMaster') : parts.related('', 'officeDocument');
  const theme = holder && parts.related(holder, 'theme');
  if (!theme || !parts.has(theme)) return undefined;
  return readThemeScheme(parseXmlText(serialize(parts.read(theme))));
}

/** Has a diagram fill its frame, which got another size. */
export function refitDiagram(diagram: StoredDiagram | undefined, before: FrameSize, after: FrameSize): void {
  if (!diagram?.drawing) return;
  const isSame = Math.round(before.width) === Math.round(after.width);
  if (isSame && Math.round(before.height) === Math.round(after.height)) return;
  refitDrawing(first(diagram.parts.write(diagram.drawing))!, diagramParts(diagram), before, after);
}

/** Fits the texts of a diagram anew, all together, where its theme had another font before. */
export function refitTexts(diagram: StoredDiagram, fontBefore: string | undefined, frame: FrameSize): void {
  const parts = diagramParts(diagram);
  if (!diagram.drawing || !parts || fontBefore === themeOf(diagram)?.fonts.minor.latin) return;
  const before = { ...parts, widthOf: widthsIn(fontBefore) };
  resizeTexts(first(diagram.parts.write(diagram.drawing))!, before, parts, frame);
}
