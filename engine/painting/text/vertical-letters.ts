// Which characters stand upright in lines that run down the page.

const ideographic = /[\u2e80-\u9fff\uac00-\ud7af\uf900-\ufaff\uff01-\uff60\uffe0-\uffe6]/;
/** Brackets and long marks turn with the line, so that they still point along it. */
const turning = /[\u3008-\u3011\u3014-\u301f\u30fc\uff08\uff09\uff0d\uff1a-\uff1e\uff3b\uff3d\uff5b-\uff5e]/;
/** These stand in the upper right corner of their square, not in the lower left one. */
const corner = /[、。，．]/;

export const hasUprightLetters = (text: string): boolean => ideographic.test(text);

export const turnsWithLine = (letter: string): boolean => turning.test(letter) || !ideographic.test(letter);

export const standsInCorner = (letter: string): boolean => corner.test(letter);
