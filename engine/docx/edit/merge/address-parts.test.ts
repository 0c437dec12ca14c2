/*
 * Runs `greetingLine` over one German pattern with several titles and last names, so that the
 * ending of "geehrte(r)" and the fallback greeting are checked side by side.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type AddressPart, greetingLine } from './address-parts.ts';

test('a German greeting takes the form that goes with the title', () => {
  const pattern = '<<_BEFORE_ Sehr geehrte(r) >><<_TITLE0_>><< _LAST0_>><<_AFTER_ ,>>';
  // Without a title "(r)" stays; without a last name as well, the fallback replaces the whole
  // line.
  const cases: [title: string, last: string, greeting: string][] = [
    ['Frau', 'Müller-Lüdenscheidt', 'Sehr geehrte Frau Müller-Lüdenscheidt,'],
    ['Herr Dr.', 'Weiß', 'Sehr geehrter Herr Dr. Weiß,'],
    ['Herrn', 'Weiß', 'Sehr geehrter Herr Weiß,'],
    ['', 'Kim', 'Sehr geehrte(r) Kim,'],
    ['', '', 'Guten Tag,'],
  ];
  for (const [TITLE, LAST, greeting] of cases) {
    const parts: Partial<Record<AddressPart, string>> = { TITLE, LAST };
    assert.equal(
      greetingLine(pattern, part => parts[part] ?? '', 'Guten Tag,'),
      greeting,
    );
  }
});
