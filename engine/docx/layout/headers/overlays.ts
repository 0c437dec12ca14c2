// The header and footer of a page as it shows them.
import { floatingItems } from '#docx/layout/floats/floating-items.ts';
import type { LaidPage, PlacedFrame, PlacedItem } from '#docx/layout/page.ts';
import type { LayoutJob } from '#docx/layout/pages/layout-job.ts';
import { choosePart, pageBox, turnedPage } from '#docx/layout/pages/page-box.ts';
import type { Stack } from '#docx/layout/stories/story-pieces.ts';
import type { WordBlock } from '#docx/model/document.ts';
import { storyContent, type WordStory } from '#docx/model/section.ts';
import { flowOf, framedItems } from './framed-text.ts';
import { fieldTexts, type PageValues, pageFieldsIn, withPageFields } from './page-fields.ts';

/** What a page shows around its text; pages with equal ones are alike there. */
export interface OverlayParts {
  readonly header: WordStory | undefined;
  readonly footer: WordStory | undefined;
  /** What their page fields show. */
  readonly texts: string;
}

/**
 * Without fields in either story `texts` is empty. With any field it takes in the page's number,
 * so pages 3 and 4 differ even if they only refer to a style.
 */
export function overlayParts(job: LayoutJob, page: LaidPage, values: PageValues): OverlayParts {
  const header = choosePart(page.section.headers, job.doc, page);
  const footer = choosePart(page.section.footers, job.doc, page);
  const stories = [header, footer].filter(story => story !== undefined);
  const fields = stories.flatMap(story => pageFieldsIn(storyContent(story), job.objects));
  return { header, footer, texts: fieldTexts(fields, values) };
}

/** Fields may make a line of a header a little higher than it was without them. */
const TOLERANCE = 2;

/**
 * The parts must come from `overlayParts` for the same page and values, since an empty `texts`
 * skips resolving the fields.
 */
export function overlayItems(
  job: LayoutJob,
  page: LaidPage,
  { header, footer, texts }: OverlayParts,
  values: PageValues,
): PlacedItem[] {
  // The grid is state of the job and no argument of `stack`, so it must be that of this page's
  // section before anything below is stacked.
  job.lines.grid = page.section.grid;
  const paper = turnedPage(job.doc, page);
  const width = paper.width - paper.left - paper.right;
  const withFields = (blocks: readonly WordBlock[]) =>
    texts === '' ? blocks : withPageFields(blocks, values);
  // For `floatingItems`, so that blocks it stacks show this page's values too; `laid` resolves its
  // story itself.
  const stack: Stack = (blocks, inner, from) => job.stories.stack(withFields(blocks), inner, from);
  const evenPage = page.number % 2 === 0;
  /** The story's text, and the same with what stands beside it once it is known where it begins. */
  const laid = (part: WordStory) => {
    const story = withFields(storyContent(part));
    const text = job.stories.stack(flowOf(story), width);
    // A footer's beginning follows from its height, so the text is stacked first and the place
    // given after.
    const from = (y: number) => {
      const corner = { page: paper, column: { left: paper.left, width }, y, evenPage };
      return { ...text, y, items: [...framedItems(story, text, corner, job.stories), ...text.items] };
    };
    return { height: text.height, from };
  };
  const frames: PlacedFrame[] = [];
  const place = { kind: 'frame' as const, x: paper.left, width };
  const { top, bottom } = pageBox(job.doc, page, job.stories);
  if (header) {
    const { height, from } = laid(header);
    const room = top - paper.header;
    // With `top` at 100 and the header at 36 the room is 64: a header of 66 stays whole, one of 67
    // is clipped to 64. A negative top margin turns clipping off.
    const isCut = paper.top >= 0 && height > room + TOLERANCE;
    const frame = { ...place, story: 'header' as const, ...from(paper.header) };
    frames.push(isCut ? { ...frame, height: room, clips: true } : frame);
  }
  if (footer) {
    const { height, from } = laid(footer);
    const end = paper.height - paper.footer;
    const isCut = paper.bottom >= 0 && end - height < bottom - TOLERANCE;
    const frame = { ...place, story: 'footer' as const, ...from(end - height) };
    // The items count from the frame's own corner, so moving the frame down to `bottom` keeps the
    // footer's beginning and clips its end. With `end` at 764 and `bottom` at 720, a footer of 50
    // would begin at 714; it gets 720 and a height of 44.
    frames.push(isCut ? { ...frame, y: bottom, height: end - bottom, clips: true } : frame);
  }
  const context = { objects: job.objects, stack, page: paper, columns: 1, evenPage };
  // The frames replace the page's own items here, so objects of the body text aren't placed a
  // second time.
  const { behind, front } = floatingItems({ ...page, items: frames }, context);
  return [...behind, ...frames, ...front];
}
