// The texts of old presentations: letters, then lists that say how many of them look how.
import { tried, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import { readLanguages } from './language-runs.ts';
import { readAddedBullets } from './numbering.ts';
import { type PptRecord, RT, records } from './records.ts';
import { StatedProperties } from './stated-properties.ts';
import {
  type CharacterLook,
  type ParagraphLook,
  readCf,
  readPf,
  readTabs,
  type TextLooks,
} from './text-looks.ts';
import { emuOf } from './units.ts';

/** Dates have their format by a number from 1 to 13. */
export type FieldKind = 'slidenum' | `datetime${number}`;

/** A stretch of text that leads somewhere. */
export interface TextLink {
  readonly from: number;
  readonly to: number;
  readonly action: PptRecord;
}

/**
 * The letters of one text with its lists still as raw bytes: readText decodes them, since the
 * looks that this needs come in only there. Places in fields and links count characters of chars
 * from 0.
 */
export interface RawText {
  /** 0 titles, 1 texts, 2 notes, 4 others, 5 and 6 centered texts and titles, 7 and 8 smaller texts. */
  readonly type: number;
  readonly chars: string;
  /**
   * By the place of the character that stands for the field. With 'none' the character is a mark
   * for a header or footer, whose text isn't in chars.
   */
  readonly fields: ReadonlyMap<number, FieldKind | 'none'>;
  readonly style?: Uint8Array;
  /** The levels of sample texts of masters, which state no looks. */
  readonly levels?: Uint8Array;
  readonly ruler?: Uint8Array;
  /**
   * Not filled by rawTexts. readText picks a bullet from it by the group of the letters at a
   * paragraph's start.
   */
  readonly numbering?: Uint8Array;
  readonly languages?: Uint8Array;
  readonly links: readonly TextLink[];
}

const fieldKinds: ReadonlyMap<number, FieldKind | 'none'> = new Map([
  [RT.slideNumberMC, 'slidenum'],
  [RT.dateTimeMC, 'datetime1'],
  [RT.genericDateMC, 'datetime1'],
  [RT.rtfDateTimeMC, 'datetime1'],
  [RT.headerMC, 'none'],
  [RT.footerMC, 'none'],
]);

const dateFormats = 13;
/**
 * The stored format counts from 0 and the kind from 1: 0 gives datetime1, 12 gives datetime13, and
 * 13 or more falls back to datetime1.
 */
const dateField = (format: number): FieldKind => `datetime${format < dateFormats ? format + 1 : 1}`;

/**
 * Places in the other lists count characters, so none may vanish here: ignoreBOM keeps a leading
 * byte order mark as a character, and latin1 makes one character of each byte. An odd last byte of
 * wide text is cut off, as it is only half a character.
 */
const decoded = (data: Uint8Array, isWide: boolean): string =>
  isWide
    ? new TextDecoder('utf-16le', { ignoreBOM: true }).decode(data.subarray(0, data.length & ~1))
    : Buffer.from(data).toString('latin1');

/** The texts among the records, in order; what stands before the first one's head belongs to none. */
export function rawTexts(list: readonly PptRecord[]): readonly RawText[] {
  const texts: {
    type: number;
    chars: string;
    fields: Map<number, FieldKind | 'none'>;
    style?: Uint8Array;
    levels?: Uint8Array;
    ruler?: Uint8Array;
    languages?: Uint8Array;
    links: TextLink[];
  }[] = [];
  // The latest interaction record. It comes before the linkedText record that gives its range, so
  // it is kept until that one is reached.
  let action: PptRecord | undefined;
  for (const record of list) {
    const { type, data } = record;
    if (type === RT.textHeader) {
      // A head too short to hold its number still opens a text, as type 4, so that the letters
      // after it aren't added to the text before.
      texts.push({ type: tried(() => u32(data, 0)) ?? 4, chars: '', fields: new Map(), links: [] });
    }
    const open = texts.at(-1);
    if (!open) continue;
    const field = fieldKinds.get(type);
    // The string 'none' counts as true here, so marks of headers and footers are kept, too. A
    // record too short for its place is skipped.
    if (field)
      tried(() => open.fields.set(u32(data, 0), type === RT.dateTimeMC ? dateField(u8(data, 4)) : field));
    else if (type === RT.textChars || type === RT.textBytes)
      open.chars = decoded(data, type === RT.textChars);
    else if (type === RT.styleTextProp) open.style = data;
    else if (type === RT.masterLevels) open.levels = data;
    else if (type === RT.textRuler) open.ruler = data;
    else if (type === RT.languages) open.languages = data;
    else if (type === RT.interaction) action = record;
    else if (type === RT.linkedText && action) {
      // A constant, because TypeScript doesn't keep the check of a variable that changes inside
      // the callback.
      const found = action;
      tried(() => open.links.push({ from: u32(data, 0), to: u32(data, 4), action: found }));
    }
  }
  return texts;
}

export interface TextRun {
  /** Line breaks are line feeds. */
  readonly text: string;
  readonly props: CharacterLook;
  readonly field?: FieldKind;
  readonly link?: PptRecord;
}

export interface TextParagraph {
  /** From 0 to 4. */
  readonly level: number;
  readonly props: ParagraphLook;
  readonly runs: readonly TextRun[];
  /** Of the mark at its end, which gives an empty paragraph its height. */
  readonly mark: CharacterLook;
}

export interface PptText {
  readonly type: number;
  readonly paragraphs: readonly TextParagraph[];
}

/**
 * A stretch runs from the end of the one before up to `to`, which it doesn't include. Lengths of 5
 * and 3 become ends of 5 and 8, and the stretch at a place is the first whose `to` is greater.
 */
interface Stretch<Look> {
  readonly to: number;
  readonly look: Look;
}

interface Styles {
  readonly paragraphs: readonly Stretch<{ readonly level: number; readonly look: ParagraphLook }>[];
  readonly letters: readonly (Stretch<CharacterLook> & { readonly group: number })[];
}

/** What can be read of the lists; letters beyond them look as their master says. */
function readStyles(data: Uint8Array, length: number, looks: TextLooks): Styles {
  const paragraphs: Stretch<{ level: number; look: ParagraphLook }>[] = [];
  const letters: (Stretch<CharacterLook> & { group: number })[] = [];
  let at = 0;
  tried(() => {
    // Both lists count the mark behind the last letter, too.
    for (let to = 0; to <= length; ) {
      // The end moves by the stored length. With 5 letters, lengths 4 and 2 give ends 4 and 6, and
      // the loop stops as 6 is beyond 5. A length of 0 counts as all the rest, which ends the
      // list.
      to += u32(data, at) || length + 1;
      // Four bytes of length and two of level stand before the look. Its size varies, so only
      // `end` tells where the next entry begins.
      const { look, end } = readPf(data, at + 6, looks);
      paragraphs.push({ to, look: { level: Math.min(u16(data, at + 4), 4), look } });
      at = end;
    }
    for (let to = 0; to <= length; ) {
      // The letters' list begins where the paragraphs' list ended, so a failure in the first
      // leaves this one empty. Its entries have no level, and their looks start at the fourth
      // byte.
      to += u32(data, at) || length + 1;
      const { look, end, group } = readCf(data, at + 4, looks);
      letters.push({ to, look, group });
      at = end;
    }
  });
  return { paragraphs, letters };
}

/**
 * Entries of six bytes, a length and a level, up to the end of the data instead of the end of the
 * text. Levels above 4 become 4, and an entry that is cut off ends the list.
 */
function readLevels(data: Uint8Array): readonly Stretch<number>[] {
  const levels: Stretch<number>[] = [];
  let to = 0;
  tried(() => {
    for (let at = 0; at < data.length; at += 6) {
      to += u32(data, at);
      levels.push({ to, look: Math.min(u16(data, at + 4), 4) });
    }
  });
  return levels;
}

/** Indents that a ruler gives to the levels of its text. */
function readRuler(data: Uint8Array | undefined): readonly ParagraphLook[] {
  // A ruler that fails halfway is dropped as a whole. The empty list then gives undefined for each
  // level, which adds nothing when readText spreads it.
  const found = data && tried(() => rulerLevels(data));
  return found ?? [];
}

/**
 * The calls share one reading position, stored.at, so their order has to stay that of the data.
 * This is why the first word is read though its value isn't used, and why the end of the tabs is
 * written back.
 */
function rulerLevels(data: Uint8Array): readonly ParagraphLook[] {
  const stored = new StatedProperties(data, 0);
  stored.word(1);
  const defaultTab = stored.word(0);
  let tabs: ParagraphLook['tabs'];
  if (stored.has(2)) {
    const found = readTabs(data, stored.at);
    tabs = found.look;
    stored.at = found.end;
  }
  // Each level has two numbers of its own, for example 5 and 10 for level 2, while the tabs hold
  // for all five. What the ruler doesn't state is left out.
  return [0, 1, 2, 3, 4].map(level => {
    const [marginLeft, firstLine] = [stored.word(3 + level), stored.word(8 + level)];
    return {
      ...(marginLeft !== undefined && { marginLeft: emuOf(marginLeft) }),
      ...(firstLine !== undefined && { firstLine: emuOf(firstLine) }),
      ...(defaultTab !== undefined && { defaultTab: emuOf(defaultTab) }),
      ...(tabs && { tabs }),
    };
  });
}

const paragraphEnd = '\r';

/** The text with its looks, paragraph by paragraph. */
export function readText(raw: RawText, looks: TextLooks): PptText {
  const { chars, style, fields, links } = raw;
  const styles = style ? readStyles(style, chars.length, looks) : { paragraphs: [], letters: [] };
  const levels = raw.levels ? readLevels(raw.levels) : [];
  const ruler = readRuler(raw.ruler);
  const languages = raw.languages ? readLanguages(raw.languages) : [];
  // Adds the language at a place to a look: that of the first run ending after it, or else the
  // common one of the looks. Without either, the look stays as it is.
  const spoken = (place: number, look: CharacterLook): CharacterLook => {
    const language = languages.find(({ to }) => to > place)?.language ?? looks.language;
    return language ? { ...look, language } : look;
  };
  const added = raw.numbering ? readAddedBullets(raw.numbering) : [];
  const paragraphs: TextParagraph[] = [];
  let start = 0;
  // Both indexes only move forward, because the places that are asked for only grow from paragraph
  // to paragraph.
  let paragraphIndex = 0;
  let letterIndex = 0;
  for (const line of chars.split(paragraphEnd)) {
    const end = start + line.length;
    while (styles.paragraphs[paragraphIndex] && styles.paragraphs[paragraphIndex]!.to <= start)
      paragraphIndex++;
    // Used only where no stretch of the style list covers the paragraph, as with sample texts of
    // masters.
    const sampleLevel = levels.find(({ to }) => to > start)?.look ?? 0;
    const { level, look } = styles.paragraphs[paragraphIndex]?.look ?? { level: sampleLevel, look: {} };
    // Searched from the front and apart from letterIndex, which moves on only in the loop over the
    // letters and so may still point at an earlier paragraph. An empty paragraph gets the group of
    // its mark.
    const group = styles.letters.find(({ to }) => to > start)?.group ?? 0;
    const bullet = added[group] && { bullet: { ...look.bullet, ...added[group] } };
    const runs: TextRun[] = [];
    for (let from = start; from < end; ) {
      while (styles.letters[letterIndex] && styles.letters[letterIndex]!.to <= from) letterIndex++;
      const letters = styles.letters[letterIndex];
      const link = links.find(each => each.from <= from && from < each.to);
      const nextLink = links.find(each => each.from > from)?.from ?? end;
      const inLanguage = languages.find(run => run.to > from)?.to ?? end;
      // A run ends at the nearest change. In a paragraph of 10 letters with looks ending at 6 and
      // 11 and a link from 4 to 8, the runs end at 4, 6, 8 and 10. Each candidate lies beyond
      // `from`, so the loop always advances.
      const to = Math.min(end, letters?.to ?? end, link?.to ?? nextLink, inLanguage);
      const props = spoken(from, letters?.look ?? {});
      runs.push(...cutAtFields(chars, from, to, fields, props, link?.action));
      from = to;
    }
    // The place `end` is that of the paragraph's own mark, or just behind the last letter for the
    // last paragraph, which the style lists count, too.
    const mark = spoken(end, styles.letters.find(({ to }) => to > end)?.look ?? {});
    // Later ones win: what the paragraph states beats the ruler, and an added bullet beats both.
    paragraphs.push({ level, mark, props: { ...ruler[level], ...look, ...bullet }, runs });
    // One more than the end, to step over the mark that split took out.
    start = end + 1;
  }
  return { type: raw.type, paragraphs };
}

function cutAtFields(
  chars: string,
  from: number,
  to: number,
  fields: ReadonlyMap<number, FieldKind | 'none'>,
  props: CharacterLook,
  link: PptRecord | undefined,
): readonly TextRun[] {
  const runs: TextRun[] = [];
  const add = (start: number, end: number) => {
    // A line break within a paragraph has a sign of its own.
    const text = chars.slice(start, end).replaceAll('\v', '\n');
    if (text) runs.push({ text, props, ...(link && { link }) });
  };
  let start = from;
  // Sorted by place, because the map keeps the order of the records, and each cut starts where the
  // one before ended. With a slide number at 1, "a*b" becomes "a", the field "*" and "b".
  for (const [at, kind] of [...fields].sort(([one], [other]) => one - other)) {
    if (at < from || at >= to) continue;
    add(start, at);
    // The text of a footer stands elsewhere: here is only how it looks.
    runs.push(kind === 'none' ? { text: '', props } : { text: chars[at]!, props, field: kind });
    start = at + 1;
  }
  add(start, to);
  return runs;
}

export interface FooterSettings {
  readonly slideNumber: boolean;
  readonly date?: { readonly text: string } | { readonly field: FieldKind };
  readonly header?: string;
  readonly footer?: string;
}

/**
 * In bytes, as it cuts before decoding: 1024 letters of 16 bits.
 */
const longestText = 2048;

/** What stands at the top and foot of slides or notes pages. */
export function headersFooters(record: PptRecord | undefined): FooterSettings | undefined {
  if (!record) return undefined;
  const list = records(record.data);
  const atom = list.find(({ type }) => type === RT.headersFootersAtom);
  // Without a readable atom no flag is set, so nothing shows.
  const flags = (atom && tried(() => u8(atom.data, 2) | (u8(atom.data, 3) << 8))) ?? 0;
  const format = (atom && tried(() => u16(atom.data, 0))) ?? 0;
  const text = (instance: number) => {
    const found = list.find(each => each.type === RT.cString && each.instance === instance);
    return found ? decoded(found.data.subarray(0, longestText), true) : '';
  };
  // A fixed date needs flag 4 without flag 2: flags 5 give the stored text, while 1, 3 and 7 give
  // a field in the stored format.
  const isToday = (flags & 2) !== 0 || (flags & 4) === 0;
  return {
    slideNumber: (flags & 8) !== 0,
    ...(flags & 1 && { date: isToday ? { field: dateField(format) } : { text: text(0) } }),
    ...(flags & 0x10 && { header: text(1) }),
    ...(flags & 0x20 && { footer: text(2) }),
  };
}

/** The letters of a text record, of 16 bits each. */
export const stringOf = (record: PptRecord | undefined): string => (record ? decoded(record.data, true) : '');
