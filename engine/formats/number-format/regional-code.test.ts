/*
 * Runs each row of a table through both directions of translation: the typed code must become the
 * stored one, and the stored one must come out as the region shows it. That shown code is then
 * read back and must give the stored code again, apart from the case of letters.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { englishFormatCode, regionalFormatCode } from './regional-code.ts';

/**
 * `shown` falls back to `typed` and is given where the way back doesn't restore it: "dd.mm.yyyy"
 * returns in German as "TT.MM.JJJJ", which reads as "dd\.MM\.yyyy", hence the last comparison
 * without case.
 */
const cases: readonly (readonly [tag: string, typed: string, stored: string, shown?: string])[] = [
  ['de-DE', 'TT.MM.JJJJ', 'dd\\.MM\\.yyyy'],
  ['de-DE', 'TTTT, T. MMMM JJJJ', 'dddd\\, d\\. MMMM yyyy'],
  ['de-DE', 'TT.MM.JJ hh:mm:ss,000', 'dd\\.MM\\.yy hh:mm:ss.000'],
  ['de-DE', 'dd.mm.yyyy', 'dd\\.mm\\.yyyy', 'TT.MM.JJJJ'],
  ['de-DE', '[h]:mm', '[h]:mm'],
  ['de-DE', '#.##0,00 "€"', '#,##0.00 "€"'],
  ['de-DE', '#.##0,00 "€";[Rot]-#.##0,00 "€"', '#,##0.00 "€";[Red]-#,##0.00 "€"'],
  ['de-DE', '0,0.. "Mio."', '0.0,, "Mio."'],
  ['de-DE', '[>=1,5]0,0;0', '[>=1.5]0.0;0'],
  ['de-DE', '0 Std.', '0 Std\\.', '0 Std\\.'],
  ['de-DE', 'Standard', 'General'],
  ['de-DE', 'Standard" km"', 'General" km"'],
  ['de-CH', "#'##0.00", '#,##0.00'],
  ['fr-FR', 'jj/mm/aaaa', 'dd/mm/yyyy'],
  ['fr-FR', '# ##0,00 €', '#,##0.00 €', '#\u00a0##0,00 €'],
  ['fr-FR', '00 00 00', '00 00 00'],
  ['fr-FR', '# ??/??', '# ??/??'],
  ['es-ES', 'dd/mm/aaaa h:mm AM/PM', 'dd/mm/yyyy h:mm AM/PM'],
  ['it-IT', 'gg/mm/aaaa', 'dd/mm/yyyy'],
  ['en-GB', 'dd/mm/yyyy', 'dd/mm/yyyy'],
  ['en-US', '#,##0.00_);[Red](#,##0.00)', '#,##0.00_);[Red](#,##0.00)'],
];

test('codes are read and shown as their region writes them', () => {
  for (const [tag, typed, stored, shown = typed] of cases) {
    assert.equal(englishFormatCode(typed, tag), stored, `${typed} in ${tag}`);
    assert.equal(regionalFormatCode(stored, tag), shown, `${stored} in ${tag}`);
    // What is shown can be typed again.
    assert.equal(englishFormatCode(shown, tag).toLowerCase(), stored.toLowerCase(), `${shown} in ${tag}`);
  }
});
