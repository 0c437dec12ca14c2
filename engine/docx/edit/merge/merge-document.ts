// One document of letters, a copy for each record of a list.
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk, walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { fillFields } from '#docx/edit/merge/letters/fill-fields.ts';
import { asksForEnd, LetterCounts } from '#docx/edit/merge/letters/letter-counts.ts';
import { LetterIds } from '#docx/edit/merge/letters/letter-ids.ts';
import { hasMergeFields, MergedHeaders, withoutInherited } from '#docx/edit/merge/letters/merged-headers.ts';
import { MergedNotes } from '#docx/edit/merge/letters/merged-notes.ts';
import { type Answers, type MergedRecord, writingOf } from '#docx/edit/merge/letters/merged-text.ts';
import { blankHeader, type HeaderOrFooter } from '#docx/edit/sections/headers/edit-header.ts';
import { numberFromOne } from '#docx/edit/sections/section-properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { MergeCursor } from './recipients.ts';

export interface MergeOptions {
  /** Copies follow each other on the page, as in a directory. */
  readonly isList?: boolean;
  /** What was answered for the record at a position of the cursor. */
  readonly answers?: (position: number) => Answers;
}

/** Several recipients share a sheet of labels. */
export const holdsLabels = (blocks: readonly LosslessNode[]): boolean =>
  blocks.some(block => walkShared(block, 'instrText').some(code => /^\s*NEXT\s*$/i.test(textContent(code))));

/** Writes the body anew: a copy for each record, on pages of its own. */
export const mergeInto =
  (cursor: MergeCursor, options: MergeOptions = {}): WordCommand =>
  edit => {
    const letters = new Letters(edit, cursor, options);
    while (letters.writeNext());
    letters.finish();
    return undefined;
  };

/** The same step by step, for whoever shows how far it is. */
export class Letters {
  readonly #edit: WordEdit;
  readonly #cursor: MergeCursor;
  readonly #options: MergeOptions;
  readonly #pattern: readonly LosslessNode[];
  readonly #last: LosslessNode | undefined;
  readonly #section: LosslessNode;
  readonly #ids: LetterIds;
  readonly #headers: MergedHeaders;
  readonly #notes: MergedNotes;
  readonly #blank = new Map<HeaderOrFooter, string>();
  readonly #merged: LosslessNode[] = [];
  /** Nothing for sheets of labels and directories, which count on from record to record. */
  readonly #counts: LetterCounts | undefined;

