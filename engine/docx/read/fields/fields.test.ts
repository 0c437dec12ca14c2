/*
 * Checks how field instructions are cut up and how the results of fields are computed anew from
 * the marks on their runs. Most tests call one function with small hand-made runs or a table of
 * inputs and expected values. The header test goes through parseDocx instead, and so covers the
 * path from the file's markup to the text shown on a given page. Two assertions feed in damaged
 * input, deeply nested equations and fields without an end, to keep its cost bounded.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseXmlText } from '#core/xml/parse.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { StyleReference, WordTextRun } from '#docx/model/run.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { linearText } from '#math/input/linear-text.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { fieldEquation } from './equation-field.ts';
import { argument, fieldTokens, referenceTarget } from './field-code.ts';
import { fieldHyperlink } from './field-links.ts';
import { formCheckboxSpec } from './form-checkbox.ts';
import { resolveMissingReferenceRuns } from './missing-references.ts';
import { Field, OpenFields } from './open-fields.ts';
import { combinedCharacters, enclosedCharacters } from './overstruck.ts';
import { formatPageNumber, resolvePageFieldRuns } from './page-fields.ts';
import { bodyStyleReferenceResult, resolveStyleReferenceRuns } from './style-references.ts';

/**
 * It has no bold, so an untouched run shows undefined where a replaced one shows true.
 */
const font = { family: 'Calibri', size: 11, color: '#000000' };
const run = (text: string, fields: Partial<WordTextRun> = {}): WordTextRun => ({
  text,
  font,
  source: { part: 'p', address: 'a' },
  ...fields,
});
const texts = (runs: readonly WordTextRun[]) => runs.map(each => each.text);

test('instructions are cut into words and lead to their targets', () => {
  assert.deepEqual(fieldTokens('HYPERLINK "a ""b""" \\l "c" \\o tip'), [
    'HYPERLINK',
    'a "b"',
    '\\l',
    'c',
    '\\o',
    'tip',
  ]);
  // No blanks are needed around format switches: "Price" ends before "\#" and "0.00" before "\*".
  assert.deepEqual(fieldTokens('MERGEFIELD Price\\#0.00\\* Upper'), [
    'MERGEFIELD',
    'Price',
    '\\#',
    '0.00',
    '\\*',
    'Upper',
  ]);
  // Undefined means no link: "\o" takes its tip along, a REF needs "\h" in either case, and PAGE
  // leads nowhere.
  const links: [string, object | undefined][] = [
    ['HYPERLINK "http://x" \\l "here"', { uri: 'http://x#here' }],
    ['hyperlink \\l here', { anchor: 'here' }],
    ['HYPERLINK \\o "tip"', undefined],
    ['REF _Ref1 \\H', { anchor: '_Ref1' }],
    ['REF _Ref1', undefined],
    ['PAGE \\h', undefined],
  ];
  for (const [code, target] of links) assert.deepEqual(fieldHyperlink(code), target, code);
  assert.equal(argument('TOC \\o "1-3" \\h', 'o'), '1-3');
  // Blanks, lower case and doubled quotes are accepted here; below, the backslash ends the
  // bookmark's name without a blank.
  assert.equal(referenceTarget(' ref  "my ""mark""" \\h'), 'my "mark"');
  assert.equal(referenceTarget('PAGEREF a\\h'), 'a');
  assert.equal(referenceTarget('SEQ a'), undefined);
});

test('page fields show the numbers of their page', () => {
  const field = (id: number, fields: Partial<WordTextRun> = {}) =>
    ({ pageField: 'PAGE', pageFieldId: id, ...fields }) as const;
  // Field 1 has its primary run second, which shows that the mark and not the position decides
  // where the number goes. Field 6 has no primary run and must keep its "8".
  const runs = [
    run('Page '),
    run('1', field(1)),
    run('9', field(1, { pageFieldPrimary: true })),
    run('x', field(2, { pageFieldPrimary: true, pageFieldFormat: 'lowerRoman' })),
    run('5', field(3, { pageField: 'NUMPAGES', pageFieldPrimary: true })),
    run('6', field(4, { pageField: 'SECTIONPAGES', pageFieldPrimary: true })),
    run('7th', field(5, { pageFieldPrimary: true, pageFieldFormat: 'ordinal' })),
    run('8', field(6)),
  ];
  // On page 3 of 12, field 1 has no format and takes upperRoman with the prefix, "2-III", while
  // field 2 has its own and shows a bare "iii". SECTIONPAGES and the ordinal format keep their
  // saved text in this call.
  const resolved = resolvePageFieldRuns(runs, 3, 12, 'upperRoman', undefined, '2-');
  assert.deepEqual(texts(resolved), ['Page ', '', '2-III', 'iii', '12', '6', '7th', '8']);
  // Compares identity, not content: a run outside page fields is handed back without a copy.
  assert.equal(resolved[0], runs[0]);
  assert.equal(resolvePageFieldRuns(runs, 3, 12, 'hebrew1')[2]?.text, 'ג');
  // Roman numerals end at 3999, so 4000 stays in digits. Letters are doubled after z: 28 is 26 +
  // 2, hence "bb".
  const formats: [number, string, string][] = [
    [4000, 'lowerRoman', '4000'],
    [7, 'numberInDash', '- 7 -'],
    [28, 'lowerLetter', 'bb'],
    [12, 'thaiNumbers', '๑๒'],
  ];
  for (const [value, format, text] of formats) assert.equal(formatPageNumber(value, format), text);
});

