/*
 * Runs animation operations on small decks built in memory and checks what the parser reads back,
 * in places also the XML of the slide. `edited` does this for a new slide with shapes 2 and 3, so
 * its calls share no state and a test can compare two of them. Tests that need several batches,
 * two slides or timing written by hand keep a builder of their own. Within a batch, places count
 * as the operations before have left them, which makes the order of operations part of each
 * expectation.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { readMotionPath } from '#pptx/animations/paths/motion-path.ts';
import { addLink, linksOf } from '#pptx/building/package-links.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { getPartXml, setPartXml } from '#pptx/stored/package/part-map.ts';
import '#test-support/documents/chart-workbooks.ts';
import { slideFile } from '#test-support/office-file.ts';
import type { Afterwards } from './afterwards.ts';
import type { TextBuild } from './build-text.ts';

/**
 * Both shapes have the same place and size and no text. Tests about paragraphs therefore set the
 * lines first.
 */
const shape = (id: number) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="S${id}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="9" cy="9"/></a:xfrm></p:spPr></p:sp>`;
const at = { slideIndex: 0 };

/**
 * The deck is parsed anew after the batch, so what the tests see has gone through the stored parts
 * and isn't left over from the edit. A slide without effects has no `animations`, which becomes an
 * empty list here.
 */
function edited(...operations: readonly DeckOperation[]) {
  const builder = PptxBuilder.fromBuffer(slideFile([shape(2) + shape(3)]));
  runBatch(builder, operations);
  const { slides, dimensions } = parsePptx(builder.parts);
  const [slide] = slides;
  const text = getPartXml(builder.parts, '/ppt/slides/slide1.xml')!;
  return { text, slide: slide!, size: dimensions, effects: slide!.animations ?? [] };
}

/**
 * `more` is spread last, so it can replace the start and the duration as well as add fields.
 */
const add = (
  shapeId: string,
  presetClass: 'entr' | 'exit' | 'emph' | 'path',
  presetId: number,
  more: object = {},
): DeckOperation => ({
  type: 'animation.add',
  ...at,
  shapeId,
  presetClass,
  presetId,

  start: 'onClick',
  durationMs: 500,
  ...more,
});

test('effects are added, timed, moved and removed, and read as they were set', () => {
  // The four effects get places 0 to 3. The change hits the exit at 2, the move brings the
  // emphasis from 3 to the front, and by then place 1 is the first fade of shape 2, which is
  // removed. The emphasis, the entrance of shape 3 and the exit remain.
  const { text, effects } = edited(
    add('2', 'entr', 10),
    add('3', 'entr', 2, { presetSubtype: 8, start: 'afterPrevious', delayMs: 250 }),
    add('2', 'exit', 22, { presetSubtype: 4 }),
    add('3', 'emph', 8, { start: 'withPrevious' }),
    { type: 'animation.change', ...at, places: [2], durationMs: 2000, presetSubtype: 1 },
    { type: 'animation.move', ...at, from: 3, to: 0 },
    { type: 'animation.remove', ...at, places: [1] },
  );
  assert.deepEqual(
    effects.map(each => [each.shapeId, each.presetClass, each.presetId, each.presetSubtype, each.start]),
    [
      [3, 'emph', 8, 0, 'withPrevious'],
      [3, 'entr', 2, 8, 'afterPrevious'],
      [2, 'exit', 22, 1, 'onClick'],
    ],
  );
  assert.deepEqual(
    effects.map(each => [each.delayMs, each.durationMs]),
    [
      [0, 500],
      [250, 500],
      [0, 2000],
    ],
  );
  // The change of the side from 4 to 1 has to reach the filter too, not just the number of the
  // subtype.
  assert.match(text, /filter="wipe\(up\)"/);
  // One millisecond before the 2000 of the exit are over. The changed duration has to move this
  // inner delay along.
  assert.match(text, /<p:cond delay="1999"\/>/);
  // Ids of time nodes run from 1 without a gap in the order of the text, even after effects were
  // moved and removed.
  const ids = [...text.matchAll(/<p:cTn id="(\d+)"/g)].map(found => Number(found[1]));
  assert.deepEqual(
    ids,
    ids.map((_, index) => index + 1),
  );
  // The first effect plays by itself, from when its sequence begins.
  assert.match(text, /<p:cond evt="onBegin" delay="0"><p:tn val="2"\/>/);
  // The entries stay in the order in which the effects were added, not in which they play, and
  // numbers aren't handed out anew: the exit of shape 2 keeps group 1 although group 0 left with
  // the fade.
  assert.deepEqual(text.match(/<p:bldP [^>]*>/g), [
    '<p:bldP spid="3" grpId="0" animBg="1"/>',
    '<p:bldP spid="2" grpId="1" animBg="1"/>',
    '<p:bldP spid="3" grpId="1" animBg="1"/>',
  ]);
});

