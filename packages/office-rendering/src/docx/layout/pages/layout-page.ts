// One page after another: what a page holds follows from the place where the one before it ended.
import type { Exclusion } from '#docx/layout/floats/exclusions.ts';
import { floatingItems } from '#docx/layout/floats/floating-items.ts';
import { overlayExclusions } from '#docx/layout/headers/overlay-floats.ts';
import { pageNumbers, withPageLabels } from '#docx/layout/notes/page-labels.ts';
import { type NoteSource, PageNotes } from '#docx/layout/notes/page-notes.ts';
import { continuationNotice, separatorOf } from '#docx/layout/notes/separators.ts';
import { type LaidPage, moved, type PlacedItem } from '#docx/layout/page.ts';
import type { WordSection } from '#docx/model/section.ts';
import type { PageStart } from './flow-place.ts';
import type { LayoutJob } from './layout-job.ts';
import { type PageBox, pageBox } from './page-box.ts';
import { columnSeparators, isNumberedLine, lineNumbers, pageBorders } from './page-decorations.ts';
import { type PageEnd, PageFlow } from './page-flow.ts';
import { isVertical, sidewaysBox, uprightItems } from './vertical-text.ts';

/**
 * Nothing has been laid out yet, so the number is the first section's own start or else 1.
 * `isSetBreak` is true here, which lets the first paragraph keep its space above, as it would
 * behind a break that was set.
 */
export const firstPage = (job: LayoutJob): PageStart => ({
  place: { block: 0 },
  number: job.sections[0]!.pageNumberStart ?? 1,
  isFirstOfSection: true,
  isSetBreak: true,
  line: 1,
  notes: [],
});

/**
 * A page together with the state it was laid out from and the state it leaves. The `next` of one
 * page is the `start` of the following one; this chain is what lets old pages be taken up again
 * behind an edit.
 */
export interface LaidFrom {
  readonly start: PageStart;
  /** The body alone; header and footer are added when the page is shown. */
  readonly page: LaidPage;
  /** Nothing on the document's last page. */
  readonly next?: PageStart;
  /** The index of the section that the page began with. */
  readonly section: number;
  /** The last block that had a say in what the page holds, and the last row of it that had, where it is a table. */
  readonly reach: number;
  readonly reachRow: number;
}

/** How often a page is filled again around objects whose anchor stands below text that they reach. */
const MOST_TRIES = 4;

/**
 * Lays out one page from `start` alone, so the same start in the same job gives the same page. The
 * body is filled first. Line numbers, notes, floating objects and borders come afterwards, as they
 * depend on where the text has ended up. The reach is begun once, before the tries, and read from
 * the job when the page is done.
 */
export function layoutPage(job: LayoutJob, start: PageStart): LaidFrom {
  job.beginReach(start.place.block);
  const at = job.sectionIndexOf(start.place.block);
  const section = job.sections[at]!;
  const { number, isFirstOfSection, isSetBreak } = start;
  // The grid is state of the job's shared lines, so it must be set before any line of this page is
  // asked for.
  job.lines.grid = section.grid;
  const turn = { section, number, isFirstOfSection };
  const upright = pageBox(job.doc, turn, job.stories);
  // Vertical text is filled as if the paper lay on its side. From here on `box === upright` is the
  // test for text that runs across the page as usual.
  const box = isVertical(section) ? sidewaysBox(upright) : upright;
  const evenPage = number % 2 === 0;
  // Text that runs down the page isn't led around objects.
  const overlays = box === upright ? overlayExclusions(job, turn, upright) : [];
  // Keyed by the object itself, so that what a later try finds out about an object replaces what
  // was assumed before.
  const seeds = new Map<object, Exclusion>(overlays.map(each => [each.of, each]));
  // Each try begins with new notes and a new flow, because filling changes both. Only the seeds go
  // over from one try to the next.
  for (let tries = 1; ; tries++) {
    const notes = pageNotes(job, start, box, section);
    const flow = new PageFlow(job, {
      box,
      notes,
      isSetBreak,
      evenPage,
      number,
      numberFormat: section.pageNumberFormat,
      seeds,
    });
    const end = flow.fill(start.place, at);
    // Tries one to three may start again with the objects that were found to reach text above
    // them. The fourth is taken as it is, so two objects that push each other about can't keep the
    // loop going.
    if (flow.reaching.size > 0 && tries < MOST_TRIES) {
      for (const [object, exclusion] of flow.reaching) seeds.set(object, exclusion);
      continue;
    }
    const numbered = numberedLines(job, flow, start);
    const text = withPageLabels(verticallyAligned(flow, box, section), notes.labels, job.lines.measure);
    // The notes can only be placed now: their height depends on which references came to stand on
    // the page.
    const notesBelow = placedNotes(notes, box, flow.end, section.footnotes?.position);
    const { width, height } = upright.page;
    const laid = [...flow.regions.flatMap(columnSeparators), ...text, ...numbered.items, ...notesBelow];
    // Columns, text, line numbers and notes were placed in the sideways box and are turned back
    // together, so that they keep their places relative to each other.
    const items = box === upright ? laid : uprightItems(upright, laid);
    const body: LaidPage = { width, height, section, isFirstOfSection, number, items };
    const { behind, front } = floatingItems(body, {
      objects: job.objects,
      stack: job.stories.stack,
      page: upright.page,
      columns: section.columns?.count ?? 1,
      evenPage,
      placed: flow.objects,
    });
    const borders = pageBorders(section, upright.page, isFirstOfSection);
    const around = borders.length + behind.length + front.length;
    const under = section.pageBorders?.behind;
    // The order of the items is from back to front: objects behind the text, the body, objects
    // before it, with the borders at one end or the other. Without any of these the body is the
    // page, and no copy is made.
    const page = around
      ? {
          ...body,
          items: [...(under ? borders : []), ...behind, ...items, ...front, ...(under ? [] : borders)],
        }
      : body;
    const { reach, reachRow } = job;
    // Notes that are still carried on need another page, even where no block is left to put on it.
    const isOver = end.place.block >= job.blocks.length && notes.carried.length === 0;
    if (isOver) return { start, page, reach, reachRow, section: at };
    const next = { ...followingPage(job, start, end), notes: notes.carried, line: numbered.next };
    return { start, page, reach, reachRow, section: at, next };
  }
}

