import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { DeckChange } from '#pptx/edit/steps/deck-change.ts';
import { DeckEditor } from './deck-editor.ts';

/** A deck of one slide whose name stands for everything on it. */
const deckOf = (name: string) =>
  ({
    slides: [{ index: 0, partPath: '/s', name, hidden: false, shapes: [] }],
    layouts: [],
  }) as unknown as DeckModel;
const nameIn = ({ slides }: DeckModel) => slides[0]?.name;

const typed = (text: string) =>
  ({
    type: 'shape.textLines',
    slideIndex: 0,
    shapeId: '2',
    lines: [{ text }],
  }) as const satisfies DeckOperation;
const moved: DeckOperation = { type: 'shape.update', slideIndex: 0, shapeId: '2', updates: { left: 5 } };

/** An editor whose thread answers when the test says so, with the number of the question as the slide's name. */
function setUp() {
  const shown: (string | undefined)[] = [];
  const asked: { kept: number; steps: number; answer(change: DeckChange | undefined): void; fail(): void }[] =
    [];
  const failures: unknown[] = [];
  const editor = new DeckEditor<string>(deckOf('opened'), {
    show: deck => void shown.push(nameIn(deck)),
    apply: (kept, steps) =>
      new Promise((answer, fail) => {
        asked.push({ kept, steps: steps.length, answer, fail: () => fail(new Error('no')) });
      }),
    failed: error => void failures.push(error),
  });
  const change = (name: string): DeckChange => ({ slides: [...deckOf(name).slides], pictures: [] });
  return { editor, shown, asked, failures, change };
}

const turn = () => new Promise(resolve => setTimeout(resolve));

test('a step shows what is foreseen, then what the deck really is, and undo leads back', async () => {
  const { editor, shown, asked, change } = setUp();
  const done = editor.edit('Move', [moved], 'before', { foreseen: deckOf('foreseen') });
  assert.deepEqual(shown, ['foreseen']);
  await turn();
  asked[0]!.answer(change('real'));
  await done;
  assert.deepEqual([nameIn(editor.deck), editor.undoName, editor.isUnsaved], ['real', 'Move', true]);
  assert.equal(editor.undo('after'), 'before');
  assert.deepEqual([nameIn(editor.deck), editor.isUnsaved, editor.redoName], ['opened', false, 'Move']);
  assert.equal(editor.redo(), 'after');
  assert.equal(nameIn(editor.deck), 'real');
});

test('letters typed one after the other are one step, which keeps only the last text', () => {
  const { editor } = setUp();
  for (const text of ['a', 'ab', 'abc']) void editor.edit('Typing', [typed(text)], '', { joins: 'typing' });
  assert.deepEqual(editor.operations(), [typed('abc')]);
  editor.endStep();
  void editor.edit('Typing', [typed('abcd')], '', { joins: 'typing' });
  assert.equal(editor.operations().length, 2);
  editor.undo('');
  assert.deepEqual(editor.operations(), [typed('abc')]);
});

test('an answer that comes late changes nothing that was done meanwhile', async () => {
  const { editor, asked, change } = setUp();
  const first = editor.edit('One', [moved], '', { foreseen: deckOf('one') });
  await turn();
  editor.undo('');
  void editor.edit('Two', [moved], '', { foreseen: deckOf('two') });
  asked[0]!.answer(change('late'));
  await first;
  await turn();
  assert.equal(nameIn(editor.deck), 'two');
  // The other step is applied in its own place.
  assert.deepEqual([asked[1]!.kept, asked[1]!.steps], [0, 1]);
  asked[1]!.answer(change('real two'));
  assert.equal(await editor.applied(), 1);
  assert.equal(nameIn(editor.deck), 'real two');
});

test('a thread that forgot the steps before gets all of them; one that refuses a step has it taken back', async () => {
  const { editor, asked, failures, change } = setUp();
  void editor.edit('One', [moved], '');
  await turn();
  asked[0]!.answer(change('one'));
  await editor.applied();
  const second = editor.edit('Two', [moved], '');
  await turn();
  asked[1]!.answer(undefined);
  await turn();
  assert.deepEqual([asked[2]!.kept, asked[2]!.steps], [0, 2]);
  asked[2]!.fail();
  await second;
  assert.deepEqual([nameIn(editor.deck), editor.undoName, failures.length], ['one', 'One', 1]);
});

test('slides come and go at once, so that later edits mean the right one', () => {
  const { editor } = setUp();
  const at = { slideIndex: 0 };
  const numbers = () => editor.deck.slides.map(({ name, index }) => `${name ?? 'new'} ${index}`);
  void editor.edit('New', [{ type: 'deck.insertSlide', ...at, insertIndex: 0 }], '');
  void editor.edit('Copy', [{ type: 'deck.duplicateSlide', slideIndex: 1 }], '');
  assert.deepEqual(numbers(), ['new 0', 'opened 1', 'opened 2']);
  void editor.edit('Move', [{ type: 'deck.reorderSlides', ...at, order: [1, 0, 2] }], '');
  void editor.edit('Delete', [{ type: 'deck.deleteSlides', ...at, deletedSlideIndexes: [2] }], '');
  assert.deepEqual(numbers(), ['opened 0', 'new 1']);
});

test('sections follow the slides at once, as the thread divides them later', () => {
  const { editor } = setUp();
  const at = { slideIndex: 0 };
  const [slide] = deckOf('opened').slides;
  const slides = ['a', 'b', 'c'].map((name, index) => ({ ...slide!, name, partPath: name, index }));
  const sections = [
    { id: '1', name: 'First', slides: [0, 1] },
    { id: '2', name: 'Second', slides: [2] },
  ];
  const deck: DeckModel = { ...deckOf(''), slides, sections };
  const divided = (operation: DeckOperation) => {
    void editor.edit('', [operation], '', { foreseen: deck });
    void editor.edit('', [operation], '');
    return editor.deck.sections?.map(section => section.slides);
  };
  assert.deepEqual(divided({ type: 'deck.insertSlide', ...at, insertIndex: 2 }), [[0, 1, 2], [3]]);
  assert.deepEqual(divided({ type: 'deck.deleteSlides', ...at, deletedSlideIndexes: [0] }), [[0], [1]]);
  assert.deepEqual(divided({ type: 'deck.reorderSlides', ...at, order: [2, 0, 1] }), [[0, 1, 2], []]);
  assert.deepEqual(divided({ type: 'deck.duplicateSlide', slideIndex: 2 }), [
    [0, 1],
    [2, 3],
  ]);
});
