// A merged letter counts its points, notes, captions and pages as if it stood alone.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first, valueIn, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { placeEndnotes, writeNoteOptions } from '#docx/edit/notes/note-options.ts';
import { mainPartRoot, writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { scanFields, spanInstruction } from '#docx/edit/references/fields/scan-fields.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { fieldParts, firstArgument, hasSwitch } from '#docx/read/fields/field-code.ts';
import { pageFormat } from '#docx/read/fields/field-roles.ts';
import { LetterLists } from './letter-lists.ts';

const noteKinds = ['footnote', 'endnote'] as const;

export class LetterCounts {
  readonly #edit: WordEdit;
  readonly #lists: LetterLists;
  /** Endnotes would stand behind the last letter of all. */
  readonly #gathersEndnotes: boolean;
  /** Its sections go on numbering: the page on which it ends is the count of its pages. */
  readonly #marksEnd: boolean;
  #number = 0;

  /** Readies the blocks of which each letter becomes a copy; `section` is the last one. */
  constructor(edit: WordEdit, pattern: readonly LosslessNode[], section: LosslessNode) {
    this.#edit = edit;
    this.#lists = new LetterLists(edit);
    restartCaptions(create('letter', {}, pattern));
    const sections = [...pattern.flatMap(block => walk(block, 'sectPr')), section];
    const others = sections.slice(1);
    const count = others.every(beginsAnew)
      ? 'SECTIONPAGES'
      : others.some(numbersAnew)
        ? undefined
        : pageOfEnd;
    if (count !== undefined)
      for (const story of [...pattern, ...sections.flatMap(each => headersOf(edit, each))])
        countOwnPages(story, count);
    this.#marksEnd = count === pageOfEnd;
    const endnotes = first(mainPartRoot(edit, 'settings'), 'endnotePr');
    this.#gathersEndnotes =
      valueIn(endnotes, 'pos') !== 'sectEnd' &&
      pattern.some(block => walk(block, 'endnoteReference').length > 0);
    if (this.#gathersEndnotes) placeEndnotes(writeMainPart(edit, 'settings'), 'sectEnd');
  }

  /** For the headers of the next letter. */
  countIn(story: LosslessNode): void {
    if (this.#marksEnd) rewriteCodes(story, code => code.replace(endMark, `${endMark}${this.#number}`));
  }

  /** Of a letter that has its sections. */
  begin(letter: LosslessNode, isFirst: boolean): void {
    if (this.#marksEnd) {
      this.countIn(letter);
      markEnd(this.#edit, letter, `${endMark}${this.#number++}`);
    }
    if (this.#gathersEndnotes)
      for (const section of walk(letter, 'sectPr').slice(0, -1))
        ensure(section, `${this.#edit.prefix}:noEndnote`);
    if (isFirst) return;
    this.#lists.renew(letter);
    restartNotes(this.#edit, letter);
  }
}

const endMark = '_LetterEnd';
const pageOfEnd = `PAGEREF ${endMark}`;

/** Whether a header is one of each letter's own, since it names the page on which that ends. */
export const asksForEnd = (story: LosslessNode): boolean => serialize(story).includes(pageOfEnd);

/** Around the last text: an empty paragraph at a section's end has no line on any page. */
function markEnd({ prefix, nextId }: WordEdit, letter: LosslessNode, name: string): void {
  const paragraphs = walk(letter, 'p');
  const last = paragraphs.findLast(each => walk(each, 't').length > 0) ?? paragraphs.at(-1);
  if (!last) return;
  const id = { [`${prefix}:id`]: nextId() };
  opened(last).children.push(
    create(`${prefix}:bookmarkStart`, { ...id, [`${prefix}:name`]: name }),
    create(`${prefix}:bookmarkEnd`, id),
  );
}

const numbersAnew = (section: LosslessNode): boolean =>
  attribute(first(section, 'pgNumType'), 'start') !== undefined;

/** As a letter does behind its envelope. */
const beginsAnew = (section: LosslessNode): boolean =>
  attribute(first(section, 'pgNumType'), 'start') === '1';

/** Numbers the notes of a letter from the first one on, unless each page or section does so already. */
function restartNotes(edit: WordEdit, letter: LosslessNode): void {
  const blocks = elements(letter);
  for (const kind of noteKinds) {
    const from = blocks.findIndex(block => walk(block, `${kind}Reference`).length > 0);
    const section = from < 0 ? undefined : blocks.slice(from).flatMap(block => walk(block, 'sectPr'))[0];
    if (!section) continue;
    const usual = first(mainPartRoot(edit, 'settings'), `${kind}Pr`);
    const restart = valueIn(first(section, `${kind}Pr`), 'numRestart') ?? valueIn(usual, 'numRestart');
    if (restart === undefined || restart === 'continuous')
      writeNoteOptions(ensure(section, `${edit.prefix}:${kind}Pr`), { restart: 'eachSect' }, edit.prefix);
  }
}

/** Captions keep their numbers when all fields are updated. */
function restartCaptions(letter: LosslessNode): void {
  const known = new Set<string | undefined>();
  for (const paragraph of walk(letter, 'p')) {
    const scan = scanFields([paragraph]);
    for (const span of scan.spans) {
      const { name, args } = fieldParts(spanInstruction(scan, span));
      const sequence = firstArgument(args)?.toLowerCase();
      if (name !== 'SEQ' || known.has(sequence)) continue;
      known.add(sequence);
      if (hasSwitch(args, 'r') || hasSwitch(args, 'c')) continue;
      const code = scan.hits.slice(span.begin, (span.separate ?? span.end) + 1).map(({ node }) => node);
      addToCode(code, ' \\r 1 ');
    }
  }
}

function addToCode(runs: readonly LosslessNode[], text: string): void {
  const instruction = attributeName(runs[0]!, 'instr');
  if (instruction) setAttribute(runs[0]!, instruction, attribute(runs[0]!, 'instr') + text);
  else opened(runs.flatMap(run => walk(run, 'instrText')).at(-1)!).children.push(text);
}

/** Has "Page 1 of 2" mean the letter's own pages, instead of those of all letters. */
const countOwnPages = (story: LosslessNode, count: string): void =>
  rewriteCodes(story, code => {
    // Pages would give the number in the format of their section.
    const isPlain = count === pageOfEnd && pageFormat(fieldParts(code).args) === undefined;
    return code.replace(
      /^(\s*)NUMPAGES\b/i,
      (_, blank: string) => blank + count + (isPlain ? ' \\* Arabic' : ''),
    );
  });

function rewriteCodes(story: LosslessNode, rewrite: (code: string) => string): void {
  for (const code of walk(story, 'instrText'))
    code.children = code.children.map(each => (typeof each === 'string' ? rewrite(each) : each));
  for (const field of walk(story, 'fldSimple'))
    setAttribute(field, attributeName(field, 'instr')!, rewrite(attribute(field, 'instr') ?? ''));
}

/** Those with a count of all pages, to be written. */
function headersOf({ parts, document }: WordEdit, section: LosslessNode): readonly LosslessNode[] {
  const ids = new Set(elements(section).map(each => attribute(each, 'id')));
  return parts
    .relationships(document.model.part)
    .filter(({ id, target }) => ids.has(id) && parts.has(target))
    .map(({ target }) => target)
    .filter(part => /NUMPAGES/i.test(serialize(first(parts.read(part))!)))
    .map(part => first(parts.write(part))!);
}
