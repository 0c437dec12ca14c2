// Reads Markdown as people and models write it in passing: headings, lists, tables, quotes, code, formulas and notes.
import type { WebBlock, WebItem, WebParagraph, WebRun, WebTable } from '#docx/model/web-content.ts';
import { codeFont, markedRuns } from './marked-runs.ts';

/** A line for each paragraph, but for tables and code; several blank lines count as one. */
export function markdownBlocks(markdown: string): readonly WebBlock[] {
  // Notes are taken out before blocks are read, or their lines would become paragraphs.
  const { lines, notes } = notesApart(markdown.split(/\r\n|\r|\n/));
  const blocks = blocksOf(lines, new ListLevels());
  // There is at least one block, even for a text that is nothing but a rule.
  if (blocks.length === 0) return [{ kind: 'paragraph', runs: [] }];
  return notes.size === 0 ? blocks : blocks.map(block => withNotes(block, notes));
}

type Notes = ReadonlyMap<string, readonly WebRun[]>;

/** Takes out lines such as `[^1]: See below.` that the text refers to, with the indented ones that go on with them. */
function notesApart(written: readonly string[]): {
  readonly lines: readonly string[];
  readonly notes: Notes;
} {
  const notes = new Map<string, string>();
  let open: string | undefined;
  let isCode = false;
  const lines = written.filter(line => {
    // The fence is counted before the line is looked at, so a line such as `[^1]: x` within code
    // stays code.
    if (isFence(line)) isCode = !isCode;
    const [, name, text] = (!isCode && /^\[\^([^\]\s]+)\]:\s*(.*)$/.exec(line)) || [];
    // A note that no other line refers to stays in the text, where it can be seen.
    if (name !== undefined && written.some(other => other !== line && other.includes(`[^${name}]`))) {
      notes.set(name, text!);
      open = name;
      return false;
    }
    if (open === undefined || isBlank(line)) return true;
    // A line that isn't indented, or a fence, ends the note and stays in the text. Blank lines
    // neither end it nor join it.
    if (isCode || !/^(?: {2,}|\t)/.test(line)) open = undefined;
    else notes.set(open, `${notes.get(open)} ${line.trim()}`.trim());
    return open === undefined;
  });
  return { lines, notes: new Map([...notes].map(([name, text]) => [name, markedRuns(text)])) };
}

function withNotes(block: WebBlock, notes: Notes): WebBlock {
  if (block.kind === 'table') {
    const rows = block.rows.map(row =>
      row.map(cell => ({ ...cell, blocks: cell.blocks.map(each => withNotes(each, notes)) })),
    );
    return { ...block, rows };
  }
  const runs = block.runs.flatMap((run): readonly WebRun[] => {
    if (run.formula || run.look?.family === codeFont) return [run];
    // The group in the pattern keeps the references among the parts: `a[^1]b` gives `a`, `[^1]`
    // and `b`.
    return run.text.split(/(\[\^[^\]\s]+\])/).flatMap(text => {
      const footnote = notes.get(text.slice(2, -1));
      // The start has to be checked too, since cutting three letters off ordinary text may leave
      // the name of a note: `xx1y` also gives `1`.
      if (footnote && text.startsWith('[^')) return [{ text: '', footnote }];
      return text === '' ? [] : [{ ...run, text }];
    });
  });
  return { ...block, runs };
}

/**
 * The order of the tests matters: code comes first, so that nothing within it is read as a
 * formula, quote or table. Each round moves `at` by at least one line, or the loop would not end.
 */
