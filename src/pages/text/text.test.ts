/*
 * Checks the parts of the text editor that need no page: the history, the stored form of a file
 * and the search. The history tests drive `TextHistory` with edits like those of a person and
 * compare text, unsaved state and step names after undo, redo and saving. The encoding test sends
 * bytes through `readStoredText` and back through `storedBytes`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { emptyQuery, findAll } from '#pages/shared/find/find-state.ts';
import { readStoredText, storedBytes } from './text-encoding.ts';
import { placeAfter, TextHistory } from './text-history.ts';

const at = (start: number, end = start) => ({ start, end });
/**
 * Makes one edit for each character, all at the same time, so no pause ends a step.
 */
const type = (history: TextHistory, place: number, text: string, now = 0) => {
  for (const [index, inserted] of [...text].entries())
    history.edit('Typing', [{ selection: at(place + index), inserted }], at(place + index), now);
};

test('typing on is one step, and undo comes back to what is on disk', () => {
  const history = new TextHistory('ab');
  type(history, 1, 'xy');
  assert.equal(history.text, 'axyb');
  history.markSaved(history.handOver());
  assert.equal(history.unsaved, false);
  // Would lengthen the step before it, had that not just been saved; so it becomes a step of its
  // own.
  type(history, 3, 'z');
  assert.equal(history.unsaved, true);
  assert.deepEqual(history.undo()?.selection, at(3));
  assert.deepEqual([history.text, history.unsaved, history.redoName], ['axyb', false, 'Typing']);
  // Takes back `x` and `y` together, which shows that they were one step.
  history.undo();
  assert.deepEqual([history.text, history.unsaved, history.undoName], ['ab', true, undefined]);
  history.redo();
  history.redo();
  assert.equal(history.text, 'axyzb');
});

test('what is typed while a save runs stays unsaved', () => {
  const history = new TextHistory('');
  type(history, 0, 'a');
  const handedOver = history.handOver();
  // The save isn't confirmed yet, so `b` still joins the step of `a` and gives it a new version.
  type(history, 1, 'b');
  history.markSaved(handedOver);
  assert.equal(history.unsaved, true);
  // Removes both letters. The empty text is unsaved too, because `a` is what is on disk.
  history.undo();
  assert.deepEqual([history.text, history.unsaved], ['', true]);
});

test('a replacement everywhere is one step', () => {
  const history = new TextHistory('one two one');
  const matches = findAll(history.text, { ...emptyQuery, text: 'ONE' });
  // The later match goes first, so the earlier offset stays right. `placeAfter` takes the same
  // list: place 9 lies inside the match at 8, which gives -1, and behind the one at 0, which gives
  // 5 - 3 = 2, so it moves to 10.
  const replacements = matches
    .toReversed()
    .map(start => ({ selection: at(start, start + 3), inserted: 'three' }));
  history.edit('Replace All', replacements, at(0));
  assert.equal(history.text, 'three two three');
  // The caret stays at its words, and at the beginning of one that was replaced.
  assert.deepEqual(
    [0, 2, 4, 9, 11].map(place => placeAfter(replacements, place)),
    [0, 0, 6, 10, 15],
  );
  history.undo();
  assert.equal(history.text, 'one two one');
});

test('a text file keeps its encoding, mark and line ends', () => {
  const utf8 = (text: string) => new TextEncoder().encode(text);
  // The bytes 0xe4 0x80 begin a UTF-8 sequence that is cut short, so that file is read as
  // windows-1252.
  for (const [bytes, text] of [
    [utf8('a\nä'), 'a\nä'],
    [utf8('\ufeffa\r\nb\r\n'), 'a\nb\n'],
    [utf8('a\rb'), 'a\nb'],
    [new Uint8Array([0xff, 0xfe, 0x61, 0, 0x0a, 0]), 'a\n'],
    [new Uint8Array([0xfe, 0xff, 0, 0x61]), 'a'],
    [new Uint8Array([0x61, 0xe4, 0x80]), 'aä€'],
    [new Uint8Array(), ''],
  ] as const) {
    const stored = readStoredText(bytes);
    assert.equal(stored.text, text);
    assert.deepEqual(storedBytes(stored.text, stored.form), bytes);
  }
  // The form stays windows-1252, but `Ж` has no byte there, so `ä` is written as UTF-8 too.
  const old = readStoredText(new Uint8Array([0xe4]));
  assert.deepEqual(storedBytes('äЖ', old.form), utf8('äЖ'), 'a letter that its code page lacks');
});

test('searching knows letters, cases and words of all scripts', () => {
  // `aXb` is there to show that the dot of a query stands for itself.
  const text = 'Straße, straßenweit. a.b aXb';
  for (const [query, expected] of [
    [{ text: 'straße' }, [0, 8]],
    [{ text: 'straße', matchCase: true }, [8]],
    [{ text: 'straße', wholeWords: true }, [0]],
    [{ text: 'a.b' }, [21]],
    [{ text: '' }, []],
  ] as const)
    assert.deepEqual(findAll(text, { ...emptyQuery, ...query }), expected);
});
