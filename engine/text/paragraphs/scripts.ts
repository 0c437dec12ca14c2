// Which of a run's typefaces shows a character: its Latin one, its East Asian one or the one for complex scripts.

export type FontScript = 'latin' | 'eastAsian' | 'complex';

const eastAsian =
  /[\u1100-\u11ff\u2e80-\u303f\u3040-\u4dbf\u4e00-\u9fff\ua960-\ua97f\uac00-\ud7ff\uf900-\ufaff\ufe30-\ufe4f\uff00-\uffef\u{1b000}-\u{1b2ff}\u{20000}-\u{3ffff}]/u;
const complex =
  /[\u0590-\u08ff\u0900-\u109f\u1780-\u17ff\u1950-\u1aaf\ua8e0-\ua8ff\ufb1d-\ufdff\ufe70-\ufefe]/;
/** Blanks, digits and punctuation that every typeface has go with the characters before them. */
const neutral = /[\s\d\p{P}\p{M}\u200b-\u200f]/u;

/** Most text is written in letters of the Latin typeface alone. */
const isLatin = /^[\u0000-\u058f\u1e00-\u2bff]*$/;

const scriptOf = (character: string): FontScript | undefined => {
  if (eastAsian.test(character)) return 'eastAsian';
  if (complex.test(character)) return 'complex';
  return neutral.test(character) ? undefined : 'latin';
};

export interface ScriptSpan {
  readonly text: string;
  readonly script: FontScript;
}

const rightToLeft = /^(?:ar|fa|he|iw|ku|ps|sd|syr|ug|ur|yi)\b/i;

/**
 * The text cut where another typeface takes over; together the parts are the text. Numbers and signs alone go by the
 * language that they were typed in.
 */
export function scriptSpans(text: string, language = ''): readonly ScriptSpan[] {
  const isForeign = rightToLeft.test(language) && !/\p{L}/u.test(text);
  if (isForeign) return [{ text, script: 'complex' }];
  if (isLatin.test(text)) return [{ text, script: 'latin' }];
  const spans: { text: string; script: FontScript | undefined }[] = [];
  for (const character of text) {
    const script = scriptOf(character);
    const last = spans.at(-1);
    if (last && (script === undefined || last.script === undefined || last.script === script)) {
      last.text += character;
      last.script ??= script;
    } else spans.push({ text: character, script });
  }
  return spans.map(span => ({ text: span.text, script: span.script ?? 'latin' }));
}
