/*
 * Checks what `markMove` stores, and what text is left once the move is accepted or rejected. A
 * small document first gets a tracked deletion and a tracked insertion by the same author, and
 * `markMove` then joins the two. That order is needed, since `markMove` changes nothing unless
 * both ranges are already tracked under the author it is given.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { resolveAll, resolveSelected } from '#docx/edit/review/resolving/accept-reject.ts';
import { hasTrackedMarkup } from '#docx/edit/review/tracked-markup.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { markMove } from './mark-move.ts';

const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
const at = (paragraph: number, from: number, to = from) => ({
  anchor: { paragraph, offset: from },
  focus: { paragraph, offset: to },
});

/**
 * Takes the first paragraph and offset, then the last paragraph and offset, already in document
 * order as `markMove` expects.
 */
const range = (paragraph: number, offset: number, last: number, end: number) => ({
  start: { paragraph, offset },
  end: { paragraph: last, offset: end },
});

/** "two " goes from the first paragraph to the beginning of the second one. */
function moved() {
  const session = new WordEditorSession(
    parseDocx(
      wordFile('<w:p><w:r><w:t>one two three</w:t></w:r></w:p><w:p><w:r><w:t>four</w:t></w:r></w:p>'),
    ),
  );
  // `markMove` works from its own two ranges, so the selection at 0, 0 is only a filler for it.
  const run = (command: ReturnType<typeof markMove>, on = at(0, 0)) =>
    session.run('Move', command, { on, track });
  run(replaceSelection(''), at(0, 4, 8));
  run(replaceSelection('two '), at(1, 0));
  // The deleted "two " still counts in the first paragraph's text, so it is found at 4 to 8 there,
  // and the inserted copy at 0 to 4 in the second.
  run(markMove(range(0, 4, 0, 8), range(1, 0, 1, 4)));
  return session;
}

test('text that was taken elsewhere is a move, and both ends are accepted or rejected', () => {
  const session = moved();
  const { model } = session.document;
  const text = new TextDecoder().decode(model.package.bytes(model.part));
  // The first piece holds the old place and the second the new one.
  const [from, to] = text.split('</w:p>');
  assert.match(
    from!,
    /<w:moveFromRangeStart[^>]*w:name="(\w+)".*<w:moveFrom [^>]*><w:r><w:t.*>two <.*<w:moveFromRangeEnd/,
  );
  assert.match(to!, /<w:moveToRangeStart.*<w:moveTo [^>]*><w:r><w:t.*>two <.*<w:moveToRangeEnd.*four/);
  // The old records must be renamed, not wrapped, and struck text must be back in `w:t`.
  assert.doesNotMatch(text, /<w:(?:ins|del|delText)[ >]/);
  for (const [action, wanted] of [
    ['accept', ['one three', 'two four']],
    ['reject', ['one two three', 'four']],
  ] as const) {
    const again = moved();
    again.run('Resolve', resolveAll(action));
    assert.deepEqual(
      again.document.paragraphs.map(paragraph => paragraph.text),
      wanted,
    );
    const { package: pkg, part } = again.document.model;
    assert.doesNotMatch(new TextDecoder().decode(pkg.bytes(part)), /move(?:From|To)/);
  }
});

test('whoever accepts or rejects one end of a move means both', () => {
  // Offset 5 lies inside the old "two " (4 to 8), offset 2 inside the new one (0 to 4).
  for (const end of [at(0, 5), at(1, 2)]) {
    for (const [action, wanted] of [
      ['accept', ['one three', 'two four']],
      ['reject', ['one two three', 'four']],
    ] as const) {
      const session = moved();
      session.run('Resolve', resolveSelected(action), { on: end });
      assert.deepEqual(
        session.document.paragraphs.map(paragraph => paragraph.text),
        wanted,
      );
    }
  }
});

test('a word that the mover replaced in the new place comes and goes with the move', () => {
  for (const [action, wanted] of [
    ['accept', ['one three', '2 four']],
    ['reject', ['one two three', 'four']],
  ] as const) {
    const session = moved();
    // Selects "two" without its space, which is why accepting gives "2 four".
    session.run('Type', replaceSelection('2'), { on: at(1, 0, 3), track });
    session.run('Resolve', resolveSelected(action), { on: at(0, 5) });
    assert.deepEqual(
      session.document.paragraphs.map(paragraph => paragraph.text),
      wanted,
    );
    // Neither the typed "2" nor the struck "two" may keep a record of its own.
    assert.equal(hasTrackedMarkup(session.document.body), false);
  }
});

test('a citation in text that was moved is stored as text that may come back', () => {
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const code = '<w:r><w:instrText> CITATION Be </w:instrText></w:r>';
  const citation = `<w:sdt><w:sdtPr><w:citation/></w:sdtPr><w:sdtContent>${mark('begin')}${code}${mark('separate')}<w:r><w:t>(Be)</w:t></w:r>${mark('end')}</w:sdtContent></w:sdt>`;
  const file = wordFile(`<w:p><w:r><w:t>See </w:t></w:r>${citation}</w:p><w:p/>`);
  const session = new WordEditorSession(parseDocx(file));
  // "See " and "(Be)" make 8 characters; the field's code adds nothing to the offsets.
  session.run('Cut', replaceSelection(''), { on: at(0, 0, 8), track });
  session.run('Paste', replaceSelection('See (Be)'), { on: at(1, 0), track });
  session.run('Move', markMove(range(0, 0, 0, 8), range(1, 0, 1, 8)), { track });
  const { package: pkg, part } = session.document.model;
  const text = new TextDecoder().decode(pkg.bytes(part));
  // Deleting may store the code as `w:delInstrText`; in a move it has to read `w:instrText` again,
  // and the result `w:t`.
  assert.match(text, /<w:moveFrom .*<w:instrText> CITATION.*<w:t>\(Be\)</);
});