/** Text that doesn't fill its page may stand in its middle or at its foot. */
function verticallyAligned(
  flow: PageFlow,
  { bottom }: PageBox,
  { verticalAlign }: WordSection,
): readonly PlacedItem[] {
  // With 40 points to spare, centred text moves down by 20 and text at the bottom by 40. Text that
  // reaches below the box has nothing to spare and stays where it is.
  const spare = bottom - flow.end;
  const share = verticalAlign === 'center' ? 0.5 : verticalAlign === 'bottom' ? 1 : 0;
  return share > 0 && spare > 0 ? moved(flow.items, 0, spare * share) : flow.items;
}

/**
 * Counts on from the page's first line number through its regions, and returns the number that the
 * next page begins with. Regions without line numbers leave the count as it is.
 */
function numberedLines(
  job: LayoutJob,
  { regions, items }: PageFlow,
  { line, isFirstOfSection }: PageStart,
): { readonly items: readonly PlacedItem[]; readonly next: number } {
  const found: PlacedItem[] = [];
  let next = line;
  for (const { section, top, bottom } of regions) {
    const numbers = section.lineNumbers;
    if (!numbers) continue;
    // Under 'newSection' the count begins again where the page opens the section, or where the
    // region belongs to another section than the page's first region. A section that merely goes
    // on from the page before keeps counting.
    const isAnew =
      numbers.restart === 'newPage' ||
      (numbers.restart === 'newSection' && (isFirstOfSection || regions[0]!.section !== section));
    if (isAnew) next = numbers.start;
    // The small allowance keeps a line whose position was rounded just above the region's top. A
    // line that begins at the bottom belongs to what stands below.
    const lines = items.filter(isNumberedLine).filter(({ y }) => y >= top - 0.01 && y < bottom);
    found.push(...lineNumbers(lines, numbers, next, job.doc.defaultFont, job.lines.measure));
    next += lines.length;
  }
  return { items: found, next };
}

function pageNotes(
  { doc, stories, footnotes }: LayoutJob,
  { notes }: PageStart,
  { page, top, bottom }: PageBox,
  section: WordSection,
): PageNotes {
  const width = page.width - page.left - page.right;
  const source: NoteSource = {
    notes: footnotes,
    stories,
    width,
    // Asked for as a function, since the separator differs between notes that begin here and notes
    // that go on from the page before.
    separator: isContinued => separatorOf(doc, 'footnote', isContinued, width, stories),
    ...(footnotes.size > 0 && {
      notice: continuationNotice(doc, width, stories),
      numbers: pageNumbers(doc, section),
    }),
  };
  // Notes may have the full height of the text area at most.
  return new PageNotes(source, notes, bottom - top);
}

/** At the foot of the page, or right below its text. */
function placedNotes(
  notes: PageNotes,
  { page, bottom }: PageBox,
  end: number,
  position?: string,
): PlacedItem[] {
  const items = notes.items();
  if (items.length === 0) return items;
  const { height } = notes;
  // With the bottom at 110 and notes 20 high, text that ends at 60 has them at 60, but text that
  // ends at 100 has them at 90: they never reach below the text area.
  const y = position === 'beneathText' ? Math.min(end, bottom - height) : bottom - height;
  return [{ kind: 'frame', x: page.left, y, width: page.width - page.left - page.right, height, items }];
}

function followingPage(
  job: LayoutJob,
  { number }: PageStart,
  end: PageEnd,
): Omit<PageStart, 'notes' | 'line'> {
  const section = job.sections[job.sectionIndexOf(end.place.block)]!;
  // A page that begins inside the section's first block, in the middle of its text or table, isn't
  // the first of the section.
  const isFirstOfSection = end.place.block === section.startBlock && !end.place.text && !end.place.table;
  const counted = (isFirstOfSection ? section.pageNumberStart : undefined) ?? number + 1;
  const side = isFirstOfSection ? section.breakType : '';
  // A section that must begin on an odd page and would get number 4 gets 5. Only the number is
  // skipped; no empty page is made for it here.
  const isWrongSide = (side === 'oddPage' && counted % 2 === 0) || (side === 'evenPage' && counted % 2 === 1);
  return { ...end, number: isWrongSide ? counted + 1 : counted, isFirstOfSection };
}
