// One page after another: what a page holds follows from the place where the one before it ended.
import { floatingItems } from '#docx/layout/floats/floating-items.ts';
import { overlayExclusions } from '#docx/layout/headers/overlay-floats.ts';
import { noteSettings, withPageLabels } from '#docx/layout/notes/page-labels.ts';
import type { LaidPage, PlacedItem, PlacedLine } from '#docx/layout/page.ts';
import type { WordSection } from '#docx/model/section.ts';
import { type FilledPage, fillPage } from './fill-page.ts';
import type { PageStart } from './flow-place.ts';
import type { LayoutJob, Reach } from './layout-job.ts';
import { type PageBox, pageBox } from './page-box.ts';
import { columnSeparators, isNumberedLine, lineNumbers, pageBorders } from './page-decorations.ts';
import type { PageEnd, PageFlow } from './page-flow.ts';
import { objectsAlong, verticallyAligned } from './vertical-alignment.ts';
import { isVertical, sidewaysBox, uprightItems } from './vertical-text.ts';

/**
 * The document's beginning counts as a set break, so its first paragraph keeps the space above it.
 * A `pageNumberStart` of 0 stands; only a missing one becomes 1.
 */
export const firstPage = (job: LayoutJob): PageStart => ({
  place: { block: 0 },
  number: job.sections[0]!.pageNumberStart ?? 1,
  isFirstOfSection: true,
  isSetBreak: true,
  line: 1,
  notes: [],
});

export interface LaidFrom {
  readonly start: PageStart;
  /** The body alone; header and footer are added when the page is shown. */
  readonly page: LaidPage;
  /** Nothing on the document's last page. */
  readonly next?: PageStart;
  /** The index of the section that the page began with. */
  readonly section: number;
  /**
   * Covers every try that `fillPage` made, not just the blocks that ended up on the page.
   */
  readonly reach: Reach;
}

export function layoutPage(job: LayoutJob, start: PageStart): LaidFrom {
  // `blockAt` only moves the reach forward, so without this reset a page laid again would report
  // how far a later page had looked.
  job.beginReach(start.place.block);
  const at = job.sectionIndexOf(start.place.block);
  const section = job.sections[at]!;
  const { number, isFirstOfSection } = start;
  // `lines` is shared by all pages of the job, so the grid must be set before `pageBox` and
  // `fillPage` ask for lines.
  job.lines.grid = section.grid;
  const turn = { section, number, isFirstOfSection };
  const upright = pageBox(job.doc, turn, job.stories);
  // Vertical text is laid in a sideways box and turned back by `uprightItems`; `box === upright`
  // tells the two cases apart from here on.
  const box = isVertical(section) ? sidewaysBox(upright) : upright;
  // Text that runs down the page isn't led around objects.
  const overlays = box === upright ? overlayExclusions(job, turn, upright) : [];
  const filled = fillPage(job, start, box, section, overlays);
  const { end, notes } = filled;
  const laid = pageItems(job, start, filled, box, section);
  const { width, height } = upright.page;
  const items = box === upright ? laid.items : uprightItems(upright, laid.items);
  const body: LaidPage = { width, height, section, isFirstOfSection, number, items };
  const { behind, front } = floatingItems(body, {
    objects: job.objects,
    stack: job.stories.stack,
    page: upright.page,
    columns: section.columns?.count ?? 1,
    evenPage: number % 2 === 0,
    placed: laid.objects,
  });
  const borders = pageBorders(section, upright.page, isFirstOfSection);
  const under = section.pageBorders?.behind;
  const hasMore = borders.length + behind.length + front.length > 0;
  // Listed from back to front: borders come first or last, depending on whether the section puts
  // them behind the text.
  const all = [...(under ? borders : []), ...behind, ...items, ...front, ...(under ? [] : borders)];
  const page = hasMore ? { ...body, items: all } : body;
  // Read only after all layout is done. The job replaces its reach instead of changing it, so
  // later pages leave this one as it is.
  const { reach } = job;
  // Footnotes still carried ask for another page even when no block is left.
  const isOver = end.place.block >= job.blocks.length && notes.carried.length === 0;
  if (isOver) return { start, page, reach, section: at };
  const next = { ...followingPage(job, start, end), notes: notes.carried, line: laid.nextLine };
  return { start, page, reach, section: at, next };
}

