/*
 * Compares pairs of small decks and checks both what is told and what taking it over does. The
 * usual path starts with two equal decks, changes one by a batch or by editing its XML, and lists
 * the differences with comparePresentations. The revised deck is then handed to
 * deck.acceptRevisions as a base64 package together with the ids of the changes, and a second
 * comparison has to come out empty. Batches change the builder in place, so a test that needs an
 * untouched deck builds another one.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { slideFile } from '#test-support/office-file.ts';
import { comparePresentations } from './compare-decks.ts';
import { parseRevisionId, type Revision } from './revisions.ts';

/**
 * A square of 100 points at the corner of the slide. Tests alter this markup by replacing exact
 * pieces of it, such as dirty="0", x="0" or the empty p:nvPr, so these must stay as they are
 * written here.
 */
const box = (id: number, name: string, text: string) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="${name}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="1270000" cy="1270000"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr><p:txBody><a:bodyPr/><a:p><a:r><a:rPr lang="en-US" dirty="0"/><a:t>${text}</a:t></a:r></a:p></p:txBody></p:sp>`;
const group = (inside: string) =>
  `<p:grpSp><p:nvGrpSpPr><p:cNvPr id="5" name="G"/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${inside}</p:grpSp>`;
/**
 * A function rather than a constant: each call gives a new deck with equal content and equal ids,
 * which may be changed without touching the others.
 */
const deck = () =>
  PptxBuilder.fromBuffer(
    slideFile([
      box(2, 'A', 'one') + box(3, 'B', 'two') + box(4, 'C', 'three'),
      box(2, 'A', 'gone'),
      box(2, 'A', 'last'),
    ]),
  );
const run = (builder: PptxBuilder, ...operations: DeckOperation[]) => runBatch(builder, operations);
/** Takes changes of another version over. */
const accept = (original: PptxBuilder, revised: PptxBuilder, changes: readonly Revision[]) =>
  run(original, {
    type: 'deck.acceptRevisions',
    slideIndex: 0,
    sourcePackage: Buffer.from(writePackage(revised.parts)).toString('base64'),
    revisions: changes.map(change => ({ id: change.id, ...('place' in change && { place: change.place }) })),
  });
/**
 * Reads a deck through the parser, as a check that doesn't depend on the comparison itself.
 */
const seen = (builder: PptxBuilder) =>
  parsePptx(builder.parts).slides.map(({ shapes }) =>
    shapes.map(({ id, textContent, left }) => `${id} ${textContent} ${left}`),
  );

test('what programs write anew without changing it is no change', () => {
  const [one, other] = [deck(), deck()];
  const path = one.getSlidePartPaths()[0]!;
  const text = other.getPartXml(path)!;
  // The first run swaps one proofing mark for two others, and each shape gets white space in front
  // of it. Neither changes what the slide shows.
  other.setPartXml(
    path,
    text.replace(' dirty="0"', ' smtClean="0" err="1"').replaceAll('<p:sp>', '\n  <p:sp>'),
  );
  assert.deepEqual(comparePresentations(one, other), []);
  // A misspelt word in the middle has a run of its own.
  const misspelt =
    '<a:rPr lang="en-US" dirty="0"/><a:t>o</a:t></a:r><a:r><a:rPr lang="en-US" err="1"/><a:t>ne</a:t>';
  // Starts from the first text again, so that the split of "one" into the runs "o" and "ne" is the
  // only difference.
  other.setPartXml(path, text.replace('<a:rPr lang="en-US" dirty="0"/><a:t>one</a:t>', misspelt));
  assert.deepEqual(comparePresentations(one, other), []);
  // The counterpart: with bold instead of the proofing mark the two runs really look different, so
  // runs may only be joined when their look is the same.
  other.setPartXml(path, other.getPartXml(path)!.replace('err="1"', 'b="1"'));
  assert.equal(comparePresentations(one, other).length, 1);
  // What is in an object may be numbered anew when it is copied.
  const [before, after] = [0, 9].map(id => PptxBuilder.fromBuffer(slideFile([group(box(id, 'In', 'in'))])));
  assert.deepEqual(comparePresentations(before!, after!), []);
});