test('a motion path is led another way, and a way of one’s own is taken', () => {
  // The center is in hundred thousandths of the slide: 5000 is 0.05, halfway along a path from 0
  // to 0.1.
  const bent = {
    path: 'M 0 0 L 0.1 0.1 ',
    pointTypes: 'AA',
    rotation: 5400000,
    rotationCenter: { x: 5000, y: 5000 },
  };
  const own = add('3', 'path', 0, { path: 'M 0 0 L 0.3 0.1 L 0 0.2 ' });
  const { effects } = edited(add('2', 'path', 42), own, { type: 'animation.path', ...at, place: 0, ...bent });
  const { path, rotation, rotationCenter } = bent;
  // Only the fields named here are compared. The second effect is listed to show that a change at
  // place 0 leaves its path alone.
  assert.partialDeepStrictEqual(effects, [
    { path, pathTurn: { rotation, rotationCenter } },
    { path: 'M 0 0 L 0.3 0.1 L 0 0.2 ' },
  ]);
});

test('a locked path stays where it is on the slide, whatever moves its shape', () => {
  const lock: DeckOperation = { type: 'animation.change', ...at, places: [0], pathLocked: true };
  const add42 = add('2', 'path', 42);
  /** Where the path begins, in shares of the slide. */
  const startOf = (...operations: readonly DeckOperation[]) => {
    const { slide, size, effects } = edited(add42, ...operations);
    // A motion path is stored relative to the middle of its shape. Its place on the slide is that
    // middle as a share of the slide's size, plus the start of the path.
    const { left, top, width, height } = slide.shapes.find(({ id }) => id === 2)!;
    const { start } = readMotionPath(effects[0]!.path!)!;
    const [x, y] = [(left + width / 2) / size.width + start.x, (top + height / 2) / size.height + start.y];
    // Rounding to four digits hides the small errors of the conversion. `|| 0` turns -0 into 0,
    // which the strict comparison would otherwise take for different values.
    return [x, y].map(share => (Math.round(share * 1e4) || 0) / 1e4);
  };
  const before = startOf();
  // Both halves of the sum are put to the test: the first operation moves the middle of the shape,
  // the second changes the size that the shares refer to.
  const moves: readonly DeckOperation[] = [
    { type: 'shape.update', ...at, shapeId: '2', updates: { left: 300, width: 50 } },
    { type: 'presentation.slideSize', ...at, width: 600, height: 600 },
  ];
  assert.deepEqual(startOf(lock, ...moves), before);
  // The same moves without the lock do shift the path; otherwise the line above would prove
  // nothing.
  assert.notDeepEqual(startOf(...moves), before);
});

test('an effect is repeated and goes back, and what comes after it waits for that', () => {
  const change = (more: object): DeckOperation => ({ type: 'animation.change', ...at, places: [0], ...more });
  const after = add('3', 'entr', 10, { start: 'afterPrevious' });
  const repeated = edited(add('2', 'emph', 8), after, change({ repeat: 3, autoReverse: true }));
  assert.partialDeepStrictEqual(repeated.effects[0], { repeat: 3, autoReverse: true, durationMs: 500 });
  // One round is 500 ms there and 500 ms back, and three of them make 3000, which is when the
  // following effect may start.
  assert.match(repeated.text, /<p:cond delay="3000"\/>/);
  const endless = edited(add('2', 'emph', 8), change({ repeat: 'click' }));
  assert.equal(endless.effects[0]?.repeat, 'click');
  const once = edited(add('2', 'emph', 8), change({ repeat: 'click' }), change({ repeat: 1 }));
  // One round is the same as no repetition: the text is equal to that of an effect that was never
  // repeated, with no attribute left behind.
  assert.equal(once.text, edited(add('2', 'emph', 8)).text);
});

