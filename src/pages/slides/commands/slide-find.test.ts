/*
 * Runs `SlideFind` against a real `DeckEditor` and `SlideKeys`, with a plain object in place of
 * the view. `setUp` joins them: edits pass through the view, which notes the text they write
 * before handing them to the editor, and the editor's `apply` stays pending until a test calls the
 * matching entry in `answers`. Searches and replacements are then driven through `find.state`, and
 * the tests compare the written texts with the selection that is left. The view's getters read the
 * editor's deck anew, so a change to the deck shows at once in what is selected.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { DeckEditor } from '#pages/slides/deck/deck-editor.ts';
import { nothing, type SlideSelection } from '#pages/slides/shapes/selection.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { SlideKeys } from '#pages/slides/typing/slide-keys.ts';
import { selectedText } from '#pages/slides/typing/text-range.ts';
import { linesOf } from '#pages/slides/typing/text-target.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { DeckChange } from '#pptx/editor/deck-change.ts';
import { SlideFind } from './slide-find.ts';

/** A slide whose shapes hold these texts, by their ids. */
const deckOf = (texts: Readonly<Record<number, string>>) => {
  // Each text becomes one line with a single run, so offsets in these tests count from the
  // beginning of the whole text.
  const shapes = Object.entries(texts).map(([id, text]) => ({
    ...{ id: Number(id), textContent: text, textEditable: true },
    textLines: [{ text, level: 0, runs: [{ text }] }],
  }));
  return { slides: [{ index: 0, partPath: '/s', shapes }], layouts: [] } as unknown as DeckModel;
};

/** A view without a window, whose deck's thread answers when the test says so. */
function setUp(texts: Readonly<Record<number, string>>) {
  // One resolver for each call of `apply`, in the order of the calls. Until a test calls it, that
  // edit stays unanswered.
  const answers: ((change: DeckChange) => void)[] = [];
  const written: [id: string, text: string][] = [];
  const editor = new DeckEditor(deckOf(texts), {
    show: () => undefined,
    apply: () => new Promise(answer => answers.push(answer)),
    tookOut: () => undefined,
    failed: error => assert.fail(String(error)),
  });
  const view = {
    editor,
    ...{ current: 0, selection: nothing, showsNotes: true, typing: { selectedText: () => '' } },
    ...{ notes: { mark: () => undefined }, tellFrame: () => undefined, tellFrameSoon: () => undefined },
    host: { notify: () => undefined },
    // Getters, because the editor's deck is replaced as edits come in. A copied value would keep
    // showing the first deck.
    get deck() {
      return editor.deck;
    },
    get slide() {
      return editor.deck.slides[0];
    },
    get selected() {
      return view.slide!.shapes.filter(({ id }) => view.selection.shapes.includes(id));
    },
    showSlide: (_: number, selection: SlideSelection = nothing) => void Object.assign(view, { selection }),
    select: (selection: SlideSelection) => void Object.assign(view, { selection }),
    edit(operations: readonly DeckOperation[], options: { foreseen?: DeckModel }) {
      // Only text edits are noted, so `anyStep` leaves no trace in `written`.
      for (const each of operations)
        if (each.type === 'shape.textLines')
          written.push([each.shapeId, each.lines.map(({ text }) => text).join('\n')]);
      return editor.edit('Edit', operations, { slide: 0 }, options);
    },
  } as unknown as SlidesView;
  const keys = new SlideKeys(view);
  // Added afterwards, since `SlideKeys` needs the view before the view can pass work on to it.
  Object.assign(view, { inTurn: (work: () => void) => keys.inTurn(work) });
  const selected = () => {
    const [id] = view.selection.shapes;
    const shape = view.slide!.shapes.find(each => each.id === id);
    return shape && view.selection.text ? selectedText(linesOf({ shape }), view.selection.text) : '';
  };
  const find = new SlideFind(view);
  find.open(true);
  return { view, find, answers, written, selected };
}

/**
 * Waits for a timer, by which time the promise callbacks already queued have run.
 */
const turn = () => new Promise(resolve => setTimeout(resolve));
/**
 * No deck here has a shape 9. The step only serves to keep the editor busy.
 */
const anyStep: DeckOperation = { type: 'shape.delete', slideIndex: 0, shapeId: '9' };
const query = (text: string) => ({ text, matchCase: false, wholeWords: false });

test('nothing is found or replaced before the slide shows what was done to it', async () => {
  const { view, find, answers, written, selected } = setUp({ 2: 'Build', 3: 'Plan' });
  // No foreseen deck is given, so the search and the replacement that follow must wait for the
  // answer.
  void view.edit([anyStep]);
  find.state!.search(query('build'));
  find.state!.replace('Make');
  assert.deepEqual([find.state!.query.text, selected(), written], ['build', '', []]);
  await turn();
  // The answer swaps the two texts. Had the search used the old deck, the replacement would have
  // gone to shape 2 instead of 3.
  answers[0]!({ slides: [...deckOf({ 2: 'Plan', 3: 'Build' }).slides], pictures: [] });
  await turn();
  assert.deepEqual(written, [['3', 'Make']]);
});

test('a match whose text has changed is not replaced, and a replaced one is not found again', () => {
  const { view, find, written, selected } = setUp({ 2: 'one one', 3: 'one' });
  find.state!.search(query('one'));
  // The foreseen deck takes away the match that was shown, the first "one" in shape 2.
  void view.edit([anyStep], { foreseen: deckOf({ 2: 'two one', 3: 'one' }) });
  find.state!.replace('ones');
  // The first replacement writes nothing and moves on to the "one" that is left in shape 2.
  assert.deepEqual([written, selected(), find.state!.current], [[], 'one', 1]);
  find.state!.replace('ones');
  // The second one writes, and then goes to shape 3 rather than to the "one" within the new
  // "ones".
  assert.deepEqual([written, view.selection.shapes], [[['2', 'two ones']], [3]]);
});

test('curved quotation marks are found by straight ones', () => {
  const { find, written, selected } = setUp({ 2: 'It’s one', 3: 'one' });
  find.state!.search(query("it's"));
  assert.equal(selected(), 'It’s');
  find.state!.replaceAll('That is');
  assert.deepEqual([written, selected()], [[['2', 'That is one']], '']);
});

test('replaced words keep their capitals, unless these were searched for', () => {
  const cases = [
    [false, 'Hosts and hosts, HOSTS'],
    [true, 'Guests and hosts, GUESTS'],
  ] as const;
  // Without matching case each place takes over the capitals it had. With it only the lowercase
  // word is found, and the new text goes in as typed.
  for (const [matchCase, expected] of cases) {
    const { find, written } = setUp({ 2: 'Guests and guests, GUESTS' });
    find.state!.search({ ...query('guests'), matchCase });
    find.state!.replaceAll('hosts');
    assert.deepEqual(written, [['2', expected]]);
  }
});

test('who searched only to replace all goes on at the same words', () => {
  const { view, find } = setUp({ 2: 'Jo', 3: 'Jo and Jo left' });
  // Offset 10 lies just behind "Jo and Jo ", so both matches in shape 3 end before it.
  const place = { paragraph: 0, offset: 10 };
  view.select({ shapes: [3], text: { anchor: place, focus: place } });
  find.state!.search(query('jo'));
  find.state!.replaceAll('Maximilian');
  const { shapes, text } = view.selection;
  assert.deepEqual([shapes, text?.focus.offset], [[3], 'Maximilian and Maximilian '.length]);
});
