// Shows that play some of a deck's slides.
import { escapeXml } from '#core/xml/entities.ts';
import { elementsNamed } from '#pptx/building/find-elements.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { relationshipIdOf, slideEntries } from '#pptx/building/slide-list.ts';
import { readAttributes } from '#pptx/stored/markup/attributes.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';
import { withRootChild } from './root-children.ts';

export interface CustomShow {
  /** Decimal; missing for a new show. */
  readonly id?: string;
  readonly name: string;
  /**
   * Counted from 0, in the order of play; a slide may come more than once.
   */
  readonly slideIndexes: readonly number[];
}

/** The shows of a presentation part. */
export function readCustomShows(presentation: string): CustomShow[] {
  // The place of a relationship id in this list is the index of its slide. With rId2, rId3 and
  // rId4, a show of rId4 and rId2 reads as 2, 0.
  const slides = slideEntries(presentation).map(entry => entry.relationshipId);
  return elementsNamed(rootElement(presentation), 'custShow').flatMap(show => {
    const { id = '', name = '' } = readAttributes(show.xml);
    if (!/^\d+$/.test(id)) return [];
    // indexOf gives -1 for a slide the deck doesn't list, and the filter below drops it.
    const indexes = elementsNamed(show, 'sld').map(entry => slides.indexOf(relationshipIdOf(entry)));
    return [{ id, name, slideIndexes: indexes.filter(index => index >= 0) }];
  });
}

const relationships = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

/** Replaces all shows. One that the slide show was set to and that is gone gives way to all slides. */
export function applyCustomShows(builder: PptxBuilder, shows: readonly CustomShow[]): void {
  const presentation = builder.getPresentationXml();
  const slides = slideEntries(presentation).map(entry => entry.relationshipId);
  // Ids are settled against the shows stored now, so this must come before the new list is
  // written.
  const ids = chosenIds(shows, readCustomShows(presentation));
  const written = shows.map(({ name, slideIndexes }, index) => {
    // An index past the last slide is skipped, since there is no relationship to name.
    const entries = slideIndexes
      .filter(slide => slides[slide] !== undefined)
      .map(slide => `<p:sld xmlns:r="${relationships}" r:id="${escapeXml(slides[slide]!)}"/>`);
    return `<p:custShow name="${escapeXml(name)}" id="${ids[index]}"><p:sldLst>${entries.join('')}</p:sldLst></p:custShow>`;
  });
  // Without shows the element is left out altogether instead of written empty.
  const list = written.length === 0 ? '' : `<p:custShowLst>${written.join('')}</p:custShowLst>`;
  builder.setPresentationXml(withRootChild(presentation, 'custShowLst', list));
  playAllWithout(builder, new Set(ids));
}

/** Known shows keep their ids, by which links and settings name them. */
function chosenIds(shows: readonly CustomShow[], existing: readonly CustomShow[]): string[] {
  const known = new Set(existing.map(show => show.id));
  const used = new Set<string>();
  const ids = shows.map(({ id }) => {
    // The first show to claim a known id gets it; a second claim, or an id the deck doesn't know,
    // is treated as a new show.
    const keeps = id !== undefined && known.has(id) && !used.has(id);
    if (keeps) used.add(id);
    return keeps ? id : undefined;
  });
  // Runs after all kept ids are in the set, so a new show can't take one that a later show keeps.
  // If 3 and 0 are kept, two new shows get 1 and 2.
  let next = 0;
  return ids.map(id => {
    if (id !== undefined) return id;
    while (used.has(String(next))) next++;
    used.add(String(next));
    return String(next);
  });
}

function playAllWithout(builder: PptxBuilder, ids: ReadonlySet<string>): void {
  const path = linkedPart(builder.parts, builder.presentationPartPath, 'presProps');
  const text = path && builder.getPartXml(path);
  // A quick look at the text spares parsing when no custom show is set.
  if (!path || !text?.includes('custShow')) return;
  const chosen = elementsNamed(rootElement(text), 'custShow')[0];
  // A setting without an id matches no show and is replaced too.
  if (chosen === undefined || ids.has(readAttributes(chosen.xml).id ?? '')) return;
  // Built from the stored name, so the prefix stays: p:custShow becomes p:sldAll.
  const all = `<${chosen.name.replace('custShow', 'sldAll')}/>`;
  builder.setPartXml(path, text.slice(0, chosen.start) + all + text.slice(chosen.end));
}
