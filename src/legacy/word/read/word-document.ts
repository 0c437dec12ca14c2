// A Word file of the 97-2003 formats, or of Word 6 or 95, as a model that is only read.
import { textDecoderFor } from '#core/bytes/code-pages.ts';
import { i16, i32, stretch, tried, u16 } from '#legacy/shared/bytes.ts';
import type { Streams } from '#legacy/shared/streams.ts';
import {
  type Anchor,
  readAnchors,
  readShapes,
  readTextBoxes,
  type Shapes,
  type TextBoxStory,
} from './anchors.ts';
import { type DocumentSettings, readDocumentSettings } from './document-settings.ts';
import { decodeNarrow, decodeWide, word6Encoding } from './encodings.ts';
import { type Field, readFields } from './fields.ts';
import {
  type FileInformation,
  readFileInformation,
  type Stories,
  type TableName,
} from './file-information.ts';
import { fontEncodings, readFonts } from './fonts.ts';
import { type FormField, readFormField } from './form-fields.ts';
import {
  btePages,
  characterRuns,
  type FormattedRun,
  nextChange,
  type ParagraphRun,
  paragraphRuns,
  runAt,
  word6BtePages,
} from './formatted-pages.ts';
import { type HeaderStories, readHeaderStories } from './headers.ts';
import { type List, type ListOverride, readLists } from './lists.ts';
import { type Comment, type Note, readComments, readNotes } from './notes.ts';
import type { Piece } from './pieces.ts';
import { plexEntries } from './plex.ts';
import { applyChp, type Chp, TOGGLES } from './properties/character-properties.ts';
import { modernGrpprl } from './properties/older-sprms.ts';
import { applyPap, asTextRuns, type OldNumbering, type Pap } from './properties/paragraph-properties.ts';
import { type Section, sectionOf } from './properties/section-properties.ts';
import { beforeWall, longOf, sprms, wordOf } from './properties/sprms.ts';
import { type Bookmark, readBookmarks, readSttb } from './string-tables.ts';
import { NO_STYLE, readStyles, type Style } from './styles.ts';
import { readText } from './text.ts';

const CHARACTER_STYLE = 0x4a30;
const PARAGRAPH_WALL = 0x2664;
const mostBases = 20;
const nothing = new Uint8Array();

/** A section and the text that it holds. */
export interface PlacedSection extends Section {
  readonly start: number;
  readonly end: number;
}

/**
 * Positions count the letters of `text`, which holds all stories one after another, with the signs that end paragraphs
 * and cells and stand for pictures, notes and fields.
 */
export class WordDocument {
  readonly text: string;
  readonly stories: Stories;
  readonly styles: readonly (Style | undefined)[];
  /** The fonts of text that names none: for western, East Asian and other letters. */
  readonly usualFonts: readonly string[];
  readonly fonts: readonly string[];
  readonly sections: readonly PlacedSection[];
  readonly lists: readonly List[];
  readonly listOverrides: readonly ListOverride[];
  readonly fields: ReadonlyMap<number, Field>;
  readonly bookmarks: readonly Bookmark[];
  readonly headers: HeaderStories;
  /** What floats beside the text, by the letters that hold it. */
  readonly anchors: ReadonlyMap<number, Anchor>;
  readonly textBoxes: { readonly main: readonly TextBoxStory[]; readonly headers: readonly TextBoxStory[] };
  readonly footnotes: readonly Note[];
  readonly endnotes: readonly Note[];
  readonly comments: readonly Comment[];
  readonly settings: DocumentSettings | undefined;
  readonly language: number;
  /** Who made tracked changes. */
  readonly reviewers: readonly string[];

  readonly #stream: Uint8Array;
  readonly #tables: Uint8Array;
  readonly #data: Uint8Array;
  readonly #info: FileInformation;
  readonly #pieces: readonly Piece[];
  readonly #characters: readonly FormattedRun[];
  readonly #paragraphs: readonly ParagraphRun[];
  #shapes: Shapes | undefined;
  readonly #styleChps = new Map<number, Chp>();
  readonly #styleAnls = new Map<number, OldNumbering>();

