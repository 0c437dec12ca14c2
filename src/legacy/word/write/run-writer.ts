// The text of a paragraph, with everything that stands in it as a letter of its own: breaks, fields, notes and pictures.
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import { allowed } from '#legacy/shared/markup.ts';
import type { FormField } from '#legacy/word/read/form-fields.ts';
import type { Chp } from '#legacy/word/read/properties/character-properties.ts';
import { beforeWall } from '#legacy/word/read/properties/sprms.ts';
import type { WordDocument } from '#legacy/word/read/word-document.ts';
import { formFieldXml } from '#legacy/word/write/markup/form-field-markup.ts';
import { rPr } from '#legacy/word/write/markup/run-properties.ts';
import type { Part } from '#legacy/word/write/parts/part.ts';
import { OpenFields } from './open-fields.ts';
import { changeXml, type Look, type RevisionAttrs, Runs, revisionsOf } from './runs.ts';
import type { StoryMarks } from './story-marks.ts';

const CHARACTER_WALL = 0x2a83;

/** The sign that stands for a note within its own text. */
export type NoteSign = 'footnoteRef' | 'endnoteRef' | 'annotationRef';

/** What a letter stands for that isn't text. */
export interface Objects {
  /** The picture of the letter at a position; an empty text when it has none. */
  inline(cp: number, chp: Chp, part: Part): string;
  /** The drawn object that is anchored at a position; `isInline` for one that stands in the line itself. */
  floating(cp: number, part: Part, isInline: boolean): string;
}

const bareFields = new Set(['EMBED', 'CONTROL', 'HTMLCONTROL', 'SHAPE', 'ADDIN']);
const FIELD_BEGIN = '\x13';
const FIELD_SEPARATOR = '\x14';
const FIELD_END = '\x15';

const signs: Readonly<Record<string, string>> = {
  '\t': '<w:tab/>',
  '\v': '<w:br/>',
  '\f': '<w:br w:type="page"/>',
  '\x0e': '<w:br w:type="column"/>',
  '\x1e': '<w:noBreakHyphen/>',
  '\x1f': '<w:softHyphen/>',
};
const separators: Readonly<Record<string, string>> = {
  '\x03': '<w:separator/>',
  '\x04': '<w:continuationSeparator/>',
};

export class RunWriter {
  readonly #doc: WordDocument;
  readonly #marks: StoryMarks;
  readonly #objects: Objects;
  readonly #attrs: RevisionAttrs;
  /** What refers to a note, by the position of its sign. */
  readonly #references = new Map<number, string>();
  /** The fields opened and not yet closed in the current story or cell. */
  #fieldStack = new OpenFields();
  /** A field's name that is written in English, and where it stood. */
  #renamed = { start: 0, end: 0, name: '' };

  constructor(doc: WordDocument, marks: StoryMarks, objects: Objects, attrs: RevisionAttrs) {
    this.#doc = doc;
    this.#marks = marks;
    this.#objects = objects;
    this.#attrs = attrs;
  }

  /** Has the letter at a position refer to a note. */
  refer(cp: number, reference: string): void {
    this.#references.set(cp, reference);
    // The letter gets a run of its own.
    this.#marks.add(cp, '');
    this.#marks.add(cp + 1, '');
  }

  /** What `write` gives, with fields of its own: those that it leaves open are closed in `close`. */
  inOwnFields<Result>(write: () => Result): { readonly result: Result; readonly close: string } {
    const outer = this.#fieldStack;
    this.#fieldStack = new OpenFields();
    const result = write();
    const close = this.closeFields();
    this.#fieldStack = outer;
    return { result, close };
  }

