// Reads rich text (RTF), which some programs offer without HTML, as the records that pasted pages give too.

import { codePageOfCharset, decodeCodePage } from '#core/bytes/code-pages.ts';
import type { Alignment, BorderSpec } from '#docx/model/new-content.ts';
import type { TabStop } from '#docx/model/paragraph.ts';
import type {
  WebBlock,
  WebItem,
  WebLook,
  WebParagraph,
  WebRun,
  WebSetting,
  WebStyle,
} from '#docx/model/web-content.ts';
import { fieldParts } from '#docx/read/fields/field-code.ts';
import { NAME_TABLES, RtfNames } from './rtf-names.ts';
import { RtfPicture } from './rtf-picture.ts';
import { type CellFrame, type RtfRow, tableOf } from './rtf-tables.ts';
import { type RtfToken, rtfTokens } from './rtf-tokens.ts';
import {
  ALIGNMENTS,
  CELL_ALIGNMENTS,
  ESCAPED,
  LINES,
  MEASURES,
  OLDER_FORMATS,
  OTHERS,
  SIDES,
  SIGNS,
  type Sides,
  SWITCHES,
  TABS,
  UNDERLINES,
} from './rtf-words.ts';

/** What a brace closes off again. */
interface Group {
  /** The text, a table of names, a field's code, a picture, or something that isn't read. */
  destination: string;
  /**
   * Run words put a new record here and leave the old one as it was, so the copy of a group made
   * at an opening brace can share it.
   */
  look: WebLook;
  font: number | undefined;
  isHidden: boolean;
  /** How many signs stand for one letter in programs that don't know it. */
  skipped: number;
  /**
   * Set where a field's result begins. Groups inside take it over, since an opening brace copies
   * the group, and the closing brace brings back what held before.
   */
  link: string | undefined;
  isNote?: true;
  field?: WebRun['field'];
}

/**
 * This isn't part of a group, so a closing brace doesn't take it back. It also outlives the end of
 * its paragraph: the next one is set alike until `pard` puts a new record in its place.
 */
interface ParagraphLook {
  align?: Alignment;
  style?: number;
  /** The style that a style goes by. */
  basedOn?: number;
  /**
   * The number given by `ls`; 0 counts as no list.
   */
  list?: number;
  level?: number;
  /** Lists of older programs say for themselves how they count. */
  older?: { format: string; start?: number; before: string; behind: string };
  /**
   * 0 outside tables, 1 in a cell of the outermost table, and one more for each table within. It
   * is the index in `#levels` of the level that takes the paragraph.
   */
  depth: number;
  /**
   * Measures are kept in points, a twentieth of the numbers in the file: `li720` gives 36.
   */
  setting: WebSetting;
  /** Whether a line's height counts in lines. */
  countsLines?: boolean;
  /** What was said of the tab stop that comes next. */
  tab?: Partial<TabStop>;
}

/** What a style gives to text and paragraphs that say nothing themselves. */
interface RtfStyle {
  readonly look: WebLook;
  readonly font: number | undefined;
  readonly paragraph: ParagraphLook;
}

/** A table that is being read; the text itself is the one around all others. */
interface Level {
  /**
   * What was read since the last cell ended. On level 0 nothing takes it away, so it grows into
   * the result of the whole read.
   */
  blocks: WebBlock[];
  cells: (readonly WebBlock[])[];
  frames: CellFrame[];
  /**
   * Gathers what is said of one cell until `cellx` gives the right edge and moves it to `frames`.
   */
  frame: Omit<CellFrame, 'right'>;
  rows: RtfRow[];
}

/**
 * `#goTo` makes a level for each step of depth, so the number behind `itap` is cut to this before
 * it is used.
 */
const MOST_DEPTH = 64;
const newLevel = (): Level => ({ blocks: [], cells: [], frames: [], frame: {}, rows: [] });

const newParagraph = (): ParagraphLook => ({ depth: 0, setting: {} });

export const readRtf = (rtf: string): readonly WebBlock[] => new RtfReader().read(rtfTokens(rtf));

/** A header or footer of the first section that has one. */
export interface RtfHeader {
  readonly side: 'header' | 'footer';
  /** The pages that show it. */
  readonly kind: 'default' | 'even' | 'first';
  readonly blocks: readonly WebBlock[];
}