test('an emphasis turns and grows as far as it is told to', () => {
  const change = (more: object): DeckOperation => ({ type: 'animation.change', ...at, places: [0], ...more });
  assert.equal(edited(add('2', 'emph', 8), change({ turn: -180 })).effects[0]?.turn, -180);
  assert.deepEqual(edited(add('2', 'emph', 6), change({ scale: [0.5, 1] })).effects[0]?.scale, [0.5, 1]);
  // Preset 6 takes a scale but no turn, so the operation passes the checks of its fields and fails
  // only at the effect itself.
  assert.throws(() => edited(add('2', 'emph', 6), change({ turn: 90 })), /no amount/);
});

test('an effect starts and ends smoothly, and one end gives way to the other', () => {
  const change = (more: object): DeckOperation => ({ type: 'animation.change', ...at, places: [0], ...more });
  const smoothness = (...operations: readonly DeckOperation[]) => {
    const [effect] = edited(add('2', 'path', 42), ...operations).effects;
    return [effect?.smoothStart, effect?.smoothEnd];
  };
  // The path effect begins with 0.5 at both ends, so the whole duration is already taken up by
  // them.
  assert.deepEqual(smoothness(), [0.5, 0.5]);
  // A share of 0 is read back as absent, not as 0.
  assert.deepEqual(smoothness(change({ smoothStart: 0 })), [undefined, 0.5]);
  // The two shares can't be more than 1 together. An end of 0.75 leaves 0.25, and the start gives
  // way from 0.5 to that.
  assert.deepEqual(smoothness(change({ smoothEnd: 0.75 })), [0.25, 0.75]);
  // Where one change names both ends, neither gives way: 0.6 and 0.6 make 1.2, which is refused.
  assert.throws(() => smoothness(change({ smoothStart: 0.6, smoothEnd: 0.6 })), /longer than it takes/);
  // The first is refused by the effect, as one that was added without a duration can't get one.
  // The other two fail at the checks of the fields; 1e999 is infinite as a number.
  const refused: readonly (readonly [readonly DeckOperation[], RegExp])[] = [
    [[add('2', 'entr', 1, { durationMs: 0 }), change({ durationMs: 900 })], /has no duration/],
    [[add('2', 'entr', 10), change({ places: [0, 0] })], /each effect once/],
    [[add('2', 'path', 42, { path: 'M 0 0 L 1e999 0' })], /must be a motion path/],
  ];
  for (const [operations, reason] of refused) assert.throws(() => edited(...operations), reason);
});

test('a slide whose effects lie elsewhere than in steps of clicks tells that they can’t be changed', () => {
  // The effect lies right in the main sequence, without the nested `p:par` elements that stand for
  // a click and for what plays after one another.
  const flat = (effect: string) =>
    `<p:timing><p:tnLst><p:par><p:cTn id="1" nodeType="tmRoot"><p:childTnLst><p:seq><p:cTn id="2" nodeType="mainSeq"><p:childTnLst>${effect}</p:childTnLst></p:cTn></p:seq></p:childTnLst></p:cTn></p:par></p:tnLst></p:timing>`;
  const effect =
    '<p:par><p:cTn id="3" presetID="1" presetClass="entr" nodeType="clickEffect"><p:childTnLst><p:set><p:cBhvr><p:cTn id="4"/><p:tgtEl><p:spTgt spid="2"/></p:tgtEl></p:cBhvr></p:set></p:childTnLst></p:cTn></p:par>';
  const builder = PptxBuilder.fromBuffer(slideFile([shape(2)]));
  const path = '/ppt/slides/slide1.xml';
  const text = getPartXml(builder.parts, path)!;
  setPartXml(builder.parts, path, text.replace('</p:sld>', `${flat(effect)}</p:sld>`));
  const [slide] = parsePptx(builder.parts).slides;
  // Reading still finds the effect, so it can be played; only the edit below is refused.
  assert.deepEqual([slide?.animations?.length, slide?.animationsFixed], [1, true]);
  assert.throws(() => runBatch(builder, [add('2', 'entr', 10)]), /can be played, but not changed/);
});