test('numbers and dates that brought themselves up to date are no change', () => {
  // Only the stored text of the slide number field differs. Programs work it out again when they
  // show the slide, so it says nothing about an edit.
  const numbered = (number: string) =>
    PptxBuilder.fromBuffer(
      slideFile([
        box(2, 'A', 'Page ').replace(
          '</a:p>',
          `<a:fld id="{1}" type="slidenum"><a:rPr lang="en-US"/><a:t>${number}</a:t></a:fld></a:p>`,
        ),
      ]),
    );
  assert.deepEqual(comparePresentations(numbered('1'), numbered('2')), []);
});

test('changes of another version are told, and are all there once they were taken over', () => {
  const [original, revised] = [deck(), deck()];
  const first = { slideIndex: 0 } as const;
  // The steps of the batch build on each other. The copy of the third slide is made first, and
  // slide 1 can then be deleted by its old index because the copy lies behind it.
  run(
    revised,
    { type: 'shape.textLines', ...first, shapeId: '2', lines: [{ text: 'ONE' }] },
    {
      type: 'shape.update',
      ...first,
      shapeId: '3',
      updates: { left: 50, fill: { type: 'solid', color: '#FF0000' } },
    },
    { type: 'shape.delete', ...first, shapeId: '4' },
    { type: 'shape.insert', ...first, shapeId: '9', shape: { shapeType: 'TEXT_BOX', textContent: 'new' } },
    { type: 'deck.duplicateSlide', slideIndex: 2 },
    { type: 'deck.deleteSlides', slideIndex: 0, deletedSlideIndexes: [1] },
  );
  const changes = comparePresentations(original, revised);
  const told = changes.map(({ kind, slideIndex, ...rest }) => {
    const { aspects = [], text = '' } = rest as { aspects?: readonly string[]; text?: string };
    return `${kind} ${slideIndex} ${text} ${aspects.join('+')}`.trim();
  });
  // Moving and filling shape 3 gives one change with two aspects. A deleted slide is told by its
  // index in the original, an inserted one by its index in the revised deck: once slide 1 is gone,
  // the copy is at 2.
  assert.deepEqual(told, [
    'shapeChanged 0 ONE text',
    'shapeChanged 0 two position+formatting',
    'shapeInserted 0 new',
    'shapeDeleted 0 three',
    'slideDeleted 1',
    'slideInserted 2',
  ]);
  const sourcePackage = Buffer.from(writePackage(revised.parts)).toString('base64');
  const revisions = changes.map(change => ({
    id: change.id,
    ...('place' in change && { place: change.place }),
  }));
  run(original, { type: 'deck.acceptRevisions', slideIndex: 0, sourcePackage, revisions });
  assert.deepEqual(comparePresentations(original, revised), []);
  // An empty comparison would also pass if the comparison overlooked something, so ids, texts and
  // positions are compared as well.
  assert.deepEqual(seen(original), seen(revised));
});

test('other words in a diagram are told as such, and are the same once they were taken over', () => {
  const original = deck();
  const at = { slideIndex: 0, shapeId: '7' } as const;
  run(original, {
    ...{ type: 'smartart.insert', slideIndex: 0, frameId: '7', layoutId: 'urn:kestro:diagrams:blocks' },
    box: { left: 0, top: 0, width: 600, height: 400 },
    items: [{ text: 'Palm', level: 0 }],
  });
  // A copy by way of the written package, so that both decks hold the same diagram and only the
  // edited word differs.
  const revised = PptxBuilder.fromBuffer(writePackage(original.parts));
  // The id of the item is made when the diagram is inserted, so it has to be read from the deck
  // before the edit can name it.
  const { items } = parsePptx(revised.parts).slides[0]!.shapes.find(({ diagram }) => diagram)!.diagram!;
  run(revised, { type: 'smartart.edit', ...at, edit: { do: 'text', item: items![0]!.id, text: 'Thumb' } });
  const changes = comparePresentations(original, revised);
  assert.deepEqual(
    changes.map(change => 'aspects' in change && change.aspects),
    [['text']],
  );
  accept(original, revised, changes);
  assert.deepEqual(comparePresentations(original, revised), []);
});

