// Whatever takes the place of a control's text, the control stays.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { caretAt, type WordPosition } from '#docx/edit/document/positions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { deleteSelection, deleteTo } from '#docx/edit/typing/delete-text.ts';
import { newParagraph } from '#docx/edit/typing/new-paragraph.ts';
import { withoutPrompts } from '#docx/edit/typing/placeholders.ts';
import { replacePlace, replaceText } from '#docx/edit/typing/replace-all.ts';
import { typeText } from '#docx/edit/typing/type-text.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { insertControl } from './insert-control.ts';

/**
 * Runs editing commands on small documents in a `WordEditorSession` and checks the shown text, the
 * number of `sdt` elements and at times the stored XML. Most cases put a control between "To " and
 * "!", so its content begins at offset 3 and "Ann" covers 3 to 6. Together they pin down when
 * typing stays in a control, when it leaves it, and that emptying one brings its prompt back.
 */
const text = (said: string) => `<w:r><w:t xml:space="preserve">${said}</w:t></w:r>`;
const control = (kind: string, said: string) =>
  `<w:sdt><w:sdtPr><w:tag w:val="x"/>${kind}</w:sdtPr><w:sdtContent>${text(said)}</w:sdtContent></w:sdt>`;
const open = (content: string) =>
  new WordEditorSession(parseDocx(wordFile(`<w:p>${text('To ')}${content}${text('!')}</w:p>`)));
const at = (offset: number): WordPosition => ({ paragraph: 0, offset });
const shown = (session: WordEditorSession) => session.document.paragraphs[0]!.text;
/**
 * Counts in the stored tree and not in the shown text, so a control that was lost or doubled shows
 * up even where the text is right.
 */
const controls = ({ document }: WordEditorSession) =>
  walk(storedTree(document.package, document.model.part), 'sdt').length;

test('a control keeps its place whatever is put over its text', () => {
  const prompt = 'To Click or tap here to enter text.!';
  const bound = '<w:dataBinding w:xpath="/a" w:storeItemID="{0}"/><w:text/>';
  const ways: readonly (readonly [WordCommand, string])[] = [
    [typeText('Bob'), 'To Bob!'],
    [replaceText('Ann', 'Bob'), 'To Bob!'],
    [replacePlace({ start: at(3), end: at(6) }, 'Bob'), 'To Bob!'],
    [deleteSelection, prompt],
    [replaceText('Ann', ''), prompt],
    [replacePlace({ start: at(3), end: at(6) }, ''), prompt],
  ];
  // The empty kind stands for formatted text, which has no element of its own in the properties.
  for (const kind of ['', '<w:text/>', '<w:comboBox/>', bound])
    for (const [index, [command, result]] of ways.entries()) {
      // Whoever selects all of a bound text and deletes it means the control.
      if (kind === bound && command === deleteSelection) continue;
      // Each pair of kind and command gets a fresh session, as the command before has already
      // changed the text.
      const session = open(control(kind, 'Ann'));
      session.select({ anchor: at(3), focus: at(6) });
      session.run('', command);
      assert.deepEqual([shown(session), controls(session)], [result, 1], `${kind} ${index}`);
    }
  // Deleting backwards over the only character, from 4 to 3, empties the control just as deleting
  // a selection does.
  const session = open(control('', 'A'));
  session.select(caretAt(0, 4));
  session.run('', deleteTo(at(3)));
  assert.deepEqual([shown(session), controls(session)], [prompt, 1]);
});

test('a date is typed or chosen, a list and a box only chosen', () => {
  const session = open('');
  session.select(caretAt(0, 3));
  session.run('', insertControl('date', 'de-DE'));
  // The first character replaces the selected prompt; the others follow it one by one, so the text
  // passes through states that are not yet the whole date.
  for (const typed of '3.4.2026') session.run('', typeText(typed, [], { isInside: true }));
  const xml = () => serialize(storedTree(session.document.package, session.document.model.part));
  assert.equal(shown(session), 'To 3.4.2026!');
  // German order makes 3.4.2026 the third of April. The stored date follows from that, while the
  // shown text stays as typed and is not rewritten to the format.
  assert.match(xml(), /w:fullDate="2026-04-03T00:00:00Z".*<w:dateFormat w:val="dd.MM.yyyy"/s);
  // With "?" behind it the text is no date any more, and the stored one must go rather than
  // contradict what is shown.
  session.run('', typeText('?', [], { isInside: true }));
  assert.doesNotMatch(xml(), /fullDate/);
  for (const kind of ['dropDown', 'checkbox'] as const) {
    const other = open('');
    other.select(caretAt(0, 3));
    other.run('', insertControl(kind));
    const before = shown(other);
    // The last character is "!", so this selects just the content: 3 to 18 for "Choose an item.",
    // 3 to 4 for the box.
    other.select({ anchor: at(3), focus: at(before.length - 1) });
    assert.throws(() => other.run('', typeText('blue')), /Choose one|space bar/);
    // Searching for exactly what the control shows finds nothing, so replacing cannot get round
    // the choice either.
    assert.throws(() => other.run('', replaceText(before.slice(3, -1), 'blue')), /isn’t there/);
  }
});

