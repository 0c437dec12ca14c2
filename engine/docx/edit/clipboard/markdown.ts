// Reads Markdown as people and models write it in passing: headings, lists, tables, links, bold and italic words.
import type { WebBlock, WebItem, WebParagraph, WebRun, WebTable } from '#docx/model/web-content.ts';

/** A line for each paragraph, but for tables; several blank lines count as one. */
export function markdownBlocks(markdown: string): readonly WebBlock[] {
  const lines = markdown.split(/\r\n|\r|\n/);
  const kept = lines.filter((line, at) => at === 0 || line.trim() !== '' || lines[at - 1]!.trim() !== '');
  const lists = new ListLevels();
  const blocks: WebBlock[] = [];
  for (let at = 0; at < kept.length; ) {
    const rows = rowsFrom(kept, at);
    blocks.push(rows > 0 ? tableOf(kept.slice(at, at + rows)) : paragraphOf(kept[at]!, lists));
    at += rows || 1;
  }
  return blocks;
}

function paragraphOf(line: string, lists: ListLevels): WebParagraph {
  const text = line.trimEnd();
  const heading = /^(#{1,6})\s+(.+)$/.exec(text);
  const entry = heading ? null : /^(\s*)(?:[-*•]|(\d+)[.)])\s+(.+)$/.exec(text);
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
  #last = 0;
  #open: { readonly indent: number; readonly isOrdered: boolean; readonly list: number }[] = [];

  entry(indent: number, number: string | undefined): WebItem {
    const isOrdered = number !== undefined;
    this.#open = this.#open.filter(level => level.indent <= indent);
    const last = this.#open.at(-1);
    const isDeeper = last === undefined || last.indent < indent;
    if (isDeeper || last.isOrdered !== isOrdered) {
      if (!isDeeper) this.#open.pop();
      const list = isDeeper && last?.isOrdered === isOrdered ? last.list : ++this.#last;
      this.#open.push({ indent, isOrdered, list });
    }
    const { list } = this.#open.at(-1)!;
    return { list, level: this.#open.length - 1, isOrdered, ...(isOrdered && { start: Number(number) }) };
  }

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
  if (cells(lines[at]!) !== cells(lines[at + 1]!)) return 0;
  const end = lines.findIndex((line, index) => index > at + 1 && !isRow(line));
  return (end < 0 ? lines.length : end) - at;
}

const cellsOf = (line: string): readonly string[] =>
  line
    .trim()
    .replace(/^\||(?<!\\)\|$/g, '')
    .split(/(?<!\\)\|/)
    .map(cell => cell.trim().replaceAll('\\|', '|'));

function tableOf([headings, , ...rows]: readonly string[]): WebTable {
  const columns = cellsOf(headings!).length;
  const row = (line: string, isBold: boolean) =>
    Array.from({ length: columns }, (_, column) => {
      const runs = markedRuns(cellsOf(line)[column] ?? '');
      const shown = isBold ? runs.map(run => ({ ...run, look: { ...run.look, bold: true } })) : runs;
      return { blocks: [{ kind: 'paragraph', runs: shown }] as const, columns: 1, rows: 1 };
    });
  return { kind: 'table', rows: [row(headings!, true), ...rows.map(line => row(line, false))] };
}

interface Letter {
  readonly sign: string;
  readonly link?: string;
  readonly bold?: true;
  readonly italic?: true;
}

function markedRuns(text: string): readonly WebRun[] {
  const letters = without(without(linkedLetters(text), '**', 'bold'), '*', 'italic');
  const runs: { text: string; look: { bold?: true; italic?: true }; link?: string }[] = [];
  for (const { sign, link, ...look } of letters) {
    const last = runs.at(-1);
    const isSame = last?.look.bold === look.bold && last?.look.italic === look.italic && last?.link === link;
    if (last && isSame) last.text += sign;
    else runs.push({ text: sign, look, ...(link !== undefined && { link }) });
  }
  return runs;
}

/** `[text](address)` gives the text, which leads there. */
function linkedLetters(text: string): readonly Letter[] {
  const letters: Letter[] = [];
  const add = (part: string, link?: string) =>
    letters.push(...part.split('').map(sign => ({ sign, ...(link !== undefined && { link }) })));
  let end = 0;
  for (const { 0: whole, 1: shown, 2: address, index } of text.matchAll(
    /\[([^\]]+)\]\(((?:https?:|mailto:)[^\s)]+)\)/g,
  )) {
    add(text.slice(end, index));
    add(shown!, address);
    end = index + whole.length;
  }
  add(text.slice(end));
  return letters;
}

/**
 * What stands between two marks gets the look, and the marks go. A mark opens before a sign and closes behind one, so
 * that "5 * 3 * 2" stays; two marks that touch end the search, so that "****" stays.
 */
function without(given: readonly Letter[], mark: string, look: 'bold' | 'italic'): readonly Letter[] {
  let letters = given;
  const text = () => letters.map(({ sign }) => sign).join('');
  const isSign = (at: number) => /\S/.test(letters[at]?.sign ?? ' ');
  const next = (from: number, fits: (at: number) => boolean) => {
    const all = text();
    let at = all.indexOf(mark, from);
    while (at >= 0 && !fits(at)) at = all.indexOf(mark, at + 1);
    return at;
  };
  for (let from = 0; ; ) {
    const open = next(from, at => isSign(at + mark.length));
    const close = open < 0 ? -1 : next(open + mark.length, at => isSign(at - 1));
    if (close < 0 || close === open + mark.length) return letters;
    letters = [
      ...letters.slice(0, open),
      ...letters.slice(open + mark.length, close).map(letter => ({ ...letter, [look]: true })),
      ...letters.slice(close + mark.length),
    ];
    from = close - mark.length;
  }
}
