// How much of what follows must stand on the page of a paragraph that is kept with the next one.

import { paragraphSpacingBetween } from '#docx/layout/text/paragraph-spacing.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { LayoutJob } from './layout-job.ts';

/** Longer chains are let go: they are as good as never higher than a page. */
const LONGEST_CHAIN = 60;

/** The height behind the block's last line that must fit below it; 0 where nothing is kept. */
export function keepHeightOf(job: LayoutJob, block: number, width: number): number {
  const section = job.sections[job.sectionIndexOf(block)]!;
  let height = 0;
  for (let at = block; at < block + LONGEST_CHAIN; at++) {
    const current = job.blockAt(at);
    const next = current?.kind === 'paragraph' && current.style.keepNext ? job.blockAt(at + 1) : undefined;
    if (current?.kind !== 'paragraph' || !current.style.keepNext || current.pageBreakAfter) return height;
    if (at + 1 >= section.endBlock || next?.kind !== 'paragraph' || next.style.pageBreakBefore) return height;
    if (job.takesNoLine(at + 1, section)) return height;
    const lines = job.lines.at(next, width);
    const least = leastLines(next, lines.length);
    height += paragraphSpacingBetween(current.style, next.style);
    for (const line of lines.slice(0, least)) height += line.height;
    if (least < lines.length) return height;
  }
  return 0;
}

function leastLines({ style }: WordParagraph, count: number): number {
  if (style.keepLines) return count;
  if (style.widowControl === false) return 1;
  return count < 4 ? count : 2;
}