  /** Fails when not even the text can be read; what else is damaged is as if it weren't there. */
  constructor(stream: Uint8Array, streams: Streams) {
    const info = readFileInformation(stream);
    this.#stream = stream;
    this.#info = info;
    this.#tables = streams.read(info.tableStream) ?? nothing;
    this.#data = info.isWord6 ? stream : (streams.read('Data') ?? nothing);
    const { text, pieces } = readText(stream, streams);
    this.#pieces = pieces;
    this.stories = info.stories;
    this.language = info.language;

    const isWord6 = info.isWord6;
    const pages = (name: TableName, count: number) =>
      tried(() => (isWord6 ? word6BtePages(this.table(name), count) : btePages(this.table(name)))) ?? [];
    const modern = <Run extends FormattedRun>(runs: readonly Run[]): readonly Run[] =>
      isWord6 ? runs.map(run => ({ ...run, grpprl: modernGrpprl(run.grpprl) })) : runs;
    this.#characters = modern(characterRuns(stream, pages('characterPages', info.characterPageCount)));
    this.#paragraphs = modern(
      paragraphRuns(stream, pages('paragraphPages', info.paragraphPageCount), isWord6),
    );

    const encoding = word6Encoding(stream);
    const fonts = info.place('fonts');
    this.fonts = tried(() => readFonts(this.#tables, fonts.at, fonts.size, isWord6, encoding)) ?? [];
    const sheet = tried(() =>
      readStyles(this.table('styles'), isWord6 ? textDecoderFor(encoding) : undefined),
    );
    this.styles = sheet?.styles ?? [];
    this.usualFonts = sheet?.usualFonts.map(index => this.fonts[index] ?? '') ?? [];
    this.text = isWord6 ? this.#lettersOfFonts(text) : text;
    const { lists, overrides } = readLists(this.#tables, info.place('lists'), info.place('listOverrides'));
    this.lists = lists;
    this.listOverrides = overrides;
    this.sections = this.#readSections();
    this.fields = this.#readFields();
    this.bookmarks =
      tried(() =>
        readBookmarks(
          this.table('bookmarkNames'),
          this.table('bookmarkStarts'),
          this.table('bookmarkEnds'),
          0,
        ),
      ) ?? [];
    this.settings = tried(() => readDocumentSettings(this.table('document')));
    this.headers = this.#readHeaders();
    this.footnotes = this.#readNotes('footnoteRefs', 'footnoteTexts', this.stories.footnotes);
    this.endnotes = this.#readNotes('endnoteRefs', 'endnoteTexts', this.stories.endnotes);
    this.comments = this.#readComments();
    const { main, headers, textBoxes, headerTextBoxes, end } = this.stories;
    this.anchors = new Map([
      ...(isWord6 ? [] : readAnchors(this.table('anchorsMain'), main)),
      ...(isWord6 ? [] : readAnchors(this.table('anchorsHeaders'), headers)),
    ]);
    this.textBoxes = {
      main: readTextBoxes(this.table('boxesMain'), textBoxes, headerTextBoxes),
      headers: readTextBoxes(this.table('boxesHeaders'), headerTextBoxes, end),
    };
    this.reviewers = readSttb(this.table('reviewers')).map(({ text }) => text);
  }

  /** The drawn objects of the main text and those of the headers. */
  get shapes(): Shapes {
    this.#shapes ??= readShapes(this.isWord6 ? nothing : this.table('drawings'));
    return this.#shapes;
  }

  /** The bytes of a table; none when the file has no such table, fewer than it says when it is cut short. */
  table(name: TableName): Uint8Array {
    const { at, size } = this.#info.place(name);
    return this.#tables.subarray(at, at + size);
  }

  /** Whether the file still tells how its paragraphs look; each has at least a style. */
  get isFormatted(): boolean {
    return this.#paragraphs.length > 0;
  }

  get isWord6(): boolean {
    return this.#info.isWord6;
  }

  /** Files of Word 6 tell the wrong language now and then; their fonts tell which letters the bytes stand for. */
  #lettersOfFonts(text: string): string {
    const encodings = fontEncodings(this.table('fonts'));
    const wide = encodings.find(encoding => encoding && !encoding.startsWith('windows-'));
    if (encodings.every(encoding => encoding === undefined)) return text;
    const letters: string[] = [];
    let start = 0;
    for (const [paragraph] of text.matchAll(/[^\r\x07]*[\r\x07]|[^\r\x07]+$/g)) {
      const end = start + paragraph.length;
      const { istd } = this.#papxAt(end - 1);
      for (let cp = start; cp < end; ) {
        const next = Math.min(end, this.nextLook(cp));
        const font = { ...this.styleChp(istd), ...this.chpAt(cp, istd) }.font ?? 0;
        const encoding = this.#info.isWide ? wide : encodings[font];
        letters.push(encoding ? this.#decoded(cp, next, encoding) : text.slice(cp, next));
        cp = next;
      }
      start = end;
    }
    return letters.join('');
  }

  /** Letters that lie in one piece, in another code page. */
  #decoded(start: number, end: number, encoding: string): string {
    const piece = this.#pieceAt(start)!;
    const bytes = this.#stream.subarray(byteOfLetter(piece, start), byteOfLetter(piece, end));
    return piece.bytesPerLetter === 2 ? decodeWide(encoding, bytes) : decodeNarrow(encoding, bytes);
  }

  #readSections(): readonly PlacedSection[] {
    const sections = plexEntries(this.table('sections'), 12).map(({ start, end, data }) => {
      const at = i32(data, 2);
      const grpprl = at === -1 ? undefined : tried(() => this.#sectionChanges(at));
      return { ...sectionOf(grpprl ?? nothing), start, end };
    });
    return sections.length > 0
      ? sections
      : [{ ...sectionOf(nothing), start: 0, end: this.stories.footnotes }];
  }

  #sectionChanges(at: number): Uint8Array {
    const changes = stretch(this.#stream, at + 2, i16(this.#stream, at));
    return this.isWord6 ? modernGrpprl(changes) : changes;
  }

  #readFields(): ReadonlyMap<number, Field> {
    const { main, footnotes, headers, annotations, endnotes, textBoxes, headerTextBoxes } = this.stories;
    const tables = [
      ['fieldsMain', main],
      ['fieldsFootnotes', footnotes],
      ['fieldsHeaders', headers],
      ['fieldsComments', annotations],
      ['fieldsEndnotes', endnotes],
      ['fieldsBoxes', textBoxes],
      ['fieldsHeaderBoxes', headerTextBoxes],
    ] as const;
    return new Map(tables.flatMap(([name, base]) => [...readFields(this.table(name), base)]));
  }