test('a sentence with controls is typed from left to right', () => {
  const session = open('');
  const write = (text: string, isOutside = false) => {
    const { focus } = session.selection;
    // Inserting leaves the prompt selected; without collapsing to the focus, the comma would
    // replace it.
    session.select({ anchor: focus, focus });
    session.run('', typeText(text, [], { isOutside }));
  };
  session.select(caretAt(0, 3));
  for (const kind of ['text', 'date', 'richText', 'dropDown'] as const) {
    session.run('', insertControl(kind));
    write(', ');
  }
  const prompt = 'Click or tap here to enter text.';
  const said = `To ${prompt}, Click or tap to enter a date., ${prompt}, Choose an item., !`;
  assert.equal(shown(session), said);
  const xml = () => serialize(storedTree(session.document.package, session.document.model.part));
  // A comma typed behind a prompt must not take over the prompt's character style.
  assert.doesNotMatch(xml(), /PlaceholderText"\/><\/w:rPr><w:t[^>]*>, /);

  // Prompts are no text for whoever corrects what is typed.
  assert.match(withoutPrompts(session.document, 0), /^To \uFFFC+, \uFFFC+, \uFFFC+, \uFFFC+, !$/);

  // At the end of an answer, the caret is in the control until it is led out of it.
  session.select({ anchor: at(3), focus: at(3 + prompt.length) });
  session.run('', typeText('An'));
  write('n');
  // Only this call asks to leave the control. The next one does not, and " Bob" still lands
  // outside, because the caret already stands there.
  write(' and', true);
  write(' Bob');
  assert.equal(shown(session), said.replace(prompt, 'Ann and Bob'));
  assert.match(xml(), />Ann<\/w:t><\/w:r><\/w:sdtContent>/);
});

test('whoever sees the caret in a control types into it', () => {
  const rich = (inner: string) =>
    `<w:sdt><w:sdtPr><w:tag w:val="o"/></w:sdtPr><w:sdtContent>${inner}</w:sdtContent></w:sdt>`;
  const bound = control('<w:dataBinding w:xpath="/a" w:storeItemID="{0}"/><w:text/>', 'Ann');
  // The last case selects all of a text control nested in another; two closing tags in a row prove
  // that typing stays in the inner one after the deletion.
  const cases: readonly (readonly [string, number, number, RegExp])[] = [
    [control('<w:text/>', 'Ann'), 3, 3, /<w:sdtContent>.*>xy.*Ann.*<\/w:sdtContent>/],
    [bound, 3, 3, /<w:sdtContent>.*>xyAnn.*<\/w:sdtContent>/],
    [bound, 6, 6, /<w:sdtContent>.*Annxy.*<\/w:sdtContent>/],
    [rich(control('<w:text/>', 'Ann')), 3, 6, /xy<\/w:t><\/w:r><\/w:sdtContent><\/w:sdt><\/w:sdtContent>/],
  ];
  for (const [content, from, to, wanted] of cases) {
    const session = open(content);
    session.select({ anchor: at(from), focus: at(to) });
    if (from < to) session.run('', deleteSelection);
    // Letter by letter, as the second has to find the caret where the first left it.
    for (const letter of 'xy') session.run('', typeText(letter));
    const { document } = session;
    assert.match(serialize(storedTree(document.package, document.model.part)), wanted, content);
  }
  // Three clicks select a paragraph with its end.
  const title = new WordEditorSession(parseDocx(wordFile(`<w:p>${bound}</w:p><w:p/>`)));
  // The selection reaches the start of the next paragraph, yet the two paragraphs must not merge,
  // and the binding's control must stay.
  title.select({ anchor: at(0), focus: { paragraph: 1, offset: 0 } });
  title.run('', typeText('Report'));
  assert.deepEqual([shown(title), controls(title), title.document.paragraphCount], ['Report', 1, 2]);
});

test('Enter begins a paragraph in a field for formatted text, or a line where it shares its own', () => {
  const field = control('', 'ab');
  const protection = '<w:documentProtection w:edit="forms" w:enforcement="1"/>';
  // The same results are expected with and without protection for filling in forms.
  for (const isForm of [false, true]) {
    const parts = isForm && {
      'word/_rels/document.xml.rels': relationships({ rId1: ['settings', 'settings.xml'] }),
      'word/settings.xml': `<w:settings ${wordNamespaces}>${protection}</w:settings>`,
    };
    const session = new WordEditorSession(
      parseDocx(wordFile(`<w:p>${field}</w:p><w:p>${text('To ')}${field}</w:p>`, parts || {})),
    );
    // The places build on each other: Enter in "ab" gives "a" and "xb", Enter at the end of "xb"
    // gives "y", and by then "To ab" has moved from paragraph 1 to 3.
    for (const [place, typed] of [
      [caretAt(0, 1), 'x'],
      [caretAt(1, 2), 'y'],
      [caretAt(3, 4), 'z'],
    ] as const) {
      session.select(place);
      session.run('', newParagraph);
      session.run('', typeText(typed));
    }
    const texts = session.document.paragraphs.map(each => each.text);
    assert.deepEqual(texts, ['a', 'xb', 'y', 'To a\nzb'], `${isForm}`);
    assert.equal(controls(session), 2);
    const xml = serialize(storedTree(session.document.package, session.document.model.part));
    // The first control now holds three whole paragraphs, where it began inside a single one.
    assert.match(xml, /<w:sdtContent>(?:<w:p>.*?<\/w:p>){3}<\/w:sdtContent>/);
  }
});
