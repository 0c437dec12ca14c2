/*
 * Checks where words may be divided, first by asking for the places in single words, then by
 * setting small pages and reading their lines back. A layout case writes a paragraph as document
 * XML, parses it, lays its settings over the result, loads the patterns and only then sets the
 * pages. Columns are measured in letters, so the expected breaks can be counted by hand.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { patternsOf, readyHyphenation } from '#docx/layout/text/hyphenation.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { wordPoints } from './word-points.ts';

const run = (text: string, look = '') =>
  `<w:r><w:rPr><w:sz w:val="20"/>${look}</w:rPr><w:t xml:space="preserve">${text}</w:t></w:r>`;

/** The lines of a column that takes `letters` of 5 points, page by page; a page holds three lines. */
async function pagesOf(
  runs: string,
  letters: number,
  settings: Partial<WordDocumentModel> = {},
  style = '',
): Promise<string[][]> {
  // Sizes are in twentieths of a point: for 12 letters the width is 1600, and 1200 without the
  // margins, which is 60 points.
  const page = `<w:sectPr><w:pgSz w:w="${letters * 100 + 400}" w:h="1010"/><w:pgMar w:top="200" w:right="200" w:bottom="200" w:left="200" w:header="0" w:footer="0"/></w:sectPr>`;
  const doc = parseDocx(wordFile(`<w:p><w:pPr>${style}</w:pPr>${runs}</w:p>${page}`));
  const asked = {
    ...doc,
    autoHyphenation: true,
    hyphenationZone: 1,
    compatibilityMode: 15,
    defaultLanguage: 'en-US',
    ...settings,
  };
  // Has to end before the pages are set, since words without loaded patterns get no places to
  // break.
  await readyHyphenation(asked);
  const pages = new WordPages(asked, simpleMeasurer);
  pages.layOut();
  return Array.from({ length: pages.count }, (_, page) =>
    pageLines(pages.page(page)).map(({ placed }) =>
      placed.line.runs
        .map(({ text, hyphen = '' }) => text.replace('\u00ad', '') + hyphen)
        .join('')
        .trim(),
    ),
  );
}

test('words are divided as their language divides them, and its exceptions say', async () => {
  // These two layouts serve only to load the en-US and German patterns, without which `patternsOf`
  // below finds nothing.
  await pagesOf(run('a'), 10);
  await pagesOf(run('a', '<w:lang w:val="de-DE"/>'), 10);
  const divided = (word: string, language = 'en-US', isOlder = false) => {
    const { key, hyphenate } = patternsOf(language)!;
    const points = wordPoints(word, key, hyphenate, isOlder);
    // A point counts the letters before the break, so 2 and 6 put hyphens before the third and
    // seventh letters: hy-phen-ation.
    return [...word].map((letter, at) => (points.includes(at) ? `-${letter}` : letter)).join('');
  };
  // Exceptions are looked up in lower case but give only places, so Associate keeps its capital.
  // Polish takes the exception for names only when the older rules are asked for.
  const cases: [ReturnType<typeof divided>, string][] = [
    ['hy-phen-ation', divided('hyphenation')],
    ['As-so-ciate', divided('Associate')],
    // Too short an end, and a word in which the patterns find nothing.
    ['quickly', divided('quickly')],
    ['overview', divided('overview')],
    ['test-er-geb-nis', divided('testergebnis', 'de')],
    ['Po-lish', divided('Polish', 'en-US', true)],
    ['Pol-ish', divided('Polish')],
  ];
  for (const [expected, found] of cases) assert.equal(found, expected);
});

test('a line ends inside a word where the document lets it', async () => {
  const text = run('one hyphenation');
  // In 11 letters, "one hyphena-" is one too long for the word's own hyphen, so only the patterns'
  // place after "hyphen" helps. Older documents ignore that place, and the whole word moves down.
  const cases: [string, Parameters<typeof pagesOf>, string[]][] = [
    ['as late as it fits', [text, 12], ['one hyphen-', 'ation']],
    ['across runs', [run('one hy') + run('phena', '<w:b/>') + run('tion'), 12], ['one hyphen-', 'ation']],
    ['not in this paragraph', [text, 12, {}, '<w:suppressAutoHyphens/>'], ['one', 'hyphenation']],
    ['not for little room', [text, 12, { hyphenationZone: 50 }], ['one', 'hyphenation']],
    ['not in capitals', [run('one HYPHENATION'), 12, { hyphenateCaps: false }], ['one', 'HYPHENATION']],
    ['not in text that nobody checks', [run('one hyphenation', '<w:noProof/>'), 12], ['one', 'hyphenation']],
    ['beside hyphens of its own', [run('one hyphena\u00adtion'), 11], ['one hyphen-', 'ation']],
    [
      'but not so in older documents',
      [run('one hyphena\u00adtion'), 11, { compatibilityMode: 12 }],
      ['one', 'hyphenation'],
    ],
    [
      'not on too many lines in a row',
      [run('aaa hyphenation representation'), 14, { consecutiveHyphenLimit: 1 }],
      ['aaa hyphen-', 'ation', 'representation'],
    ],
  ];
  // Only the first lines of the first page are compared, as many as the case names.
  for (const [name, asked, expected] of cases)
    assert.deepEqual((await pagesOf(...asked))[0]!.slice(0, expected.length), expected, name);
});

test('a page ends inside a word only where the document allows it', async () => {
  // The two long words fill a line each, so the third and last line of the page is where
  // "hyphenation" would be divided.
  const text = run('aaaaaaaaaaaa bbbbbbbbbbbb one hyphenation end');
  // Widow control is off, as it would not let the single line "ation end" stand alone on the
  // second page.
  const ends = async (settings: Partial<WordDocumentModel>) =>
    (await pagesOf(text, 12, settings, '<w:widowControl w:val="0"/>')).map(lines => lines.at(-1));
  assert.deepEqual(await ends({ allowHyphenationAtTrackBottom: true }), ['one hyphen-', 'ation end']);
  // The divided line moves to the next page as it is, while the last setting keeps the word whole
  // and leaves "one" at the page's end.
  assert.deepEqual(await ends({}), ['bbbbbbbbbbbb', 'ation end']);
  assert.deepEqual(await ends({ useWord2013TrackBottomHyphenation: false }), ['one', 'end']);
});
