// Adds slides to a deck.
import { ensureContentTypeOverride } from '#pptx/stored/links/edit-content-types.ts';
import { nextRelatedPartPath } from '#pptx/stored/links/edit-relationships.ts';
import { addLink } from './package-links.ts';
import type { PptxBuilder } from './pptx-builder.ts';
import { nextSlideId, slideEntries, slideEntryXml, withSlideOrder } from './slide-list.ts';

const namespaces =
  'xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships" xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main"';
const slideType = 'application/vnd.openxmlformats-officedocument.presentationml.slide+xml';
/**
 * What the shape tree says about itself as a group, which has to stand before any shape. The tree
 * takes id 1, so shapes need other ids.
 */
const treeHeader =
  '<p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/><a:chOff x="0" y="0"/><a:chExt cx="0" cy="0"/></a:xfrm></p:grpSpPr>';

/** Adds an empty slide on a layout at the end of the deck, and gives its part; `slideId` must be free. */
export function addSlide(builder: PptxBuilder, layoutPath: string, slideId?: number): string {
  // Checked before anything is written, so that an unknown layout leaves the deck as it was.
  if (builder.getPartXml(layoutPath) === undefined)
    throw new Error(`Slide layout ${layoutPath} was not found`);
  // The path given is a pattern for the name: a deck with slide1.xml to slide4.xml gets
  // slide5.xml.
  const path = nextRelatedPartPath(builder.parts, '/ppt/slides/slide0.xml');
  builder.setPartXml(
    path,
    `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<p:sld ${namespaces}><p:cSld><p:spTree>${treeHeader}</p:spTree></p:cSld><p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr></p:sld>`,
  );
  addLink(builder.parts, path, 'slideLayout', layoutPath);
  registerSlidePart(builder, path, slideId);
  return path;
}

/** Makes a part the last slide of the deck, and gives its slide id. */
export function registerSlidePart(builder: PptxBuilder, path: string, slideId?: number): number {
  ensureContentTypeOverride(builder.parts, path, slideType);
  // The link comes first because the entry in the slide list names the slide by its relationship
  // id.
  const relationshipId = addLink(builder.parts, builder.presentationPartPath, 'slide', path);
  const presentation = builder.getPresentationXml();
  const entries = slideEntries(presentation);
  // Without a given id this matches nothing, and nextSlideId chooses one from the entries.
  if (entries.some(entry => entry.id === slideId)) throw new Error(`Slide id ${slideId} is taken`);
  const id = slideId ?? nextSlideId(entries);
  const entry = { id, relationshipId, xml: slideEntryXml(presentation, id, relationshipId) };
  // The new entry goes last; duplicateSlide relies on this part being registered before it moves
  // the copy to its place.
  builder.setPresentationXml(withSlideOrder(presentation, [...entries, entry]));
  return id;
}
