// One page after another: what a page holds follows from the place where the one before it ended.
import type { LaidPage } from '#docx/layout/page.ts';
import type { PageStart } from './flow-place.ts';
import type { LayoutJob } from './layout-job.ts';
import { pageBox } from './page-box.ts';
import { type PageEnd, PageFlow } from './page-flow.ts';

export const firstPage = (job: LayoutJob): PageStart => ({
  place: { block: 0 },
  number: job.sections[0]!.pageNumberStart ?? 1,
  isFirstOfSection: true,
  isSetBreak: true,
});

export interface LaidFrom {
  readonly start: PageStart;
  /** The body alone; header and footer are added when the page is shown. */
  readonly page: LaidPage;
  /** Nothing on the document's last page. */
  readonly next?: PageStart;
}

export function layoutPage(job: LayoutJob, start: PageStart): LaidFrom {
  const at = job.sectionIndexOf(start.place.block);
  const section = job.sections[at]!;
  const { number, isFirstOfSection } = start;
  const box = pageBox(job.doc, { section, number, isFirstOfSection }, job.stories);
  const flow = new PageFlow(job, box, start.isSetBreak);
  const end = flow.fill(start.place, at);
  const { width, height } = box.page;
  const page: LaidPage = { width, height, section, isFirstOfSection, number, items: flow.items };
  const isOver = end.place.block >= job.doc.blocks.length;
  return isOver ? { start, page } : { start, page, next: followingPage(job, start, end) };
}

function followingPage(job: LayoutJob, { number }: PageStart, end: PageEnd): PageStart {
  const section = job.sections[job.sectionIndexOf(end.place.block)]!;
  const isFirstOfSection = end.place.block === section.startBlock && !end.place.text;
  const counted = (isFirstOfSection ? section.pageNumberStart : undefined) ?? number + 1;
  const side = isFirstOfSection ? section.breakType : '';
  const isWrongSide = (side === 'oddPage' && counted % 2 === 0) || (side === 'evenPage' && counted % 2 === 1);
  return { ...end, number: isWrongSide ? counted + 1 : counted, isFirstOfSection };
}