test('a slide without effects has no timing', () => {
  const { text } = edited(add('2', 'path', 42), { type: 'animation.remove', ...at, places: [0] });
  // With its last effect the whole timing element goes, rather than staying behind empty.
  assert.doesNotMatch(text, /p:timing/);
  assert.throws(() => edited({ type: 'animation.remove', ...at, places: [0] }), /no effect 0/);
});

test('effects on paragraphs go with them', () => {
  const lines = (...texts: readonly string[]): DeckOperation => ({
    type: 'shape.textLines',
    ...at,
    shapeId: '2',
    lines: texts.map(text => ({ text })),
  });
  const builder = PptxBuilder.fromBuffer(slideFile([shape(2)]));
  runBatch(builder, [lines('a', 'b'), add('2', 'entr', 10), add('2', 'entr', 10)]);
  const path = '/ppt/slides/slide1.xml';
  // Counts up with each effect that the replacement finds. `st` is written before `end` raises it,
  // so the effects get the ranges 0 to 0 and 1 to 1.
  let paragraph = 0;
  // The text comes paragraph by paragraph.
  const text = getPartXml(builder.parts, path)!.replace(
    /<p:par><p:cTn id="\d+" presetID.*?<\/p:par>/g,
    effect => {
      const range = `<p:spTgt spid="2"><p:txEl><p:pRg st="${paragraph}" end="${paragraph++}"/></p:txEl></p:spTgt>`;
      // The two effects were added separately and have groups of their own. Group 0 for both makes
      // them the parts of one text.
      return effect.replaceAll('<p:spTgt spid="2"/>', range).replace(/grpId="\d"/, 'grpId="0"');
    },
  );
  setPartXml(builder.parts, path, text);
  // Parses anew at each call, as the batches below build on one another in the same builder.
  const paragraphs = () => parsePptx(builder.parts).slides[0]!.animations?.map(each => each.paragraphs);
  assert.deepEqual(paragraphs(), [
    [0, 0],
    [1, 1],
  ]);
  // A third paragraph comes as the two before it; one that says nothing any longer doesn't.
  runBatch(builder, [lines('a', 'b', 'c')]);
  assert.deepEqual(paragraphs(), [
    [0, 0],
    [1, 1],
    [2, 2],
  ]);
  // The effect of the emptied paragraph 1 goes, while the one on paragraph 2 keeps its number,
  // since the empty paragraph still counts.
  runBatch(builder, [lines('a', '', 'c')]);
  assert.deepEqual(paragraphs(), [
    [0, 0],
    [2, 2],
  ]);
  runBatch(builder, [lines('only')]);
  assert.deepEqual(paragraphs(), [[0, 0]]);
});

test('a text comes paragraph by paragraph, lower levels with the one above, or all at once again', () => {
  // Paragraph 2 is empty and gets no effect in any of the cases. `level` counts from 0 here, while
  // `by` counts from 1.
  const texts = [{ text: 'a' }, { text: 'below', level: 1 }, { text: '' }, { text: 'b' }];
  const lines: DeckOperation = { type: 'shape.textLines', ...at, shapeId: '2', lines: texts };
  const effects = [add('3', 'exit', 10), add('2', 'entr', 10, { start: 'afterPrevious' })];
  const told = (...builds: readonly TextBuild[]) => {
    const operations = builds.map(build => ({ type: 'animation.text', ...at, place: 1, ...build }) as const);
    const { text, effects: read } = edited(lines, ...effects, ...operations);
    // The effect of shape 3 at place 0 is cut off. It is there so that `afterPrevious` has
    // something before it to follow.
    const parts = read.slice(1).map(({ paragraphs, start }) => `${paragraphs?.[0] ?? 'shape'} ${start}`);
    return [/<p:bldP spid="2" grpId="0"([^>]*)\/>/.exec(text)?.[1], ...parts];
  };
  // The first part takes over the start of the effect that was split, and the next one on a level
  // that counts waits for a click. With `by: 1` paragraph 1 is deeper and joins the one before it;
  // with `by: 2` it gets its own click. Reversed, the lower paragraph comes before the one above
  // it, so it takes the click and paragraph 0 joins it.
  const cases: readonly (readonly [TextBuild, ...string[]])[] = [
    [{ by: 1 }, ' build="p"', '0 afterPrevious', '1 withPrevious', '3 onClick'],
    [{ by: 2 }, ' build="p" bldLvl="2"', '0 afterPrevious', '1 onClick', '3 onClick'],
    [{ by: 1, reversed: true }, ' build="p" rev="1"', '3 afterPrevious', '1 onClick', '0 withPrevious'],
    [{ by: 'together' }, ' build="allAtOnce"', '0 afterPrevious', '1 withPrevious', '3 withPrevious'],
    [
      { by: 1, withShape: true },
      ' animBg="1" build="p"',
      'shape afterPrevious',
      '0 withPrevious',
      '1 withPrevious',
      '3 onClick',
    ],
  ];
  for (const [build, ...expected] of cases) {
    assert.deepEqual(told(build), expected);
    // Back as a whole, one effect is left, with the start it had before the split. The first entry
    // holds the attributes of the build and is skipped.
    assert.deepEqual(told(build, { by: 'whole' }).slice(1), ['shape afterPrevious']);
  }
});