function blocksOf(written: readonly string[], lists: ListLevels): readonly WebBlock[] {
  const lines = spacedLines(written);
  const blocks: WebBlock[] = [];
  for (let at = 0; at < lines.length; ) {
    const line = lines[at]!;
    const rows = rowsFrom(lines, at);
    const last = blocks.at(-1);
    if (isFence(line)) {
      // A fence that is never closed takes the rest of the lines.
      const end = lines.findIndex((other, index) => index > at && isFence(other));
      const code = lines.slice(at + 1, end < 0 ? undefined : end).join('\n');
      blocks.push({ kind: 'paragraph', runs: [{ text: code, look: { family: codeFont } }] });
      at = end < 0 ? lines.length : end + 1;
      continue;
    }
    const formula = formulaFrom(lines, at);
    if (formula) {
      blocks.push({ kind: 'paragraph', runs: [{ text: formula.latex, formula: 'alone' }] });
      at += formula.length;
      continue;
    }
    if (line.startsWith('>')) {
      const end = lines.findIndex((other, index) => index > at && !other.startsWith('>'));
      const quoted = lines.slice(at, end < 0 ? undefined : end).map(other => other.replace(/^>\s?/, ''));
      // Ended before and after the quote, so that entries inside it don't join a list outside. The
      // same levels are used within, which keeps the numbers of lists apart.
      lists.end();
      // One sign is taken off for each call, and each call moves the paragraphs in by 36: `>> a`
      // ends up at 72.
      blocks.push(...blocksOf(quoted, lists).map(furtherIn));
      lists.end();
      at = end < 0 ? lines.length : end;
      continue;
    }
    if (rows > 0) blocks.push(tableOf(lines.slice(at, at + rows)));
    else if (last?.kind === 'paragraph' && last.item && /^\s{2,}\S/.test(line) && !entryOf(line))
      // It goes on with the entry above.
      blocks.splice(-1, 1, { ...last, runs: [...last.runs, { text: '\n' }, ...markedRuns(line.trim())] });
    else if (!isRule(line)) blocks.push(paragraphOf(line, lists));
    at += rows || 1;
  }
  return blocks;
}

const furtherIn = (block: WebBlock): WebBlock =>
  block.kind === 'table' || block.item
    ? block
    : { ...block, setting: { ...block.setting, left: (block.setting?.left ?? 0) + 36 } };

