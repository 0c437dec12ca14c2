// Letters of other alphabets than that of western Europe, and letters with signs that only some languages have. Most
// documents have none, so that pages load the font files for them last.

/** As the files for usual letters leave them out. */
const rare =
  /(?![\u0131\u0152\u0153\u02bb\u02bc\u02c6\u02da\u02dc])[\u0100-\u1fff\u20a0-\u20ab\u20ad-\u20c4\u2113\u2116\u2c60-\u2dff\ua640-\ua7ff]/;

export const hasRareLetters = (text: string): boolean => rare.test(text);

let measured = false;

/** To be called with each text that is measured for the first time. */
export function noteLetters(text: string): void {
  measured ||= hasRareLetters(text);
}

/** Whether one was measured so far, with whatever face was there. */
export const rareWereMeasured = (): boolean => measured;
