/*
 * Checks the edits of paragraphs in a short notation: `line` turns marked text into runs, `marked`
 * turns the result back, and `at` and `range` read places such as `0:5 0:1`. Most tests run a
 * table of cases through one edit and compare the paragraphs together with the caret or the
 * selection. Where the notation can't show what matters, such as languages, font sizes or
 * equations, the runs are built and read directly.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import { formatCharacters } from '#pptx/edit/text/runs/line-runs.ts';
import { copyText, cutLines, moveParagraphs, moveText, replaceLines, replaceText } from './edit-lines.ts';
import { characterMove } from './moves.ts';
import { withinText } from './text-range.ts';

/** `plain *bold* [link]` as a paragraph with a run for each stretch. */
function line(marked: string): SlideTextLine {
  // The group in the pattern makes `split` keep the marked pieces between the plain ones. It also
  // gives empty pieces at the edges, which are dropped below so that no empty runs arise.
  const runs = marked.split(/(\*[^*]*\*|\[[^\]]*\])/).flatMap((piece): SlideTextRun[] => {
    if (piece.startsWith('*')) return [{ text: piece.slice(1, -1), bold: true }];
    if (piece.startsWith('[')) {
      return [{ text: piece.slice(1, -1), hyperlink: { kind: 'url', url: 'https://a.b' } }];
    }
    return piece ? [{ text: piece }] : [];
  });
  // The text is joined from the runs, so the marks don't count in offsets: in `ab*cd*` the “c” is
  // at place 2.
  return { text: runs.map(run => run.text).join(''), level: 0, runs };
}

/**
 * A link is shown before bold, so a bold link loses its stars here. Bold neighbors that weren't
 * joined would show as `*a**b*`.
 */
const marked = (lines: readonly SlideTextLine[]): string[] =>
  lines.map(({ runs }) =>
    runs.map(({ text, bold, hyperlink }) => (hyperlink ? `[${text}]` : bold ? `*${text}*` : text)).join(''),
  );

/** `1:3` is the second paragraph's fourth place. */
const at = (place: string) => {
  // A missing number counts as 0.
  const [paragraph = 0, offset = 0] = place.split(':').map(Number);
  return { paragraph, offset };
};
const range = (places: string) => {
  // One place alone gives a caret, as the focus falls back to the anchor. Two may come in backward
  // order, like a selection made from right to left.
  const [anchor = '', focus = anchor] = places.split(' ');
  return { anchor: at(anchor), focus: at(focus) };
};

test('typed text takes the look before it or of what it replaces, joins paragraphs and begins new ones', () => {
  // Each case has the paragraphs, the selection, the typed text, the result and the caret. In the
  // last one “t n” is replaced: its first letter is linked but the rest isn't, so the “s” is no
  // link. At `0:6`, right behind a link, “!” stays outside, while at `0:5` the “s” has the link on
  // both sides and joins it.
  const cases: readonly (readonly [string[], string, string, string[], string])[] = [
    [['ab*cd*'], '0:2', 'X', ['abX*cd*'], '0:3'],
    [['ab*cd*'], '0:4', 'X', ['ab*cdX*'], '0:5'],
    [['*cd*'], '0:0', 'X', ['*Xcd*'], '0:1'],
    [['ab*cd*ef'], '0:5 0:1', '', ['af'], '0:1'],
    [['ab*cd*'], '0:3', '\n', ['ab*c*', '*d*'], '1:0'],
    [['ab', '*cd*'], '0:1 1:1', '', ['a*d*'], '0:1'],
    [['ab'], '0:1', 'x\ny\nz', ['ax', 'y', 'zb'], '2:1'],
    [['see [it]'], '0:6', '!', ['see [it]!'], '0:7'],
    [['see [it]'], '0:5', 's', ['see [ist]'], '0:6'],
    [['ab*cd*ef'], '0:2 0:4', 'X', ['ab*X*ef'], '0:3'],
    [['ab*cd*ef'], '0:5 0:3', 'X', ['ab*cX*f'], '0:4'],
    [['see [it] now'], '0:4 0:6', 'this', ['see [this] now'], '0:8'],
    [['see [it] now'], '0:5 0:8', 's', ['see [i]sow'], '0:6'],
  ];
  for (const [before, places, text, after, caret] of cases) {
    const edited = replaceText(before.map(line), range(places), text);
    assert.deepEqual([marked(edited.lines), edited.caret], [after, at(caret)], `${before} ${places} ${text}`);
  }
});