const formulaStart = /^\s*(?:\$\$|\\\[)/;

/** A formula that stands by itself, over so many lines. */
function formulaFrom(
  lines: readonly string[],
  at: number,
): { readonly latex: string; readonly length: number } | undefined {
  const start = formulaStart.exec(lines[at]!)?.[0];
  if (start === undefined) return undefined;
  const end = start.endsWith('$') ? '$$' : '\\]';
  // On the first line the opening sign is cut off before the search, or a line with `$$` alone
  // would count as its own end.
  const last = lines.findIndex(
    (line, index) => index >= at && (index > at ? line : line.slice(start.length)).trimEnd().endsWith(end),
  );
  if (last < 0) return undefined;
  const latex = lines
    .slice(at, last + 1)
    .join('\n')
    .trim()
    .slice(2, -2)
    .trim();
  // A closing sign in the middle means that these are several formulas, as in `$$a$$ and $$b$$`;
  // such a line is left to be read as text.
  return latex === '' || latex.includes(end) ? undefined : { latex, length: last - at + 1 };
}

const isFence = (line: string) => /^\s*(?:```|~~~)/.test(line);
/**
 * Three or more of the same sign, with or without blanks between them, so `- - -` is a rule
 * although it also looks like an entry.
 */
const isRule = (line: string) => /^\s*([-*_])(?:\s*\1){2,}\s*$/.test(line);
const isBlank = (line: string | undefined) => line?.trim() === '';
const entryOf = (line: string) => /^(\s*)(?:[-*•]|(\d+)[.)])\s+(.+)$/.exec(line);

/** Without the blank lines that only set off a heading, a list, a table, a quote or code: those have their own space. */
function spacedLines(lines: readonly string[]): readonly string[] {
  const isSetOff = (line: string) =>
    /^(?:#{1,6}\s|>)/.test(line) ||
    formulaStart.test(line) ||
    isFence(line) ||
    isRule(line) ||
    entryOf(line) !== null;
  const isRow = (line: string) => /^\s*\|/.test(line);
  let isCode = false;
  return lines.filter((line, at) => {
    if (isFence(line)) isCode = !isCode;
    if (isCode || !isBlank(line)) return true;
    // Looks at the lines as written, not at those kept so far, so of several blank lines in a row
    // only the first can stay.
    const before = lines[at - 1];
    const after = lines.slice(at).find(other => !isBlank(other));
    if (before === undefined) return true;
    if (isBlank(before) || after === undefined) return false;
    // Text would stand close below a table, and two tables would become one.
    if (isRow(before)) return !/^#/.test(after) && !isRule(after);
    return ![before, after].some(other => isSetOff(other) || isRow(other));
  });
}

function paragraphOf(line: string, lists: ListLevels): WebParagraph {
  const text = line.trimEnd();
  const heading = /^(#{1,6})\s+(.+)$/.exec(text);
  const entry = heading ? null : entryOf(text);
  // The box is looked for in the text of an entry, so `[x] a` without a dash before it is an
  // ordinary paragraph.
  const [task, box] = /^\[([ xX])\]\s+/.exec(entry?.[3] ?? '') ?? [];
  if (task) {
    lists.end();
    const runs = markedRuns(`${box === ' ' ? '☐' : '☑'}\t${entry![3]!.slice(task.length)}`);
    return { kind: 'paragraph', runs, setting: { left: 18, firstLine: -18 } };
  }
  // A tab counts as four blanks of indent. Any line that comes here and is no entry closes the
  // open levels, so an entry after it starts a new list.
  const item = entry ? lists.entry(entry[1]!.replaceAll('\t', '    ').length, entry[2]) : lists.end();
  return {
    kind: 'paragraph',
    runs: markedRuns(heading?.[2] ?? entry?.[3] ?? text),
    ...(heading && { heading: heading[1]!.length }),
    ...(item && { item }),
  };
}

/** Entries that are further in belong to the one before them. Those of one kind below each other are one list. */
class ListLevels {
  /**
   * Not set back when lists end, so a number is never given to two separate lists of one text.
   */
  #last = 0;
  /**
   * From the outermost level to the innermost, each further in than the one before; the level of
   * an entry is its place here.
   */
  #open: { readonly indent: number; readonly isOrdered: boolean; readonly list: number }[] = [];

  entry(indent: number, number: string | undefined): WebItem {
    const isOrdered = number !== undefined;
    this.#open = this.#open.filter(level => level.indent <= indent);
    const last = this.#open.at(-1);
    const isDeeper = last === undefined || last.indent < indent;
    // A new level opens for an entry that is further in, or that is of another kind at the same
    // indent, where it takes the place of the old one. One further in but of the same kind keeps
    // the list's number: `- a` with `  - b` below gives list 1 at levels 0 and 1.
    if (isDeeper || last.isOrdered !== isOrdered) {
      if (!isDeeper) this.#open.pop();
      const list = isDeeper && last?.isOrdered === isOrdered ? last.list : ++this.#last;
      this.#open.push({ indent, isOrdered, list });
    }
    const { list } = this.#open.at(-1)!;
    return { list, level: this.#open.length - 1, isOrdered, ...(isOrdered && { start: Number(number) }) };
  }

  /**
   * Returns nothing on purpose of its type, so that a caller can use the result as the missing
   * entry.
   */
  end(): undefined {
    this.#open = [];
  }
}

/** How many lines from here on are a table: the second one has nothing but dashes below the headings. */
function rowsFrom(lines: readonly string[], at: number): number {
  const isRow = (line = '') => line.includes('|');
  if (!isRow(lines[at]) || !/^\s*\|?\s*:?-+:?\s*(?:\|\s*:?-+:?\s*)*\|?\s*$/.test(lines[at + 1] ?? ''))
    return 0;
  const cells = (line: string) => cellsOf(line).length;
  // Both lines need the same number of cells: `a|b` above a bare `---` is text and a rule, not a
  // table.
  if (cells(lines[at]!) !== cells(lines[at + 1]!)) return 0;
  const end = lines.findIndex((line, index) => index > at + 1 && !isRow(line));
  return (end < 0 ? lines.length : end) - at;
}

/**
 * The bars at the edges go first, or they would give empty cells. A bar behind a backslash doesn't
 * part cells: `a\|b` is one cell with `a|b`.
 */
const cellsOf = (line: string): readonly string[] =>
  line
    .trim()
    .replace(/^\||(?<!\\)\|$/g, '')
    .split(/(?<!\\)\|/)
    .map(cell => cell.trim().replaceAll('\\|', '|'));

function tableOf([headings, rule, ...rows]: readonly string[]): WebTable {
  const columns = cellsOf(headings!).length;
  // `:-:` is centred and `-:` right; a colon at the left alone says nothing more than the default.
  const sides = cellsOf(rule!).map(side =>
    side.endsWith(':') ? ({ align: side.startsWith(':') ? 'center' : 'right' } as const) : undefined,
  );
  // The headings decide the number of columns: a shorter row is filled up with empty cells, and
  // what a longer one has beyond them is dropped.
  const row = (line: string, isBold: boolean) =>
    Array.from({ length: columns }, (_, column) => {
      const runs = markedRuns(cellsOf(line)[column] ?? '');
      const shown = isBold ? runs.map(run => ({ ...run, look: { ...run.look, bold: true } })) : runs;
      return { blocks: [{ kind: 'paragraph', runs: shown, ...sides[column] }] as const, columns: 1, rows: 1 };
    });
  return { kind: 'table', rows: [row(headings!, true), ...rows.map(line => row(line, false))] };
}
