// A theme file of a presentation's design: the master of one slide with its layouts, theme and pictures, and none of
// the slides, notes and comments.
import type { FileContent } from '#core/zip/pieced-file.ts';
import { childNamed, removalOf } from '#pptx/building/find-elements.ts';
import { linkedPart, linksOf, removeLinks } from '#pptx/building/package-links.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { removeSlides } from '#pptx/building/remove-slides.ts';
import { masterOfSlide } from '#pptx/edit/masters/master-list.ts';
import { removeMaster } from '#pptx/edit/masters/unused-masters.ts';
import { dropStatistics } from '#pptx/properties/deck-statistics.ts';
import { ensureContentTypeOverride } from '#pptx/stored/links/edit-content-types.ts';
import { addRelationship } from '#pptx/stored/links/edit-relationships.ts';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { setPartXml } from '#pptx/stored/package/part-map.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { pruneUnreferencedParts, releasePart } from '#pptx/stored/unused-parts/prune.ts';
import { dropThumbnails } from './thumbnails.ts';

/** The design of the slide at that place; of the first master where there is no such slide, and nothing without one. */
export function designCopy(presentation: FileContent, slide: number): Uint8Array | undefined {
  const parts = new LazyPartMap(presentation);
  const builder = new PptxBuilder(parts);
  // Slides and masters are listed before anything is removed, since the choice of the master and
  // the removals below depend on these lists.
  const slides = builder.getSlidePartPaths();
  const masters = builder.getSlideMasterCatalog().map(master => master.partPath);
  // `slide` counts from 0. A place outside the list, negative ones included, leads to the first
  // master.
  const master = slides[slide] === undefined ? masters[0] : masterOfSlide(builder, slides[slide]);
  const theme = master && linkedPart(parts, master, 'theme');
  // Decided before the first change: without a master or its theme there is no design to write.
  if (!master || !theme) return undefined;
  // The slides go before the masters, so that no slide still depends on a layout of a master that
  // is removed next.
  removeSlides(builder, slides);
  for (const other of masters) if (other !== master) removeMaster(builder, other);
  dropNotesAndComments(builder);
  dropThumbnails(parts);
  dropStatistics(builder);
  nameTheme(builder, theme);
  // Comes after the removals, which leave parts without references, and after `nameTheme`, whose
  // links tie the new manager to the package. Pruned earlier, parts that lose their last link
  // later would remain.
  pruneUnreferencedParts(parts);
  return writePackage(parts);
}

/**
 * Relationship kinds, not part names. Lists of comment authors come in two kinds, one for older
 * and one for newer comments.
 */
const kindsLeftOut = new Set(['notesMaster', 'handoutMaster', 'commentAuthors', 'authors']);

function dropNotesAndComments(builder: PptxBuilder): void {
  const { parts, presentationPartPath } = builder;
  const text = builder.getPresentationXml();
  // These entries name the masters by relationship id, so they have to go along with the
  // relationships removed below. A list that isn't there adds nothing.
  const lists = ['notesMasterIdLst', 'handoutMasterIdLst'].flatMap(
    name => childNamed(rootElement(text), name) ?? [],
  );
  // Both ranges refer to the same `text` and are cut in one call; cutting one first would shift
  // the position of the other.
  builder.setPresentationXml(spliced(text, lists.map(removalOf)));
  // Collected before the links are removed, because their targets are still needed for releasing
  // the parts. External links have no part in the package to release.
  const links = linksOf(parts, presentationPartPath).filter(
    ({ kind, external }) => kindsLeftOut.has(kind) && !external,
  );
  removeLinks(parts, presentationPartPath, new Set(links.map(link => link.id)));
  for (const { target } of links) releasePart(parts, target);
}

/** By this part, programs know a theme file from a presentation. */
function nameTheme({ parts, presentationPartPath }: PptxBuilder, theme: string): void {
  const manager = '/theme/theme/themeManager.xml';
  // Takes out only the package's link to the presentation; its other links stay. The manager then
  // stands in between: the package leads to the manager, and the manager to the theme and the
  // presentation.
  const main = linksOf(parts, '/').filter(link => link.target === presentationPartPath);
  removeLinks(parts, '/', new Set(main.map(link => link.id)));
  setPartXml(
    parts,
    manager,
    '<?xml version="1.0" encoding="UTF-8" standalone="yes"?><a:themeManager xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"/>',
  );
  // A new part needs its content type declared, or programs can't tell what it contains.
  ensureContentTypeOverride(parts, manager, 'application/vnd.openxmlformats-officedocument.themeManager+xml');
  addRelationship(parts, '/', RELATIONSHIP_TYPE.officeDocument, manager);
  addRelationship(parts, manager, RELATIONSHIP_TYPE.theme, theme);
  // Keeps the presentation reachable, and through it the master and layouts, now that the package
  // no longer links to it directly.
  addRelationship(parts, manager, RELATIONSHIP_TYPE.officeDocument, presentationPartPath);
}