test('a connector that is taken over stays at a shape in a group', () => {
  // Only the width of the line differs, so the connector alone is taken over. Its a:stCxn names
  // shape 6, which lies inside the group and not beside the connector.
  const connector = (width: number) =>
    `<p:cxnSp><p:nvCxnSpPr><p:cNvPr id="7" name="C"/><p:cNvCxnSpPr><a:stCxn id="6" idx="0"/></p:cNvCxnSpPr><p:nvPr/></p:nvCxnSpPr><p:spPr><a:ln w="${width}"/></p:spPr></p:cxnSp>`;
  const [original, revised] = [1, 2].map(width =>
    PptxBuilder.fromBuffer(slideFile([group(box(6, 'In', 'in')) + connector(width)])),
  );
  accept(original!, revised!, comparePresentations(original!, revised!));
  assert.deepEqual(comparePresentations(original!, revised!), []);
});

test('a picture that left its placeholder empty is told as deleted', () => {
  const holder = '<p:nvPr><p:ph type="pic" idx="13"/></p:nvPr>';
  const picture = `<p:pic><p:nvPicPr><p:cNvPr id="2" name="Picture"/><p:cNvPicPr/>${holder}</p:nvPicPr><p:blipFill/><p:spPr/></p:pic>`;
  const empty = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Slot"/><p:cNvSpPr/>${holder}</p:nvSpPr><p:spPr/></p:sp>`;
  const [original, revised] = [picture, empty].map(each => PptxBuilder.fromBuffer(slideFile([each])));
  const changes = comparePresentations(original!, revised!);
  // Both objects have id 2 and the same placeholder, but one is a p:pic and the other a p:sp, so
  // this is a deletion and an insertion instead of a change. Sorting keeps the test independent of
  // which is told first.
  assert.deepEqual(changes.map(({ kind }) => kind).sort(), ['shapeDeleted', 'shapeInserted']);
  accept(original!, revised!, changes);
  assert.deepEqual(comparePresentations(original!, revised!), []);
});

test('shapes that another program wrote and numbered anew are known by what they are', () => {
  const made = (id: number) =>
    `<a:extLst xmlns:a16="http://schemas.microsoft.com/office/drawing/2014/main"><a:ext uri="{FF2B5EF4-FFF2-40B4-BE49-F238E27FC236}"><a16:creationId id="{${id}}"/></a:ext></a:extLst>`;
  const shape = (id: number, name: string, text: string, x: number, { mark = '', holder = '' } = {}) =>
    box(id, name, text)
      .replace(/(<p:cNvPr [^>]*)\/>/, `$1>${mark}</p:cNvPr>`)
      .replace('<p:nvPr/>', `<p:nvPr>${holder}</p:nvPr>`)
      .replace('x="0"', `x="${x}"`);
  const title = '<p:ph type="ctrTitle"/>';
  const ours = [
    shape(2, 'Title 1', 'Plan', 0, { mark: made(1), holder: title }),
    shape(5, 'Box 4', 'old', 2e6, { mark: made(2) }),
    shape(9, 'Box 8', 'moves', 4e6, { mark: made(3) }),
    shape(11, 'Box 10', 'goes', 6e6, { mark: made(4) }),
    // Not all programs mark what they make.
    shape(12, 'Box 11', 'stays', 7e6),
  ];
  // The ids mislead on purpose: 9 here is the original's 5, at almost the same place with other
  // words, and 5 here is the original's 9, with the same words further along. The title is known
  // by its placeholder although ctrTitle became title. Shifts of 100 to 200 EMU aren't told as
  // moves, and neither are b="0" and noStrike, which only spell out the default look.
  const theirs = [
    shape(1, 'PlaceHolder 1', 'New plan', 120, { holder: '<p:ph type="title"/>' }),
    shape(9, '', 'new', 2e6 - 200),
    shape(5, '', 'moves', 5e6),
    shape(13, '', 'stays', 7e6 + 100),
  ].map(each => each.replace(' dirty="0"', ' b="0" strike="noStrike"'));
  const [original, revised] = [ours, theirs].map(shapes =>
    PptxBuilder.fromBuffer(slideFile([shapes.join('')])),
  );
  // The revised deck has no creation marks, so an original without them must lead to the same
  // changes.
  const unmarked = ours.map(each => each.replace(/<a:extLst.*?<\/a:extLst>/, ''));
  const changes = comparePresentations(original!, revised!);
  for (const found of [
    changes,
    comparePresentations(PptxBuilder.fromBuffer(slideFile([unmarked.join('')])), revised!),
  ]) {
    // Cuts the slide's id out of the name, so that shape~:256:2 becomes shape~:2. The number left
    // is the shape's id in the original, not the new one.
    const told = found.map(
      ({ id, ...rest }) =>
        `${id.slice(0, 6)}${id.slice(id.lastIndexOf(':'))} ${'aspects' in rest ? rest.aspects : ''}`,
    );
    assert.deepEqual(told, ['shape~:2 text', 'shape~:5 text', 'shape~:9 position', 'shape-:11 ']);
  }
  const sourcePackage = Buffer.from(writePackage(revised!.parts)).toString('base64');
  const revisions = changes.map(({ id }) => ({ id }));
  run(original!, { type: 'deck.acceptRevisions', slideIndex: 0, sourcePackage, revisions });
  // The shape "goes" has no counterpart and is removed, and the others keep their order.
  assert.deepEqual(
    parsePptx(original!.parts).slides[0]!.shapes.map(each => each.textContent),
    ['New plan', 'new', 'moves', 'stays'],
  );
  // Other words keep the look that they had here.
  assert.equal(original!.getPartXml(original!.getSlidePartPaths()[0]!)!.match(/noStrike/g)?.length, 1);
});