test('typed letters tell their language where the text around them has others', () => {
  const text = (lang?: string): SlideTextLine => {
    // Without a language the property is left out altogether, not set to `undefined`.
    const runs = [{ text: 'a list', ...(lang && { lang }) }];
    return { text: 'a list', level: 0, runs };
  };
  // The expected text is each run with its language, joined by bars. The two blanks before `ru-RU`
  // are the run's own last blank and the one that sets off the language. Cyrillic letters keep
  // `uk-UA`, since that language is written with them, and a tag that is no language stays as it
  // is.
  const cases: readonly (readonly [string | undefined, string, string])[] = [
    ['en-US', ' Привет, мир! Well', 'a list en-US| Привет, мир!  ru-RU|Well en-US'],
    [undefined, ' good', 'a list good '],
    [undefined, '日本のこと', 'a list |日本のこと ja-JP'],
    ['uk-UA', 'Привіт', 'a listПривіт uk-UA'],
    ['no language', 'Привет', 'a listПривет no language'],
  ];
  for (const [language, typed, expected] of cases) {
    const { lines } = replaceText([text(language)], range('0:6'), typed);
    assert.equal(lines[0]!.runs.map(run => `${run.text} ${run.lang ?? ''}`).join('|'), expected);
  }
});

test('dragged words keep their look, take a blank along and find one at their new place', () => {
  // Source, selection, goal, result and new selection. In the first case “two” leaves with a
  // blank, so “one three” has 9 letters; the goal 13 was its end and becomes 9, a blank is added
  // there, and the word lies from 10 to 13. In the fourth the stretch spans two paragraphs and is
  // cut inside words, so no blanks are added. A goal of 5 lies within the stretch from 4 to 7 and
  // gives nothing.
  const cases: readonly (readonly [
    typeof moveText,
    string[],
    string,
    string,
    string[] | undefined,
    string,
  ])[] = [
    [moveText, ['one *two* three'], '0:4 0:7', '0:13', ['one three *two*'], '0:10 0:13'],
    [moveText, ['one *two* three'], '0:7 0:4', '0:0', ['*two* one three'], '0:0 0:3'],
    [moveText, ['one two', 'three'], '0:4 0:7', '1:5', ['one', 'three two'], '1:6 1:9'],
    [moveText, ['ab', 'cd', 'ef'], '0:1 1:1', '2:1', ['ad', 'eb', 'cf'], '1:1 2:1'],
    [moveText, ['one two'], '0:4 0:7', '0:5', undefined, ''],
    [moveText, ['one two three'], '0:4 0:8', '0:13', ['one three two'], '0:10 0:13'],
    [copyText, ['one *two*'], '0:4 0:7', '0:0', ['*two* one *two*'], '0:0 0:3'],
  ];
  for (const [take, before, places, to, after, selected] of cases) {
    const taken = take(before.map(line), range(places), at(to));
    assert.deepEqual(taken && marked(taken.lines), after, `${before} ${places} ${to}`);
    // The new selection covers the words without the blanks added around them.
    if (taken) assert.deepEqual(taken.range, range(selected), `${before} ${places} ${to}`);
  }
});

test('paragraphs change places with their neighbors, and the selection goes along', () => {
  const lines = ['a', '*b*', 'c', 'd'].map(line);
  const moved = (places: string, by: 1 | -1) => {
    // The empty object lets the destructuring pass when nothing moves; `next` is then `undefined`
    // and is given back as such.
    const { lines: next, range: kept } = moveParagraphs(lines, range(places), by) ?? {};
    return next && [marked(next).join(' '), kept!.anchor.paragraph, kept!.focus.paragraph];
  };
  // The selection runs backward from the third paragraph to the second. Both go down by one, so
  // the anchor is in 3 and the focus in 2, still backward.
  assert.deepEqual(moved('2:1 1:0', 1), ['a d *b* c', 3, 2]);
  assert.deepEqual(moved('1:0', -1), ['*b* a c d', 0, 0]);
  assert.equal(moved('0:1 2:0', -1), undefined);
  assert.equal(moved('3:0', 1), undefined);
});

test('text that comes to another level has the size of that level, unless it has its own', () => {
  const levels = [{ fontSize: 28 }, { fontSize: 24 }];
  // Unless a size is given, the run has exactly that of its level, which is how an edit can tell
  // it from a size of its own.
  const sized = (text: string, level: number, size = levels[level]!.fontSize) => ({
    ...{ text, level },
    runs: [{ text, fontSize: size }],
  });
  const lines = [sized('one', 0), sized('two', 1), sized('big', 1, 40)];
  const told = (edited: { readonly lines: readonly SlideTextLine[] } | undefined) =>
    edited?.lines[0]?.runs.map(({ text, fontSize }) => `${text} ${fontSize}`).join('|');
  // “two” has the 24 of level 1 and takes on 28 when it joins a paragraph of level 0. “big” with
  // its 40 differs from its level and keeps it.
  assert.equal(told(replaceText(lines, range('0:3 1:0'), '', {}, levels)), 'onetwo 28');
  assert.equal(told(replaceText(lines, range('0:3 2:0'), '', {}, levels)), 'one 28|big 40');
  assert.equal(told(replaceLines(lines, range('0:3'), [lines[1]!], levels)), 'onetwo 28');
  assert.equal(told(moveText(lines, range('1:0 1:3'), at('0:3'), levels)), 'one two 28');
});

