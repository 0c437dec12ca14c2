// Splits text into what a person takes for one character: the unit in which glyphs are placed and measured.

/** Latin, Greek, Cyrillic, punctuation and most ideographs: every code unit stands for itself. */
const singleUnits =
  /^[\u0020-\u007e\u00a0-\u00ac\u00ae-\u02ff\u0370-\u0482\u048a-\u052f\u2010-\u2027\u2030-\u205e\u20a0-\u20bf\u2190-\u21ff\u3001-\u3029\u3041-\u3096\u30a1-\u30ff\u4e00-\u9fff\uac00-\ud7a3\uff01-\uff5e]*$/;

/** Scripts whose glyphs neither join nor reorder, so that a text is as wide as its characters together. */
const simpleScript =
  /^[\u0020-\u02ff\u0370-\u0482\u048a-\u052f\u1e00-\u1fff\u2000-\u200a\u2010-\u2027\u202f-\u205f\u2070-\u20bf\u2100-\u2bff\u3000-\u3029\u3030-\u3096\u30a0-\u30ff\u3400-\u4dbf\u4e00-\u9fff\uac00-\ud7a3\uff01-\uffee]*$/;

const joinsBefore = /^[\p{M}\p{Emoji_Modifier}]$/u;
const regionalIndicator = /^\p{Regional_Indicator}$/u;

let segmenter: Intl.Segmenter | undefined;

/** The text's characters in order; together they are the text. */
export function graphemeSegments(text: string): string[] {
  if (singleUnits.test(text)) return text.split('');
  if (typeof Intl === 'undefined' || !Intl.Segmenter) return fallbackGraphemeSegments(text);
  segmenter ??= new Intl.Segmenter(undefined, { granularity: 'grapheme' });
  return Array.from(segmenter.segment(text), piece => piece.segment);
}

/** The same by a simpler rule, for hosts that can't segment text themselves. */
export function fallbackGraphemeSegments(text: string): string[] {
  const points = Array.from(text);
  const segments: string[] = [];
  let at = 0;
  while (at < points.length) {
    let segment = points[at++]!;
    const next = points[at];
    if (segment === '\r' && next === '\n') segment += points[at++];
    else if (regionalIndicator.test(segment) && next && regionalIndicator.test(next)) segment += points[at++];
    while (at < points.length) {
      if (joinsBefore.test(points[at]!)) segment += points[at++];
      else if (points[at] === '\u200d' && at + 1 < points.length) segment += points[at++]! + points[at++]!;
      else break;
    }
    segments.push(segment);
  }
  return segments;
}

/** Whether the text needs no shaping: without kerning it is exactly as wide as its characters one by one. */
export function isSimpleScript(text: string): boolean {
  return simpleScript.test(text);
}
