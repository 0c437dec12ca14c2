/*
 * Checks the timing and looks of a slide show without a screen. Effects, made by hand or read from
 * stored XML, go through `stepsOf`, which groups them by click; `lookAt` then tells how a shape
 * looks after so many steps, at a given time. Other tests split drawn shapes into layers for these
 * steps, share out a slide's time, and measure the first and last frames of transitions. The
 * expected numbers are exact results of linear or eased progress, so a change to the timing rules
 * shows up here first.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseXmlText } from '#core/xml/parse.ts';
import type { ReadySlide } from '#pages/slides/deck/deck-session.ts';
import { pathPoint } from '#pages/slides/show/animations/looks/path-point.ts';
import { transitionCatalog } from '#pages/slides/transitions/catalog.ts';
import { transitionFrame } from '#pages/slides/transitions/transition-frame.ts';
import { readEffects } from '#pptx/animations/read-effects.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import { layersOf } from './animations/animated-layers.ts';
import { lookAt, stepsOf } from './animations/animation-steps.ts';
import { restMs } from './movie/slide-times.ts';

/**
 * A shape's box in shares of the slide: half as wide and high as the slide, in its middle.
 */
const place = { left: 0.25, top: 0.25, right: 0.75, bottom: 0.75 };

/**
 * An entrance of 500 ms on a click, unless `more` says otherwise; its opacity grows evenly, so
 * that it is 0.5 after 250 ms.
 */
const effect = (shapeId: number, more: Partial<AnimationEffect> = {}): AnimationEffect => ({
  shapeId,
  presetClass: 'entr',
  presetId: 10,
  presetSubtype: 0,
  start: 'onClick',
  delayMs: 0,
  durationMs: 500,
  ...more,
});

test('effects play click by click, one after the other and together', () => {
  // Three steps come of these five effects. The first waits for no click, as nothing precedes it.
  // The second holds three effects: shape 3 begins 100 ms late and ends at 1100, and only then
  // comes shape 4, which takes no time.
  const steps = stepsOf([
    effect(1, { start: 'afterPrevious' }),
    effect(2),
    effect(3, { start: 'withPrevious', delayMs: 100, durationMs: 1000 }),
    effect(4, { start: 'afterPrevious', presetId: 1, durationMs: 0 }),
    effect(2, { presetClass: 'exit' }),
  ]);
  const times = steps.map(step => step.effects.map(({ from, to }) => [from, to]));
  assert.deepEqual(times, [
    [[0, 500]],
    [
      [0, 500],
      [100, 1100],
      [1100, 1100],
    ],
    [[0, 500]],
  ]);
  assert.deepEqual(
    steps.map(({ isAutomatic }) => isAutomatic),
    [true, false, false],
  );
  // With -1 for the time, the slide waits after `done` steps; any other time is that of the step
  // that plays next. No look at all means that the shape isn't on the slide.
  const opacity = (shape: number, done: number, ms = -1) =>
    lookAt(steps, String(shape), done, ms, place)?.opacity;
  // Shape 2 is absent before its click, half there at 250 ms, there in full, half gone during its
  // exit, and absent again.
  assert.deepEqual(
    [opacity(2, 1), opacity(2, 1, 250), opacity(2, 2), opacity(2, 2, 250), opacity(2, 3)],
    [undefined, 0.5, 1, 0.5, undefined],
  );
  // Shape 4 doesn't fade: it is missing until its moment at 1100 ms and is there at once.
  assert.deepEqual([opacity(4, 1, 1000), opacity(4, 1, 1100)], [undefined, 1]);
});