  /** Closes every open field. */
  closeFields(): string {
    const ends: string[] = [];
    for (let field = this.#fieldStack.end(); field; field = this.#fieldStack.end())
      if (!field.isBare) ends.push('<w:r><w:fldChar w:fldCharType="end"/></w:r>');
    return ends.join('');
  }

  /** The runs from `start` up to the paragraph's mark. */
  runs(start: number, mark: number, pStyle: number, part: Part, inNote: NoteSign | undefined): string {
    const runs = new Runs(this.#attrs);
    for (let cp = start; cp < mark; ) {
      runs.between(this.#marks.takeMarks(cp));
      const next = Math.min(mark, this.#doc.nextLook(cp), this.#marks.next(cp));
      this.#stretch(runs, cp, next, pStyle, part, inNote);
      cp = next;
    }
    return runs.toString();
  }

  /** How a letter looks, with its part in tracked changes. */
  lookAt(cp: number, chp: Chp, pStyle: number): Look {
    return { rPr: rPr(chp, this.#doc.styles), ...revisionsOf(chp), ...this.#changed(cp, chp, pStyle) };
  }

  #changed(cp: number, { propRMark }: Chp, pStyle: number): Pick<Look, 'changed'> {
    if (!propRMark) return {};
    const before = beforeWall(this.#doc.chpxAt(cp), CHARACTER_WALL);
    const { propRMark: _, ...chp } = before ? this.#doc.chpAt(cp, pStyle, before) : {};
    return { changed: { ...propRMark, rPr: rPr(chp, this.#doc.styles) } };
  }

  /** A tracked change of how the letter at a position looks. */
  rPrChange(chp: Chp, cp: number, pStyle: number): string {
    return changeXml(this.lookAt(cp, chp, pStyle), this.#attrs);
  }

  #stretch(
    runs: Runs,
    start: number,
    end: number,
    pStyle: number,
    part: Part,
    inNote: NoteSign | undefined,
  ): void {
    const chp = this.#doc.chpAt(start, pStyle);
    const look = this.lookAt(start, chp, pStyle);
    const reference = this.#references.get(start);
    if (reference) runs.alone(look, reference);
    if (chp.isSpecial && chp.symbol) {
      const { font, code } = chp.symbol;
      const char = code.toString(16).toUpperCase().padStart(4, '0');
      this.#add(
        runs,
        look,
        `<w:sym w:font="${escapeXml(font)}" w:char="${char}"/>`.repeat(end - start),
        'add',
      );
      return;
    }
    let cp = start;
    for (const [letters] of this.#doc.text.slice(start, end).matchAll(/[^\0-\x1f]+|[\0-\x1f]/g)) {
      const sign = letters < ' ' ? letters : '';
      if (sign === FIELD_BEGIN) this.#begin(runs, look, cp, pStyle);
      else if (sign === FIELD_SEPARATOR) this.#separate(runs, look);
      else if (sign === FIELD_END) this.#end(runs, look);
      else if (sign === '') this.#text(runs, look, cp, letters);
      else if (signs[sign]) this.#add(runs, look, signs[sign], 'add');
      else if (chp.isSpecial && !this.#fieldStack.areLeftOut)
        this.#add(runs, look, this.#object(sign, cp, chp, part, inNote));
      cp += letters.length;
    }
  }

  #add(runs: Runs, look: Look, content: string, way: 'add' | 'alone' = 'alone'): void {
    if (content && !this.#fieldStack.areLeftOut) runs[way](look, content);
  }

  #text(runs: Runs, look: Look, cp: number, letters: string): void {
    const isCode = this.#fieldStack.areCode;
    const [usual, deleted] = isCode ? ['instrText', 'delInstrText'] : ['t', 'delText'];
    const element = look.deleted ? deleted : usual;
    const content = escapeText(allowed(isCode ? this.#inEnglish(cp, letters) : letters));
    if (content) this.#add(runs, look, `<w:${element} xml:space="preserve">${content}</w:${element}>`, 'add');
  }

  #inEnglish(cp: number, letters: string): string {
    const { start, end, name } = this.#renamed;
    const [from, to] = [Math.max(0, start - cp), Math.min(letters.length, end - cp)];
    if (from >= to) return letters;
    return letters.slice(0, from) + (cp + from === start ? name : '') + letters.slice(to);
  }

  /** What a letter stands for that isn't text. */
  #object(sign: string, cp: number, chp: Chp, part: Part, inNote: NoteSign | undefined): string {
    const isDrawing = this.#fieldStack.innermost?.isDrawing === true;
    if (sign === '\x01') return chp.fData || isDrawing ? '' : this.#objects.inline(cp, chp, part);
    if (sign === '\b') return this.#objects.floating(cp, part, isDrawing);
    if (sign === '\x02' || sign === '\x05')
      return inNote && !this.#references.has(cp) ? `<w:${inNote}/>` : '';
    return separators[sign] ?? '';
  }

  #begin(runs: Runs, look: Look, cp: number, pStyle: number): void {
    const field = this.#doc.fields.get(cp);
    const isBare = field?.name !== undefined && bareFields.has(field.name);
    this.#rename(cp, field?.name);
    if (!isBare) {
      const form = this.formFieldOf(cp, pStyle);
      const lock = field?.isLocked ? ' w:fldLock="1"' : '';
      const inside = form ? formFieldXml(form) : '';
      const head = `<w:fldChar w:fldCharType="begin"${lock}`;
      this.#add(runs, look, inside ? `${head}>${inside}</w:fldChar>` : `${head}/>`);
    }
    this.#fieldStack.begin({ isBare, isDrawing: field?.name === 'SHAPE' });
  }

  /** Programs wrote the names of fields in their own language. */
  #rename(cp: number, name: string | undefined): void {
    if (!name || name === '=') return;
    const found = /^(\s*)([^\s\\"\x01\x13-\x15]+)/.exec(this.#doc.text.slice(cp + 1, cp + 64));
    if (!found || found[2]!.toUpperCase() === name) return;
    const start = cp + 1 + found[1]!.length;
    this.#renamed = { start, end: start + found[2]!.length, name };
  }

  #separate(runs: Runs, look: Look): void {
    const field = this.#fieldStack.separate();
    if (field && !field.isBare) this.#add(runs, look, '<w:fldChar w:fldCharType="separate"/>');
  }

  #end(runs: Runs, look: Look): void {
    const field = this.#fieldStack.end();
    if (field && !field.isBare) this.#add(runs, look, '<w:fldChar w:fldCharType="end"/>');
  }

  /** The form field whose field begins at a position. */
  formFieldOf(start: number, pStyle: number): FormField | undefined {
    const { text } = this.#doc;
    for (let cp = start + 1; cp < text.length; cp++) {
      const letter = text[cp]!;
      if (letter >= FIELD_BEGIN && letter <= FIELD_END) return undefined;
      if (letter !== '\x01') continue;
      const { fData, picLocation } = this.#doc.chpAt(cp, pStyle);
      return fData && picLocation !== undefined ? this.#doc.formField(picLocation) : undefined;
    }
    return undefined;
  }
}
