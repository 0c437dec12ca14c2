/*
 * Puts questions to deck threads and checks the replies: decks read in two goes, layouts,
 * pictures, saves, single steps and errors. Most tests share one `DeckThread`, and since each
 * question brings the bytes of its deck, they don't depend on what an earlier one opened. The
 * tests that end a worker on purpose start a `DeckThread` of their own, so that the shared one
 * lives on. The last test goes through `DeckThreads` instead, which is given limits for steps and
 * saves.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { after, test } from 'node:test';
import type { Worker } from 'node:worker_threads';
import { OfficePackage } from '#core/package/office-package.ts';
import { fileContent } from '#core/zip/pieced-file.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { leftInSource } from '#pptx/stored/package/write-package.ts';
import { seededRandom } from '#test-support/documents/large-files.ts';
import { relationships, slideFile, withPart } from '#test-support/office-file.ts';
import { UserFacingError } from '#types/errors.ts';
import { DeckParseError, DeckThread } from './deck-thread.ts';
import { DeckThreads } from './deck-threads.ts';
import { lendBytes } from './lend-bytes.ts';

const thread = new DeckThread();
after(() => thread.stop());

const picture = '<p:pic><p:nvPicPr><p:cNvPr id="2" name="P"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr></p:pic>';
const deckOf = (json: Uint8Array): DeckModel => JSON.parse(new TextDecoder().decode(json));
const stubs = (deck: DeckModel) => deck.slides.filter(slide => slide.stub).length;

test('a long deck answers its first slides, then all of them, and its layouts and pictures', async () => {
  const bytes = slideFile(
    Array.from({ length: 8 }, () => picture),
    {
      'ppt/media/image1.svg': '<svg/>',
      'ppt/media/notes.txt': 'x',
    },
  );
  const whole = Promise.withResolvers<Uint8Array>();
  const about = { deck: 'a', bytes: await lendBytes(bytes) };
  // `ask` settles with the first reply, and the callback gets the later one, so the test needs a
  // promise of its own to wait for the whole deck.
  const first = await thread.ask({ ...about, ask: 'open' }, later => whole.resolve(later.deck));
  // Of eight slides, three are read in the first reply and five are still stubs.
  assert.deepEqual([stubs(deckOf(first.deck)), first.complete], [5, false]);
  const deck = deckOf(await whole.promise);
  assert.deepEqual([stubs(deck), deck.slides.at(-1)!.shapes.length], [0, 1]);
  const { layouts } = await thread.ask({ ...about, ask: 'layouts', masterId: deck.masters[0]!.id });
  assert.equal(JSON.parse(new TextDecoder().decode(layouts))[0].lazy, undefined);
  const drawing = await thread.ask({ ...about, ask: 'picture', path: '/ppt/media/image1.svg' });
  assert.equal(drawing.picture?.mime, 'image/svg+xml');
  // A part that is no picture gives a reply without one, not an error.
  const other = await thread.ask({ ...about, ask: 'picture', path: '/ppt/media/notes.txt' });
  assert.equal(other.picture, undefined);
});

test('a deck is read to its end, and its pictures show, when the thread ends over something else', async t => {
  let worker: Worker | undefined;
  // Node emits `worker` on the process when a thread is created, so the listener has to stand
  // before that.
  process.once('worker', started => (worker = started));
  const other = new DeckThread();
  t.after(() => other.stop());
  const bytes = slideFile(
    Array.from({ length: 8 }, () => picture),
    { 'ppt/media/image1.svg': '<svg/>' },
  );
  const whole = Promise.withResolvers<Uint8Array>();
  const about = { deck: 'a', bytes: await lendBytes(bytes) };
  const first = await other.ask({ ...about, ask: 'open' }, later => whole.resolve(later.deck));
  // The first reply is here but the complete one may not be, so the rest of the deck has to arrive
  // although its thread is gone.
  void worker!.terminate();
  assert.deepEqual([stubs(deckOf(first.deck)), stubs(deckOf(await whole.promise))], [5, 0]);
  await other.stop();
  // Asked after `stop`, the same object must still answer, which it can from the bytes in the
  // question.
  const drawing = await other.ask({ ...about, ask: 'picture', path: '/ppt/media/image1.svg' });
  assert.equal(drawing.picture?.mime, 'image/svg+xml');
});

test('a save goes on in another thread when its own ends', async t => {
  const started = once(process, 'worker') as Promise<Worker[]>;
  const other = new DeckThread();
  t.after(() => other.stop());
  const operations = [{ type: 'shape.delete', slideIndex: 0, shapeId: '2' }];
  const question = {
    ask: 'edited',
    deck: 'a',
    bytes: slideFile([picture]),
    partial: false,
    by: 'Ann',
  } as const;
  // Not awaited yet, since the worker has to end while the save is under way.
  const saved = other.ask({ ...question, operations });
  const [worker] = await started;
  void worker!.terminate();
  // `rest` can be parsed by itself here; in the test with the photo the gaps are filled from the
  // source first.
  assert.equal(parsePptx((await saved).file.rest).slides[0]!.shapes.length, 0);
});

test('a damaged file is told, and doesn’t end the thread', async () => {
  const broken = thread.ask({ ask: 'open', deck: 'b', bytes: new Uint8Array([1, 2, 3]) });
  await assert.rejects(broken, (error: DeckParseError) => error instanceof DeckParseError && error.damaged);
  // The same deck name with sound bytes opens, so the failure before it leaves nothing behind. A
  // single slide is complete in the first reply.
  const sound = await thread.ask({ ask: 'open', deck: 'b', bytes: slideFile([picture]) });
  assert.equal(sound.complete, true);
});

test('a batch of edits gives another file, and one that can’t be applied tells why', async () => {
  const bytes = slideFile([picture]);
  const operations = [{ type: 'shape.delete', slideIndex: 0, shapeId: '2' }];
  const question = { ask: 'edited', deck: 'c', bytes, partial: false, by: 'Ann' } as const;
  const edited = await thread.ask({ ...question, operations });
  assert.equal(parsePptx(edited.file.rest).slides[0]!.shapes.length, 0);
  // The slide now points to a layout that isn't in the file, which the save has to mend and
  // report.
  const lost = relationships({ rId1: ['slideLayout', '../slideLayouts/gone.xml'] });
  const broken = slideFile([picture], { 'ppt/slides/_rels/slide1.xml.rels': lost });
  const mended = await thread.ask({ ...question, deck: 'e', bytes: broken, operations });
  assert.match(mended.repairs.join(), /gone\.xml was missing from this file/);
  // The unknown operation comes first, so the error must name index 0. Without `partial` it fails
  // the whole batch; with it, the deletion behind it is still applied.
  const unknown = [{ type: 'shape.explode', slideIndex: 0 }, ...operations];
  await assert.rejects(thread.ask({ ...question, operations: unknown }), /operations\[0\].*shape\.explode/);
  const partly = await thread.ask({ ...question, operations: unknown, partial: true });
  assert.equal(parsePptx(partly.file.rest).slides[0]!.shapes.length, 0);
});

test('a save of slides with photos hands over what is new alone', async () => {
  const random = seededRandom(3);
  // Random bytes hardly compress, so the photo keeps its size in the file and the limits below
  // tell whether it was sent along.
  const photo = new Uint8Array(200_000).map(() => random() * 256);
  const links = relationships({
    rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
    rId2: ['image', '../media/image1.jpeg'],
  });
  const shown = picture.replace(
    '</p:pic>',
    '<p:blipFill><a:blip r:embed="rId2"/></p:blipFill><p:spPr/></p:pic>',
  );
  const parts = { 'ppt/slides/_rels/slide1.xml.rels': links, 'ppt/media/image1.jpeg': photo };
  const bytes = await lendBytes(slideFile([shown], parts));
  const operations = [{ type: 'deck.insertSlide', slideIndex: 0, insertIndex: 1 }];
  const question = { ask: 'edited', deck: 'p', bytes, partial: false, by: 'Ann', operations } as const;
  const { file } = await thread.ask(question);
  // `length` is that of the whole file, photo included, while `rest` holds only what the source
  // lacks.
  assert.ok(file.length > 200_000 && file.rest.length < 50_000);
  const saved = new OfficePackage(fileContent(file, gap => leftInSource(bytes, gap)));
  assert.equal(Buffer.compare(saved.bytes('ppt/media/image1.jpeg'), photo), 0);
  assert.ok(saved.has('ppt/slides/slide2.xml'));
});

test('shapes that share an id are told apart, in what is read and in what is edited', async () => {
  const text = (content: string) =>
    `<p:sp><p:nvSpPr><p:cNvPr id="5" name="S"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p><a:r><a:t>${content}</a:t></a:r></a:p></p:txBody></p:sp>`;
  const bytes = slideFile([text('one') + text('two')]);
  const { deck } = await thread.ask({ ask: 'open', deck: 'd', bytes });
  // Both shapes are stored with id 5, so the id to delete is taken from the deck as it was read.
  // If reading and editing told them apart differently, the wrong text would be left.
  const second = deckOf(deck).slides[0]!.shapes[1]!;
  const operation = { type: 'shape.delete', slideIndex: 0, shapeId: String(second.id) };
  const steps = new TextEncoder().encode(JSON.stringify([[operation]]));
  const { change } = await thread.ask({ ask: 'step', deck: 'd', bytes, kept: 0, steps });
  assert.deepEqual(
    JSON.parse(new TextDecoder().decode(change)).slides[0].shapes.map(
      (shape: { textContent: string }) => shape.textContent,
    ),
    ['one'],
  );
});

test('a presentation that takes without end holds up no other one, and is told', async t => {
  const entry = '<p:sldLayoutId id="2147483649" r:id="rId1"/>';
  // Repeating the entry of 44 characters makes a slide master of some 26 million. It has to match
  // the text in the master exactly, or nothing is replaced and the deck stays light.
  const heavy = await lendBytes(
    withPart(slideFile(['']), 'ppt/slideMasters/slideMaster1.xml', text =>
      text.replace(entry, entry.repeat(600_000)),
    ),
  );
  const slide = { type: 'deck.insertSlide', slideIndex: 0, insertIndex: 0 };
  // One of them takes seconds.
  const steps = new TextEncoder().encode(JSON.stringify(Array(1000).fill([slide])));
  const endless = { ask: 'step', deck: 'heavy/0.0', bytes: heavy, kept: 0, steps } as const;
  const ask = (step: number) => {
    // Each call has its own threads, so the two endless steps don't wait for each other and differ
    // only in their limit.
    const threads = new DeckThreads({}, undefined, { step, save: 600_000 });
    t.after(() => threads.stop());
    return { threads, answer: threads.ask(endless) };
  };
  const patient = ask(600_000);
  // Nobody awaits this answer, and it may fail when the threads are stopped; unhandled, that would
  // fail the test.
  patient.answer.catch(() => {});
  const own = { deck: 'own/0.0', bytes: slideFile([picture]), partial: false, by: 'Ann' } as const;
  const operations = [{ type: 'shape.delete', slideIndex: 0, shapeId: '2' }];
  // The save of another deck comes back while the endless step is still at work in the same
  // `DeckThreads`.
  assert.ok('file' in (await patient.threads.ask({ ...own, ask: 'edited', operations })));
  await assert.rejects(ask(100).answer, UserFacingError);
});
