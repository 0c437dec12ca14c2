// The codes of number formats as a region writes them, such as TT.MM.JJJJ and #.##0,00, and as they are stored.
import { punctuationOf } from '#formats/locale/punctuation.ts';

/** What a language has in the place of "y", "d" and "General", and of the names of colors. */
interface OwnWords {
  readonly year: string;
  readonly day: string;
  readonly general: string;
  readonly colors?: Readonly<Record<string, string>>;
}

const german: OwnWords = {
  year: 'J',
  day: 'T',
  general: 'Standard',
  colors: {
    black: 'Schwarz',
    blue: 'Blau',
    cyan: 'Zyan',
    green: 'Grün',
    magenta: 'Magenta',
    red: 'Rot',
    white: 'Weiß',
    yellow: 'Gelb',
    color: 'Farbe',
  },
};
const ownWords: Readonly<Record<string, OwnWords>> = {
  de: german,
  es: { year: 'a', day: 'd', general: 'Estándar' },
  fr: { year: 'a', day: 'j', general: 'Standard' },
  it: { year: 'a', day: 'g', general: 'Standard' },
  nl: { year: 'j', day: 'd', general: 'Standaard' },
  pt: { year: 'a', day: 'd', general: 'Geral' },
};
const english: OwnWords = { year: 'y', day: 'd', general: 'General' };
const wordsOf = (tag: string) => ownWords[tag.split('-')[0]!.toLowerCase()] ?? english;

/** Texts, escapes and brackets; halves of the day, whose letters mean no year; then single characters. */
const pieces = /"[^"]*"?|\\.|[_*].|\[[^\]]*\]|AM\/PM|A\/P|[\s\S]/gi;
const sectionForm = /(?:"[^"]*"?|\\.|\[[^\]]*\]|[^;])+|(?<=^|;)(?=;|$)/gs;
const sectionsOf = (code: string): readonly string[] => code.match(sectionForm) ?? [code];

