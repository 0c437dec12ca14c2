/*
 * Runs edits of form fields and content controls through whole editor sessions and compares what
 * the paragraphs then show. Small builders put together the markup of runs, fields and paragraphs,
 * and “open” parses it into a session. Tests then place a selection, run a command or a record,
 * and read the text or the fields again. Steps within a test share one session, so later offsets
 * and expected texts rest on the edits before them. The test of typed dates and numbers needs no
 * document and calls the reading functions directly.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { caretAt, type WordSelection } from '#docx/edit/document/positions.ts';
import { deleteTo } from '#docx/edit/typing/delete-text.ts';
import { typeText } from '#docx/edit/typing/type-text.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { wordText } from '#docx/output/text/word-text.ts';
import { typedDate, typedNumber } from '#docx/read/fields/values/typed-values.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { fillIn, leaveField } from './fill-in.ts';
import { EMPTY_RESULT, formFields } from './form-fields.ts';
import { settledText } from './typed-results.ts';

/**
 * The text goes into the markup as it is, so it must not hold characters that XML reserves.
 * Without “preserve” the blanks at its edges could be lost.
 */
const t = (text: string) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
const mark = (type: string, inside = '') =>
  `<w:r><w:fldChar w:fldCharType="${type}">${inside}</w:fldChar></w:r>`;
const code = (text: string) => `<w:r><w:instrText xml:space="preserve">${text}</w:instrText></w:r>`;
const p = (...content: string[]) => `<w:p>${content.join('')}</w:p>`;
/**
 * An enabled element without a value means on; one test swaps exactly this text to switch a field
 * off.
 */
const data = (name: string, settings: string, more = '') =>
  `<w:ffData><w:name w:val="${name}"/><w:enabled/>${more}${settings}</w:ffData>`;
/**
 * What is given as “inCode” lands between the instruction and the separator, where a calculated
 * field carries its formula as a field of its own.
 */
const textField = (name: string, result: string, settings = '', more = '', inCode = '') =>
  mark('begin', data(name, `<w:textInput>${settings}</w:textInput>`, more)) +
  code(' FORMTEXT ') +
  inCode +
  mark('separate') +
  t(result) +
  mark('end');
const onExit = '<w:calcOnExit/>';

const open = (body: string) => new WordEditorSession(parseDocx(wordFile(body)));
/**
 * Looks the paragraph up anew at every call, so it shows the state after the latest edit.
 */
const text = (session: WordEditorSession, at = 0) => session.document.paragraphs[at]!.text;
const over = (paragraph: number, from: number, to: number): WordSelection => ({
  anchor: { paragraph, offset: from },
  focus: { paragraph, offset: to },
});

test('typing fills a text field, which stays one when it is emptied', () => {
  // “Name: ” takes offsets 0 to 6, and the five blanks of the empty field 6 to 11.
  const session = open(p(t('Name: '), textField('Text1', EMPTY_RESULT, '<w:maxLength w:val="5"/>'), t('.')));
  session.select(caretAt(0, 6));
  session.run('', typeText('An'));
  assert.equal(text(session), 'Name: An.');
  // The caret stands at the field's end, which belongs to the field only with isInside. Two of
  // five characters are used, so three more fit, “n S”, and the caret ends at 6 + 2 + 3 = 11.
  session.run('', typeText('n Smith', [], { isInside: true }));
  assert.equal(text(session), 'Name: Ann S.');
  assert.deepEqual(session.selection, caretAt(0, 11));
  session.select(over(0, 7, 11));
  session.run('', typeText('l'));
  session.run('', deleteTo({ paragraph: 0, offset: 7 }));
  assert.equal(text(session), 'Name: A.');
  // Takes the last letter, so the value becomes empty and fillText writes the five blanks back.
  session.run('', deleteTo({ paragraph: 0, offset: 6 }));
  assert.equal(text(session), `Name: ${EMPTY_RESULT}.`);
  // Behind a field, text is text: whoever makes a form goes on there.
  const [end] = formFields(session.document.paragraphs[0]!.node).map(field => field.end);
  session.select(caretAt(0, end!));
  session.run('', typeText(' Place: '));
  assert.equal(text(session), `Name: ${EMPTY_RESULT} Place: .`);
  session.undo();
  session.select(caretAt(0, 6));
  session.run('', typeText('Al'));
  // Offset 8 is the end of “Al”. Without isInside a caret there means the text behind, so the x
  // must not show up in the field.
  session.select(caretAt(0, 8));
  session.run('', typeText('x'));
  const shown = () => formFields(session.document.paragraphs[0]!.node)[0]!.shown;
  assert.equal(shown(), 'Al');
  // Whoever fills it in by an edit has no more room.
  session.select(caretAt(0, 6));
  session.run('', fillIn('Alexander'));
  assert.equal(shown(), 'Alexa');
});

