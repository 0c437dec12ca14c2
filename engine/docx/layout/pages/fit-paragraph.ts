// How many of a paragraph's rows stand in the rest of a column, by the rules that keep lines and paragraphs together.
import type { FlowRow } from '#docx/layout/text/flow-rows.ts';
import { endsHyphenated, endsPage } from '#docx/layout/text/paragraph-lines.ts';
import type { ParagraphStyle } from '#docx/model/paragraph.ts';

/** Lines may reach this far below a column without notes: the heights of many are never exact. */
export const LINE_FIT_OVERHANG = 0.15;

export interface FitQuestion {
  readonly rows: Iterable<FlowRow>;
  readonly style: ParagraphStyle;
  /** Where the first row's top stands. */
  readonly top: number;
  /** The rows begin the paragraph. */
  readonly begins: boolean;
  /** The height that must follow the paragraph's last line in this column. */
  readonly kept: number;
  /** How far down text may reach once this row, too, stands on the page with its notes; rows are asked about in order. */
  readonly bottom: (row?: FlowRow, top?: number) => number;
  /** A column may end in the middle of a hyphenated word. */
  readonly endsHyphenated: boolean;
}

export const lastLine = (row: FlowRow) => row.lines.at(-1)!;

/** The rows that fit; none when the paragraph goes on in the next column. */
export function fittingRows(question: FitQuestion): FlowRow[] {
  const { rows, style, top, bottom, begins, kept } = question;
  const fitting: FlowRow[] = [];
  let y = top;
  let left: FlowRow | undefined;
  for (const row of rows) {
    if (!isBareBreak(row) && y + row.gap + row.shown > bottom(row, y + row.gap)) {
      left = row;
      break;
    }
    fitting.push(row);
    y += row.gap + row.height;
    if (endsPage(lastLine(row))) break;
  }
  const isOver = fitting.length > 0 && endsPage(lastLine(fitting.at(-1)!)) !== undefined;
  if (!left) return !isOver && kept > 0 && y + kept > bottom() ? beforeKept(fitting, style) : fitting;
  if (style.keepLines && begins) return [];
  const ending = fitting.at(-1);
  const isDivided = ending && !question.endsHyphenated && endsHyphenated(lastLine(ending));
  if (isDivided) fitting.pop();
  if (style.widowControl === false) return fitting;
  if (lastLine(left).last && !isDivided) fitting.pop();
  return begins && fitting.length === 1 ? [] : fitting;
}

/** A break by itself ends even a full page; it never makes an empty one behind it. */
const isBareBreak = (row: FlowRow): boolean =>
  endsPage(lastLine(row)) !== undefined &&
  row.lines.every(({ runs }) => runs.every(({ run, text }) => run.of.break || text.trim() === ''));

/** The last lines go along with what they are kept with; the others stay. */
function beforeKept(fitting: readonly FlowRow[], { keepLines, widowControl }: ParagraphStyle): FlowRow[] {
  if (keepLines) return [];
  if (widowControl === false) return fitting.slice(0, -1);
  const rest = fitting.slice(0, -2);
  return rest.length === 1 ? [] : rest;
}

/** What an empty column takes whatever the rules say, or the text would look for room for ever. */
export function forcedRows({ rows, top, bottom }: FitQuestion): FlowRow[] {
  const forced: FlowRow[] = [];
  let y = top;
  for (const row of rows) {
    y += row.gap + row.height;
    if (forced.length > 0 && y > bottom()) break;
    forced.push(row);
    if (endsPage(lastLine(row))) break;
  }
  return forced;
}