test('paragraphs keep how they come while others are put in, taken out or moved', () => {
  const text = (...given: readonly string[]): DeckOperation => ({
    type: 'shape.textLines',
    ...{ ...at, shapeId: '2' },
    // Small letters stand below the capital ones.
    lines: given.map(each => ({ text: each, level: each === each.toLowerCase() ? 1 : 0 })),
  });
  // Tells each effect as the text of its paragraph, with `+` where it doesn't wait for a click and
  // `!` where it lasts 900 ms. That mark shows whether an effect went along with its paragraph or
  // was made anew. Reversed, the last paragraph comes first and so stands at place 0.
  const started = (build: TextBuild, ...now: readonly string[]) =>
    edited(
      text('A', 'b', 'c', 'D'),
      add('2', 'entr', 10),
      { type: 'animation.text', ...at, place: 0, ...build },
      // The last one is told from the others.
      { type: 'animation.change', ...at, places: [build.reversed ? 0 : 3], durationMs: 900 },
      text(...now),
    ).effects.map(
      each =>
        `${now[each.paragraphs![0]]}${each.start === 'onClick' ? '' : '+'}${each.durationMs === 900 ? '!' : ''}`,
    );
  // A new small line joins the one before it, a new capital one gets a click. `D` keeps its mark
  // when it moves to the front, and `Else`, which takes its place, inherits it. In `b A c D` the
  // `b` has nothing above it to come with, so it waits for a click.
  const cases = [
    ['A b new c D', 'A b+ new+ c+ D!'],
    ['A b New c D', 'A b+ New c+ D!'],
    ['New A b c D', 'New A b+ c+ D!'],
    ['A c D', 'A c+ D!'],
    ['D A b c', 'D! A b+ c+'],
    ['b A c D', 'b A c+ D!'],
    ['A b c Else', 'A b+ c+ Else!'],
  ] as const;
  for (const [now, expected] of cases)
    assert.equal(started({ by: 1 }, ...now.split(' ')).join(' '), expected);
  const reversed = started({ by: 1, reversed: true }, 'A', 'b', 'new', 'c', 'D');
  // `c` is the first of its group in this order and has the click; the new line between `c` and
  // `b` joins in without one.
  assert.equal(reversed.join(' '), 'D! c new+ b+ A+');
});

test('a paragraph that changes its level comes as those on that level do', () => {
  // Each digit is the level of one paragraph. The text is just the index, so it stays the same and
  // nothing but the level differs between the two calls.
  const text = (levels: string): DeckOperation => ({
    type: 'shape.textLines',
    ...{ ...at, shapeId: '2' },
    lines: Array.from(levels, (level, index) => ({ text: `${index}`, level: Number(level) })),
  });
  // With `by: 1` only level 0 has clicks: paragraph 2 gains one when it rises to 0, and paragraph
  // 3 loses its own when it sinks to 1. Going from 1 to 2 changes nothing there. With `by: 2`
  // levels 0 and 1 have clicks, so the same step takes one away.
  const cases = [
    [1, '0110', '0100', '0 1+ 2 3'],
    [1, '0110', '0111', '0 1+ 2+ 3+'],
    [1, '0110', '0210', '0 1+ 2+ 3'],
    [2, '0110', '0120', '0 1 2+ 3'],
  ] as const;
  for (const [by, was, now, expected] of cases) {
    const build = { type: 'animation.text', ...at, place: 0, by } as const;
    const { effects } = edited(text(was), add('2', 'entr', 10), build, text(now));
    const starts = effects.map(each => `${each.paragraphs![0]}${each.start === 'onClick' ? '' : '+'}`);
    assert.equal(starts.join(' '), expected);
  }
});