test('formulas and choices of a header follow the page', () => {
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const code = (text: string) => `<w:r><w:instrText xml:space="preserve">${text}</w:instrText></w:r>`;
  const field = (content: string, result = '') =>
    mark('begin') + content + mark('separate') + result + mark('end');
  // The saved 9 matches neither page tested nor the page count, so a result that wasn't computed
  // would show.
  const page = (name: string) => field(code(name), '<w:r><w:t>9</w:t></w:r>');
  // Split in two runs, so that a computed result has to replace the first and empty the second.
  const old = '<w:r><w:t>o</w:t></w:r><w:r><w:t>ld</w:t></w:r>';
  const header = [
    field(code('=') + page('PAGE') + code('-1 \\# "00"'), old),
    field(
      `${code('IF ')}${page('PAGE')}${code(' = ')}${page('NUMPAGES')}${code(' "The end" "')}${page('PAGE \\* roman')}${code('"')}`,
    ),
    field(code('=1+1'), old),
    // Some programs store no result.
    mark('begin') + code('PAGE') + mark('end'),
  ];
  // The header is found through its relationship, so rId1 and the part's name have to agree in all
  // three places.
  const file = wordFile('<w:p/><w:sectPr><w:headerReference w:type="default" r:id="rId1"/></w:sectPr>', {
    'word/_rels/document.xml.rels': relationships({ rId1: ['header', 'header1.xml'] }),
    'word/header1.xml': `<w:hdr ${wordNamespaces}>${header.map(each => `<w:p>${each}</w:p>`).join('')}</w:hdr>`,
  });
  const { paragraphs = [] } = parseDocx(file).sections![0]!.headers.default!;
  const shown = (number: number) =>
    paragraphs.map(({ runs }) => texts(resolvePageFieldRuns(runs, number, 4)).join(''));
  // Page 2 gives 2 - 1 = 1, written "01" by the picture; 2 = 4 fails, so the choice shows "ii". On
  // page 4 they become "03" and "The end". "=1+1" asks for no page and keeps "old".
  assert.deepEqual(
    [shown(2), shown(4)],
    [
      ['01', 'ii', 'old', '2'],
      ['03', 'The end', 'old', '4'],
    ],
  );
});

test('style references find the nearest paragraph', () => {
  const paragraph = (at: number, styleId: string, runs: WordTextRun[]): WordParagraph => ({
    kind: 'paragraph',
    source: { part: 'p', address: `body/${at}` },
    runs,
    style: { styleId } as WordParagraph['style'],
    paragraphMarkFont: font,
  });
  const strong = { characterStyle: 'Strong' };
  // The first heading mixes its text with a numbering marker, a note reference and a deletion,
  // none of which may reach the result "One".
  const blocks = [
    paragraph(0, 'H', [
      run('1.\t', { numberingMarker: true }),
      run('One'),
      run('2', { noteReference: true }),
      run('Old', { revision: { id: '1', type: 'deletion', author: 'Ann' } }),
    ]),
    paragraph(1, 'N', [run('a', strong), run('-'), run('b', strong), run('c', strong)]),
    paragraph(2, 'H', [run('Two')]),
  ];
  const heading: StyleReference = { styleIds: ['H'], character: false };
  const text = (reference: StyleReference, at: number) =>
    bodyStyleReferenceResult(blocks, reference, blocks[at]!);
  // Block 1 is no heading and takes the one before it; block 2 is a heading and answers with its
  // own text.
  assert.deepEqual([text(heading, 1), text(heading, 2)], ['One', 'Two']);
  const character = { styleIds: ['Strong'], character: true };
  // Neighbouring runs of the style join into "bc", and the plain "-" parts them from "a". From
  // block 0, with no such run there, the search turns to what follows and finds "a".
  assert.deepEqual([text(character, 2), text(character, 0)], ['bc', 'a']);
  // Null and undefined differ: null leaves the saved result in place, undefined means that no text
  // was found and brings the error, as the last assertions show.
  assert.equal(text({ ...heading, number: 'full' }, 1), null);
  assert.equal(text({ styleIds: ['X'], character: false }, 1), undefined);

  // The second run shares just the fieldId, which is enough for it to be emptied once the first
  // one shows the result.
  const runs = [
    run('old', { fieldId: 1, styleReference: { ...heading, textCase: 'upper', missingResult: 'Error' } }),
    run('more', { fieldId: 1 }),
    run('rest'),
  ];
  assert.deepEqual(texts(resolveStyleReferenceRuns(runs, () => 'One')), ['ONE', '', 'rest']);
  assert.deepEqual(texts(resolveStyleReferenceRuns(runs, () => undefined)), ['Error', '', 'rest']);
  assert.deepEqual(texts(resolveStyleReferenceRuns(runs, () => null)), ['old', 'more', 'rest']);
});