/** The page's text with its notes and what stands between them. */
function pageItems(
  job: LayoutJob,
  start: PageStart,
  { flow, notes, end, notice }: FilledPage,
  box: PageBox,
  section: WordSection,
) {
  const { position } = noteSettings(job.doc, 'footnote', section);
  // Beneath the text, notes start at the flow's end but never so low that they overrun the box:
  // with a bottom of 700 and a height of 100, a flow ending at 300 puts them at 300, one ending at
  // 650 at 600.
  const below = notes.items(height =>
    position === 'beneathText' ? Math.min(flow.end, box.bottom - height) : box.bottom - height,
  );
  // How far down text may go at an item's x: to the top of the notes in its column, or to the
  // box's bottom, less what the endnote notice takes up.
  const bottom = ({ x }: PlacedItem) => {
    const note = below.find(each => x >= each.x - 1 && x < each.x + each.width);
    return (note?.y ?? box.bottom) - (notice.length > 0 ? box.bottom - notice[0]!.y : 0);
  };
  const { items, starts, regions } = flow;
  const isFull = !end.isSetBreak && regions.length === 1;
  const text = verticallyAligned({ items, starts, bottom, isFull }, section);
  const numbered = numberedLines(job, flow, text, start);
  const labelled = withPageLabels(text, notes.labels, job.lines.measure);
  return {
    items: [...regions.flatMap(columnSeparators), ...labelled, ...numbered.items, ...below, ...notice],
    objects: objectsAlong(flow.objects.places, items, text),
    nextLine: numbered.next,
  };
}

/**
 * `shown` must match `items` index by index: regions are compared with where lines stood before
 * vertical alignment, while numbers go beside where they stand after it.
 */
function numberedLines(
  job: LayoutJob,
  { regions, items }: PageFlow,
  shown: readonly PlacedItem[],
  { line, isFirstOfSection }: PageStart,
): { readonly items: readonly PlacedItem[]; readonly next: number } {
  const found: PlacedItem[] = [];
  let next = line;
  let isFirst = true;
  for (const { section, top, bottom } of regions) {
    const numbers = section.lineNumbers;
    if (!numbers) continue;
    // With any other restart the count runs on from the page before. `newSection` also applies to
    // a section that begins further down the page.
    const isAnew =
      (numbers.restart === 'newPage' && isFirst) ||
      (numbers.restart === 'newSection' && (isFirstOfSection || regions[0]!.section !== section));
    if (isAnew) next = numbers.start;
    isFirst = false;
    const lines = items.flatMap((item, at) =>
      isNumberedLine(item) && item.y >= top - 0.01 && item.y < bottom ? [shown[at] as PlacedLine] : [],
    );
    found.push(
      ...lineNumbers(lines, numbers, Boolean(section.bidi), next, job.doc.defaultFont, job.lines.measure),
    );
    // Lines whose number isn't shown count too: five lines from 38, numbered by fives, show only
    // 40, and the next line is 43.
    next += lines.length;
  }
  return { items: found, next };
}

function followingPage(
  job: LayoutJob,
  { number }: PageStart,
  end: PageEnd,
): Omit<PageStart, 'notes' | 'line'> {
  const section = job.sections[job.sectionIndexOf(end.place.block)]!;
  // A place inside the section's first block means that the section began earlier and only goes on
  // here.
  const isFirstOfSection = end.place.block === section.startBlock && !end.place.text && !end.place.table;
  const counted = (isFirstOfSection ? section.pageNumberStart : undefined) ?? number + 1;
  const side = isFirstOfSection ? section.breakType : '';
  // Only the number skips ahead, and no page is put in between: after page 3, a section that
  // starts on an odd page gets 5 instead of 4. A set `pageNumberStart` on the wrong side is raised
  // as well.
  const isWrongSide = (side === 'oddPage' && counted % 2 === 0) || (side === 'evenPage' && counted % 2 === 1);
  return { ...end, number: isWrongSide ? counted + 1 : counted, isFirstOfSection };
}