  constructor(edit: WordEdit, cursor: MergeCursor, options: MergeOptions = {}) {
    this.#edit = edit;
    this.#cursor = cursor;
    this.#options = options;
    const blocks = elements(edit.body);
    this.#last = blocks.find(each => hasLocalName(each, 'sectPr'));
    this.#pattern = blocks.filter(each => each !== this.#last).map(cloneTree);
    this.#section = this.#last ? cloneTree(this.#last) : create(`${edit.prefix}:sectPr`);
    this.#ids = new LetterIds(edit);
    this.#headers = new MergedHeaders(edit, story => hasMergeFields(story) || asksForEnd(story));
    this.#notes = new MergedNotes(edit, this.#ids);
    const isLetter = !options.isList && !holdsLabels(this.#pattern);
    this.#counts = isLetter ? new LetterCounts(edit, this.#pattern, this.#section) : undefined;
  }

  /** Writes the letter to the next record; `false` when there is none left. */
  writeNext(): boolean {
    const cursor = this.#cursor;
    if (cursor.isExhausted) return false;
    const { isList = false, answers } = this.#options;
    const { position: start, sequence } = cursor;
    const copy = create('copy', {}, this.#pattern.map(cloneTree));
    const record: MergedRecord = {
      cursor,
      bookmarks: new Map(),
      ...writingOf(this.#edit.document.model),
      ...(answers && { answers: answers(start) }),
    };
    const isWanted = fillFields(copy, record, this.#edit);
    const next = Math.max(cursor.position, start) + 1;
    const nextSequence = isWanted ? cursor.sequence + 1 : sequence;
    if (isWanted) {
      if (this.#merged.length > 0) this.#ids.renew(copy);
      // The page shows the record with which it began.
      cursor.position = start;
      cursor.sequence = sequence;
      this.#notes.write(copy, this.#merged.length === 0, note => this.#fillBeside(note, record));
      if (!isList) this.#endLetter(copy, record);
      this.#counts?.begin(copy, this.#merged.length === 0);
      if (!isList || !this.#addRows(copy)) for (const block of elements(copy)) this.#merged.push(block);
    }
    cursor.position = next;
    cursor.sequence = nextSequence;
    return !cursor.isExhausted;
  }

  /** Puts the letters into the place of the text. */
  finish(): void {
    const letters = this.#merged;
    if (letters.length === 0) throw new UserFacingError(tr('No record of the list is left to be merged.'));
    const last = this.#options.isList ? this.#last : takenSection(letters);
    this.#edit.body.children = [...letters, ...(last ? [last] : [])];
  }

  /** Of a table alone, a list has the rows for each record in one table. */
  #addRows(copy: LosslessNode): boolean {
    const [table, behind, ...more] = elements(copy);
    const isAlone = table && behind && more.length === 0 && hasLocalName(table, 'tbl');
    const known = this.#merged[0];
    if (!isAlone || !known || walk(behind, 'r').length > 0) return false;
    known.children.push(...elements(table, 'tr'));
    return true;
  }

  /** Each letter is a section, with headers of its own where these ask for the record. */
  #endLetter(copy: LosslessNode, record: MergedRecord): void {
    endSection(copy, cloneTree(this.#section), this.#edit.prefix);
    const sections = walk(copy, 'sectPr');
    beginPage(sections[0]!);
    for (const section of sections)
      this.#headers.fill(section, header => {
        this.#fillBeside(header, record);
        this.#counts?.countIn(header);
      });
    if (this.#merged.length === 0) return;
    withoutInherited(sections, side => this.#blankHeader(side));
    // Each recipient reads from the first page on.
    numberFromOne(sections[0]!, this.#edit.prefix);
  }

  /** Of text outside the letter's own, which doesn't move on in the list. */
  #fillBeside(story: LosslessNode, record: MergedRecord): void {
    fillFields(story, { ...record, cursor: record.cursor.copy() }, this.#edit);
  }

  #blankHeader(side: HeaderOrFooter): string {
    const id = this.#blank.get(side) ?? blankHeader(this.#edit, side);
    this.#blank.set(side, id);
    return id;
  }
}

/** A letter does so, however its text began; for both sides of a sheet, it may want an odd page. */
function beginPage(section: LosslessNode): void {
  const type = attribute(first(section, 'type'), 'val');
  if (type === 'continuous' || type === 'nextColumn') removeChildren(section, 'type');
}

function endSection(copy: LosslessNode, section: LosslessNode, prefix: string): void {
  const last = elements(copy).at(-1);
  const isFree = last && hasLocalName(last, 'p') && !first(first(last, 'pPr'), 'sectPr');
  const paragraph = isFree ? last : create(`${prefix}:p`);
  if (!isFree) copy.children.push(paragraph);
  let properties = first(paragraph, 'pPr');
  if (!properties) opened(paragraph).children.unshift((properties = create(`${prefix}:pPr`)));
  const { children } = opened(properties);
  const at = children.findIndex(each => typeof each !== 'string' && hasLocalName(each, 'pPrChange'));
  children.splice(at < 0 ? children.length : at, 0, section);
}

/** The last section of a document stands behind its text. */
function takenSection(letters: readonly LosslessNode[]): LosslessNode {
  const properties = first(letters.at(-1), 'pPr')!;
  const section = first(properties, 'sectPr')!;
  removeChildren(properties, 'sectPr');
  return section;
}
