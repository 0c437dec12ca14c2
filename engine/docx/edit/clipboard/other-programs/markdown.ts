// Markdown as paragraphs and tables of a document.
import type {
  MarkdownBlock,
  MarkdownEntry,
  MarkdownList,
  MarkdownRun,
  MarkdownTable,
} from '#core/markdown/markdown.ts';
import { readMarkdown } from '#core/markdown/read-markdown.ts';
import type { WebBlock, WebItem, WebLook, WebParagraph, WebRun } from '#docx/model/web-content.ts';

const codeFont = 'Courier New';

/** A line for each paragraph, but for tables and code; several blank lines count as one. */
export function markdownBlocks(markdown: string): readonly WebBlock[] {
  const blocks = new MarkdownWriter(readMarkdown(partedLines(markdown))).written();
  return blocks.length > 0 ? blocks : [{ kind: 'paragraph', runs: [] }];
}

const blockLines = [/^\s*(?:[-*+•]|\d{1,9}[.)])\s/, /^\s*>/, /^\s*\|/] as const;

/**
 * A line at the margin ends the list, quote or table above it. By Markdown's own rules it goes on with them, and a letter's
 * closing would stand in the last entry.
 */
function partedLines(markdown: string): string {
  let fence: string | undefined;
  let above: RegExp | undefined;
  return markdown
    .split(/\r\n?|\n/)
    .flatMap(line => {
      const [, mark] = /^\s*(`{3,}|~{3,})/.exec(line) ?? [];
      if (fence !== undefined) {
        if (mark?.startsWith(fence) && line.trim() === mark) fence = undefined;
        return [line];
      }
      fence = mark;
      const own = blockLines.find(pattern => pattern.test(line));
      // Rows of a table may begin without a line.
      const goesOn = /^(?:\s|$)/.test(line) || (above === blockLines[2] && line.includes('|'));
      const isParted = above !== undefined && own === undefined && !goesOn;
      above = own ?? (goesOn && line.trim() !== '' ? above : undefined);
      return isParted ? ['', line] : [line];
    })
    .join('\n');
}

type Notes = ReadonlyMap<string, readonly MarkdownRun[]>;

class MarkdownWriter {
  readonly #blocks: readonly MarkdownBlock[];
  /** What marks in the text refer to. */
  readonly #notes: Notes;
  #lastList = 0;
  /** The last numbered list of the text itself, and the number that would be next. */
  #counted: { readonly list: number; readonly next: number } | undefined;

  constructor(blocks: readonly MarkdownBlock[]) {
    this.#blocks = blocks;
    const named = new Set(runsIn(blocks).flatMap(({ note, text }) => (note ? text : [])));
    this.#notes = new Map(
      blocks.flatMap(block =>
        block.kind === 'note' && named.has(block.name) ? [[block.name, block.runs]] : [],
      ),
    );
  }

  written(): readonly WebBlock[] {
    return this.#all(this.#blocks);
  }

  #all(blocks: readonly MarkdownBlock[]): readonly WebBlock[] {
    const shown = blocks.filter(block => block.kind !== 'note' || !this.#notes.has(block.name));
    return shown.flatMap((block, at) =>
      block.kind === 'blank' && !isEmptyLine(shown[at - 1], shown[at + 1]) ? [] : this.#of(block),
    );
  }

  #of(block: MarkdownBlock): readonly WebBlock[] {
    switch (block.kind) {
      case 'blank':
        return [{ kind: 'paragraph', runs: [] }];
      case 'paragraph':
        return linesOf(block.runs).map(runs => ({ kind: 'paragraph', runs: this.#runs(runs) }));
      case 'heading':
        return [{ kind: 'paragraph', runs: this.#runs(block.runs), heading: block.level }];
      case 'code':
        return [{ kind: 'paragraph', runs: [{ text: block.text, look: { family: codeFont } }] }];
      case 'formula':
        return [{ kind: 'paragraph', runs: [{ text: block.latex, formula: 'alone' }] }];
      case 'quote':
        return this.#all(block.blocks).map(furtherIn);
      case 'note':
        return [{ kind: 'paragraph', runs: [{ text: `[^${block.name}]: ` }, ...this.#runs(block.runs)] }];
      case 'list':
        return this.#list(block);
      case 'table':
        return [this.#table(block)];
      case 'line':
        return [];
    }
  }

  /** Lists of one kind within each other are one. */
  #list({ start, entries }: MarkdownList, above?: WebItem): readonly WebBlock[] {
    const isOrdered = start !== undefined;
    const isNext = !above && isOrdered && start > 1 && this.#counted?.next === start;
    const list = isNext
      ? this.#counted!.list
      : above?.isOrdered === isOrdered
        ? above.list
        : ++this.#lastList;
    if (!above && isOrdered) this.#counted = { list, next: start + entries.length };
    const item = {
      list,
      level: above ? above.level + 1 : 0,
      isOrdered,
      ...(isOrdered && { start }),
    };
    return entries.flatMap(entry => this.#entry(entry, item));
  }

  #entry({ isDone, blocks }: MarkdownEntry, item: WebItem): readonly WebBlock[] {
    const [first, ...others] = blocks.filter(({ kind }) => kind !== 'blank');
    // The lines of an entry stay together.
    const runs = first?.kind === 'paragraph' ? this.#runs(first.runs) : [];
    const own: WebParagraph =
      isDone === undefined
        ? { kind: 'paragraph', runs, item }
        : {
            kind: 'paragraph',
            runs: [{ text: isDone ? '☑\t' : '☐\t' }, ...runs],
            setting: { left: 18 + 36 * item.level, firstLine: -18 },
          };
    const below = first?.kind === 'paragraph' ? others : first ? [first, ...others] : [];
    return [own, ...below.flatMap(each => (each.kind === 'list' ? this.#list(each, item) : this.#of(each)))];
  }

  #table({ sides, rows }: MarkdownTable): WebBlock {
    return {
      kind: 'table',
      rows: rows.map((row, at) =>
        row.map((cell, column) => {
          const align = sides[column];
          const runs = this.#runs(at === 0 ? cell.map(run => ({ ...run, bold: true })) : cell);
          const paragraph = { kind: 'paragraph', runs, ...(align && align !== 'left' && { align }) } as const;
          return { blocks: [paragraph], columns: 1, rows: 1 };
        }),
      ),
    };
  }

  #runs(runs: readonly MarkdownRun[]): readonly WebRun[] {
    return runs.map(run => {
      if (run.formula) return { text: run.text, formula: 'inLine' };
      const footnote = run.note && this.#notes.get(run.text);
      if (footnote) return { text: '', footnote: this.#runs(footnote) };
      const text = run.note ? `[^${run.text}]` : run.text.replaceAll('\u2028', '\n');
      // What leads to a file of the writer's leads nowhere from a document.
      const isAddress = run.link !== undefined && /^(?:https?:|mailto:)/i.test(run.link);
      return { text, look: lookOf(run), ...(isAddress && { link: run.link }) };
    });
  }
}

const runsIn = (blocks: readonly MarkdownBlock[]): readonly MarkdownRun[] =>
  blocks.flatMap(block => {
    if (block.kind === 'quote') return runsIn(block.blocks);
    if (block.kind === 'list') return block.entries.flatMap(entry => runsIn(entry.blocks));
    if (block.kind === 'table') return block.rows.flat(2);
    return 'runs' in block ? block.runs : [];
  });

/** Whether a blank line shows: headings, lists, tables and the like have their own space. */
function isEmptyLine(before: MarkdownBlock | undefined, after: MarkdownBlock | undefined): boolean {
  if (after === undefined) return false;
  // Text would stand close below a table, and two tables would become one.
  if (before?.kind === 'table') return after.kind !== 'heading' && after.kind !== 'line';
  return before === undefined || (before.kind === 'paragraph' && after.kind === 'paragraph');
}

/** The lines of a paragraph, as their writer ended them. */
function linesOf(runs: readonly MarkdownRun[]): readonly (readonly MarkdownRun[])[] {
  const lines: MarkdownRun[][] = [[]];
  for (const run of runs)
    for (const [at, text] of run.text.split('\n').entries()) {
      if (at > 0) lines.push([]);
      if (text !== '') lines.at(-1)!.push({ ...run, text });
    }
  return lines;
}

const furtherIn = (block: WebBlock): WebBlock =>
  block.kind === 'table' || block.item
    ? block
    : { ...block, setting: { ...block.setting, left: (block.setting?.left ?? 0) + 36 } };

const lookOf = ({ bold, italic, struck, underlined, raised, code }: MarkdownRun): WebLook => ({
  ...(bold && { bold }),
  ...(italic && { italic }),
  ...(struck && { strike: true }),
  ...(underlined && { underline: true }),
  ...(raised && { raised }),
  ...(code && { family: codeFont }),
});
