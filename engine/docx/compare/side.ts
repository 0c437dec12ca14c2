// One of the documents that are compared, with what is asked of its paragraphs.
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { hasTrackedMarkup } from '#docx/edit/review/tracked-markup.ts';
import { endsSection } from '#docx/edit/sections/section-properties.ts';
import { tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import {
  CELL,
  CONTROL,
  LOCKED,
  type ParagraphKey,
  paragraphKey,
  SECTION,
} from './paragraphs/align-paragraphs.ts';
import { type ComparedParagraph, comparedParagraph, type TextView } from './paragraphs/compared-paragraph.ts';
import { type ObjectPlace, type ObjectSigns, objectPlace } from './paragraphs/object-signs.ts';

export class ComparedSide {
  readonly document: WordEditingDocument;
  readonly #signs: ObjectSigns;
  readonly #place: ObjectPlace;
  readonly #paragraphs = new Map<LosslessNode, ComparedParagraph>();
  #indexes: ReadonlyMap<LosslessNode, number> | undefined;
  #texts: ReadonlySet<string> | undefined;
  /** What it is compared with. */
  other: ComparedSide | undefined;

  constructor(document: WordEditingDocument, signs: ObjectSigns) {
    this.document = document;
    this.#signs = signs;
    this.#place = objectPlace(document.package, document.story.part);
  }

  /** Of a paragraph that stays as it is. */
  compared(paragraph: LosslessNode): ComparedParagraph {
    let compared = this.#paragraphs.get(paragraph);
    if (!compared) this.#paragraphs.set(paragraph, (compared = this.read(paragraph)));
    return compared;
  }

  /** Of a paragraph that is being written, or as it was before its changes, but for those that count as `accepted`. */
  read(paragraph: LosslessNode, view?: TextView, accepted?: ReadonlySet<string>): ComparedParagraph {
    return comparedParagraph(paragraph, this.#signs, this.#place, view, accepted);
  }

  /** The place of a paragraph among those of its story. */
  indexOf(paragraph: LosslessNode): number {
    this.#indexes ??= new Map(this.document.paragraphs.map(({ node }, index) => [node, index]));
    return this.#indexes.get(paragraph)!;
  }

  keyOf(block: LosslessNode): ParagraphKey {
    const text = this.#knownText(block);
    if (hasLocalName(block, 'p')) {
      const ends = endsSection(block);
      return paragraphKey(text, ...(ends ? [SECTION] : []));
    }
    if (hasLocalName(block, 'sdt')) return paragraphKey(text, CONTROL);
    return hasLocalName(block, 'tbl')
      ? paragraphKey(text, CELL, ...(isPlainTable(block) ? [] : [LOCKED]))
      : paragraphKey(text, LOCKED);
  }

  rowKey = (row: LosslessNode): ParagraphKey => this.#knownText(row);

  /** All paragraphs, rows and tables as they read now, and as they read before their changes. */
  get texts(): ReadonlySet<string> {
    this.#texts ??= new Set(
      ['p', 'tr', 'tbl', 'sdt']
        .flatMap(name => walk(this.document.body, name))
        .flatMap(each => [this.#textOf(each, 'now'), this.#textOf(each, 'before')]),
    );
    return this.#texts;
  }

  /** What somebody changed is still known by what it said, where the other copy says so, too. */
  #knownText(block: LosslessNode): string {
    const text = this.#textOf(block, 'now');
    if (!hasTrackedMarkup(block) || this.#isNew(block)) return text;
    const before = this.#textOf(block, 'before');
    return before !== text && this.other?.texts.has(before) ? before : text;
  }

  /** A paragraph that was deleted says what it said. */
  #textOf(block: LosslessNode, when: 'now' | 'before'): string {
    if (hasLocalName(block, 'p')) {
      const { text } = this.compared(block);
      return hasTrackedMarkup(block) && (when === 'before' || text === '')
        ? this.read(block, 'base').text
        : text;
    }
    return elements(block)
      .filter(each => !isProperties(each) && !(when === 'before' && this.#isNew(each)))
      .map(each => this.#textOf(each, when))
      .join(hasLocalName(block, 'tr') ? '\t' : '\n');
  }

  /** Whether somebody put it in while changes were tracked; else it was there, if only as an empty line. */
  #isNew(block: LosslessNode): boolean {
    if (!hasTrackedMarkup(block)) return false;
    if (hasLocalName(block, 'tr')) return first(first(block, 'trPr'), 'ins') !== undefined;
    if (hasLocalName(block, 'tbl')) return tableRows(block).every(row => this.#isNew(row));
    if (!hasLocalName(block, 'p') || this.read(block, 'base').text !== '') return false;
    const above = this.document.paragraph(this.indexOf(block) - 1)?.node;
    return [block, above].some(each => first(first(first(each, 'pPr'), 'rPr'), 'ins') !== undefined);
  }
}

const isProperties = (node: LosslessNode) => /(?:Pr|PrEx|Grid)$/.test(localName(node));

/** The paragraphs, tables and controls of a container; marks between them stay where they are. */
export const blocksOf = (holder: LosslessNode): LosslessNode[] =>
  elements(holder).filter(each => /^(?:p|tbl|sdt|customXml|smartTag|altChunk)$/.test(localName(each)));

/** Whether its rows and cells follow each other without anything around them. */
const isPlainTable = (table: LosslessNode): boolean =>
  elements(table, 'tr').length === tableRows(table).length &&
  elements(table, 'tr').every(row => elements(row, 'sdt').length === 0);
