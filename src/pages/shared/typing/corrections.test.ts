/*
 * Checks corrections mostly by imitating a typist: a helper adds one character at a time, asks for
 * a correction and applies it before the next character, so that later rules meet text that
 * earlier ones have already changed. Links, quotes put in at once and finished cell entries are
 * checked by calling their functions directly. The functions under test get all they need as
 * arguments, so the tests share no state and their order doesn't matter.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { behind, correctionInCell, correctionOf, withTypedQuotes } from './corrections.ts';

/** The text as it would be after each of its characters was typed. */
function typed(text: string, language?: string, above?: string, find = correctionOf): string {
  let shown = '';
  for (const character of text) {
    shown += character;
    const found = find(shown, language, above);
    // A correction without text marks a link and leaves the characters alone. `from` and `to`
    // count in `shown` as it is now, not in the original `text`.
    if (found?.text !== undefined) shown = shown.slice(0, found.from) + found.text + shown.slice(found.to);
  }
  return shown;
}

// A blank at the end of a case counts: words are corrected only when a blank or tab follows, signs
// such as (c) at once. "TEH" stays because only the first letter of a slip may be a capital, and
// "udn" is a slip in German alone.
test('typed signs become what a typesetter would set', () => {
  const cases: readonly (readonly [string, string, string?])[] = [
    [`She said "it's 'fine', isn't it?"`, '“it’s ‘fine’, isn’t it?”'],
    ['"Ja", sagte er, "er hat\'s"', '„Ja“, sagte er, „er hat’s“', 'de-DE'],
    ['"oui"', '«\u00A0oui\u00A0»', 'fr-FR'],
    ['"Wait--" he said--"no" ', '“Wait—” he said—“no” '],
    ['One--two and three - four ', 'One—two and three – four '],
    ['Well... a --> b, 1/2 cup (c) 2024', 'Well… a → b, ½ cup © 2024'],
    ['(c) third item', '(c) third item'],
    ['rock-and-roll 2024-01-02 ', 'rock-and-roll 2024-01-02 '],
    [
      'now i am here. it is late, e.g. now. "so what?" he said ',
      'Now I am here. It is late, e.g. now. “So what?” he said ',
    ],
    ['TWo PCs and an iPhone ', 'Two PCs and an iPhone '],
    ['THe plant made 410 MWh at 2 GHz ', 'The plant made 410 MWh at 2 GHz '],
    ['Betrag ohne USt ', 'Betrag ohne USt ', 'de-DE'],
    ['Sono i tre ', 'Sono i tre ', 'it-IT'],
    ['teh end. teh, becuase ', 'The end. The, because '],
    ['teh\tend', 'The\tend'],
    ['TEH udn ', 'TEH udn '],
    ['Du udn ich ', 'Du und ich ', 'de-AT'],
  ];
  // Only the end is compared, so extra text in front would pass. The second argument makes a
  // failure show what came out.
  for (const [text, wanted, language] of cases)
    assert.ok(typed(text, language).endsWith(wanted), typed(text, language));
});

test('quotes that are put into a text at once are those that typing gives', () => {
  // The text before only decides the direction: behind "(" the first quote opens, and the one
  // between "it" and "s" is an apostrophe as no inner quotation is open.
  assert.equal(withTypedQuotes(`"it's"`, 'said (', 'en-US'), '“it’s”');
  assert.equal(withTypedQuotes('"', 'das „Haus', 'de-DE'), '“');
});

// An ordinal has at most three digits, so "2." ends no sentence while "2026." does and "es" gets
// its capital. The first "wir" stays small because the paragraph above ends with a comma; in
// English the same comma changes nothing.
test('abbreviations, ordinals and greetings end no sentence where German is written', () => {
  const text = 'wir haben ggf. auch Nr. 4, vgl. die Anlage am 1. und 2. Tag. danach im Jahr 2026. es ';
  const wanted = 'wir haben ggf. auch Nr. 4, vgl. die Anlage am 1. und 2. Tag. Danach im Jahr 2026. Es ';
  assert.equal(typed(text, 'de-DE', 'Sehr geehrte Frau Weiß,'), wanted);
  assert.equal(typed('wir ', 'de-DE', 'Ein Absatz.'), 'Wir ');
  assert.equal(typed('i. A. Weiß ', 'de-DE', 'Mit freundlichen Grüßen'), 'i. A. Weiß ');
  assert.equal(typed('thank you ', 'en-GB', 'Dear Ms White,'), 'Thank you ');
});

test('addresses become links, without the full stop behind them', () => {
  const linked = (text: string) => {
    const found = behind(text);
    // `behind` also returns corrected words; a missing `text` is what tells a link from those.
    return found && found.text === undefined ? text.slice(found.from, found.to) : undefined;
  };
  assert.equal(linked('see https://example.org/a?b=c.'), 'https://example.org/a?b=c');
  assert.equal(linked('write to ann.lee@example.org'), 'ann.lee@example.org');
  assert.equal(linked('(www.example.org'), 'www.example.org');
  assert.equal(linked('just words'), undefined);
});

test('cells take signs and slips, and neither quotes, capitals nor what may be data', () => {
  // The wrapper drops the other two arguments of `find`: the third one of `correctionInCell` is
  // `isEntered`, not the paragraph above.
  const inCell = (text: string) => typed(text, 'en-US', '', found => correctionInCell(found));
  assert.equal(inCell('(c) teh "old" 1/2--3... it'), '© the "old" 1/2--3… it');
  assert.equal(inCell('="(c) teh "&A1'), '="(c) teh "&A1');
  // No blank follows "teh", so only `isEntered` makes it count as a finished word.
  assert.equal(correctionInCell('see teh', 'en', true)?.text, 'the');
});
