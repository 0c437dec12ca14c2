// One of the documents that are compared, with what is asked of its paragraphs.
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { CELL, CONTROL, LOCKED, type ParagraphKey, paragraphKey, SECTION } from './align-paragraphs.ts';
import { type ComparedParagraph, comparedParagraph, type TextView } from './compared-paragraph.ts';
import { type ObjectPlace, type ObjectSigns, objectPlace } from './object-signs.ts';

export class ComparedSide {
  readonly document: WordEditingDocument;
  readonly #signs: ObjectSigns;
  readonly #place: ObjectPlace;
  readonly #paragraphs = new Map<LosslessNode, ComparedParagraph>();
  #indexes: ReadonlyMap<LosslessNode, number> | undefined;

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
    if (hasLocalName(block, 'p')) {
      const ends = first(first(block, 'pPr'), 'sectPr') !== undefined;
      return paragraphKey(this.#textOf(block), ...(ends ? [SECTION] : []));
    }
    const text = this.#textIn(block);
    if (hasLocalName(block, 'sdt')) return paragraphKey(text, CONTROL);
    return hasLocalName(block, 'tbl')
      ? paragraphKey(text, CELL, ...(isPlainTable(block) ? [] : [LOCKED]))
      : paragraphKey(text, LOCKED);
  }

  /** A paragraph that was deleted is still known by what it said. */
  #textOf(paragraph: LosslessNode): string {
    return this.compared(paragraph).text || this.read(paragraph, 'base').text;
  }

  #textIn(holder: LosslessNode): string {
    const parts = elements(holder).filter(each => !isProperties(each));
    return parts
      .map(each => (hasLocalName(each, 'p') ? this.#textOf(each) : this.#textIn(each)))
      .join(hasLocalName(holder, 'tr') ? '\t' : '\n');
  }

  rowKey = (row: LosslessNode): ParagraphKey => this.#textIn(row);
}

const isProperties = (node: LosslessNode) => /(?:Pr|PrEx|Grid)$/.test(localName(node));

/** The paragraphs, tables and controls of a container; marks between them stay where they are. */
export const blocksOf = (holder: LosslessNode): LosslessNode[] =>
  elements(holder).filter(each => /^(?:p|tbl|sdt|customXml|smartTag|altChunk)$/.test(localName(each)));

/** Whether its rows and cells follow each other without anything around them. */
const isPlainTable = (table: LosslessNode): boolean =>
  elements(table, 'tr').length === tableRows(table).length &&
  elements(table, 'tr').every(row => elements(row, 'sdt').length === 0);
