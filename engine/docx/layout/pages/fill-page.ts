// Fills a page as often as it takes: what the text meets further down may need room further up.
import type { Exclusion } from '#docx/layout/floats/exclusions.ts';
import { labelledBlocks, pageNumbers } from '#docx/layout/notes/page-labels.ts';
import { PageNotes, type PageNotesSource } from '#docx/layout/notes/page-notes.ts';
import { continuationNotice, separatorOf } from '#docx/layout/notes/separators.ts';
import { moved, type PlacedItem } from '#docx/layout/page.ts';
import type { WordSection } from '#docx/model/section.ts';
import type { PageStart } from './flow-place.ts';
import type { LayoutJob } from './layout-job.ts';
import type { PageBox } from './page-box.ts';
import { type PageEnd, PageFlow } from './page-flow.ts';

export interface FilledPage {
  readonly flow: PageFlow;
  readonly notes: PageNotes;
  readonly end: PageEnd;
  /** Says below the text that endnotes go on overleaf. */
  readonly notice: readonly PlacedItem[];
}

/** A page that still isn't right after so many tries stays as it is. */
const MOST_TRIES = 6;

/** `overlays` are the objects of the header and footer that text keeps clear of. */
export function fillPage(
  job: LayoutJob,
  start: PageStart,
  box: PageBox,
  section: WordSection,
  overlays: readonly Exclusion[],
): FilledPage {
  const { doc, stories } = job;
  const { number, isSetBreak, place } = start;
  const { page } = box;
  const width = page.width - page.left - page.right;
  const heading = job.isEndnote(place.block) && separatorOf(doc, 'endnote', true, width, stories);
  const isOverlay = (object: object) => overlays.some(each => each.of === object);
  const seeds = new Map<object, Exclusion>(overlays.map(each => [each.of, each]));
  /** Objects for which the text above would make so much room that their own text goes to the next page: they go along. */
  const late = new Set<object>();
  let reserved = 0;
  let bottom = box.bottom;
  for (let tries = 1; ; tries++) {
    const notes = pageNotes(job, start, { ...box, bottom }, section, reserved);
    const flow = new PageFlow(job, {
      box: { ...box, bottom },
      notes,
      isSetBreak,
      evenPage: number % 2 === 0,
      seeds,
      late,
      ...(heading && { heading }),
    });
    const end = flow.fill(place, job.sectionIndexOf(place.block));
    notes.finish();
    const missing = notes.missing(flow.end, bottom);
    const notice = job.isEndnote(end.place.block)
      ? continuationNotice(doc, 'endnote', width, stories)
      : undefined;
    const hasRoom = !notice || bottom < box.bottom;
    const gone = [...seeds.keys()].filter(each => !isOverlay(each) && !flow.objects.hasMet(each));
    const isRight = flow.objects.reaching.length + gone.length === 0 && missing === 0 && hasRoom;
    if (isRight || tries === MOST_TRIES) {
      const below = notice ? moved(notice.items, page.left, box.bottom - notice.height) : [];
      return { flow, notes, end, notice: below };
    }
    for (const exclusion of flow.objects.reaching) seeds.set(exclusion.of, exclusion);
    for (const object of gone) {
      seeds.delete(object);
      late.add(object);
    }
    reserved = Math.max(reserved, missing);
    if (notice) bottom = box.bottom - notice.height;
  }
}

/** So many lines of text have room above the notes of earlier pages. */
const LEAST_LINES = 2.5;

function pageNotes(
  { doc, stories, footnotes, blocks }: LayoutJob,
  { notes, place }: PageStart,
  { page, top, bottom }: PageBox,
  section: WordSection,
  reserved: number,
): PageNotes {
  const { left, right, width } = page;
  const hasText = place.block < blocks.length;
  const source: PageNotesSource = {
    notes: footnotes,
    numbers: footnotes.size > 0 ? pageNumbers(doc, section) : undefined,
    page: { left, width: width - left - right },
    room: bottom - top - (hasText ? LEAST_LINES * doc.defaultFont.size : 0),
    reserved,
    stack: (key, label, inner, rest) => {
      const note = footnotes.get(key);
      const blocks = note && labelledBlocks(note, label);
      return blocks && stories.stack(rest ? blocks.slice(rest.block) : blocks, inner, rest?.from);
    },
    separator: (isContinued, inner) => separatorOf(doc, 'footnote', isContinued, inner, stories),
    notice: inner => continuationNotice(doc, 'footnote', inner, stories),
  };
  return new PageNotes(source, notes);
}
