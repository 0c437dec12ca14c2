// How much of what follows must stand on the page of a paragraph that is kept with the next one.
import { leadingHeight } from '#docx/layout/tables/fit-table.ts';
import { spaceAbove } from '#docx/layout/text/paragraph-spacing.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { WordTable } from '#docx/model/table.ts';
import type { LayoutJob } from './layout-job.ts';

/** Longer chains are let go: they are as good as never higher than a page. */
const LONGEST_CHAIN = 60;

/** The height behind the block's last line that must fit below it; 0 where nothing is kept. */
export function keepHeightOf(job: LayoutJob, block: number, width: number): number {
  const section = job.sections[job.sectionIndexOf(block)]!;
  let height = 0;
  for (let at = block; at < block + LONGEST_CHAIN; at++) {
    const current = job.blockAt(at);
    if (current?.kind !== 'paragraph' || !current.style.keepNext || current.pageBreakAfter) return height;
    const next = at + 1 < section.endBlock ? job.blockAt(at + 1) : undefined;
    if (next?.kind === 'table') return height + current.style.after + tableStart(job, next, width);
    if (!next || next.style.pageBreakBefore || job.takesNoLine(at + 1, section)) return height;
    const start = paragraphStart(job, next, width);
    height += spaceAbove(current, next, job.stories) + start.height;
    if (!start.isWhole) return height;
  }
  return 0;
}

/** Text flows beside a table that has a place of its own. */
const tableStart = (job: LayoutJob, table: WordTable, width: number): number =>
  table.positioning ? 0 : leadingHeight(job.stories.table(table, width));

/** The height of the text behind a table that is kept with its last row. */
export function keptBehindTable(job: LayoutJob, table: number, width: number): number {
  const section = job.sections[job.sectionIndexOf(table)]!;
  const next = table + 1 < section.endBlock ? job.blockAt(table + 1) : undefined;
  if (next?.kind !== 'paragraph' || next.style.pageBreakBefore || job.takesNoLine(table + 1, section))
    return 0;
  return next.style.before + paragraphStart(job, next, width).height;
}

/** The lines of a paragraph that stay together at its beginning. */
function paragraphStart(job: LayoutJob, paragraph: WordParagraph, width: number) {
  const lines = job.lines.at(paragraph, width);
  const least = leastLines(paragraph, lines.length);
  const height = lines.slice(0, least).reduce((sum, line) => sum + line.height, 0);
  return { height, isWhole: least === lines.length };
}

function leastLines({ style }: WordParagraph, count: number): number {
  if (style.keepLines) return count;
  if (style.widowControl === false) return 1;
  return count < 4 ? count : 2;
}