test('what comes part by part moves as one, past others that do', () => {
  const texts = [{ text: 'a' }, { text: 'b' }];
  const lines: DeckOperation = { type: 'shape.textLines', ...at, shapeId: '2', lines: texts };
  const build: DeckOperation = { type: 'animation.text', ...at, place: 0, by: 1 };
  const move = (from: number, to: number, alone = false): DeckOperation => ({
    type: 'animation.move',
    ...{ ...at, from, to, alone },
  });
  const order = (...moves: readonly DeckOperation[]) =>
    edited(lines, add('2', 'entr', 10), add('3', 'entr', 10), build, ...moves).effects.map(
      each => each.paragraphs?.[0] ?? 'other',
    );
  assert.deepEqual(order(), [0, 1, 'other']);
  // Place 1 is the second paragraph, but both go. `to` counts without the effects that move, so 1
  // is the place after the only other one.
  assert.deepEqual(order(move(1, 1)), ['other', 0, 1]);
  // Seen from the other side: an effect that is put before a text in parts passes all of them.
  assert.deepEqual(order(move(2, 0)), ['other', 0, 1]);
  assert.deepEqual(order(move(1, 0, true)), [1, 0, 'other']);
  // With `alone` a paragraph leaves its group, and another effect may come to stand between the
  // parts.
  assert.deepEqual(order(move(0, 2, true)), [1, 'other', 0]);
});

test('what becomes of a shape after its effect is set, and copies go with the end of their own', () => {
  const change = (more: object): DeckOperation => ({ type: 'animation.change', ...at, places: [0], ...more });
  const cases: readonly Afterwards[] = ['hide', 'hideOnNextClick', { color: 'theme:accent2' }];
  for (const afterwards of cases) {
    const { effects } = edited(add('2', 'entr', 10), change({ afterwards }));
    // A color is looked for in the JSON because it is read back as more than the name that was
    // given.
    assert.equal(JSON.stringify(effects[0]?.afterwards)?.includes('accent2'), typeof afterwards === 'object');
    if (typeof afterwards === 'string') assert.equal(effects[0]?.afterwards, afterwards);
  }
  const clone: DeckOperation = { type: 'shape.clone', ...at, shapeId: '7', sourceShapeId: '2' };
  const { text } = edited(add('2', 'entr', 10), change({ afterwards: 'hide' }), clone);
  const ends = [...text.matchAll(/<p:cTn id="(\d+)" presetID.*?<p:tn val="(\d+)"/g)];
  assert.equal(ends.length, 2);
  // Each effect has to wait for its own end. If the copy kept the id of the original, it would be
  // hidden when the original is over.
  for (const [, own, named] of ends) assert.equal(named, own);
  const none = edited(add('2', 'entr', 10), change({ afterwards: 'hide' }), change({ afterwards: 'stay' }));
  assert.equal(none.text, edited(add('2', 'entr', 10)).text);
});

test('a text comes letter by letter, and what follows waits for the last one', () => {
  const lines: DeckOperation = { type: 'shape.textLines', ...at, shapeId: '2', lines: [{ text: 'ab cd' }] };
  const after = add('3', 'entr', 10, { start: 'afterPrevious' });
  const pieces = { by: 'letter', share: 0.5 } as const;
  const change: DeckOperation = { type: 'animation.change', ...at, places: [0], pieces };
  const { text, effects } = edited(lines, add('2', 'entr', 10), after, change);
  assert.deepEqual(effects[0]?.pieces, { by: 'letter', everyMs: 250 });
  // The space doesn't count, so there are four letters. The last one starts after 3 × 250 ms and
  // takes 500, which makes 1250.
  assert.match(text, /<p:cond delay="1250"\/>/);
  // Letters that an effect of its own brings go with it; those that somebody asked for stay.
  const flyIn = { presetClass: 'entr', presetId: 2, presetSubtype: 8 } as const;
  const then: DeckOperation = { type: 'animation.change', ...at, places: [0], ...flyIn };
  // Preset 34 brings letters with it, and the first run doesn't ask for any; the second asks for
  // them before the effect is replaced.
  const [wave, chosen] = [[], [change]].map(
    more => edited(lines, add('2', 'emph', 34), ...more, then).effects[0]?.pieces,
  );
  assert.deepEqual([wave, chosen], [undefined, { by: 'letter', everyMs: 250 }]);
  // Appear takes no time of which a letter could wait for a share.
  const appearing = edited(lines, add('2', 'entr', 1), change);
  assert.deepEqual(appearing.effects[0]?.pieces, { by: 'letter', everyMs: 250 });
});

