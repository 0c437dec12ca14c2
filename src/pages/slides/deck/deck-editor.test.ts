/*
 * Drives the editor against a host whose answers are held back, so that a test decides when the
 * thread replies and with what. Calls to the host are logged in plain arrays, and the slide's name
 * tells which deck is in force: opened, foreseen or answered. The usual path is an edit, a turn of
 * the event loop until the request has been made, an answer by hand, and then a look at deck, undo
 * and redo. Requests are answered by their place in `asked`, so one more or one fewer request
 * shifts the indexes that follow.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { DeckChange, RefusedStep } from '#pptx/editor/deck-change.ts';
import { DeckEditor } from './deck-editor.ts';

/** A deck of one slide whose name stands for everything on it. */
const deckOf = (name: string) =>
  ({
    slides: [{ index: 0, partPath: '/s', name, hidden: false, shapes: [] }],
    layouts: [],
  }) as unknown as DeckModel;
const nameIn = ({ slides }: DeckModel) => slides[0]?.name;

/**
 * Slide and shape are the same each time, so two of these operations aim at the same text and the
 * later one can replace the earlier.
 */
const typed = (text: string) =>
  ({
    type: 'shape.textLines',
    slideIndex: 0,
    shapeId: '2',
    lines: [{ text }],
  }) as const satisfies DeckOperation;
const moved: DeckOperation = { type: 'shape.update', slideIndex: 0, shapeId: '2', updates: { left: 5 } };

/** Places that differ by what was selected there. */
const at = (selected = '') => ({ slide: 0, selected });

/** An editor whose thread answers when the test says so. */
function setUp() {
  const shown: (string | undefined)[] = [];
  // One entry for each call of `apply`, in order. An entry stays pending until the test calls
  // `answer` or `fail`, which settle the promise that the editor awaits.
  const asked: {
    kept: number;
    steps: readonly (readonly DeckOperation[])[];
    answer(change: DeckChange | RefusedStep | undefined): void;
    fail(): void;
  }[] = [];
  const failures: unknown[] = [];
  const takenOut: string[] = [];
  const editor = new DeckEditor<ReturnType<typeof at>>(deckOf('opened'), {
    show: deck => void shown.push(nameIn(deck)),
    apply: (kept, steps) =>
      new Promise((answer, fail) => {
        asked.push({ kept, steps, answer, fail: () => fail(new Error('no')) });
      }),
    tookOut: names => void takenOut.push(...names),
    failed: error => void failures.push(error),
  });
  const change = (name: string): DeckChange => ({ slides: [...deckOf(name).slides], pictures: [] });
  return { editor, shown, asked, failures, takenOut, change };
}

/**
 * The editor asks its host after an await, so `asked` is still empty right after an edit. A timer
 * runs once the pending promise callbacks are done, and by then the request is there.
 */
const turn = () => new Promise(resolve => setTimeout(resolve));

test('a step shows what is foreseen, then what the deck really is, and undo leads back', async () => {
  const { editor, shown, asked, change } = setUp();
  const done = editor.edit('Move', [moved], at('before'), { foreseen: deckOf('foreseen') });
  assert.deepEqual(shown, ['foreseen']);
  await turn();
  asked[0]!.answer(change('real'));
  await done;
  assert.deepEqual([nameIn(editor.deck), editor.undoName, editor.isUnsaved], ['real', 'Move', true]);
  assert.equal(editor.undo(at('after'))?.selected, 'before');
  // Going back to the opened deck counts as saved again, since the state is compared by identity
  // and undo returns to the very object that was noted at the start.
  assert.deepEqual([nameIn(editor.deck), editor.isUnsaved, editor.redoName], ['opened', false, 'Move']);
  // The thread had applied this step already, so its real deck is still kept and redo needs no new
  // answer.
  assert.equal(editor.redo()?.selected, 'after');
  assert.equal(nameIn(editor.deck), 'real');
});

