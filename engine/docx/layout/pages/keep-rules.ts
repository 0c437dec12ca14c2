// How much of what follows must stand on the page of a paragraph that is kept with the next one.
import { footnoteKeysOf } from '#docx/layout/notes/note-stories.ts';
import { leadingHeight } from '#docx/layout/tables/fit-table.ts';
import { spaceAbove } from '#docx/layout/text/paragraph-spacing.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { WordTable } from '#docx/model/table.ts';
import type { LayoutJob } from './layout-job.ts';

/** Longer chains are let go: they are as good as never higher than a page. */
const LONGEST_CHAIN = 60;

export interface KeptText {
  /** Behind the block's last line; 0 where nothing is kept. */
  readonly height: number;
  /** The footnotes that its lines refer to. */
  readonly notes: readonly string[];
}

const nothing: KeptText = { height: 0, notes: [] };

/** What must fit below a block. */
export function keptBelow(job: LayoutJob, block: number, width: number): KeptText {
  const section = job.sections[job.sectionIndexOf(block)]!;
  const notes: string[] = [];
  let height = 0;
  for (let at = block; at < block + LONGEST_CHAIN; at++) {
    const current = job.blockAt(at);
    if (current?.kind !== 'paragraph' || !current.style.keepNext || current.pageBreakAfter)
      return { height, notes };
    const next = at + 1 < section.endBlock ? job.blockAt(at + 1) : undefined;
    if (next?.kind === 'table')
      return { height: height + current.style.after + tableStart(job, next, width), notes };
    if (!next || next.style.pageBreakBefore || job.takesNoLine(at + 1, section)) return { height, notes };
    const start = paragraphStart(job, next, width);
    height += spaceAbove(current, next, job.stories) + start.height;
    notes.push(...start.lines.flatMap(footnoteKeysOf));
    if (!start.isWhole) return { height, notes };
  }
  return nothing;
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
  const first = lines.slice(0, least);
  const height = first.reduce((sum, line) => sum + line.height, 0);
  return { lines: first, height, isWhole: least === lines.length };
}

function leastLines({ style }: WordParagraph, count: number): number {
  if (style.keepLines) return count;
  if (style.widowControl === false) return 1;
  return count < 4 ? count : 2;
}
