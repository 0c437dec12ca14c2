/*
 * Replaces text through an editor session and checks what the document then holds. Some tests hand
 * over places that are already known, as paragraph and offset pairs, and replace one or many of
 * them; others let the command search within the selection. Between them they cover joined and
 * divided paragraphs, tracked changes, undo, the caret, and text whose markup has to survive.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { keptText } from '#docx/edit/text/kept-text.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { replacePlace, replacePlaces, replaceText } from './replace-all.ts';

const place = (from: readonly [number, number], to: readonly [number, number], text: string) => ({
  start: { paragraph: from[0], offset: from[1] },
  end: { paragraph: to[0], offset: to[1] },
  text,
});

test('places that meet in one paragraph are replaced together, also over its ends', () => {
  const body = ['one', '', '', 'two', 'three'].map(text => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`);
  const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
  for (const options of [{}, { track }]) {
    const session = new WordEditorSession(parseDocx(wordFile(body.join(''))));
    const before = session.document;
    // All offsets refer to the document before the run. The second and third places join the empty
    // paragraphs to the first, the fourth puts a paragraph end in place of one, and the last turns
    // "two" and "three" into "twx" and "yhree".
    const places = [
      place([0, 0], [0, 1], 'O'),
      place([0, 3], [1, 0], ''),
      place([1, 0], [2, 0], ''),
      place([2, 0], [3, 0], '\n'),
      place([3, 2], [4, 1], 'x\ny'),
    ];
    session.run('Replace', replacePlaces(places), options);
    const shown = session.document.model.blocks.flatMap(block =>
      block.kind === 'paragraph'
        ? [block.runs.flatMap(run => (run.revision?.type === 'deletion' ? [] : run.text)).join('')]
        : [],
    );
    // Tracked, the ends of paragraphs stay as deleted ones.
    assert.equal(shown.join(options.track ? '' : '|'), options.track ? 'Onetwxyhree' : 'One|twx|yhree');
    session.undo();
    // Strict equality on objects: undo must bring back the very same document, not merely an equal
    // one.
    assert.equal(session.document, before);
  }
});

test('the caret stays at its words while text around it is replaced, also while a header is open', () => {
  const [first, second] = ['Jo met Jo', 'and Jo there'].map(
    text => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`,
  );
  const headers = '<w:sectPr><w:headerReference w:type="default" r:id="rId1"/></w:sectPr>';
  const file = wordFile(`${first}${second}${headers}`, {
    'word/header1.xml': `<w:hdr ${wordNamespaces}><w:p/></w:hdr>`,
    'word/_rels/document.xml.rels': relationships({ rId1: ['header', 'header1.xml'] }),
  });
  // The second place runs over the paragraph's end, so both paragraphs become one, "Maximilian met
  // Ann and  there", and a caret in the second has to move into the first.
  const places = [
    place([0, 0], [0, 2], 'Maximilian'),
    place([0, 7], [1, 0], 'Ann '),
    place([1, 4], [1, 6], ''),
  ];
  const edits = [{ story: { part: 'word/document.xml', address: 'body' }, command: replacePlaces(places) }];
  const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
  // The first caret stands inside a replaced word and is expected at the start of what replaces
  // it; the others stand in text that stays and must keep the same letters behind them.
  for (const [paragraph, offset, behind] of [
    [0, 1, 'Maximilian met'],
    [0, 3, 'met'],
    [1, 1, 'nd'],
    [1, 9, 'ere'],
  ] as const)
    for (const stamp of [undefined, track])
      for (const isAway of [false, true]) {
        const session = new WordEditorSession(parseDocx(file));
        const { story } = session.document;
        const caret = { paragraph, offset };
        session.select({ anchor: caret, focus: caret });
        if (isAway) session.openStory({ part: 'word/header1.xml', address: 'hdr' });
        session.runInStories('Replace All', edits, stamp);
        // With the header open, the selection belongs to that story, so the body is opened again
        // before its caret is read.
        session.openStory(story);
        const { focus } = session.selection;
        // Words are compared instead of offsets, because tracked deletions stay in the paragraph's
        // text and shift the offsets behind them.
        const rest = keptText(session.document.paragraph(focus.paragraph)!.node, focus.offset);
        assert.ok(rest.startsWith(behind), `${rest} begins with ${behind}`);
      }
});

test('what a replacement keeps stays as it is, with its looks and objects', () => {
  const note = '<w:r><w:footnoteReference w:id="1"/></w:r>';
  const bold = '<w:r><w:rPr><w:b/></w:rPr><w:t>two</w:t></w:r>';
  const body = `<w:p><w:r><w:t>one</w:t></w:r>${note}${note}${bold}</w:p><w:p><w:r><w:t>three</w:t></w:r></w:p>`;
  const opened = () => new WordEditorSession(parseDocx(wordFile(body)));
  const keep = (
    from: readonly [number, number],
    to: readonly [number, number],
    before: string,
    behind: string,
  ) => {
    const { start, end } = place(from, to, '');
    // `around` holds what goes before and behind the kept range. The text "gone" turns up in none
    // of the expected results, which shows that `around` takes precedence over it.
    return { start, end, text: 'gone', around: [before, behind] as const };
  };
  const all = opened();
  const object = all.document.paragraphs[0]!.text[3]!;
  // In the first paragraph the offsets 0–2 are "one", 3 and 4 the two notes, and 5–7 the bold
  // word. The last place also keeps the paragraph's end, so its ">" lands before "three".
  const places = [
    keep([0, 3], [0, 4], '', '\n'),
    keep([0, 4], [0, 5], '(', ')\n'),
    keep([0, 5], [1, 0], '<', '>'),
  ];
  all.run('Replace', replacePlaces(places));
  const shown = ({ document }: WordEditorSession) => document.paragraphs.map(({ text }) => text);
  assert.deepEqual(shown(all), [`one${object}`, `(${object})`, '<two', '>three']);
  // The text before it looks like the bold word.
  assert.match(serialize(all.document.paragraphs[2]!.node), /<w:b\/>.*&lt;two/);
  const one = opened();
  one.run('Replace', replacePlace(places[1]!, '', places[1]!.around));
  assert.deepEqual(shown(one), [`one${object}(${object})`, 'two', 'three']);
  // The text put behind ends with a paragraph break, so the caret ends up at the start of the new
  // paragraph.
  assert.deepEqual(one.selection.focus, { paragraph: 1, offset: 0 });
});

test('a word within what another reviewer put in stays part of that, and is rejected with it', () => {
  const t = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
  const inserted = (text: string) => `<w:ins w:id="1" w:author="Bob">${t(text)}</w:ins>`;
  // "Tom pays" fills the offsets 0–7 and the insertion begins at 8 with a comma and a space, so 10
  // to 13 is the name within it.
  const found = place([0, 10], [0, 13], 'Witness A');
  for (const command of [replacePlaces([found]), replacePlace(found, found.text)]) {
    const session = new WordEditorSession(
      parseDocx(wordFile(`<w:p>${t('Tom pays')}${inserted(', Ann helps')}${t('.')}</w:p>`)),
    );
    session.run('Replace', command);
    const paragraph = serialize(session.document.paragraphs[0]!.node);
    // Comparing the whole markup also rules out a second insertion or a divided run around the new
    // words.
    assert.equal(paragraph, `<w:p>${t('Tom pays')}${inserted(', Witness A helps')}${t('.')}</w:p>`);
  }
});

test('deleted text stays as it was, however often the rest is replaced', () => {
  const body = ['The Supplier pays.', 'Supplier'].map(text => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`);
  const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
  const session = new WordEditorSession(parseDocx(wordFile(body.join(''))));
  const everywhere = () =>
    session.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 1, offset: 8 } });
  everywhere();
  session.run('', replaceText('Supplier', 'Provider'), { track });
  // Offset 8 of the second paragraph now ends just behind the deleted word, and the first
  // paragraph still holds its deleted word too, so a search that counted deleted text would find a
  // match instead of throwing.
  everywhere();
  assert.throws(() => session.run('', replaceText('Supplier', 'Provider'), { track }), /isn’t there/);
  assert.equal(session.document.paragraphs[0]!.text, 'The SupplierProvider pays.');
});

test('a text that only stands with typeset signs is found as it is typed, and keeps them', () => {
  const text = 'We don’t know – “yet”. 5\u00A0%';
  const replaced = (find: string, put: string) => {
    const session = new WordEditorSession(parseDocx(wordFile(`<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`)));
    session.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 0, offset: text.length } });
    session.run('', replaceText(find, put));
    return session.document.paragraphs[0]!.text;
  };
  // The straight signs in the search match the typeset ones, and the replacement takes on the sign
  // that stood at each spot; likewise the no-break space before the percent sign survives below.
  assert.equal(replaced(`don't know - "yet"`, `can't know - "now"`), 'We can’t know – “now”. 5\u00A0%');
  assert.equal(replaced('5 %', '6 %'), 'We don’t know – “yet”. 6\u00A0%');
  // Here the search already has the curly apostrophe and matches exactly, so the straight one is
  // put in as typed. That lets a user change the sign itself.
  assert.equal(replaced('don’t', "don't"), text.replace('’', "'"));
});