test('letters typed one after the other are one step, which keeps only the last text', () => {
  const { editor } = setUp();
  for (const text of ['a', 'ab', 'abc']) void editor.edit('Typing', [typed(text)], at(), { joins: 'typing' });
  assert.deepEqual(editor.operations(), [typed('abc')]);
  // Without this the next text would join as well: it has the same `joins` and comes well within
  // two seconds.
  editor.endStep();
  void editor.edit('Typing', [typed('abcd')], at(), { joins: 'typing' });
  assert.equal(editor.operations().length, 2);
  editor.undo(at());
  assert.deepEqual(editor.operations(), [typed('abc')]);
  // A layout has shapes of the same ids as its master.
  const onLayout = { ...typed('layout'), target: { kind: 'layout', partPath: '/l' } } as const;
  // The step with 'abc' was ended before, so this begins a second one. The edit of the layout then
  // joins that second step, yet its operation stays separate because its target differs: two
  // steps, three operations.
  void editor.edit('Typing', [typed('abcd')], at(), { joins: 'typing' });
  void editor.edit('Typing', [onLayout], at(), { joins: 'typing' });
  assert.deepEqual(editor.operations(), [typed('abc'), typed('abcd'), onLayout]);
});

test('a step that is kept open takes the next edit along, and no other', () => {
  const { editor } = setUp();
  for (const name of ['Paste', 'Fill', 'Move']) {
    void editor.edit(name, [moved], at(name));
    // 'Fill' is taken into 'Paste', which uses up the permission, so 'Move' begins anew. Three
    // edits thus make two steps, and the joined one keeps the place where 'Paste' began.
    if (name === 'Paste') editor.keepStepOpen();
  }
  assert.equal(editor.undo(at())?.selected, 'Move');
  assert.equal(editor.undo(at())?.selected, 'Paste');
  assert.equal(editor.undoName, undefined);
});

test('what only the answer tells belongs to the same step, and shows with it', async () => {
  const { editor, shown, asked, change } = setUp();
  const completedBy = (_: DeckModel, after: DeckModel) => [typed(`fits ${nameIn(after)}`)];
  const done = editor.edit('Layout', [moved], at(), { completedBy });
  await turn();
  asked[0]!.answer(change('wide'));
  await turn();
  // The first answer counts as a trial: `completedBy` adds its operation, and the whole step is
  // asked for again. It is dropped after one use, or each answer would add more.
  assert.deepEqual(asked[1]!.steps, [[moved, typed('fits wide')]]);
  assert.ok(!shown.includes('wide'));
  asked[1]!.answer(change('whole'));
  await done;
  assert.equal(nameIn(editor.deck), 'whole');
  editor.undo(at());
  assert.deepEqual([nameIn(editor.deck), editor.undoName], ['opened', undefined]);
});

test('an answer shows while the next steps still wait for theirs, unless they are about the same slide', async () => {
  const { editor, shown, asked, change } = setUp();
  const first = editor.edit('One', [moved], at());
  void editor.edit('Two', [moved], at());
  await turn();
  asked[0]!.answer(change('one'));
  await first;
  assert.deepEqual([nameIn(editor.deck), shown.at(-1)], ['one', 'one']);
  void editor.edit('Three', [moved], at(), { foreseen: deckOf('three') });
  await turn();
  asked[1]!.answer(change('two'));
  await turn();
  // 'Three' foresees the same slide, so the answer for 'Two' must not put an older picture of it
  // back.
  assert.equal(nameIn(editor.deck), 'three');
});