test('an emptied paragraph remembers its look for what is typed next', () => {
  // The second edit starts from the paragraph that the first one left without letters, so bold can
  // only come from what that paragraph still holds.
  const { lines } = replaceText([line('*ab*')], range('0:0 0:2'), '');
  assert.deepEqual(marked(replaceText(lines, range('0:0'), 'new').lines), ['*new*']);
});

test('only the selected letters change their look, and equal neighbors become one run', () => {
  const bold = { bold: true } as const;
  const before = [line('abc'), line('def')];
  // The stretch runs from the “b” of the first paragraph to behind the “e” of the second, so both
  // are changed in part.
  const some = formatCharacters(before, { start: at('0:1'), end: at('1:2') }, () => bold);
  assert.deepEqual(marked(some), ['a*bc*', '*de*f']);
  const all = formatCharacters(some, { start: at('0:0'), end: at('1:3') }, () => bold);
  // The second change makes “a” bold like “bc”, and the two have to become one run.
  assert.deepEqual(
    all.map(({ runs }) => runs.length),
    [1, 1],
  );
});

test('what is typed behind or below an enlarged equation is as large', () => {
  // The equation is the only run, and `lookAt` takes no look from equations. The size of 32
  // therefore has to come from the paragraph itself.
  const equation = { ...line('x'), runs: [{ text: 'x', equation: '<m:oMath/>' }] };
  const enlarged = formatCharacters([equation], { start: at('0:0'), end: at('0:1') }, () => ({
    fontSize: 32,
  }));
  // The line feed puts the words into a paragraph of their own; the last run of the last paragraph
  // is the typed one either way.
  for (const typed of ['is', '\nis']) {
    const { lines } = replaceText(enlarged, range('0:1'), typed);
    assert.equal(lines.at(-1)!.runs.at(-1)!.fontSize, 32);
  }
});

test('copied paragraphs come back where they are pasted', () => {
  const copied = cutLines([line('ab*cd*'), line('ef')], range('0:1 1:1'));
  assert.deepEqual(marked(copied), ['b*cd*', 'e']);
  // The first copied paragraph joins the “1” and the last one the “2”. The caret stands behind the
  // pasted “e”, not at the end of the paragraph.
  const pasted = replaceLines([line('12')], range('0:1'), copied);
  assert.deepEqual([marked(pasted.lines), pasted.caret], [['1b*cd*', 'e2'], at('1:1')]);
});

test('an equation counts as one character', () => {
  const equation = '<m:oMath><m:r><m:t>x+1</m:t></m:r></m:oMath>';
  // The equation covers places 2 to 5, and its run also holds the line break from 5 to 6.
  const text: SlideTextLine = {
    text: 'a x+1\vb',
    level: 0,
    runs: [{ text: 'a ' }, { text: 'x+1\v', equation, italic: true }, { text: 'b' }],
  };
  // From 2 the caret jumps to 5 over the whole equation, and back again; the line break behind it
  // is a step of its own.
  const moves: readonly (readonly [from: number, by: 1 | -1, to: number])[] = [
    [1, 1, 2],
    [2, 1, 5],
    [5, 1, 6],
    [5, -1, 2],
  ];
  for (const [offset, by, to] of moves) {
    assert.equal(characterMove([text], { paragraph: 0, offset }, by).offset, to, `${offset} ${by}`);
  }
  // Place 4 is inside the equation, where no caret may stand, so it moves to the end.
  assert.equal(withinText([text], at('0:4')).offset, 5);
  // Typing between equation and line break splits their run: only `x+1` remains an equation, and
  // the line break becomes plain text.
  const typed = replaceText([text], range('0:5'), '!').lines[0]!;
  assert.deepEqual(
    typed.runs.map(run => [run.text, run.equation !== undefined]),
    [
      ['a ', false],
      ['x+1', true],
      ['!', false],
      ['\v', false],
      ['b', false],
    ],
  );
  // Behind it, text goes on as before it.
  const runs = [{ text: 'bold', bold: true }, { text: ' plain ' }, { text: 'x', equation }];
  // “bold” begins at 0, “ plain ” at 4 and the equation at 11. Typed at 12, the “!” follows the
  // last words before the equation, not the first ones of the paragraph.
  const last = { text: 'bold plain x', level: 0, runs };
  assert.equal(replaceText([last], range('0:12'), '!').lines[0]!.runs.at(-1)!.bold, undefined);
});
