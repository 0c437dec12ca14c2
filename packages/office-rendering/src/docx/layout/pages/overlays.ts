// The header and footer of a page as it shows them: with its own number, and the counts that are known at the end.

import { floatingItems } from '#docx/layout/floats/floating-items.ts';
import type { LaidPage, PlacedFrame, PlacedItem } from '#docx/layout/page.ts';
import type { StoryStack } from '#docx/layout/stories/story-stack.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { storyContent, type WordStory } from '#docx/model/section.ts';
import { resolvePageFieldRuns } from '#docx/read/fields/page-fields.ts';
import type { LayoutJob } from './layout-job.ts';
import { choosePart, turnedPage } from './page-box.ts';

/**
 * `ofSection` takes the page, as the count may differ from one section to the next, while `total`
 * is the same for the whole document.
 */
export interface PageCounts {
  readonly total: number;
  readonly ofSection: (page: LaidPage) => number;
}

/**
 * Lays out header and footer for one finished page. They are stacked first and floating objects
 * come last, because those are looked up in the frames that the stacks have filled.
 */
export function pageOverlays(job: LayoutJob, page: LaidPage, counts: PageCounts): PlacedItem[] {
  const { section } = page;
  // The lines are shared with the body's layout and may still have the grid of another page's
  // section.
  job.lines.grid = section.grid;
  const paper = turnedPage(job.doc, page);
  const width = paper.width - paper.left - paper.right;
  const lay = (story: WordStory | undefined): StoryStack | undefined => {
    if (!story) return undefined;
    const blocks = hasPageFields(story)
      ? withPageFields(storyContent(story), page, counts)
      : storyContent(story);
    return job.stories.stack(blocks, width);
  };
  const header = lay(choosePart(section.headers, job.doc, page));
  const footer = lay(choosePart(section.footers, job.doc, page));
  const frames: PlacedFrame[] = [];
  if (header)
    frames.push({ kind: 'frame', story: 'header', x: paper.left, y: paper.header, width, ...header });
  if (footer) {
    // The footer is measured from the lower edge, so it grows upwards: on paper 120 high, with a
    // distance of 0 and a height of 30, it begins at 90.
    const y = paper.height - paper.footer - footer.height;
    frames.push({ kind: 'frame', story: 'footer', x: paper.left, y, width, ...footer });
  }
  // Only the frames are handed over as the page's items, so that objects anchored in the body
  // aren't placed a second time.
  const { behind, front } = floatingItems(
    { ...page, items: frames },
    {
      objects: job.objects,
      stack: job.stories.stack,
      page: paper,
      columns: 1,
      evenPage: page.number % 2 === 0,
    },
  );
  return [...behind, ...frames, ...front];
}

/**
 * Remembers the answer for each story object without keeping the story alive. It relies on stories
 * not being changed after they were first asked about.
 */
const found = new WeakMap<WordStory, boolean>();

/** Stories without page fields look alike on every page. */
export function hasPageFields(story: WordStory): boolean {
  let has = found.get(story);
  // Only undefined means that nobody has looked yet; false is an answer too.
  if (has === undefined) {
    has = someRun(
      storyContent(story),
      run => run.pageField !== undefined || run.styleReference !== undefined,
    );
    found.set(story, has);
  }
  return has;
}

/**
 * Goes into table cells, and tables within them, and stops at the first run that passes.
 */
function someRun(
  blocks: readonly WordBlock[],
  test: (run: WordParagraph['runs'][number]) => boolean,
): boolean {
  return blocks.some(block =>
    block.kind === 'paragraph'
      ? block.runs.some(test)
      : block.rows.some(row => row.cells.some(cell => someRun(cell.blocks ?? cell.paragraphs, test))),
  );
}

/**
 * Returns copies with the fields filled in. The story itself must stay as it was read, since the
 * next page fills in other numbers.
 */
function withPageFields(
  blocks: readonly WordBlock[],
  page: LaidPage,
  counts: PageCounts,
): readonly WordBlock[] {
  const { number, section } = page;
  return blocks.map(block => {
    if (block.kind === 'table') {
      const rows = block.rows.map(row => ({
        ...row,
        cells: row.cells.map(cell => ({
          ...cell,
          blocks: withPageFields(cell.blocks ?? cell.paragraphs, page, counts),
        })),
      }));
      return { ...block, rows };
    }
    const runs = resolvePageFieldRuns(
      block.runs,
      number,
      counts.total,
      section.pageNumberFormat,
      counts.ofSection(page),
    );
    // A paragraph whose runs came back as the same array is handed on as the same object.
    return runs === block.runs ? block : { ...block, runs };
  });
}