test('an answer that comes late changes nothing that was done meanwhile', async () => {
  const { editor, asked, change } = setUp();
  const first = editor.edit('One', [moved], at(), { foreseen: deckOf('one') });
  await turn();
  editor.undo(at());
  void editor.edit('Two', [moved], at(), { foreseen: deckOf('two') });
  // Undo and the new edit have replaced the step that this answers. The editor drops the answer
  // and goes on with the step that now stands at index 0.
  asked[0]!.answer(change('late'));
  await first;
  await turn();
  assert.equal(nameIn(editor.deck), 'two');
  // The other step is applied in its own place.
  assert.deepEqual([asked[1]!.kept, asked[1]!.steps.length], [0, 1]);
  asked[1]!.answer(change('real two'));
  assert.equal(await editor.applied(), 1);
  assert.equal(nameIn(editor.deck), 'real two');
});

test('a thread that forgot the steps before gets all of them', async () => {
  const { editor, asked, change } = setUp();
  void editor.edit('One', [moved], at());
  await turn();
  asked[0]!.answer(change('one'));
  await editor.applied();
  const second = editor.edit('Two', [moved], at());
  await turn();
  asked[1]!.answer(undefined);
  await turn();
  // The request before had `kept` 1 and a single step. An answer of undefined means that the kept
  // step is unknown, so both are sent from the start.
  assert.deepEqual([asked[2]!.kept, asked[2]!.steps.length], [0, 2]);
  asked[2]!.answer(change('two'));
  await second;
  assert.deepEqual([nameIn(editor.deck), editor.undoName], ['two', 'Two']);
});

test('a step that is refused goes alone, and later ones find their slides without it', async () => {
  const { editor, asked, takenOut, change } = setUp();
  void editor.edit('New Slide', [{ type: 'deck.insertSlide', slideIndex: 0, insertIndex: 0 }], at());
  void editor.edit('Type on it', [typed('lost')], at());
  void editor.edit('Move', [{ ...moved, slideIndex: 1 }], { slide: 1, selected: 'box' });
  void editor.edit('Copy', [{ type: 'deck.duplicateSlide', slideIndex: 1 }], at());
  void editor.edit('Size', [{ ...moved, slideIndex: 2 }], at());
  // 'Size' is taken back but can still be redone, so the refusal must renumber it too.
  editor.undo(at());
  const done = editor.applied();
  await turn();
  // Without the new slide, 'Type on it' has nothing left to act on and goes along. 'Move' falls
  // from slide 1 to 0, and 'Size' from 2 to 1. Of the four steps in force two remain, with 'Size'
  // still behind them.
  asked[0]!.answer({ refusedAfter: 0, reason: 'no layout' });
  await turn();
  assert.deepEqual(asked[1]!.steps, [[moved]]);
  assert.deepEqual([editor.undoName, editor.redoName, editor.deck.slides.length], ['Copy', 'Size', 2]);
  asked[1]!.answer(change('moved'));
  await turn();
  asked[2]!.answer({
    slides: ['/s', { ...deckOf('copy').slides[0]!, partPath: '/copy', index: 1 }],
    pictures: [],
  });
  assert.equal(await done, 2);
  assert.deepEqual(takenOut, ['New Slide', 'Type on it']);
  editor.redo();
  assert.deepEqual(editor.operations().at(-1), { ...moved, slideIndex: 1 });
  editor.undo(at());
  editor.undo(at());
  // The place was noted as slide 1, while the inserted slide stood in front. It is found again by
  // its part path, now at 0.
  assert.deepEqual(editor.undo(at()), { slide: 0, selected: 'box' });
});

test('answers for a deck that was closed reach nobody, and nothing more is asked for it', async () => {
  const { editor, shown, asked, failures, change } = setUp();
  const done = editor.edit('One', [moved], at(), { foreseen: deckOf('one') });
  void editor.edit('Two', [moved], at(), { foreseen: deckOf('two') });
  await turn();
  editor.close();
  asked[0]!.answer(change('late'));
  await done;
  await editor.applied();
  assert.deepEqual([shown, asked.length, failures], [['one', 'two'], 1, []]);
});