test('what differs beside the shapes of a slide is told, each by its name', () => {
  const at = { slideIndex: 1 } as const;
  const transition = { effect: { kind: 'fade', options: {} } };
  const fades = {
    presetClass: 'entr',
    presetId: 10,
    presetSubtype: 0,
    start: 'onClick',
    durationMs: 500,
  } as const;
  // Each operation touches one thing beside the shapes and must give exactly one change. That
  // holds for the order too, although swapping two slides moves both.
  const cases: readonly (readonly [string, DeckOperation])[] = [
    ['order', { type: 'deck.reorderSlides', slideIndex: 0, order: [0, 2, 1] }],
    ['hidden', { type: 'slide.hidden', ...at, hidden: true }],
    ['background', { type: 'slide.background', ...at, fill: { type: 'solid', color: '#FF0000' } }],
    ['notes', { type: 'slide.notes', ...at, text: 'Say this' }],
    ['comments', { type: 'comment.add', ...at, text: 'Why?', author: { name: 'Ann' } }],
    ['transition', { type: 'slide.transition', ...at, ...transition }],
    ['animation', { type: 'animation.add', ...at, shapeId: '2', ...fades }],
  ];
  for (const [aspect, operation] of cases) {
    const revised = deck();
    run(revised, operation);
    // The original is built anew for each case, since accepting changes it and the next case must
    // not start from the result.
    const original = deck();
    const changes = comparePresentations(original, revised);
    const told = changes.map(change => `${change.kind} ${'aspect' in change && change.aspect}`);
    assert.deepEqual(told, [`slideChanged ${aspect}`], aspect);
    // Only a change of notes carries the texts of both sides; for the other aspects there must be
    // no notes at all.
    const said = aspect === 'notes' ? { here: '', there: 'Say this' } : undefined;
    assert.deepEqual('notes' in changes[0]! ? changes[0].notes : undefined, said);
    accept(original, revised, changes);
    assert.deepEqual(comparePresentations(original, revised), [], aspect);
    // And back to what it was.
    accept(original, deck(), comparePresentations(original, deck()));
    assert.deepEqual(comparePresentations(original, deck()), [], `${aspect} taken back`);
  }
  const themed = deck();
  run(themed, {
    type: 'deck.applyTheme',
    slideIndex: 0,
    colors: { accent1: '#112233' },
    slideIndices: [0, 1, 2],
  });
  const changes = comparePresentations(deck(), themed);
  // The theme is one edit, but each slide that shows it is told by itself, so that slides can be
  // taken over one at a time.
  assert.deepEqual(
    changes.map(change => 'aspect' in change && change.aspect),
    ['design', 'design', 'design'],
  );
  const original = deck();
  accept(original, themed, changes.slice(0, 1));
  assert.equal(comparePresentations(original, themed).length, 2);
  // The changes are computed again because the first slide already has the new design and only two
  // are left.
  accept(original, themed, comparePresentations(original, themed));
  assert.deepEqual(comparePresentations(original, themed), []);
  // Taking the design over in two steps must not leave a second master behind.
  assert.equal(original.getSlideMasterCatalog().length, 1);
});