/** A whole file: its text, and what its pages show above and below that. */
export function readRtfFile(rtf: string) {
  const reader = new RtfReader();
  const blocks = reader.read(rtfTokens(rtf));
  // These are filled in by `read`, so they must be taken after it has run.
  const { headers, hasFirstPage, hasEvenPages, lostHeaders } = reader;
  return { blocks, headers, hasFirstPage, hasEvenPages, lostHeaders };
}

const HEADER = /^(header|footer)([lrf]?)$/;
const PAGE_FIELD = /^\s*(PAGE|NUMPAGES|SECTIONPAGES)\b/i;

/**
 * Tokens drive the reader: braces save and restore `#group`, words change the group, the paragraph
 * or the innermost table, and letters become runs. Runs gather until their paragraph ends, which
 * then goes to the blocks of its level; a level that ends becomes a table among the blocks of the
 * level around it. One reader serves for one read, because nothing sets its state back.
 */
class RtfReader {
  readonly #names: RtfNames;
  /**
   * The first entry is the text itself and stays: depths are kept at 0 or more, so `#goTo` doesn't
   * take it off.
   */
  readonly #levels: Level[] = [newLevel()];
  /**
   * Copies of the groups around the open one. `#group` itself isn't among them, so the stack is
   * empty outside all braces.
   */
  readonly #groups: Group[] = [];
  #group: Group = {
    destination: 'text',
    look: {},
    font: undefined,
    isHidden: false,
    skipped: 1,
    link: undefined,
  };
  #paragraph = newParagraph();
  readonly #styles: Map<number, RtfStyle>;
  readonly #isHeader: boolean;
  /** Where the lines run that are being told. */
  #sides: Sides | undefined;
  #runs: WebRun[] = [];
  /**
   * Gathered and decoded together, because in some code pages one letter takes two bytes, each
   * written as an escape of its own.
   */
  #bytes: number[] = [];
  /** Signs still to be passed over behind a letter that was told by its number. */
  #toSkip = 0;
  #codePage = 1252;
  /**
   * Whether the token just before was `\*`, which lets a program pass over a group whose word it
   * doesn't know.
   */
  #isMarked = false;
  #fieldCode = '';
  /** Where the text goes on behind the note that is being read. */
  #besideNote: { readonly runs: WebRun[]; readonly paragraph: ParagraphLook } | undefined;
  /** A section begins on a new page, if it doesn't say otherwise. */
  #startsPage = false;
  #isFirstSection = true;
  #picture: RtfPicture | undefined;
  /** Whether the field that is being read has shown anything. */
  #isFieldShown = true;
  /**
   * Kept so that the reader of a header can go on from the same place and hand the rest back.
   */
  #tokens: Iterator<RtfToken> = [][Symbol.iterator]();
  readonly headers: RtfHeader[] = [];
  hasFirstPage = false;
  hasEvenPages = false;
  /** How many headers of later sections say something else. */
  lostHeaders = 0;

  /** `text` is the reader of the text whose header this one reads. */
  constructor(text?: RtfReader) {
    // A header uses fonts, colors, lists and styles that were told before the text, so it shares
    // those tables. The code page is copied: a change in the header stays there.
    this.#names = text ? text.#names : new RtfNames();
    this.#styles = text ? text.#styles : new Map();
    this.#codePage = text ? text.#codePage : 1252;
    this.#isHeader = text !== undefined;
  }

  /** Up to the end of the group that is open. */
  read(tokens: Iterator<RtfToken>): readonly WebBlock[] {
    this.#tokens = tokens;
    // The iterator is stepped by hand because a header's reader leaves the loop early. Leaving a
    // `for...of` would close an iterator that the outer reader still has to go on with.
    for (let next = tokens.next(); !next.done; next = tokens.next()) {
      const token = next.value;
      // Has to come before the token is handled: a word or a brace can change the font, and with
      // it the code page that the bytes were written in.
      if (token.kind !== 'byte') this.#endBytes();
      // A header's reader starts behind the opening brace with an empty stack, so a closing brace
      // that finds it empty is the header's own.
      if (token.kind === 'close' && this.#isHeader && this.#groups.length === 0) break;
      if (token.kind === 'open') this.#groups.push({ ...this.#group });
      else if (token.kind === 'close') this.#close();
      else if (token.kind === 'word') this.#word(token.word, token.param);
      else if (token.kind === 'byte') this.#byte(token.byte);
      else if (token.kind === 'text') this.#text(this.#unskipped(token.text));
      else if (token.kind === 'symbol') this.#symbol(token.sign);
      this.#isMarked = token.kind === 'symbol' && token.sign === '*';
    }
    this.#endBytes();
    // A file can stop within a note. The note is put into its paragraph first, and the flag goes
    // next, since with it `#endParagraph` would only add a line break and the last paragraph would
    // be lost.
    if (this.#besideNote) this.#endNote();
    delete this.#group.isNote;
    if (this.#runs.length > 0) this.#endParagraph();
    // Closes tables that the file left open, so that their content reaches the outermost blocks.
    this.#goTo(0);
    return this.#levels[0]!.blocks;
  }

  #close(): void {
    const { destination } = this.#group;
    const outer = this.#groups.pop();
    // A closing brace too many is passed over, and the text behind it is still read: `yes}}} more`
    // gives `yes more`.
    if (!outer) return;
    // Groups within a picture have its destination too, so the picture ends only where the group
    // around it is something else.
    if (destination === 'pict' && outer.destination !== 'pict') {
      const picture = this.#picture?.end();
      if (picture && outer.destination === 'text') this.#runs.push({ text: '', picture });
    }
    // Each style stands in a group of its own inside the table, and its words have gathered in
    // `#group` and `#paragraph` by the time the brace closes.
    if (destination === 'stylesheet') this.#endStyle();
    // Some programs leave it to the reader to count.
    if (this.#group.field && !outer.field && !this.#isFieldShown) this.#text('1');
    // Inner groups copy `isNote`, so the note ends only at the brace that leads out of it.
    if (this.#group.isNote && !outer.isNote) this.#endNote();
    this.#group = outer;
  }

  /** Its mark and the blank behind it are put in with the note. */
  #endNote(): void {
    const { runs, paragraph } = this.#besideNote!;
    // The blank behind the mark is trimmed from the first run, and the line break that a closing
    // `par` left as the last run is dropped. A note of ` see `, then `par`, `c` and `par` keeps
    // only the break between the two.
    const [first, ...rest] = this.#runs;
    const said = first ? [{ ...first, text: first.text.trimStart() }, ...rest] : [];
    const last = said.at(-1);
    const footnote = last?.text === '\n' ? said.slice(0, -1) : said;
    this.#runs = [...runs, { text: '', footnote }];
    this.#paragraph = paragraph;
    this.#besideNote = undefined;
  }

  #endStyle(): void {
    const { look, font } = this.#group;
    const paragraph = this.#paragraph;
    // A style without a number of its own is kept as 0. The paragraph record is handed over and
    // replaced, so the next style starts from nothing.
    this.#styles.set(paragraph.style ?? 0, { look, font, paragraph });
    this.#paragraph = newParagraph();
  }

  /**
   * Programs repeat in the text what its style says; one that says nothing at all leaves it to the style, which leaves to
   * the one that it goes by what it doesn't say.
   */
  get #style(): RtfStyle | undefined {
    const chain: RtfStyle[] = [];
    let next = this.#styles.get(this.#paragraph.style ?? -1);
    // Each base goes in front, so the outermost comes first. The check for styles already in the
    // chain ends the walk where styles go by each other in a circle.
    while (next && !chain.includes(next)) {
      chain.unshift(next);
      next = this.#styles.get(next.paragraph.basedOn ?? -1);
    }
    if (chain.length < 2) return chain[0];
    // Later styles win. If style 5 is bold with `li400` and style 6 goes by it with `\b0\i`, the
    // result is not bold, italic and 20 points in from the left. Settings are merged on their own,
    // as otherwise the last style's record would replace those of its bases whole.
    return {
      look: Object.assign({}, ...chain.map(({ look }) => look)),
      font: chain.findLast(({ font }) => font !== undefined)?.font,
      paragraph: Object.assign({}, ...chain.map(({ paragraph }) => paragraph), {
        setting: Object.assign({}, ...chain.map(({ paragraph }) => paragraph.setting)),
      }),
    };
  }

  /** Headings are named by their level, and what has no name of its own is plain text. */
  #namedStyle(name: string): WebStyle | undefined {
    const style = this.#style;
    // Style 0 and a missing number both give no named style here.
    if (!style || !this.#paragraph.style || /^(?:$|normal$|heading [1-6]\b)/i.test(name)) return undefined;
    const { look, font, paragraph } = style;
    const { align } = paragraph;
    const setting = this.#measured(paragraph);
    return { name, look: this.#withFamily(look, font), setting, ...(align && { align }) };
  }

  #withFamily(look: WebLook, font: number | undefined): WebLook {
    // A font that the table doesn't have, or that has a blank name, adds no family.
    const family = font === undefined ? undefined : this.#names.fonts.get(font)?.name.trim();
    return { ...look, ...(family && { family }) };
  }

  #symbol(sign: string): void {
    // `\*` gives no text; it only sets `#isMarked` in `read`. Other signs stand for themselves
    // unless `ESCAPED` has something for them.
    if (sign !== '*') this.#text(this.#unskipped(ESCAPED[sign] ?? sign));
  }

  #byte(byte: number): void {
    if (this.#toSkip > 0) this.#toSkip--;
    else this.#bytes.push(byte);
  }

  #endBytes(): void {
    if (this.#bytes.length === 0) return;
    // The charset of the font goes before the code page of the file. With `\'cf`, a font of
    // charset 204 gives a Cyrillic letter, while one without a charset gives `Ï` in code page
    // 1252.
    const font = this.#names.fonts.get(this.#group.font ?? -1);
    const text = decodeCodePage(
      Uint8Array.from(this.#bytes),
      codePageOfCharset(font?.charset) ?? this.#codePage,
    );
    this.#bytes = [];
    this.#text(text);
  }

  #unskipped(text: string): string {
    // What is left to skip carries over to the next token if this text is too short.
    const skipped = Math.min(this.#toSkip, text.length);
    this.#toSkip -= skipped;
    return text.slice(skipped);
  }

  #text(text: string): void {
    const { destination, isHidden, link, field } = this.#group;
    if (text === '') return;
    // Text takes the look of its style only if its group says nothing of look or font. One word of
    // its own is enough to leave the style out, as programs repeat the style's words beside it.
    const isPlain = Object.keys(this.#group.look).length === 0 && this.#group.font === undefined;
    const { look, font } = (isPlain && destination === 'text' && this.#style) || this.#group;
    const { older } = this.#paragraph;
    if (older && destination === 'pntxtb') older.before += text;
    if (older && destination === 'pntxta') older.behind += text;
    // Text goes where its group's destination sends it; only what is meant for the page gets past
    // the check below.
    if (NAME_TABLES.has(destination)) this.#names.text(destination, text);
    else if (destination === 'fldinst') this.#fieldCode += text;
    else if (destination === 'pict') this.#picture?.text(text);
    if (destination !== 'text' || isHidden) return;
    const own = this.#withFamily(look, font);
    const last = this.#runs.at(-1);
    // Text is joined to the run before it if they look alike. Pictures, notes and page breaks stay
    // runs of their own, since text added to them would no longer be told apart.
    if (
      last &&
      !last.picture &&
      !last.footnote &&
      last.text !== '\f' &&
      last.link === link &&
      last.field === field &&
      sameLook(last.look, own)
    )
      this.#runs[this.#runs.length - 1] = { ...last, text: last.text + text };
    else this.#runs.push({ text, look: own, ...(link && { link }), ...(field && { field }) });
    // Reached only by text that shows: a field result that is empty or hidden leaves this false,
    // and `#close` then puts in a `1`.
    this.#isFieldShown = true;
  }

  #word(word: string, param: number | undefined): void {
    const group = this.#group;
    // The letter goes straight to `#text`, so a skip still under way doesn't swallow it. Numbers
    // above 32767 are written as negative ones, and the mask turns them back: -3913 becomes
    // 0xf0b7.
    if (word === 'u') {
      this.#text(String.fromCharCode((param ?? 0) & 0xffff));
      this.#toSkip = group.skipped;
    } else if (word === 'uc') group.skipped = Math.max(0, param ?? 1);
    else if (word === 'ansicpg') this.#codePage = param ?? 1252;
    else if (this.#begins(word)) return;
    else if (NAME_TABLES.has(group.destination)) {
      // In the style table a word can matter twice: to the names, and to the look or paragraph
      // that `#endStyle` will store.
      this.#names.word(group.destination, word, param);
      if (group.destination === 'stylesheet') this.#runWord(word, param) || this.#paragraphWord(word, param);
    } else if (group.destination === 'pict') this.#picture?.word(word, param);
    else if (group.destination === 'pn') this.#olderList(word, param);
    else if (group.destination === 'text')
      this.#runWord(word, param) || this.#paragraphWord(word, param) || this.#tableWord(word, param);
  }

  /** Whether the word says what its group is for. */
  #begins(word: string): boolean {
    const group = this.#group;
    // Takes every word that gets here, so nothing in such a group has an effect until its brace
    // closes; groups inside copy the destination.
    if (group.destination === 'other') return true;
    // Asked before the mark is looked at, because tables such as `{\*\listtable` are marked too
    // and would otherwise be passed over.
    if (NAME_TABLES.has(word) || /^pn(?:txt[ab])?$/.test(word)) group.destination = word;
    else if (word === 'footnote' && group.destination === 'text' && !group.isNote) {
      // The text around the note is laid aside whole, and the note gathers runs as if it were a
      // text of its own. `#endNote` puts both back together.
      this.#besideNote = { runs: this.#runs, paragraph: this.#paragraph };
      this.#runs = [];
      this.#paragraph = newParagraph();
      Object.assign(group, { isNote: true, look: {}, font: undefined });
    } else if (word === 'fldinst') {
      group.destination = word;
      this.#fieldCode = '';
    } else if (word === 'fldrslt') {
      // The code has been gathered by now, as `fldinst` stands before the result. A code that
      // gives no link leaves the one of a field around it.
      group.link = linkOf(this.#fieldCode) ?? group.link;
      const field = PAGE_FIELD.exec(this.#fieldCode)?.[1]?.toUpperCase() as WebRun['field'];
      if (field) {
        group.field = field;
        this.#isFieldShown = false;
      }
    } else if (HEADER.test(word)) this.#header(word);
    else if (word === 'pict') {
      group.destination = word;
      this.#picture = new RtfPicture();
    } else if (
      OTHERS.has(word) ||
      (this.#isMarked && !/^(?:shppict|nesttableprops|shpinst|shptxt)$/.test(word))
    )
      group.destination = 'other';
    else return false;
    return true;
  }

  /** All pages show the headers of the first section: only a text that others repeat is none that is lost. */
  #header(word: string): void {
    const [, side, pages] = HEADER.exec(word) as unknown as [string, RtfHeader['side'], string];
    const kind = pages === 'f' ? 'first' : pages === 'l' ? 'even' : 'default';
    // Reads on from the shared tokens up to and including the brace that ends the header. This
    // reader never sees that brace, which is why it calls `#close` itself at the end.
    const blocks = new RtfReader(this).read(this.#tokens);
    const known = this.headers.find(each => each.side === side && each.kind === kind);
    if (!known) this.headers.push({ side, kind, blocks });
    else if (JSON.stringify(known.blocks) !== JSON.stringify(blocks)) this.lostHeaders++;
    this.#close();
  }

  #runWord(word: string, param: number | undefined): boolean {
    const group = this.#group;
    const { colors } = this.#names;
    const set = (change: Partial<Record<keyof WebLook, WebLook[keyof WebLook] | undefined>>) => {
      // Undefined values are taken out rather than kept, since `#text` counts the keys to see
      // whether a group says anything, and `sameLook` compares the records as JSON.
      const all = Object.entries({ ...group.look, ...change }).filter(([, value]) => value !== undefined);
      group.look = Object.fromEntries(all);
    };
    const name = SWITCHES[word];
    // A style can take back what the one says that it goes by.
    const no = group.destination === 'stylesheet' ? false : undefined;
    if (name) set({ [name]: param === 0 ? no : true });
    else if (UNDERLINES.test(word)) set({ underline: param === 0 ? undefined : true });
    else if (word === 'ulnone') set({ underline: undefined });
    else if (word === 'super') set({ raised: 'superscript' });
    else if (word === 'sub') set({ raised: 'subscript' });
    else if (word === 'nosupersub') set({ raised: undefined });
    else if (word === 'fs') set({ size: (param ?? 24) / 2 });
    else if (word === 'expndtw') set({ spacing: param ? param / 20 : undefined });
    else if (word === 'cf') set({ color: colors[param ?? 0] });
    else if (word === 'highlight' || word === 'cb' || word === 'chcbpat')
      set({ background: colors[param ?? 0] });
    else if (word === 'f') group.font = param ?? 0;
    else if (word === 'v') group.isHidden = param !== 0;
    else if (word === 'plain') Object.assign(group, { look: {}, font: undefined, isHidden: false });
    else if (SIGNS[word]) this.#text(SIGNS[word]);
    else if (word === 'chpgn') {
      // The field is set just for this one run, so the text behind the page number isn't marked as
      // part of it.
      group.field = 'PAGE';
      this.#text('1');
      delete group.field;
    } else return false;
    return true;
  }

  #paragraphWord(word: string, param = 0): boolean {
    const paragraph = this.#paragraph;
    const measure = MEASURES[word];
    const set = (change: WebSetting) => {
      paragraph.setting = { ...paragraph.setting, ...change };
    };
    if (word === 'par' || word === 'sect') {
      // Has to come before `#startsPage` is set: the paragraph that ends here uses up the old
      // value, and the new one is for the first paragraph of the next section. `sbknone` can still
      // take it back.
      this.#endParagraph();
      if (word === 'sect') this.#isFirstSection = false;
      this.#startsPage = word === 'sect';
    } else if (word === 'sbknone' || word === 'sbkcol') this.#startsPage = false;
    else if (word === 'titlepg') this.hasFirstPage ||= this.#isFirstSection;
    else if (word === 'facingp') this.hasEvenPages = true;
    else if (TABS[word]) paragraph.tab = { ...paragraph.tab, ...TABS[word] };
    else if (word === 'tx') {
      // The words for kind and leader come before `tx`, which completes the stop:
      // `\tqr\tldot\tx9000` gives a right stop with dots at 450 points. Without them it is a left
      // one.
      const stop = { alignment: 'left', ...paragraph.tab, position: param / 20 } as const;
      set({ tabs: [...(paragraph.setting.tabs ?? []), stop] });
      delete paragraph.tab;
    } else if (word === 'pard') this.#paragraph = newParagraph();
    else if (word === 'page') this.#runs.push({ text: '\f' });
    // Where columns aren't kept, the text goes on in a new line.
    else if (word === 'column') this.#runs.push({ text: '\n' });
    else if (measure) set({ [measure]: param / 20 });
    else if (word === 'sl' && param !== 0)
      set({ line: [Math.abs(param) / 20, param < 0 ? 'points' : 'atLeast'] });
    else if (word === 'slmult') paragraph.countsLines = param === 1;
    else if (word === 'cbpat') {
      const background = this.#names.colors[param];
      if (background) set({ background });
    } else if (word === 'pagebb') set({ isOnNewPage: true });
    else if (word in ALIGNMENTS) {
      const align = ALIGNMENTS[word];
      // The key is taken out, not set to undefined, so that a word without an alignment of its own
      // leaves no trace of the one before.
      const { align: _, ...others } = paragraph;
      this.#paragraph = { ...others, ...(align && { align }) };
    } else if (word === 's') paragraph.style = param;
    else if (word === 'sbasedon') paragraph.basedOn = param;
    else if (word === 'ls') paragraph.list = param;
    else if (word === 'ilvl') paragraph.level = param;
    else if (word === 'intbl') paragraph.depth = Math.max(1, paragraph.depth);
    else if (word === 'itap') paragraph.depth = Math.min(Math.max(0, param), MOST_DEPTH);
    else return false;
    return true;
  }

  #olderList(word: string, param = 1): void {
    const format = OLDER_FORMATS[word];
    // Made by the first word inside the `pn` group. The texts before and behind the number are
    // added to this record, and dropped while there is none.
    const older = (this.#paragraph.older ??= { format: 'decimal', before: '', behind: '' });
    if (format) older.format = format;
    else if (word === 'pnstart') older.start = param;
  }

  /** Lines of cells and paragraphs are told alike, behind the word for their side. */
  #line(word: string, param: number): void {
    // The word for a side comes first and holds for the words behind it, until another side is
    // named. Widths turn from twentieths into eighths of a point and are at least 2: `brdrw20`
    // gives 8, `brdrw15` gives 6.
    const style = LINES[word];
    const color = word === 'brdrcf' ? this.#names.colors[param] : undefined;
    if (style) this.#setLine({ style });
    else if (word === 'brdrw') this.#setLine({ sz: Math.max(2, Math.round((param / 20) * 8)) });
    else if (color) this.#setLine({ color: color.slice(1).toUpperCase() });
    else if (!/^(?:brdrcf|brsp)$/.test(word)) this.#sides = SIDES[word];
  }

  #setLine(change: Partial<BorderSpec>): void {
    const { of, sides } = this.#sides ?? {};
    const level = this.#levels.at(-1)!;
    // A cell's lines wait in the frame that `cellx` will complete; those of a paragraph go to its
    // setting at once.
    const place = of === 'cell' ? level.frame : this.#paragraph.setting;
    const lines: WebSetting['lines'] = { ...place.lines };
    // The new value lies over what the side had, and that over a plain single line. `\box\brdrdot`
    // thus gives four dotted lines of size 4 in automatic color.
    const changed = (sides ?? []).map(side => [
      side,
      { style: 'single', sz: 4, color: 'auto', ...lines[side], ...change },
    ]);
    if (changed.length === 0) return;
    const all = { lines: { ...lines, ...Object.fromEntries(changed) } };
    if (of === 'cell') level.frame = { ...level.frame, ...all };
    else this.#paragraph.setting = { ...this.#paragraph.setting, ...all };
  }

  #tableWord(word: string, param = 0): void {
    // A row tells its measures before its first cell.
    if (word === 'trowd' && this.#levels.length === 1) this.#goTo(1);
    const level = this.#levels.at(-1)!;
    const align = CELL_ALIGNMENTS[word];
    if (/brdr|^box$|^brsp$/.test(word)) this.#line(word, param);
    else if (word === 'trowd') Object.assign(level, { frames: [], frame: {} });
    else if (align) level.frame = { ...level.frame, align };
    else if (word === 'clvmgf') level.frame = { ...level.frame, down: 'begins' };
    else if (word === 'clvmrg') level.frame = { ...level.frame, down: 'goesOn' };
    else if (word === 'clmrg') level.frame = { ...level.frame, isJoined: true };
    else if (word === 'clcbpat') {
      const background = this.#names.colors[param];
      if (background) level.frame = { ...level.frame, background };
    } else if (word === 'cellx') {
      // Ends the description of one cell; the next starts empty. The frames stay after a row ends,
      // so a row without `trowd` goes by those of the row before.
      level.frames.push({ ...level.frame, right: param });
      level.frame = {};
    } else if (word === 'cell' || word === 'nestcell') this.#endCell(word === 'cell' ? 1 : undefined);
    else if (word === 'row' || word === 'nestrow') this.#endRow(word === 'row' ? 1 : undefined);
  }

  #endCell(depth = Math.max(2, this.#paragraph.depth)): void {
    // The depth is set first so that `#endParagraph` goes to the cell's own level, which also
    // closes tables nested in the cell. The level may only be looked up after that.
    this.#paragraph.depth = depth;
    this.#endParagraph();
    const level = this.#levels.at(-1)!;
    level.cells.push(level.blocks);
    level.blocks = [];
  }

  #endRow(depth = Math.max(2, this.#paragraph.depth)): void {
    this.#goTo(depth);
    const level = this.#levels.at(-1)!;
    // A row without cells is left out.
    if (level.cells.length > 0) level.rows.push({ frames: level.frames, cells: level.cells });
    level.cells = [];
  }

  #endParagraph(): void {
    // A note is kept as a list of runs without paragraphs, so the end of a paragraph becomes a
    // line break.
    if (this.#group.isNote) {
      this.#runs.push({ text: '\n' });
      return;
    }
    const { align, depth } = this.#paragraph;
    const setting = this.#setting();
    // Must come before the block is added: it opens or closes tables until the innermost level is
    // the one where the paragraph belongs.
    this.#goTo(depth);
    const name = this.#names.styles.get(this.#paragraph.style ?? -1)?.trim() ?? '';
    const heading = /^heading ([1-6])\b/i.exec(name)?.[1];
    const style = this.#namedStyle(name);
    const item = this.#item();
    const block: WebParagraph = {
      kind: 'paragraph',
      runs: this.#runs,
      ...(heading && { heading: Number(heading) }),
      ...(style && { style }),
      ...(align && { align }),
      ...(item && { item }),
      ...(Object.keys(setting).length > 0 && { setting }),
    };
    this.#levels.at(-1)!.blocks.push(block);
    this.#runs = [];
  }

  #setting(): WebSetting {
    const own = this.#paragraph;
    // As with looks in `#text`, the style's setting counts only where the paragraph has none of
    // its own.
    const isPlain = Object.keys(own.setting).length === 0;
    const setting = this.#measured((isPlain && this.#style?.paragraph) || own);
    // Used up by the first paragraph that asks, so only one paragraph of a section gets the new
    // page from it.
    const isOnNewPage = this.#startsPage;
    this.#startsPage = false;
    return { ...setting, ...(isOnNewPage && { isOnNewPage }) };
  }

  #measured({ setting, countsLines }: ParagraphLook): WebSetting {
    const { line } = setting;
    // Worked out this late because `slmult` can follow `sl`. One line is 12 points:
    // `\sl480\slmult1` is kept as 24 and becomes 2 lines.
    return { ...setting, ...(line && countsLines && { line: [line[0] / 12, 'lines'] as const }) };
  }

  #item(): WebItem | undefined {
    const { list, level = 0, older } = this.#paragraph;
    if (list) {
      const levels = this.#names.lists.get(list) ?? [];
      // A list or level that isn't known counts as decimal, and so as ordered.
      const isOrdered = !/^(?:bullet|none)$/.test(levels[level]?.format ?? 'decimal');
      return { list, level, isOrdered, ...(isOrdered && levels.length > 0 && { levels }) };
    }
    if (!older) return undefined;
    const { format, start, before, behind } = older;
    const isOrdered = format !== 'bullet';
    // Without a text behind the number a point is put there; with `)` the pattern is `%1)`.
    const text = `${before}%1${behind || '.'}`;
    return {
      // Each way to count is a list of its own.
      list: -1 - Object.values(OLDER_FORMATS).indexOf(format),
      level,
      isOrdered,
      ...(isOrdered && start !== undefined && { start }),
      ...(isOrdered && { levels: [{ format, text }] }),
    };
  }

  /** Text further out ends the tables that are open. */
  #goTo(depth: number): void {
    while (this.#levels.length - 1 < depth) this.#levels.push(newLevel());
    while (this.#levels.length - 1 > depth) {
      const { rows, cells, frames, blocks } = this.#levels.pop()!;
      // Blocks behind the last finished cell become one more cell, and cells without a finished
      // row become a last row, so a table that breaks off loses no text.
      const left = blocks.length > 0 ? [...cells, blocks] : cells;
      const all = left.length > 0 ? [...rows, { frames, cells: left }] : rows;
      if (all.length > 0) this.#levels.at(-1)!.blocks.push(tableOf(all));
    }
  }
}

/**
 * The order of keys counts: bold set before italic differs from italic before bold, which only
 * leaves two runs unjoined.
 */
const sameLook = (one: WebLook = {}, other: WebLook): boolean =>
  JSON.stringify(one) === JSON.stringify(other);

function linkOf(code: string): string | undefined {
  const { name, args } = fieldParts(code);
  const address = name === 'HYPERLINK' ? args[0] : undefined;
  // Links with other schemes, such as `file:`, are dropped while the text of the field stays.
  return address && /^(?:https?|mailto|ftp):/i.test(address) ? address : undefined;
}