/** Digits make it the format of a number, except those of fractions of a second. */
function showsDate(section: string, { year, day, general }: OwnWords): boolean {
  const bare = section
    .replace(new RegExp(`^\\s*${general}`, 'i'), '')
    .replace(/"[^"]*"?|\\.|[_*].|\[(?!h+\]|m+\]|s+\])[^\]]*\]|AM\/PM|A\/P/gi, '')
    .replace(/s[.,]0+/gi, 's');
  return !/[0#?@]/.test(bare) && new RegExp(`[ydmhs${year}${day}]`, 'i').test(bare);
}

/**
 * A code typed in the conventions of a region, as formats are stored. English letters for years and days are understood
 * everywhere; `strict` takes them for texts where the region has its own.
 */
export function englishFormatCode(code: string, tag: string, strict = false): string {
  const words = wordsOf(tag);
  return sectionsOf(code)
    .map(section => {
      if (section.trim().toLowerCase() === words.general.toLowerCase()) return 'General';
      return showsDate(section, words)
        ? englishDate(section, words, punctuationOf(tag).decimal, strict)
        : englishNumber(section, words, tag);
    })
    .join(';');
}

function englishDate(section: string, words: OwnWords, decimal: string, strict: boolean): string {
  return section.replace(pieces, (piece, at: number) => {
    if (piece.length > 1) return englishBracket(piece, words, decimal);
    const letter = piece.toLowerCase();
    if (letter === words.year.toLowerCase()) return 'y';
    if (letter === words.day.toLowerCase()) return 'd';
    if (strict && /[yd]/.test(letter)) return `\\${piece}`;
    if (piece === decimal && /s$/i.test(section.slice(0, at)) && section[at + 1] === '0') return '.';
    return piece === '.' || piece === ',' ? `\\${piece}` : piece;
  });
}

function englishNumber(section: string, words: OwnWords, tag: string): string {
  const { decimal, group } = punctuationOf(tag);
  const general = new RegExp(`^${words.general}`, 'i');
  let hasPoint = false;
  let skipped = 0;
  return section.replace(pieces, (piece, at: number) => {
    if (at < skipped) return '';
    if (piece.length > 1) return englishBracket(piece, words, decimal);
    const rest = section.slice(at);
    if (general.test(rest)) {
      skipped = at + words.general.length;
      return 'General';
    }
    if (piece === decimal) {
      if (hasPoint) return `\\${piece}`;
      hasPoint = true;
      return '.';
    }
    // Behind letters it is the full stop of an abbreviation; behind the point, only its end scales the number.
    if (isGroup(rest, group) && /[0#?][^0#?\p{L}"\]]*$/u.test(section.slice(0, at)))
      return hasPoint && /^.[0#?]/.test(rest) ? '' : ',';
    return piece === '.' || piece === ',' ? `\\${piece}` : piece;
  });
}

/** Where blanks part the groups, a plain one does so before three digits only: it may also stand before a unit. */
function isGroup(rest: string, group: string): boolean {
  if (/\s/.test(group)) return /^(?:[\u00a0\u202f]| [0#?]{3}(?![0#?/]))/.test(rest);
  return rest[0] === group || (/['’]/.test(group) && /^['’]/.test(rest));
}

function englishBracket(piece: string, { colors }: OwnWords, decimal: string): string {
  if (!piece.startsWith('[')) return piece;
  if (/^\[[<>=]/.test(piece)) return piece.replace(decimal, '.');
  const [, name = '', number = ''] = /^\[(\p{L}+) ?(\d*)\]$/u.exec(piece) ?? [];
  const found = Object.entries(colors ?? {}).find(([, own]) => own.toLowerCase() === name.toLowerCase());
  return found ? `[${found[0][0]!.toUpperCase()}${found[0].slice(1)}${number}]` : piece;
}

/** A stored code as the region writes it. */
export function regionalFormatCode(code: string, tag: string): string {
  const words = wordsOf(tag);
  const { decimal, group } = punctuationOf(tag);
  return sectionsOf(code)
    .map(section => {
      const isDate = showsDate(section, english);
      const ownGeneral = section.replace(/"[^"]*"?|\\.|general/gi, piece =>
        /^general$/i.test(piece) ? `"${generalMark}"` : piece,
      );
      return ownGeneral
        .replace(pieces, (piece, at: number) => {
          if (/^\\[ +()-]$/.test(piece)) return piece[1]!;
          if (isDate && /^\\[.,]$/.test(piece)) return piece[1]!;
          if (piece.length > 1) return regionalBracket(piece, words, decimal);
          if (isDate) return regionalLetter(ownGeneral, at, words, decimal);
          if (piece === '.') return decimal;
          return piece === ',' ? group.replace(/\s/, '\u00a0') : piece;
        })
        .replaceAll(`"${generalMark}"`, words.general);
    })
    .join(';');
}

/** Stands for the word while letters are changed. */
const generalMark = '\u0000';

function regionalLetter(section: string, at: number, words: OwnWords, decimal: string): string {
  const piece = section[at]!;
  const letter = piece.toLowerCase();
  if (letter === 'y') return words.year;
  if (letter === 'd') return words.day;
  if (piece === '.' && /s$/i.test(section.slice(0, at)) && section[at + 1] === '0') return decimal;
  // Capitals tell months from minutes where days and years have them, too.
  if (letter !== 'm' || words.year !== 'J') return piece;
  const isMinute = /[hs]\]?[^a-z]*m*$/i.test(section.slice(0, at)) || /^m+[^a-z]*s/i.test(section.slice(at));
  return isMinute ? 'm' : 'M';
}

function regionalBracket(piece: string, { colors }: OwnWords, decimal: string): string {
  if (/^\[[<>=]/.test(piece)) return piece.replace('.', decimal);
  const [, name = '', number = ''] = /^\[([a-z]+) ?(\d*)\]$/i.exec(piece) ?? [];
  const own = colors?.[name.toLowerCase()];
  return own ? `[${own}${number}]` : piece;
}