/**
 * Nothing stands between separator and end, so the tick can come from the settings alone.
 */
const box =
  mark('begin', data('Check1', '<w:checkBox><w:sizeAuto/><w:default w:val="0"/></w:checkBox>', onExit)) +
  code(' FORMCHECKBOX ') +
  mark('separate') +
  mark('end');
/**
 * Without a result or default element the choice is number 0, “one”.
 */
const list =
  mark('begin', data('List1', '<w:ddList><w:listEntry w:val="one"/><w:listEntry w:val="two"/></w:ddList>')) +
  code(' FORMDROPDOWN ') +
  mark('separate') +
  mark('end');
/**
 * A whole field with a formula, to be put into the code of a text field. One test swaps its
 * formula by replacing the text, so the spelling matters.
 */
const sum = mark('begin') + code(' =A + B*2 ') + mark('separate') + mark('end');

test('fields are chosen from, ticked, and written in their format when they are left', () => {
  const number = '<w:type w:val="number"/><w:format w:val="#,##0.00"/>';
  const calculated = '<w:type w:val="calculated"/>';
  const session = open(
    p(box, t(' '), list) +
      p(textField('A', EMPTY_RESULT, number, onExit), t(' '), textField('B', '3')) +
      p(textField('Sum', EMPTY_RESULT, calculated, '', sum)) +
      p(textField('Twice', EMPTY_RESULT, calculated, '', sum.replace('=A + B*2', '=Sum*Check1/Gone'))),
  );
  const fields = (at: number) => formFields(session.document.paragraphs[at]!.node);
  session.select(caretAt(1, 0));
  session.run('', typeText('1e3'));
  // Typing leaves “1e3” as it is; leaving the field writes it in its format and recalculates.
  session.run('', leaveField);
  assert.equal(text(session, 1), '1,000.00 3');
  // 1000 + 3 * 2 = 1006. The markup has no bookmarks, so A and B are found by the names in their
  // settings.
  assert.equal(text(session, 2), '1006');
  assert.equal(text(session, 3), '!Undefined Bookmark, GONE');
  // No leaveField follows: fillIn formats and recalculates by itself, which gives -1 + 3 * 2 = 5.
  session.run('', fillIn('-1'));
  assert.deepEqual([text(session, 1), text(session, 2)], ['-1.00 3', '5']);
  assert.throws(() => session.run('', fillIn('12abc')), /A number is required\./);
  session.select(caretAt(0, 0));
  session.run('', fillIn(true));
  // The box takes one character and the blank another, so the list begins at 2.
  session.select(caretAt(0, 2));
  session.run('', fillIn('two'));
  // The pairs are the box and then the list, where “two” is entry 1, counted from 0.
  assert.deepEqual(
    fields(0).map(({ checked, selected }) => [checked, selected]),
    [
      [true, 0],
      [false, 1],
    ],
  );
  assert.throws(() => session.run('', fillIn('three')), /Choose one of the list/);
});