test('what is repeated begins anew, and what goes back ends where it began', () => {
  const spin = { presetClass: 'emph', presetId: 8, turn: 100 } as const;
  // The turn of a spin by 100 that lasts 500 ms, so 100 ms make 20.
  const turnAt = (more: Partial<AnimationEffect>, ms: number) => {
    const steps = stepsOf([effect(1, { ...spin, ...more })]);
    return Math.round(lookAt(steps, '1', 0, ms, place)!.turn);
  };
  // At 600 ms the second round is 100 ms old, which gives 20 again. At 1000 ms it is over and
  // stays at 100 instead of falling back to 0.
  const twice = [100, 400, 600, 1000].map(ms => turnAt({ repeat: 2 }, ms));
  assert.deepEqual(twice, [20, 80, 20, 100]);
  // The way back takes another 500 ms: at 900 ms 400 of them are over, which leaves 20.
  const back = [100, 500, 900, 1000].map(ms => turnAt({ autoReverse: true }, ms));
  assert.deepEqual(back, [20, 100, 20, 0]);
  // 750 ms after its click, while the slide waits for the next one.
  const later = (more: Partial<AnimationEffect>) => {
    // The second effect adds a click to wait for, and the last argument gives the time since the
    // first one. A spin repeated for as long as the slide stays is 250 ms into its second round at
    // 750 ms, hence 50. A rewound spin is back at 0, and a rewound entrance takes its shape away.
    const steps = stepsOf([effect(1, { ...spin, ...more }), effect(2)]);
    return lookAt(steps, '1', 1, -1, place, undefined, () => 750)?.turn;
  };
  assert.deepEqual(
    [
      later({}),
      later({ repeat: 'slide' }),
      later({ rewinds: true }),
      later({ presetClass: 'entr', rewinds: true }),
    ],
    [100, 50, 0, undefined],
  );
});

test('an effect without a name here does what its file says, in turn and by formulas', () => {
  // `at` is a share of the change's own time, from 0 to 1. The formula is left out altogether when
  // there is none.
  const key = (at: number, value: string, formula?: string) => ({ at, value, ...(formula && { formula }) });
  // In a formula, `$` is the value between the keys. At the start it is 0.5, so the sine is 1 and
  // the shape stands a third of the slide from its place; at 1 the sine is practically 0. The turn
  // begins only at 500 ms.
  const changes = [
    { of: 'y', keys: [key(0, '0.5', '#ppt_y-sin(pi*$)/3'), key(1, '1')], fromMs: 0, durationMs: 400 },
    { of: 'width', keys: [key(0, '0'), key(1, '#ppt_w')], fromMs: 0, durationMs: 1000 },
    { of: 'turn', isAdded: true, keys: [key(0, '0'), key(1, '90')], fromMs: 500, durationMs: 500 },
  ] as const;
  const steps = stepsOf([effect(1, { presetId: 26, durationMs: 1000, changes })]);
  const at = (ms: number) => lookAt(steps, '1', 0, ms, place)!;
  assert.deepEqual(at(0).move.map(Math.abs), [0, 1 / 3]);
  // Rounding takes off the tiny rest of the sine, and adding 0 turns a -0 into 0, which a strict
  // comparison tells apart.
  assert.deepEqual([at(500).scale, at(500).turn, Math.round(at(500).move[1] * 1e9) + 0], [[0.5, 1], 0, 0]);
  assert.equal(at(750).turn, 45);
  // The added turn reaches 90 but doesn't outlast its step.
  assert.equal(lookAt(steps, '1', 1, -1, place)!.turn, 0);
});

test('what starts and ends smoothly is slow there and fast between', () => {
  const turns = (more: Partial<AnimationEffect>) => {
    const spin = { presetClass: 'emph', presetId: 8, turn: 100, durationMs: 1000 } as const;
    const steps = stepsOf([effect(1, { ...spin, ...more })]);
    return [0, 250, 500, 750, 1000].map(ms => Number(lookAt(steps, '1', 0, ms, place)!.turn.toFixed(1)));
  };
  // Speeding up and slowing down over half the time each, the spin peaks at twice the even speed,
  // so a quarter of the time gives 12.5 instead of 25.
  assert.deepEqual(turns({ smoothStart: 0.5, smoothEnd: 0.5 }), [0, 12.5, 50, 87.5, 100]);
  // Speeding up all the way makes progress the square of the time: 0.25 gives 6.25, rounded to
  // 6.3.
  assert.deepEqual(turns({ smoothStart: 1 }), [0, 6.3, 25, 56.3, 100]);
  // The even part runs at 4/3 of the usual speed to make up for the slow end, so 250 ms give 33.3.
  assert.deepEqual(turns({ smoothEnd: 0.5 }), [0, 33.3, 66.7, 91.7, 100]);
});