test('a missing reference shows its error in bold', () => {
  const runs = [
    run('a', { missingReferenceId: 1 }),
    run('b', { missingReferenceId: 1, missingReferencePrimary: true, missingReferenceResult: 'Error!' }),
    run('c'),
  ];
  const resolved = resolveMissingReferenceRuns(runs);
  assert.deepEqual(texts(resolved), ['', 'Error!', 'c']);
  // The emptied run turns bold as well; the run outside the reference keeps its font.
  assert.deepEqual(
    resolved.map(each => each.font.bold),
    [true, true, undefined],
  );
});

test('older form fields and overstruck characters', () => {
  const box = (content: string) =>
    formCheckboxSpec(parseXmlText(`<fldChar><ffData><checkBox>${content}</checkBox></ffData></fldChar>`));
  // Sizes are in half points, so 20 gives 10, and a positive size wins over sizeAuto. Below, 0
  // counts as no size, and the default decides because checked is absent.
  assert.deepEqual(box('<size val="20"/><sizeAuto/><checked/>'), { size: 10, checked: true });
  assert.deepEqual(box('<size val="0"/><sizeAuto/><default val="0"/>'), { size: 'auto', checked: false });
  // Each piece has its position as font size, so the sizes expected below tell which piece a font
  // came from: "ab" is piece 1 and "cd" piece 3.
  const code = (...pieces: string[]) =>
    pieces.map((text, at) => ({ text, font: { ...font, size: at }, shift: at }));
  const enclosed = enclosedCharacters(code('eq \\o\\ac(', '○', ',12)'));
  assert.deepEqual(
    [enclosed?.symbol, enclosed?.text, enclosed?.symbolFont.size, enclosed?.textFont.size],
    ['○', '12', 1, 2],
  );
  const combined = combinedCharacters(code('eq \\o(\\s\\up 5(', 'ab', '),\\s\\do 2(', 'cd', '))'));
  assert.deepEqual([combined?.text, combined?.topFont.size, combined?.bottomFont.size], ['abcd', 1, 3]);
  assert.equal(enclosedCharacters(code('eq \\f(1,2)')), undefined);
});

test('equations that older programs wrote as instructions are read', () => {
  // Commas and semicolons both part arguments, but not within inner brackets. An unclosed fraction
  // gets an empty denominator, while an empty instruction or another field's name gives no
  // equation.
  const cases: [string, string | undefined][] = [
    ['eq x = \\f(1,2)', 'x = 1/2'],
    [' EQ \\r(3;a+(b,c))', '√(3&a+(b,c))'],
    ['eq \\r(\\f(1,2))', '√(1/2)'],
    ['eq e\\s\\up8(n)\\s\\do4(1)\\d\\ba8()!', 'e_1^n !'],
    ['eq \\b\\lc\\{(\\a\\al\\co2\\vs3(1,2,3,4))', '{■(1&2@3&4)'],
    ['eq \\i\\su\\in(i=0,n,i)', '∑_(i=0)^n▒i'],
    ['eq \\x\\to(\\(a\\,b)', '▭((a,b)'],
    ['eq \\f(1', '1/()'],
    ['eq ', undefined],
    ['SEQ \\f(1,2)', undefined],
  ];
  for (const [code, text] of cases) {
    const equation = fieldEquation(code);
    assert.equal(equation && linearText(equation), text, code);
  }
  // Reading 100,000 fractions that never close must still return an equation instead of
  // overflowing the stack.
  assert.ok(fieldEquation(`eq ${'\\f('.repeat(100_000)}`), 'damage costs no document');
});

test('fields without an end cost nothing in the text behind them', () => {
  const fields = new OpenFields([], () => ({ all: {}, first: {} }));
  for (let id = 0; id < 1000; id++) fields.begin(new Field(id));
  // OpenFields holds 64 fields and drops the outermost beyond that, so ids 936 to 999 remain and
  // the innermost still ends first.
  assert.ok(fields.left().length < 100);
  assert.equal(fields.end()?.id, 999);
  assert.equal(fields.innermost?.id, 998);
});
