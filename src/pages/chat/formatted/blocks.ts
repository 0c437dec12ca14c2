// The text of a reply as blocks: the part of Markdown that models write. Anything else stays text.

export type Block =
  | { readonly kind: 'paragraph'; readonly text: string }
  | { readonly kind: 'heading'; readonly level: number; readonly text: string }
  | { readonly kind: 'code'; readonly text: string }
  | { readonly kind: 'quote'; readonly blocks: readonly Block[] }
  | { readonly kind: 'list'; readonly items: readonly ListItem[] }
  | { readonly kind: 'table'; readonly sides: readonly Side[]; readonly rows: readonly (readonly string[])[] }
  | { readonly kind: 'line' };

/**
 * Lists are kept flat: an inner item follows its outer one in the same array, and depth alone
 * tells them apart.
 */
export interface ListItem {
  /** What stands before it: "•", "3.", or a box to tick. */
  readonly mark: string;
  /**
   * May hold several lines: lines without a mark of their own are added to the item above them.
   */
  readonly text: string;
  /**
   * Counts levels, not blanks, from 0 for the outermost.
   */
  readonly depth: number;
}

export type Side = 'start' | 'center' | 'end';

/**
 * Groups: the blanks before the mark, the number if there is one, and the text. "  3. x" gives two
 * blanks, "3" and "x"; for a bullet the number is undefined.
 */
const listMark = /^(\s*)(?:[-*+•]|(\d{1,9})[.)])\s+(.*)$/;
const tableRule = /^\s*\|?\s*:?-+:?\s*(?:\|\s*:?-+:?\s*)*\|?\s*$/;

export const blocksOf = (text: string): readonly Block[] =>
  placedBlocks(linesOf(text)).map(({ block }) => block);

/**
 * Line ends of Windows are made plain first, so no carriage return is left at the end of a line to
 * upset the patterns. An empty text gives one empty line, which makes no block.
 */
export const linesOf = (text: string): readonly string[] => text.replaceAll('\r\n', '\n').split('\n');

export interface PlacedBlock {
  readonly block: Block;
  /** The number of its first line. */
  readonly line: number;
}

/** From the line `at` on, with which a block begins. */
export function placedBlocks(lines: readonly string[], at = 0): readonly PlacedBlock[] {
  // The parameter `at` is the cursor of the whole function. Each branch below has to move it past
  // at least one line, or the loop would never end.
  const blocks: PlacedBlock[] = [];
  // Moves the shared cursor while the lines fit and returns those it passed. As `at` is already on
  // the line being tested, a condition may also look at its neighbours.
  const takeWhile = (holds: (line: string) => boolean) => {
    const start = at;
    while (at < lines.length && holds(lines[at]!)) at++;
    return lines.slice(start, at);
  };
  while (at < lines.length) {
    const line = lines[at]!;
    // Kept before the branches move the cursor, since add is called after that.
    const first = at;
    const add = (block: Block) => blocks.push({ block, line: first });
    const heading = /^(#{1,6})\s+(.*?)\s*#*$/.exec(line);
    const fence = /^\s*(```+|~~~+)/.exec(line);
    if (!line.trim()) at++;
    else if (fence) {
      // Skips the opening fence; what follows its marks on that line is dropped.
      at++;
      const code = takeWhile(other => !other.trim().startsWith(fence[1]!));
      // Skips the closing fence. If the text ends before one comes, as it does while a reply
      // streams, the rest counts as code and the cursor just ends up past the last line.
      at++;
      // Within a list, it stands further in.
      const inset = new RegExp(`^\\s{0,${fence[0].length - fence[1]!.length}}`);
      // Takes off at most as many blanks as stood before the fence: with three there, a line with
      // five keeps two.
      add({ kind: 'code', text: code.map(other => other.replace(inset, '')).join('\n') });
    } else if (heading) {
      at++;
      // Hashes at the end are not part of the text: "## Plan ##" is level 2 with "Plan".
      add({ kind: 'heading', level: heading[1]!.length, text: heading[2]! });
    } else if (/^\s*([-*_])(?:\s*\1){2,}\s*$/.test(line)) {
      // This has to be tested before lists, because "- - -" would pass for an item too.
      at++;
      add({ kind: 'line' });
    } else if (line.startsWith('>')) {
      const quoted = takeWhile(other => other.startsWith('>')).map(other => other.replace(/^>\s?/, ''));
      // One ">" is gone from each line, so "> > a" is read again as "> a" and gives a quote within
      // the quote. The line numbers of this inner reading count from the quote's start and are
      // dropped.
      add({ kind: 'quote', blocks: placedBlocks(quoted).map(({ block }) => block) });
    } else if (listMark.test(line)) {
      // A blank line between two items leaves them in one list.
      const goesOn = (place: number) =>
        listMark.test(lines[place] ?? '') ||
        (/^\s{2,}(?!```|~~~)\S/.test(lines[place] ?? '') && !isTable(lines, place));
      // A blank line is taken only if the line after it goes on with the list, so two blank lines
      // in a row end it. An indented fence ends it as well and becomes a code block of its own.
      add(listOf(takeWhile(other => goesOn(at) || (!other.trim() && goesOn(at + 1)))));
    } else if (isTable(lines, at)) {
      const rows = takeWhile(other => other.includes('|'));
      add({ kind: 'table', sides: cellsOf(rows[1]!).map(sideOf), rows: rows.toSpliced(1, 1).map(cellsOf) });
    } else {
      // The first line is taken whatever beginsBlock says of it; that keeps the cursor moving.
      const paragraph = takeWhile(other => Boolean(other.trim()) && (other === line || !beginsBlock(other)));
      add({ kind: 'paragraph', text: paragraph.join('\n') });
    }
  }
  return blocks;
}