test('text comes letter by letter, and the next effect waits for the last one', () => {
  const stored = (iterate: string) =>
    `<sld><timing><cTn nodeType="mainSeq"><cTn presetID="1" presetClass="entr" nodeType="clickEffect">${iterate}<childTnLst><set><cBhvr><cTn dur="400"/><tgtEl><spTgt spid="4"/></tgtEl></cBhvr></set></childTnLst></cTn></cTn></timing></sld>`;
  const piecesIn = (iterate: string) => readEffects(parseXmlText(stored(iterate)), {})[0]?.pieces;
  const halfLater = '<iterate type="wd"><tmPct val="50000"/></iterate>';
  // Half of the 400 ms that the effect lasts, so a percentage becomes a fixed delay between words.
  assert.deepEqual(piecesIn(halfLater), { by: 'word', everyMs: 200 });
  assert.equal(piecesIn('<iterate type="el"><tmAbs val="9"/></iterate>'), undefined);
  const seen = (backwards?: true) => {
    const pieces = { by: 'letter', everyMs: 100, ...(backwards && { backwards }) } as const;
    const next = effect(2, { start: 'afterPrevious' });
    // The last function says that shape 1 has three letters. They begin at 0, 100 and 200 ms and
    // last 500 each, so the next effect starts at 700. At 600 ms the third is 400 ms old: 0.8.
    const steps = stepsOf([effect(1, { pieces }), next], undefined, () => 3);
    const opacity = (ms: number) => [0, 1, 2].map(index => lookAt(steps, '1', 0, ms, place, index)?.opacity);
    return [steps[0]!.effects[1]!.from, opacity(50), opacity(600)];
  };
  assert.deepEqual(seen(), [700, [0.1, undefined, undefined], [1, 1, 0.8]]);
  assert.deepEqual(seen(true), [700, [undefined, undefined, 0.1], [0.8, 1, 1]]);
});

test('shapes fly in from the edge of the slide, and follow the length of a path', () => {
  const steps = stepsOf([effect(1, { presetId: 2, presetSubtype: 4 })]);
  // The top is at 0.25, so a shift of 0.75 puts the shape just below the slide.
  assert.deepEqual(lookAt(steps, '1', 0, 0, place)?.move, [0, 0.75]);
  // The path is 0.4 long, and three quarters of that are 0.3, which is the corner.
  assert.deepEqual(
    pathPoint('M 0 0 L 0.3 0 L 0.3 0.1 E', 0.75).map(each => each.toFixed(3)),
    ['0.300', '0.000'],
  );
  // Small letters count from the point before: the curve ends at 0.2, and `Z` leads back to the
  // start at 0.1.
  assert.deepEqual(pathPoint('m 0.1 0 c 0 0.1 0.1 0.1 0.1 0 Z', 1), [0.1, 0]);
});

test('a slide with a time stays that long in all, with its clicks and what plays on it', () => {
  const step = (durationMs: number, more: { isAutomatic?: boolean; isEndless?: boolean } = {}) => ({
    ...{ durationMs, isAutomatic: false, isEndless: false },
    ...more,
  });
  const endless = step(500_000, { isEndless: true });
  // What plays is taken off the 5000 ms, and the rest is shared between the waits, one more than
  // there are clicks: 4000 / 2 = 2000. An automatic step has no wait before it, an endless one
  // takes no time off, and the result doesn't go below 0.
  const rests = [[], [step(1000)], [step(1000, { isAutomatic: true }), step(0)], [endless], [step(9000)]];
  assert.deepEqual(
    rests.map(steps => restMs(5000, steps)),
    [5000, 2000, 2000, 2500, 0],
  );
});

