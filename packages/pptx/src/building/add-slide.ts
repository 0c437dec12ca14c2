// Adds slides to a deck.
import { escapeXml } from '#core/xml/entities.ts';
import { ensureContentTypeOverride } from '#pptx/stored/links/edit-content-types.ts';
import { nextRelatedPartPath } from '#pptx/stored/links/edit-relationships.ts';
import { readAttributes } from '#pptx/stored/markup/attributes.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { elementsNamed } from './find-elements.ts';
import { addLink } from './package-links.ts';
import type { PptxBuilder } from './pptx-builder.ts';
import { nextSlideId, slideEntries, slideEntryXml, withSlideOrder } from './slide-list.ts';

const namespaces =
  'xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships" xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main"';
const slideType = 'application/vnd.openxmlformats-officedocument.presentationml.slide+xml';
const treeHeader =
  '<p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/><a:chOff x="0" y="0"/><a:chExt cx="0" cy="0"/></a:xfrm></p:grpSpPr>';

/** Dates, footers and slide numbers appear only when somebody asks for them. */
const onRequest = new Set(['dt', 'ftr', 'sldNum', 'hdr']);

export interface NewSlideOptions {
  /** Leaves the layout's placeholders out. */
  readonly blank?: boolean;
  /** The text of each placeholder, by its type (`title`, `body` …). */
  readonly texts?: Readonly<Record<string, string>>;
  /** Its number in the presentation's list; fails when it is taken. */
  readonly slideId?: number;
}

/** Adds a slide on a layout at the end of the deck, and gives its part. */
export function addSlideFromLayoutPath(
  builder: PptxBuilder,
  layoutPath: string,
  { blank = false, texts = {}, slideId }: NewSlideOptions = {},
): string {
  const layout = builder.getPartXml(layoutPath);
  if (layout === undefined) throw new Error(`Slide layout ${layoutPath} was not found`);
  const shapes = blank ? '' : placeholderShapes(rootElement(layout), texts).join('');
  const path = nextRelatedPartPath(builder.parts, '/ppt/slides/slide0.xml');
  builder.setPartXml(
    path,
    `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<p:sld ${namespaces}><p:cSld><p:spTree>${treeHeader}${shapes}</p:spTree></p:cSld><p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr></p:sld>`,
  );
  addLink(builder.parts, path, 'slideLayout', layoutPath);
  registerSlidePart(builder, path, slideId);
  return path;
}

/** As `addSlideFromLayoutPath`, on a layout of the first master, counted from 0. */
export function addSlide(builder: PptxBuilder, layoutIndex = 0, options: NewSlideOptions = {}): string {
  const layouts = builder.getLayoutPartPaths();
  if (layouts.length === 0) throw new Error('No layouts found in presentation');
  const layout = layouts[layoutIndex];
  if (layout === undefined)
    throw new Error(`Layout index ${layoutIndex} out of range (0-${layouts.length - 1})`);
  return addSlideFromLayoutPath(builder, layout, options);
}

/** As `addSlideFromLayoutPath`, on the layout with a registration id, which a master's id makes unambiguous. */
export function addSlideFromLayoutId(
  builder: PptxBuilder,
  layoutId: string,
  slideMasterId?: string,
  options: NewSlideOptions = {},
): string {
  const found = builder
    .getSlideMasterCatalog()
    .filter(master => slideMasterId === undefined || master.id === slideMasterId)
    .flatMap(master => master.layouts.filter(layout => layout.id === layoutId));
  if (found.length > 1) throw new Error(`Slide layout ${layoutId} is ambiguous; include slideMasterId`);
  if (found.length === 0) {
    const under = slideMasterId === undefined ? '' : ` under slide master ${slideMasterId}`;
    throw new Error(`Slide layout ${layoutId} was not found${under}`);
  }
  return addSlideFromLayoutPath(builder, found[0]!.partPath, options);
}

/** Makes a part the last slide of the deck, and gives its slide id. */
export function registerSlidePart(builder: PptxBuilder, path: string, slideId?: number): number {
  ensureContentTypeOverride(builder.parts, path, slideType);
  const relationshipId = addLink(builder.parts, builder.presentationPartPath, 'slide', path);
  const presentation = builder.getPresentationXml();
  const entries = slideEntries(presentation);
  if (entries.some(entry => entry.id === slideId)) throw new Error(`Slide id ${slideId} is taken`);
  const id = slideId ?? nextSlideId(entries);
  const entry = { id, relationshipId, xml: slideEntryXml(presentation, id, relationshipId) };
  builder.setPresentationXml(withSlideOrder(presentation, [...entries, entry]));
  return id;
}

/** A placeholder of its own for each of the layout's, taking place and look from there. */
function placeholderShapes(layout: NativeElement, texts: Readonly<Record<string, string>>): string[] {
  const placeholders = elementsNamed(layout, 'sp').flatMap(shape => {
    const [holder] = elementsNamed(shape, 'ph');
    const name = readAttributes(elementsNamed(shape, 'cNvPr')[0]?.xml ?? '').name ?? '';
    return holder === undefined ? [] : [{ holder: readAttributes(holder.xml), name }];
  });
  return placeholders
    .filter(({ holder }) => !onRequest.has(holder.type ?? ''))
    .map(({ holder, name }, index) => {
      const kept = ['type', 'orient', 'sz', 'idx'].filter(key => holder[key] !== undefined);
      const attributes = kept.map(key => ` ${key}="${escapeXml(holder[key]!)}"`).join('');
      const text = texts[holder.type ?? 'obj'];
      const paragraph = text ? `<a:p><a:r><a:rPr/><a:t>${escapeXml(text)}</a:t></a:r></a:p>` : '<a:p/>';
      return `<p:sp><p:nvSpPr><p:cNvPr id="${index + 2}" name="${escapeXml(name)}"/><p:cNvSpPr><a:spLocks noGrp="1"/></p:cNvSpPr><p:nvPr><p:ph${attributes}/></p:nvPr></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:lstStyle/>${paragraph}</p:txBody></p:sp>`;
    });
}
