// The sections that divide a deck's slides.
import { newGuid } from '#core/bytes/new-guid.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { elementsNamed } from '#pptx/building/find-elements.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { slideEntries } from '#pptx/building/slide-list.ts';
import { childIn } from '#pptx/stored/markup/vocabularies.ts';
import { nativePresentationRoot } from '#pptx/stored/shape-index/slide-root.ts';
import { withRootChild } from './root-children.ts';

/** A section; together they cover the slides in their order. */
export interface Section {
  /** Missing for a new one. */
  readonly id?: string;
  readonly name: string;
  /**
   * Only the count is kept; a section begins at the sum of the counts before it.
   */
  readonly slideCount: number;
}

const uri = '{521415D9-36F7-43E2-AB2F-B90AF26B5E84}';
const namespace = 'http://schemas.microsoft.com/office/powerpoint/2010/main';

const defaultName = 'Default Section';

/** The list with a new section that begins at a slide. */
export function addSection(
  list: readonly Section[],
  slideCount: number,
  beforeSlideIndex: number,
  name: string,
): Section[] {
  // `Math.max` lets index 0 through for a deck without slides.
  if (beforeSlideIndex < 0 || beforeSlideIndex >= Math.max(slideCount, 1)) {
    throw new Error(`Cannot add a section before slide ${beforeSlideIndex}`);
  }
  // The first sections have to cover the whole deck, so slides before the new one get a default
  // section: with 5 slides and index 2, the default gets 2 and the new one 3.
  if (list.length === 0) {
    const rest = { name, slideCount: slideCount - beforeSlideIndex };
    return beforeSlideIndex === 0 ? [rest] : [{ name: defaultName, slideCount: beforeSlideIndex }, rest];
  }
  let start = 0;
  for (const [position, section] of list.entries()) {
    // Slides of this section that stay before the cut. With counts 3 and 4 and index 5, the second
    // section keeps 2, and the result is 3, 2, 2. At a section's first slide it is 0: the old
    // section stays, empty, before the new one.
    const kept = beforeSlideIndex - start;
    if (kept >= 0 && kept < section.slideCount) {
      const split = [
        { ...section, slideCount: kept },
        { name, slideCount: section.slideCount - kept },
      ];
      return list.toSpliced(position, 1, ...split);
    }
    start += section.slideCount;
  }
  throw new Error(`Slide ${beforeSlideIndex} is outside every section`);
}

/** The list without a section; slides that stay join the one before it, or after the first. */
export function removeSection(list: readonly Section[], position: number, removedSlides: number): Section[] {
  const section = list[position];
  if (section === undefined) throw new Error(`Section ${position} does not exist`);
  if (removedSlides !== 0 && removedSlides !== section.slideCount) {
    throw new Error(`Section ${position} has ${section.slideCount} slides, not ${removedSlides}`);
  }
  const staying = section.slideCount - removedSlides;
  const left = list.toSpliced(position, 1);
  // After the removal, `position - 1` is the section before; for position 0 the index is 0, the
  // section that was second.
  const heir = left[Math.max(position - 1, 0)];
  // Has to come before the check for an heir, so that the only section can go together with its
  // slides.
  if (staying === 0) return left;
  if (heir === undefined) throw new Error('The slides of the only section need a section to join');
  return left.with(Math.max(position - 1, 0), { ...heir, slideCount: heir.slideCount + staying });
}

/** Divides the deck anew; an empty list has it undivided. Slides that no count covers join the last section. */
export function applyDeckSections(builder: PptxBuilder, sections: readonly Section[]): void {
  const presentation = builder.getPresentationXml();
  const shown = new Set(
    builder
      .getSlides()
      .filter(each => builder.parts.has(each.path))
      .map(each => each.id),
  );
  const ids = slideEntries(presentation).map(entry => entry.id);
  // Shared by all sections: each goes on at the slide where the one before it stopped.
  let next = 0;
  const written = sections.map(({ id, name, slideCount }, index) => {
    const isLast = index === sections.length - 1;
    const members: number[] = [];
    // Entries whose slide is missing count for nobody, and stay with the slide before them.
    for (let count = 0; next < ids.length; next++) {
      // `count` rises only for slides whose part exists. The break comes before `next` moves, so
      // the slide that is one too many opens the following section: with a count of 2 and entries
      // A, B, a missing X and C, the section gets A, B and X.
      if (shown.has(ids[next]!) && count++ === slideCount && !isLast) break;
      members.push(ids[next]!);
    }
    const entries = members.map(each => `<p14:sldId id="${each}"/>`).join('');
    const guid = id || newGuid();
    const list = entries === '' ? '<p14:sldIdLst/>' : `<p14:sldIdLst>${entries}</p14:sldIdLst>`;
    return `<p14:section name="${escapeXml(name)}" id="${escapeXml(guid)}">${list}</p14:section>`;
  });
  const extension =
    written.length === 0
      ? ''
      : `<p:ext uri="${uri}"><p14:sectionLst xmlns:p14="${namespace}">${written.join('')}</p14:sectionLst></p:ext>`;
  builder.setPresentationXml(withExtension(presentation, extension));
}

function withExtension(presentation: string, extension: string): string {
  const list = childIn(nativePresentationRoot(presentation), 'p', 'extLst');
  // An earlier section list is left out here, so the new one replaces it and other extensions
  // stay.
  const others = (list?.children ?? []).filter(each => elementsNamed(each, 'sectionLst').length === 0);
  const content = extension + others.map(each => each.xml).join('');
  return withRootChild(presentation, 'extLst', content && `<p:extLst>${content}</p:extLst>`);
}