test('a text for a line that has only a field, or a control, goes into it', () => {
  const prompt = '<w:r><w:rPr><w:rStyle w:val="PlaceholderText"/></w:rPr><w:t>Type here</w:t></w:r>';
  const control = `<w:sdt><w:sdtPr><w:showingPlcHdr/><w:text/></w:sdtPr><w:sdtContent>${prompt}</w:sdtContent></w:sdt>`;
  const session = open(p(textField('A', EMPTY_RESULT), t(' ')) + p(control, t(' ')));
  runRecord(session, { op: 'set_text', paragraph: 0, text: 'Bonn' });
  runRecord(session, { op: 'set_text', paragraph: 1, text: 'Rome' });
  // The blank behind the field or control may stay, hence the trim.
  assert.deepEqual([text(session, 0).trim(), text(session, 1).trim()], ['Bonn', 'Rome']);
  assert.equal(formFields(session.document.paragraphs[0]!.node)[0]?.shown, 'Bonn');
  // The text alone would look the same if the control were gone, so the markup is checked too.
  assert.match(serialize(session.document.paragraphs[1]!.node), /<w:sdtContent>.*Rome/);
});

test('boxes are read with their ticks, and named by what a reader sees', () => {
  const session = open(p(t('male '), box, t('  female '), box, t(' ')) + p(list, t(' pieces')));
  const said = () => wordText(session.document).slice(0, 2);
  // “male [ ]” also ends “female [ ]”, so the longer text is what names the second box.
  runRecord(session, { op: 'fill_in', paragraph: 0, within: 'female [ ]', value: true });
  const choices = ' [form fields: 0 one of “one”, “two”]';
  assert.deepEqual(said(), ['[0] male [ ]  female [x]', `[1] [one] pieces${choices}`]);
  // By now the second box reads as [x], so the three characters fit the first one alone.
  runRecord(session, { op: 'fill_in', paragraph: 0, within: '[ ]', value: true });
  runRecord(session, { op: 'fill_in', paragraph: 0, within: 'female [x]', value: false });
  runRecord(session, { op: 'fill_in', paragraph: 1, value: 'two' });
  assert.deepEqual(said(), ['[0] male [x]  female [ ]', `[1] [two] pieces${choices}`]);
});

test('of several empty fields in a line each can be told and filled in', () => {
  const session = open(
    p(t('Phone: '), textField('A', EMPTY_RESULT), t(' Fax: '), textField('B', EMPTY_RESULT)),
  );
  // The key is left out when there is no number, instead of being passed as undefined.
  const fill = (value: string, field?: number) =>
    runRecord(session, { op: 'fill_in', paragraph: 0, value, ...(field !== undefined && { field }) });
  assert.match(wordText(session.document)[0]!, /\[form fields: 0 empty; 1 empty\]$/);
  assert.throws(() => fill('4711'), /name one by its number/);
  // The second field goes first, which shows that a number counts fields in the line and not just
  // the empty ones.
  fill('0815', 1);
  fill('4711', 0);
  assert.equal(text(session, 0), 'Phone: 4711 Fax: 0815');
  // Numbers begin at 0, so 2 is one past the last of two fields.
  assert.throws(() => fill('x', 2), /has 2 form fields/);
});

test('text goes on behind a list whose choice is only drawn', () => {
  const session = open(p(t('Days: '), list));
  session.select(caretAt(0, session.document.paragraphs[0]!.text.length));
  session.run('', typeText('.'));
  // The choice is in no text run of the markup; the model carries it as “display”, which goes
  // before the run's text here.
  const { runs } = session.document.model.blocks[0] as WordParagraph;
  assert.equal(runs.map(run => run.display ?? run.text).join(''), 'Days: one.');
});

