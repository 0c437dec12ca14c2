// Where text may break: behind blanks and hyphens, and between the characters of scripts that write no blanks.

/** A stretch of text that stays together; lines may end behind it unless it is joined to what follows. */
export interface Word {
  readonly text: string;
  readonly kind: 'word' | 'blank' | 'tab' | 'break' | 'softHyphen';
  readonly breaksAfter: boolean;
}

/** Their own punctuation counts as well: a line may begin with a bracket behind a full stop. */
const ideograph =
  /[\u2e80-\u2fff\u3001-\u3029\u3040-\u30ff\u3100-\u4dbf\u4e00-\u9fff\uac00-\ud7af\uf900-\ufaff\uff01-\uffef]|[\ud840-\ud87f][\udc00-\udfff]/;
/** Marks that no line may begin or end with. */
const neverFirst =
  /^[!),./:;?\]}¢°·ˇˉ\-‐–―‖’”…‰′″›℃∶、。〃〉》」』】〕〗〞゛゜ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ・ーゝゞヽヾ々﹑﹒﹔﹕﹖！＂％＇），．：；？］｀｜｝～￠｡｣､･ｰﾞﾟ]/;
const neverLast = /[$([{£¥‘“〈《「『【〔〖〝﹗﹙﹛＄（．［｛｢￡￥]$/;
/** A hyphen behind one of these, or behind nothing, is a minus or begins its word. */
const beforeMinus = /(?:^|[([{<=:,$€£¥~±"'‘“«（［｛「『])[-\u2010-\u2014]+$/;
const hyphen = /[-\u2010\u2013\u2014]$/;
/** As wide as they are, also in a line that is filled. */
const fixedBlank = /^[\u2000-\u200a\u205f\u3000]/;

/** Scripts that write no blanks between words; their words come from the host's dictionaries. */
const withoutBlanks = /[\u0e00-\u0eff\u1000-\u109f\u1780-\u17ff]/;
const special = /[^\x21-\x2c\x2e-\x7e\u00c0-\u024f]/;
/** U+2007 isn't among them: it holds numbers together. */
const pieces =
  /\t|\n| +|\u00ad|\u200b|[\u2000-\u2006\u2008-\u200a\u205f\u3000]+|[^\t\n \u00ad\u2000-\u2006\u2008-\u200b\u205f\u3000]+/g;

let wordSegmenter: Intl.Segmenter | undefined;

/** The text cut at every place where a line may end; together the words are the text. */
export function wordsOf(text: string): readonly Word[] {
  return isPlain.test(text) ? plainWords(text) : otherWords(text);
}

/** Most text is nothing but words and blanks, for which there is a quicker way. */
const isPlain = /^[\x20-\x2c\x2e-\x7e\u00c0-\u024f]*$/;

function plainWords(text: string): readonly Word[] {
  const words: Word[] = [];
  for (let start = 0; start < text.length; ) {
    const isBlank = text.charCodeAt(start) === 0x20;
    let end = start + 1;
    if (isBlank) while (text.charCodeAt(end) === 0x20) end++;
    else {
      const blank = text.indexOf(' ', end);
      end = blank < 0 ? text.length : blank;
    }
    words.push({ text: text.slice(start, end), kind: isBlank ? 'blank' : 'word', breaksAfter: isBlank });
    start = end;
  }
  return words;
}

function otherWords(text: string): readonly Word[] {
  const words: Word[] = [];
  for (const [piece] of text.matchAll(pieces)) {
    if (piece === '\t') words.push({ text: piece, kind: 'tab', breaksAfter: true });
    else if (piece === '\n') words.push({ text: piece, kind: 'break', breaksAfter: true });
    else if (piece === '\u00ad') words.push({ text: piece, kind: 'softHyphen', breaksAfter: true });
    else if (piece[0] === ' ' || piece === '\u200b' || (piece[0] !== '\u2007' && fixedBlank.test(piece))) {
      words.push({ text: piece, kind: 'blank', breaksAfter: true });
    } else if (!special.test(piece)) words.push({ text: piece, kind: 'word', breaksAfter: false });
    else words.push(...cutWord(piece));
  }
  return words;
}

function cutWord(text: string): Word[] {
  const words: Word[] = [];
  let open = '';
  const close = (breaksAfter: boolean) => {
    if (open !== '') words.push({ text: open, kind: 'word', breaksAfter });
    open = '';
  };
  const characters = withoutBlanks.test(text) ? dictionaryWords(text) : Array.from(text);
  for (const [index, character] of characters.entries()) {
    const next = characters[index + 1];
    open += character;
    if (next !== undefined && canBreakBetween(open, character, next)) close(true);
  }
  close(breaksBehindHyphen(open, ''));
  return words;
}

function dictionaryWords(text: string): string[] {
  wordSegmenter ??= new Intl.Segmenter('th', { granularity: 'word' });
  return Array.from(wordSegmenter.segment(text), word => word.segment);
}

const breaksBehindHyphen = (word: string, after: string): boolean =>
  hyphen.test(word) && !beforeMinus.test(word) && !/[-\u2010-\u2014]/.test(after);

/** Whether a line may end between two characters of a text without blanks; `word` ends with the first. */
function canBreakBetween(word: string, before: string, after: string): boolean {
  if (hyphen.test(before)) return breaksBehindHyphen(word, after);
  if (withoutBlanks.test(before) && withoutBlanks.test(after)) return true;
  if (!ideograph.test(before) && !ideograph.test(after)) return false;
  return !neverFirst.test(after) && !neverLast.test(before);
}

/** Whether a blank grows and shrinks with a line that is filled. */
export const isElastic = (blank: string): boolean => !fixedBlank.test(blank);

/** Whether a line may end between two runs that no blank divides; `before` is all that the word has until there. */
export const breaksBetweenRuns = (before: string, after: string): boolean =>
  breaksBehindHyphen(before, after[0] ?? '') ||
  ((ideograph.test(before.slice(-1)) || ideograph.test(after.slice(0, 1))) &&
    !neverFirst.test(after) &&
    !neverLast.test(before));