test('new slides find their places also where the order of the others differs', () => {
  const [original, revised] = [deck(), deck()];
  const add = (insertIndex: number): DeckOperation => ({
    ...{ type: 'deck.insertSlide', slideIndex: 0, insertIndex, layoutIndex: 0 },
  });
  // The new slides stand next to one another and at the very start, among slides that have moved,
  // so a place given by a plain index in the original wouldn't do.
  run(revised, { type: 'deck.reorderSlides', slideIndex: 0, order: [2, 0, 1] }, add(2), add(3), add(0));
  accept(original, revised, comparePresentations(original, revised));
  assert.deepEqual(comparePresentations(original, revised), []);
  const order = (builder: PptxBuilder) => builder.getSlides().map(({ id }) => id);
  // Equal ids in equal order also show that the slides taken over keep the ids that they had in
  // the revised deck.
  assert.deepEqual(order(original), order(revised));
});

test('comments of two versions are joined, with the answers of both', () => {
  const [original, revised] = [deck(), deck()];
  const at = { slideIndex: 0, author: { name: 'Ann' } } as const;
  const id = (number: number) => `{0000000${number}-0000-4000-8000-000000000000}`;
  // Both decks get this comment with the same id, which makes it one comment with two sets of
  // answers instead of two comments.
  const asked = { type: 'comment.add', ...at, id: id(1), text: 'Why?', shapeId: '2' } as const;
  const answer = (number: number, created: string, text: string): DeckOperation => ({
    ...{ type: 'comment.answer', ...at, commentId: id(1), id: id(number), created, text },
  });
  run(original, asked, answer(2, '2026-01-02T00:00:00.000', 'Because'));
  run(
    revised,
    asked,
    answer(3, '2026-01-01T00:00:00.000', 'Yes, why?'),
    { type: 'comment.resolve', ...at, commentId: id(1), resolved: true },
    { type: 'comment.add', ...at, id: id(4), text: 'Gone', shapeId: '3' },
  );
  // Shape 3 now exists only in the revised deck, where the comment "Gone" is attached to it.
  run(original, { type: 'shape.delete', slideIndex: 0, shapeId: '3' });
  const changes = comparePresentations(original, revised);
  // Taking over the other changes as well would bring shape 3 back, and the comment would find its
  // shape again.
  accept(
    original,
    revised,
    changes.filter(change => change.id.endsWith(':comments')),
  );
  const comments = parsePptx(original.parts).slides[0]!.comments!;
  // The answers are ordered by the time they were made, so the revised deck's answer of the first
  // day comes before the original's of the second. The comment whose shape is missing is kept,
  // without a shape.
  assert.deepEqual(
    comments.map(({ text, resolved, shapeId, replies }) => [
      text,
      resolved,
      shapeId,
      ...replies.map(each => each.text),
    ]),
    [
      ['Why?', true, 2, 'Yes, why?', 'Because'],
      ['Gone', false, undefined],
    ],
  );
});

test('only whole names of changes are read', () => {
  // The number of pieces has to suit the kind: a slide's change needs a known aspect, an inserted
  // or deleted slide takes nothing after its id, and a shape needs its own id. Ids stay text, so
  // 07 keeps its zero, and a leading space makes the whole name unreadable.
  const cases: readonly [string, unknown][] = [
    ['slide+:256', { kind: 'slideInserted', sldId: '256' }],
    ['shape~:256:07', { kind: 'shapeChanged', sldId: '256', shapeId: '07' }],
    ['slide~:256', undefined],
    ['slide~:256:notes', { kind: 'slideChanged', sldId: '256', aspect: 'notes' }],
    ['slide~:256:name', undefined],
    ['slide-:256:3', undefined],
    ['shape-:256', undefined],
    [' slide+:256', undefined],
  ];
  for (const [id, expected] of cases) assert.deepEqual(parseRevisionId(id), expected, id);
});