test('dates and numbers are read as people type them', () => {
  // Typed text, format, expected day and language. The format settles 05/03 as May 3, dots put the
  // day first even against it, and 5.13 falls back to the month first. April 31 is no date. The
  // year 29 becomes 2029 and 30 becomes 1930. “Mai” needs German, and “jui” could be two French
  // months.
  const days: readonly (readonly [string, string, string | undefined, string?])[] = [
    ['05.03.2026', 'dd.MM.yyyy', '2026-3-5'],
    ['05/03/2026', 'M/d/yyyy', '2026-5-3'],
    ['05.03.2026', 'M/d/yyyy', '2026-3-5'],
    ['5.13.2026', 'M/d/yyyy', '2026-5-13'],
    ['31/04/2026', 'dd.MM.yyyy', undefined],
    ['5. Mar. 29', '', '2029-3-5'],
    ['March 5, 30', '', '1930-3-5'],
    ['5 Mai 2026', '', undefined],
    ['5. Mai 2026', '', '2026-5-5', 'de-DE'],
    ['5 jui 2026', '', undefined, 'fr-FR'],
  ];
  for (const [typed, format, day, language] of days) {
    const date = typedDate(typed, format, language);
    // An unreadable date stays undefined and is compared as such. The typed text is the message,
    // so a failure names its row.
    assert.equal(date && `${date.getFullYear()}-${date.getMonth() + 1}-${date.getDate()}`, day, typed);
  }
  // Brackets make a number negative, and a percent sign does not divide by 100.
  assert.deepEqual(
    ['(1,234.50)', '€ 7 %', '12abc'].map(each => typedNumber(each)),
    [-1234.5, 7, undefined],
  );
  const share = { text: '5', type: 'number', format: '0%' } as const;
  // Settled twice, since a field may be left more than once: “5%” must stay “5%”.
  assert.equal(settledText({ ...share, text: settledText(share, new Date()) }, new Date()), '5%');
  const text = { text: 'a  b-c', type: 'regular', format: 'Title case' } as const;
  // Double blanks stay, and the letter behind a hyphen stays small.
  assert.equal(settledText(text, new Date()), 'A  B-c');
  const day = { text: '25/12/2026', type: 'date', format: '' } as const;
  assert.equal(settledText(day, new Date(), { language: 'de-DE' }), day.text);
  // Read with the month first, 25 is no month, so the same text that passes in German is refused.
  assert.throws(() => settledText(day, new Date(), { language: 'en-US' }), /valid date/);
});

test('a protected form lets its fields be filled, and nothing else be changed', () => {
  // Enforcement has to be on for the document to count as a form.
  const settings = `<w:settings ${wordNamespaces}><w:documentProtection w:edit="forms" w:enforcement="1"/></w:settings>`;
  const spelled =
    '<w:proofErr w:type="spellStart"/><w:r><w:t>Nmae</w:t><w:br w:type="page"/><w:t>x</w:t></w:r>';
  const off = textField('Off', 'no').replace('<w:enabled/>', '<w:enabled w:val="0"/>');
  const choices = '<w:dropDownList><w:listItem w:displayText="Small" w:value="s"/></w:dropDownList>';
  const control = `<w:sdt><w:sdtPr>${choices}</w:sdtPr><w:sdtContent>${t('Choose')}</w:sdtContent></w:sdt>`;
  const file = wordFile(p(spelled, textField('A', 'a'), t('.'), box, list, off) + p(control), {
    'word/settings.xml': settings,
    'word/_rels/document.xml.rels': relationships({ rId1: ['settings', 'settings.xml'] }),
  });
  const session = new WordEditorSession(parseDocx(file));
  const shown = text(session);
  // The search begins at 4 to pass over the “a” in “Nmae”.
  const at = shown.indexOf('a', 4);
  // The caret is at the field's end, and isInside is not given: in a form to be filled the edges
  // belong to the field.
  session.select(caretAt(0, at + 1));
  session.run('', typeText('bc'));
  assert.match(text(session), /xabc\./);
  // The field now holds three letters and a full stop follows, so the box begins four behind “a”.
  session.select(caretAt(0, at + 4));
  session.run('', fillIn(true));
  session.select(caretAt(1, 0));
  // The choice is named by its value, while the control shows its display text.
  session.run('', fillIn('s'));
  assert.equal(text(session, 1), 'Small');
  // One place in plain text and one within the field that is switched off, which textSlots leaves
  // out.
  for (const [offset, typed] of [
    [2, 'x'],
    [text(session).indexOf('no') + 1, 'x'],
  ] as const) {
    session.select(caretAt(0, offset));
    assert.throws(() => session.run('', typeText(typed)), /protected|reference/);
  }
});