  #readHeaders(): HeaderStories {
    const kinds = this.isWord6
      ? { document: this.settings?.headerKinds ?? 0, sections: this.sections.map(each => each.headerKinds) }
      : undefined;
    const { headers } = this.stories;
    return readHeaderStories(this.table('headers'), headers, this.sections.length, kinds);
  }

  #readNotes(refs: TableName, texts: TableName, base: number): readonly Note[] {
    return tried(() => readNotes(this.table(refs), this.table(texts), base)) ?? [];
  }

  #readComments(): readonly Comment[] {
    const tables = {
      refs: this.table('commentRefs'),
      texts: this.table('commentTexts'),
      authors: this.table('commentAuthors'),
      names: this.table('commentBookmarkNames'),
      starts: this.table('commentStarts'),
      ends: this.table('commentEnds'),
      more: this.table('commentDates'),
    };
    return tried(() => readComments(tables, this.stories.annotations, this.isWord6)) ?? [];
  }

  #pieceAt(cp: number): Piece | undefined {
    let [low, high] = [0, this.#pieces.length - 1];
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if (this.#pieces[middle]!.start <= cp) low = middle;
      else high = middle - 1;
    }
    const piece = this.#pieces[low];
    return piece && cp < piece.end ? piece : undefined;
  }

  /** The lists of changes in force at a letter, in the order in which they apply. */
  chpxAt(cp: number): readonly Uint8Array[] {
    const piece = this.#pieceAt(cp);
    if (!piece) return [];
    const run = runAt(this.#characters, byteOfLetter(piece, cp));
    return [run?.grpprl, piece.grpprl].filter(list => list !== undefined);
  }

  /** Where letters may look different next, behind a position. */
  nextLook(cp: number): number {
    const piece = this.#pieceAt(cp);
    if (!piece) return cp + 1;
    const at = byteOfLetter(piece, cp);
    const letters = Math.ceil((nextChange(this.#characters, at) - at) / piece.bytesPerLetter);
    return Math.min(piece.end, cp + Math.max(1, letters));
  }

  /** The changes of a paragraph, by the position of its mark, and its style. */
  #papxAt(cp: number): { readonly istd: number; readonly grpprls: readonly Uint8Array[] } {
    const piece = this.#pieceAt(cp);
    const run = piece && runAt(this.#paragraphs, byteOfLetter(piece, cp));
    const own = run ? this.#whole(run.grpprl) : nothing;
    return { istd: run?.istd ?? 0, grpprls: piece?.grpprl ? [own, piece.grpprl] : [own] };
  }

  /** A list that is too long for its page lies in the data stream. */
  #whole(grpprl: Uint8Array): Uint8Array {
    const [first] = sprms(grpprl);
    if (first?.opcode !== 0x6646 && first?.opcode !== 0x6645) return grpprl;
    const at = longOf(first) ?? 0;
    return tried(() => stretch(this.#data, at + 2, u16(this.#data, at))) ?? nothing;
  }

  /** What the paragraph states itself, by the position of its mark; what its style says isn't in it. */
  papAt(cp: number): Pap {
    const { istd, grpprls } = this.#papxAt(cp);
    return this.#settled(grpprls.reduce(applyPap, { istd }));
  }

  #settled(pap: Pap): Pap {
    return asTextRuns(pap, pap.bidi ?? this.#isBidiStyle(pap.istd));
  }

  /** What a paragraph style states itself. */
  stylePap(istd: number): Pap {
    return this.#settled(applyPap({ istd }, this.styles[istd]?.papx ?? nothing));
  }

  /** Whether text of a style runs from right to left. */
  #isBidiStyle(istd: number, depth = 0): boolean {
    const style = this.styles[istd];
    if (!style || depth > mostBases) return false;
    const own = applyPap({ istd }, style.papx).bidi;
    return own ?? this.#isBidiStyle(style.base, depth + 1);
  }

  /** The paragraph before a tracked change of its look; nothing when the file kept no earlier one. */
  papBeforeChange(cp: number): Pap | undefined {
    const { istd, grpprls } = this.#papxAt(cp);
    const pap = beforeWall(grpprls, PARAGRAPH_WALL)?.reduce<Pap>(applyPap, { istd });
    return pap && this.#settled(pap);
  }

  /** The form field at a byte of the data stream. */
  formField(location: number): FormField | undefined {
    return readFormField(this.#data, location);
  }

  /** The stream of the text, in which pictures of drawn objects lie, too. */
  get stream(): Uint8Array {
    return this.#stream;
  }

  /** The stream in which pictures in the text lie. */
  get data(): Uint8Array {
    return this.#data;
  }

  /** How letters of a style look, with all that it inherits. */
  styleChp(istd: number, depth = 0): Chp {
    const known = this.#styleChps.get(istd);
    if (known) return known;
    const style = this.styles[istd];
    if (!style || depth > mostBases) return {};
    const base = style.base === NO_STYLE ? {} : this.styleChp(style.base, depth + 1);
    const { rStyle: _, ...chp } = applyChp({ ...base }, style.chpx, base, this.fonts);
    this.#styleChps.set(istd, chp);
    return chp;
  }

  /** The old numbering of a style, with what it inherits. */
  styleAnl(istd: number, depth = 0): OldNumbering {
    const known = this.#styleAnls.get(istd);
    if (known) return known;
    const style = this.styles[istd];
    if (!style || depth > mostBases) return {};
    const base = style.base === NO_STYLE ? {} : this.styleAnl(style.base, depth + 1);
    const { anLevel, anld } = applyPap({ ...base, istd }, style.papx);
    const own = { ...(anLevel !== undefined && { anLevel }), ...(anld && { anld }) };
    this.#styleAnls.set(istd, own);
    return own;
  }

  /**
   * What is stated of a letter itself, over the style of its paragraph and over its character style, to which "as the
   * style has it" and "unlike the style" refer.
   */
  chpAt(cp: number, pStyle: number, grpprls = this.chpxAt(cp)): Chp {
    const styled = grpprls.flatMap(list => sprms(list)).findLast(({ opcode }) => opcode === CHARACTER_STYLE);
    const own = styled && wordOf(styled);
    const base = own === undefined ? this.styleChp(pStyle) : this.#bothStyles(pStyle, own);
    return grpprls.reduce<Chp>((chp, list) => applyChp(chp, list, base, this.fonts), {});
  }

  /** Bold within a bold paragraph is plain again. */
  #bothStyles(pStyle: number, rStyle: number): Chp {
    const [paragraph, character] = [this.styleChp(pStyle), this.styleChp(rStyle)];
    const both = { ...paragraph, ...character };
    for (const name of TOGGLES)
      if (character[name] !== undefined) both[name] = (paragraph[name] ?? false) !== character[name];
    return both;
  }
}

const byteOfLetter = ({ at, start, bytesPerLetter }: Piece, cp: number): number =>
  at + (cp - start) * bytesPerLetter;
