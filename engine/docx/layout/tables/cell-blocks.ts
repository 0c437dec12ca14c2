// A cell's content as it is laid out.
import { RarelyChanged } from '#core/lists/rarely-changed.ts';
import { remembered } from '#core/lists/remembered.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { WordTextRun } from '#docx/model/run.ts';
import { cellContent, type WordTableCell } from '#docx/model/table.ts';

const cells = new RarelyChanged<WordBlock>();
const shownContent = remembered((blocks: readonly WordBlock[]) => cells.changed(blocks, shownBlocks));

export const cellBlocks = (cell: WordTableCell): readonly WordBlock[] => shownContent(cellContent(cell));

function shownBlocks(blocks: readonly WordBlock[]): readonly WordBlock[] {
  const shown = blocks.map((block, at) => {
    if (block.kind === 'table') return block;
    return at > 0 && at === blocks.length - 1 ? lastParagraph(blocks[at - 1]!, block) : onDecimalStop(block);
  });
  return shown.every((block, at) => block === blocks[at]) ? blocks : shown;
}

/** Every cell must end with a paragraph; the empty one behind a table inside the cell takes no room. */
function lastParagraph(before: WordBlock, last: WordParagraph): WordParagraph {
  if (before.kind !== 'table' || last.runs.length > 0) return onDecimalStop(last);
  return { ...last, style: { ...last.style, before: 0, after: 0, lineRule: 'exact', line: 1 } };
}

/** Numbers in a cell stand on its decimal tab stop without a tab in front of them. */
function onDecimalStop(paragraph: WordParagraph): WordParagraph {
  const { runs, style } = paragraph;
  const stop = style.tabs.find(tab => tab.alignment === 'decimal');
  const first = runs.find(run => run.text !== '');
  const hasTab = ({ text, numberingMarker, positionalTab }: WordTextRun) =>
    text.includes('\t') || numberingMarker || positionalTab;
  if (!stop || !first || runs.some(hasTab)) return paragraph;
  const tab: WordTextRun = {
    text: '\t',
    font: first.font,
    source: { ...first.source, offset: 0 },
    numberingMarkerTab: true,
  };
  return { ...paragraph, style: { ...style, tabs: [stop] }, runs: [tab, ...runs] };
}
