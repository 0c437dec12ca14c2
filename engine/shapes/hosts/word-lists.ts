// Lists in the text of shapes. Those of Word documents are named by each item and go on counting wherever they are named;
// those of drawings end at the next paragraph without a number, and their items tell where they began.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { ListCounter } from '#drawing/text/auto-number.ts';

/** Of how lists are numbered, all that drawings have as well. */
const schemes: Readonly<Record<string, string>> = {
  lowerLetter: 'alphaLcPeriod',
  upperLetter: 'alphaUcPeriod',
  lowerRoman: 'romanLcPeriod',
  upperRoman: 'romanUcPeriod',
};

/** How a level of a Word document's list counts: by a format such as `decimal` or `bullet`, from a number on. */
export interface WordLevel {
  readonly format: string;
  readonly start: number;
}

/** Marks the items of one text as drawings do. */
export class DrawingItems {
  readonly #counts = new Map<string, number[]>();
  readonly #open: { readonly scheme: string; readonly startAt: number; readonly next: number }[] = [];

  /** A paragraph that belongs to no list. */
  skip(): void {
    this.#open.length = 0;
  }

  mark(list: string, depth: number, { format, start }: WordLevel): string {
    if (format === 'bullet') {
      this.#open.length = Math.min(this.#open.length, depth);
      return '<a:buFont typeface="Arial"/><a:buChar char="•"/>';
    }
    const counts = this.#counts.get(list) ?? [];
    this.#counts.set(list, counts);
    counts.length = Math.min(counts.length, depth + 1);
    const value = (counts[depth] ?? start - 1) + 1;
    counts[depth] = value;
    const scheme = schemes[format] ?? 'arabicPeriod';
    const open = this.#open[depth];
    const startAt = open?.scheme === scheme && open.next === value ? open.startAt : value;
    this.#open.length = Math.min(this.#open.length, depth + 1);
    this.#open[depth] = { scheme, startAt, next: value + 1 };
    const from = startAt > 1 ? ` startAt="${startAt}"` : '';
    return `<a:buFont typeface="+mj-lt"/><a:buAutoNum type="${scheme}"${from}/>`;
  }
}

const formats = ['bullet', 'decimal', 'lowerLetter', 'upperLetter', 'lowerRoman', 'upperRoman'] as const;

/** The lists of a Word document that is made from shapes. */
export class WordLists {
  /** Beside the first one, to which all items with a bullet belong. */
  readonly #numbered: { readonly format: number; readonly depth: number; readonly start: number }[] = [];

  /** What names the list of each paragraph, for the paragraphs of one text in their order. */
  items(): (paragraph: LosslessNode, depth: number, level: LosslessNode | undefined) => string {
    const counter = new ListCounter();
    const open: number[] = [];
    return (paragraph, depth, level) => {
      if (walk(paragraph, 't').length === 0) return '';
      const mark = markOf(first(paragraph, 'pPr')) ?? markOf(level);
      const isNumbered = mark && localName(mark) === 'buAutoNum';
      if (!isNumbered) counter.skip(depth);
      if (!mark || localName(mark) === 'buNone') return '';
      if (!isNumbered) return itemOf(1, depth);
      const scheme = attribute(mark, 'type') ?? '';
      const startAt = Number(attribute(mark, 'startAt')) || undefined;
      const value = counter.next(depth, scheme, startAt);
      if (value === (startAt ?? 1)) open[depth] = this.#begin(scheme, depth, value);
      return itemOf(open[depth]!, depth);
    };
  }

  #begin(scheme: string, depth: number, start: number): number {
    const known = formats.findIndex(each => scheme.startsWith(schemes[each]?.replace(/Period$/, '') ?? '-'));
    this.#numbered.push({ format: known < 0 ? formats.indexOf('decimal') : known, depth, start });
    return this.#numbered.length + 1;
  }

  /** For a part of its own; `name` keeps the numbers from going on with those of other shapes. */
  definitions(name: string): string {
    const lists = this.#numbered.map(
      ({ format, depth, start }, at) =>
        `<w:num w:numId="${at + 2}"><w:abstractNumId w:val="${format + 1}"/><w:lvlOverride w:ilvl="${depth}"><w:startOverride w:val="${start}"/></w:lvlOverride></w:num>`,
    );
    return [
      ...formats.map((format, at) => levelsOf(format, at + 1, name)),
      '<w:num w:numId="1"><w:abstractNumId w:val="1"/></w:num>',
      ...lists,
    ].join('');
  }
}

const itemOf = (list: number, depth: number) =>
  `<w:numPr><w:ilvl w:val="${depth}"/><w:numId w:val="${list}"/></w:numPr>`;

/** What marks an item, by itself or by its level. */
const markOf = (properties: LosslessNode | undefined) =>
  properties && elements(properties).find(each => /^bu(?:None|Char|Blip|AutoNum)$/.test(localName(each)));

function levelsOf(format: string, id: number, name: string): string {
  const isBullet = format === 'bullet';
  const named = isBullet ? '' : `<w:name w:val="${escapeXml(`${name}-${format}`)}"/>`;
  const levels = Array.from({ length: 9 }, (_, level) => {
    const place = `<w:pPr><w:ind w:left="${360 * (level + 1)}" w:hanging="360"/></w:pPr>`;
    const text = isBullet ? '•' : `%${level + 1}.`;
    return `<w:lvl w:ilvl="${level}"><w:start w:val="1"/><w:numFmt w:val="${format}"/><w:lvlText w:val="${text}"/><w:lvlJc w:val="left"/>${place}</w:lvl>`;
  });
  return `<w:abstractNum w:abstractNumId="${id}"><w:multiLevelType w:val="hybridMultilevel"/>${named}${levels.join('')}</w:abstractNum>`;
}