const isTable = (lines: readonly string[], at: number) =>
  lines[at]!.includes('|') && tableRule.test(lines[at + 1] ?? '');

const beginsBlock = (line: string) => /^(?:#{1,6}\s|>|\s*(?:```|~~~))/.test(line) || listMark.test(line);

function listOf(lines: readonly string[]): Block {
  const items: ListItem[] = [];
  // The indents of the levels now open, growing from outer to inner.
  const indents: number[] = [];
  /** Of each level, the number of its last item. */
  const numbers: (number | undefined)[] = [];
  for (const line of lines.filter(each => each.trim())) {
    const [, blanks = '', number, text = ''] = listMark.exec(line) ?? [];
    if (!listMark.test(line)) {
      // There is an item to add to, because placedBlocks starts a list only at a line with a mark.
      const last = items.pop()!;
      items.push({ ...last, text: `${last.text}\n${line.trim()}` });
      continue;
    }
    // Closes the levels that stood further in. Indents of 0, 2, 4 and 0 give the depths 0, 1, 2
    // and 0.
    while (indents.length > 0 && indents.at(-1)! > blanks.length) indents.pop();
    if (indents.at(-1) !== blanks.length) indents.push(blanks.length);
    const depth = indents.length - 1;
    // Forgets the numbers of closed levels, so the next inner list starts with its own.
    numbers.length = Math.min(numbers.length, indents.length);
    const before = numbers[depth];
    // The first number of a level is taken as written and later ones count on: "3. 3. 3." becomes
    // 3, 4, 5. A bullet in between clears the count.
    numbers[depth] = number === undefined ? undefined : before === undefined ? Number(number) : before + 1;
    const [task, box] = /^\[([ xX])\]\s+/.exec(text) ?? [];
    // A box takes the place of the number, which is counted all the same for the items after it.
    const mark = task ? (box === ' ' ? '☐' : '☑') : number === undefined ? '•' : `${numbers[depth]}.`;
    items.push({ mark, text: text.slice(task?.length ?? 0), depth });
  }
  return { kind: 'list', items };
}

/**
 * ":-:" is center, "-:" is end; ":-" and "-" are both start.
 */
const sideOf = (rule: string): Side =>
  rule.endsWith(':') ? (rule.startsWith(':') ? 'center' : 'end') : 'start';

/**
 * The outer bars go first, or they would make empty cells at both ends. Escaped bars do not split:
 * "|1|2 \| 3|" gives "1" and "2 | 3".
 */
const cellsOf = (row: string): readonly string[] =>
  row
    .trim()
    .replace(/^\||\|$/g, '')
    .split(/(?<!\\)\|/)
    .map(cell => cell.trim().replaceAll('\\|', '|'));

export interface Run {
  readonly text: string;
  readonly bold?: true;
  readonly italic?: true;
  readonly struck?: true;
  readonly code?: true;
  readonly link?: string;
}

/** A mark opens before and closes after something that is no blank: "5 * 3 * 2" stays as it is. */
const marks =
  /\\([!-/:-@[-`{-~\n])|(<br\s*\/?>)|`([^`]+)`|!?\[([^\]]*)\]\(<?((?:[^()\n"<>]|\([^()\n"<>]*\))+?)>?\s*(?:"[^"]*")?\)|\*\*(?=\S)(.+?)(?<=\S)\*\*(?!\*)|__(?=\S)(.+?)(?<=\S)__|\*(?=\S)([^*]+?)(?<=\S)\*|(?<!\w)_(?=\S)([^_]+?)(?<=\S)_(?!\w)|~~(?=\S)(.+?)(?<=\S)~~|(https?:\/\/[^\s<>()]+[^\s<>().,;:!?])/gs;

/**
 * Cuts the text at its marks and calls itself for what stands within them, handing down the look
 * so far. "a **b *c***" gives "a ", then "b " in bold, then "c" in bold and italic. Code is not
 * read further.
 */
export function runsOf(text: string, look: Omit<Run, 'text'> = {}): readonly Run[] {
  const runs: Run[] = [];
  let from = 0;
  for (const found of text.matchAll(marks)) {
    // Of these groups, those of the one form that matched are set. A link sets both label and
    // address, so it is known by its address; with an empty label the address is shown. Images
    // have the same form and become links too.
    const [whole, escaped, newLine, code, label, address, strong, strong2, slanted, slanted2, struck, bare] =
      found;
    if (found.index > from) runs.push({ ...look, text: text.slice(from, found.index) });
    // matchAll works on its own copy of the pattern, so the calls for inner texts do not disturb
    // the place reached here.
    from = found.index + whole.length;
    if (escaped !== undefined) runs.push({ ...look, text: escaped });
    else if (newLine !== undefined) runs.push({ ...look, text: '\n' });
    else if (code !== undefined) runs.push({ ...look, text: code, code: true });
    else if (address !== undefined) runs.push(...runsOf(label || address, { ...look, link: address }));
    else if (bare !== undefined) runs.push({ ...look, text: bare, link: bare });
    else if (struck !== undefined) runs.push(...runsOf(struck, { ...look, struck: true }));
    else if (strong !== undefined || strong2 !== undefined)
      runs.push(...runsOf(strong ?? strong2!, { ...look, bold: true }));
    else runs.push(...runsOf(slanted ?? slanted2!, { ...look, italic: true }));
  }
  if (from < text.length) runs.push({ ...look, text: text.slice(from) });
  return runs;
}