test('another effect takes the place of one and keeps when it starts; emphases take colors', () => {
  const start = add('2', 'entr', 1, { start: 'afterPrevious', durationMs: 0, delayMs: 300 });
  const change = (more: object): DeckOperation => ({ type: 'animation.change', ...at, places: [0], ...more });
  const color = { presetClass: 'emph', presetId: 1, presetSubtype: 2, durationMs: 700 };
  // The change names neither start nor delay, so both come from the old effect, while the duration
  // of 700 replaces the 0. The color is set in a step of its own, on the emphasis that is there by
  // then.
  const { effects } = edited(start, change(color), change({ color: '#ff0000' }));
  assert.partialDeepStrictEqual(effects[0], {
    ...color,
    start: 'afterPrevious',
    delayMs: 300,
    changes: [{ of: 'fillColor', to: '#ff0000' }],
  });
  const clear = edited(add('2', 'emph', 9, { durationMs: 0 }), change({ opacity: 0.25 })).effects[0];
  // The opacity is read back as a key of the animation, whose value is text.
  assert.partialDeepStrictEqual(clear?.changes, [{ of: 'opacity', keys: [{ value: '0.25' }] }]);
});

test('a chart comes by its series or categories, with its axes before them or not, and as one again', () => {
  const chart = { form: 'column', left: 0, top: 0, width: 300, height: 200 } as const;
  const insert: DeckOperation = { type: 'chart.insert', ...at, frameId: '9', chart };
  const build = (by: 'whole' | 'series' | 'categoryElement', withAxes: boolean): DeckOperation => ({
    type: 'animation.chart',
    ...at,
    place: 0,
    by,
    withAxes,
  });
  const told = (...builds: readonly DeckOperation[]) => edited(insert, add('9', 'entr', 22), ...builds);
  const bySeries = told(build('series', true));
  // With axes, a first part with neither series nor category stands for what is around the data,
  // and the three series follow.
  assert.deepEqual(
    bySeries.effects.map(({ chartPart }) => chartPart),
    [{}, { series: 0 }, { series: 1 }, { series: 2 }],
  );
  assert.match(bySeries.text, /<p:bldGraphic [^>]*><p:bldSub><a:bldChart bld="series"\/><\/p:bldSub>/);
  // The second build names place 0, which is now one part of the first build, and still replaces
  // all the parts. Three series in four categories make 12 points, without a part for the axes.
  const points = told(build('series', true), build('categoryElement', false)).effects;
  assert.equal(points.length, 12);
  // The points run through the series of a category before the next category begins, so after
  // places 0 to 2 the fourth point is series 0 of category 1.
  assert.deepEqual(points[3]!.chartPart, { series: 0, category: 1 });
  const whole = told(build('series', true), build('whole', true));
  assert.deepEqual([whole.effects.length, whole.effects[0]!.chartPart], [1, undefined]);
  assert.match(whole.text, /<p:bldAsOne\/>/);
});