test('the boxes of a diagram come one by one, and one that was added since comes with the last', () => {
  const stored = ['{A}', '{B}']
    .map(
      id =>
        `<cTn presetID="1" presetClass="entr" nodeType="clickEffect"><childTnLst><set><cBhvr><cTn dur="1"/><tgtEl><spTgt spid="7"><graphicEl><dgm id="${id}"/></graphicEl></spTgt></tgtEl></cBhvr></set></childTnLst></cTn>`,
    )
    .join('');
  const effects = readEffects(
    parseXmlText(`<sld><timing><cTn nodeType="mainSeq">${stored}</cTn></timing></sld>`),
    {},
  );
  const box = { left: 0, top: 0, width: 10, height: 10 };
  const frame = { id: 7, name: 'Diagram', kind: 'diagram', ...box };
  // No effect names the third box.
  const members = ['{A}', '{B}', '{New}'].map((smartArtShapeModelId, index) => ({
    ...{ id: 100 + index, name: '', kind: 'shape', parentGroupId: 7, smartArtShapeModelId },
    ...box,
  }));
  const shapes = [frame, ...members];
  const drawnShapes = members.map(shape => ({ shape, primitives: [{ kind: 'path' }] }));
  const slide = {
    slide: { shapes },
    drawn: { width: 100, height: 100, background: [], shapes: drawnShapes },
  };
  const layers = layersOf(slide as unknown as ReadySlide, effects);
  const steps = stepsOf(effects);
  // Counts the drawn parts on the slide after 0, 1 and 2 clicks; layers that belong to no effect
  // don't count.
  const seen = [0, 1, 2].map(done =>
    layers.reduce(
      (sum, { part, primitives }) =>
        sum + (part && lookAt(steps, part, done, -1, place) ? primitives.length : 0),
      0,
    ),
  );
  assert.deepEqual(seen, [0, 1, 3]);
});

test('the bodies of thick letters come with the paragraph to which they belong', () => {
  // Only faces say which paragraph they come from; a body shares just its place and text with its
  // face.
  const letters = (paragraph: number, isFace: boolean) => ({
    ...{ kind: 'text', x: 0, y: paragraph * 20, text: 'Point' },
    ...(isFace && { source: { part: 's', objectId: 's#4', address: `s#4/p${paragraph}/t` } }),
  });
  // Both bodies come before both faces, so neighbors in this list don't belong together.
  const primitives = [letters(0, false), letters(1, false), letters(0, true), letters(1, true)];
  const shape = { id: 4, name: '', kind: 'shape', left: 0, top: 0, width: 10, height: 10 };
  const drawn = { width: 100, height: 100, background: [], shapes: [{ shape, primitives }] };
  const points = [effect(4, { paragraphs: [0, 0] }), effect(4, { paragraphs: [1, 1] })];
  const layers = layersOf({ slide: { shapes: [shape] }, drawn } as unknown as ReadySlide, points);
  assert.deepEqual(
    layers.map(layer => layer.primitives),
    [[], [primitives[0], primitives[2]], [primitives[1], primitives[3]]],
  );
});

test('every transition on the plane of the screen begins with the old slide and ends with the new one', () => {
  const frameOf = (kind: string, options: Readonly<Record<string, string>>, at: number) =>
    transitionFrame({ kind, options, advanceOnClick: true }, at);
  // Roughly how much of the new slide is seen, from 0 to 1. It is meant for the two ends of a
  // transition: a shift of 1 or more puts a slide off the screen, and an old slide on top hides
  // everything until it has gone.
  const area = (kind: string, options: Readonly<Record<string, string>>, at: number) => {
    const { shown, opacity, next, oldOnTop, old } = frameOf(kind, options, at);
    const covered = oldOnTop && old.every(each => Math.abs(each) < 1) ? 0 : 1;
    const there = next.every(each => Math.abs(each) < 1) ? 1 : 0;
    const parts = shown?.map(each => {
      if ('rect' in each) return each.rect[2] * each.rect[3];
      if ('radius' in each) return each.radius;
      if ('slice' in each) return each.slice[1] - each.slice[0];
      return Math.abs(each.corners[0]![1] - 0.5);
    });
    // Without `shown` the whole slide counts; overlapping or large parts are capped at 1.
    return Math.min(1, (parts ?? [1]).reduce((sum, each) => sum + each, 0) * opacity * there * covered);
  };
  for (const { kind, ways } of transitionCatalog()) {
    // Kinds with faces turn in space, where this measure says nothing.
    const isFlat = kind !== 'none' && !frameOf(kind, {}, 0).faces;
    for (const { options } of isFlat ? [{ options: {} }, ...ways] : []) {
      assert.deepEqual(
        [area(kind, options, 0), area(kind, options, 1)].map(each => each.toFixed(2)),
        ['0.00', '1.00'],
        `${kind} ${JSON.stringify(options)}`,
      );
    }
  }
});