test('steps stay while nobody applies them, and a step that ends the thread each time goes', async () => {
  const { editor, asked, failures, takenOut, change } = setUp();
  // Here undefined makes the request fail; it isn't the answer of a thread that forgot its steps.
  const answerAll = async (...answers: (DeckChange | undefined)[]) => {
    for (const answer of answers) {
      await turn();
      if (answer) asked.at(-1)!.answer(answer);
      else asked.at(-1)!.fail();
    }
    await turn();
  };
  void editor.edit('One', [moved], at());
  // The step fails, and so does the attempt with the steps before it, here none. That means nobody
  // is there, so the step isn't blamed and stays.
  await answerAll(undefined, undefined);
  assert.deepEqual([failures.length, editor.undoName, await editor.applied()], [1, 'One', 0]);
  void editor.edit('Two', [moved], at());
  // 'One' is applied first, then 'Two' fails. 'One' alone works again, but both together fail, so
  // the fault lies with 'Two' and it is taken out without another call of `failed`.
  await answerAll(change('one'), undefined, change('one'), undefined);
  assert.deepEqual([takenOut, editor.undoName, failures.length], [['Two'], 'One', 1]);
});

test('slides come and go at once, so that later edits mean the right one', () => {
  const { editor } = setUp();
  const numbers = () => editor.deck.slides.map(({ name, index }) => `${name ?? 'new'} ${index}`);
  void editor.edit('New', [{ type: 'deck.insertSlide', slideIndex: 0, insertIndex: 0 }], at());
  void editor.edit('Copy', [{ type: 'deck.duplicateSlide', slideIndex: 1 }], at());
  // No answer has been given, so these numbers come from foreseeing alone. The copy stands right
  // behind its original, and every index is counted anew.
  assert.deepEqual(numbers(), ['new 0', 'opened 1', 'opened 2']);
  void editor.edit('Move', [{ type: 'deck.reorderSlides', slideIndex: 0, order: [1, 0, 2] }], at());
  void editor.edit('Delete', [{ type: 'deck.deleteSlides', slideIndex: 0, deletedSlideIndexes: [2] }], at());
  assert.deepEqual(numbers(), ['opened 0', 'new 1']);
});

test('sections follow the slides at once, as the thread divides them later', () => {
  const { editor } = setUp();
  const [slide] = deckOf('opened').slides;
  const slides = ['a', 'b', 'c'].map((name, index) => ({ ...slide!, name, partPath: name, index }));
  const sections = [
    { id: '1', name: 'First', slides: [0, 1] },
    { id: '2', name: 'Second', slides: [2] },
  ];
  const deck: DeckModel = { ...deckOf(''), slides, sections };
  const divided = (operation: DeckOperation) => {
    // Resets the deck to three slides in two sections, whatever the calls before did. The second
    // edit has no `foreseen`, so the editor must work out the division itself.
    void editor.edit('', [operation], at(), { foreseen: deck });
    void editor.edit('', [operation], at());
    return editor.deck.sections?.map(section => section.slides);
  };
  assert.deepEqual(divided({ type: 'deck.insertSlide', slideIndex: 0, insertIndex: 2 }), [[0, 1, 2], [3]]);
  assert.deepEqual(divided({ type: 'deck.deleteSlides', slideIndex: 0, deletedSlideIndexes: [0] }), [
    [0],
    [1],
  ]);
  // The order lists old indexes by new place: c, a, b. In front of a, c falls to the first
  // section, and the second stays though it is empty.
  assert.deepEqual(divided({ type: 'deck.reorderSlides', slideIndex: 0, order: [2, 0, 1] }), [[0, 1, 2], []]);
  // Now b, c, a: the last slide follows c into the second section.
  assert.deepEqual(divided({ type: 'deck.reorderSlides', slideIndex: 0, order: [1, 2, 0] }), [[0], [1, 2]]);
  assert.deepEqual(divided({ type: 'deck.duplicateSlide', slideIndex: 2 }), [
    [0, 1],
    [2, 3],
  ]);
});