test('a click on a shape starts effects, which go back into the slide’s course or go with that shape', () => {
  const trigger = (shapeId: string | null): DeckOperation => ({
    type: 'animation.trigger',
    ...at,
    places: [0],
    trigger: shapeId,
  });
  const told = (...operations: readonly DeckOperation[]) =>
    edited(add('2', 'entr', 10), add('3', 'entr', 2), ...operations).effects.map(each => [
      each.shapeId,
      each.trigger,
    ]);
  // Effects that a shape starts are listed after those of the slide's own course, so the fade goes
  // from place 0 to 1.
  assert.deepEqual(told(trigger('3')), [
    [3, undefined],
    [2, 3],
  ]);
  // The first click on the shape brings one effect, the next one the other.
  const both = edited(add('2', 'entr', 10), add('3', 'entr', 2), trigger('3'), trigger('3')).text;
  // Two delays for each click, the outer and the inner one. The first step has 0 outside, as the
  // click on the shape starts the sequence itself; the second has `indefinite`, since it waits for
  // another click.
  assert.deepEqual(
    [...both.matchAll(/<p:cTn id="\d+" fill="hold"><p:stCondLst><p:cond delay="(\w+)"/g)].map(
      each => each[1],
    ),
    ['0', '0', 'indefinite', '0'],
  );
  const back: DeckOperation = { type: 'animation.trigger', ...at, places: [1], trigger: null };
  assert.deepEqual(told(trigger('3'), back), [
    [3, undefined],
    [2, undefined],
  ]);
  // The entrance of shape 3 goes with its shape, and the fade of shape 2 goes too, as nothing is
  // left that could start it.
  assert.deepEqual(told(trigger('3'), { type: 'shape.delete', ...at, shapeId: '3' }), []);
  // One point of a text that comes point by point takes the others along.
  const texts = [{ text: 'a' }, { text: 'b' }];
  // Only place 1 is named, and paragraph 0 gets the trigger as well.
  const points = edited(
    { type: 'shape.textLines', ...at, shapeId: '2', lines: texts },
    add('2', 'entr', 10),
    { type: 'animation.text', ...at, place: 0, by: 1 },
    { type: 'animation.trigger', ...at, places: [1], trigger: '3' },
  ).effects;
  assert.deepEqual(
    points.map(each => [each.paragraphs?.[0], each.trigger]),
    [
      [0, 3],
      [1, 3],
    ],
  );
});

test('copies move as their originals; what is put into a group doesn’t move on its own', () => {
  const operations = [add('2', 'entr', 10), add('3', 'exit', 22, { presetSubtype: 4 })];
  // The copy is made after the effects were added, and its exit comes last, with the new id of the
  // shape.
  const clone: DeckOperation = { type: 'shape.clone', ...at, shapeId: '7', sourceShapeId: '3' };
  assert.deepEqual(
    edited(...operations, clone).effects.map(each => [each.shapeId, each.presetClass]),
    [
      [2, 'entr'],
      [3, 'exit'],
      [7, 'exit'],
    ],
  );
  const group: DeckOperation = { type: 'shape.group', ...at, shapeIds: ['2', '3'] };
  // Neither effect is handed on to the group.
  assert.deepEqual(edited(...operations, group).effects, []);
});

test('copies on another slide sound as their originals', () => {
  const builder = PptxBuilder.fromBuffer(slideFile([shape(2), '']));
  const [one, two] = builder.getSlidePartPaths() as [string, string];
  runBatch(builder, [add('2', 'entr', 10)]);
  builder.parts.set('/ppt/media/audio1.wav', new Uint8Array([1, 2, 3]));
  const link = addLink(builder.parts, one, 'audio', '/ppt/media/audio1.wav');
  const sound = `<p:subTnLst><p:audio><p:cMediaNode><p:cTn/><p:tgtEl><p:sndTgt r:embed="${link}"/></p:tgtEl></p:cMediaNode></p:audio></p:subTnLst>`;
  const text = builder.getPartXml(one)!;
  // The sound goes right behind the children of the effect, where `p:subTnLst` has its place. The
  // search starts at `presetID=`, so that it finds the end of the effect's own list and not of one
  // around it.
  const end = text.indexOf('</p:childTnLst>', text.indexOf('presetID=')) + '</p:childTnLst>'.length;
  builder.setPartXml(one, text.slice(0, end) + sound + text.slice(end));
  runBatch(builder, [{ type: 'shape.clone', slideIndex: 1, source: at, sourceShapeId: '2' }]);
  // Relationship ids count only within their own part. The copy needs a link of the second slide,
  // so the id is read from there and looked up among that slide's links.
  const [, id] = /sndTgt r:embed="(\w+)"/.exec(builder.getPartXml(two)!)!;
  const sounds = linksOf(builder.parts, two).filter(each => each.id === id);
  // The bytes are compared, not the path, so it doesn't matter to the test whether both slides
  // share one sound part.
  assert.deepEqual(
    sounds.map(({ target }) => [...builder.parts.get(target)!]),
    [[1, 2, 3]],
  );
});
