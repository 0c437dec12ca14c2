/*
 * Runs transition changes through a batch on a small presentation and looks at the outcome twice:
 * as the reader understands it and as the slide's XML holds it. Both tests go through `changed`,
 * which puts a stored piece of XML at the end of the slide and applies the changes in order. The
 * first follows effects with their fallbacks for older programs; the second follows what stays and
 * what disappears.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { SlideTransition } from '#pptx/deck-model/slide.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { slideFile, withPart } from '#test-support/office-file.ts';
import type { TransitionChange } from './write-transition.ts';

const slide = 'ppt/slides/slide1.xml';

/** The slide's text and transition after some changes, one after the other. */
function changed(stored: string, ...changes: readonly TransitionChange[]) {
  // The piece lands as the last child of the slide, so a test can begin with a stored transition
  // or with content that has to stay behind one.
  const file = withPart(slideFile(['']), slide, text => text.replace('</p:sld>', `${stored}</p:sld>`));
  const builder = PptxBuilder.fromBuffer(file);
  runBatch(
    builder,
    changes.map(change => ({ type: 'slide.transition', slideIndex: 0, ...change })),
  );
  return {
    text: getPartXml(builder.parts, `/${slide}`)!,
    read: parsePptx(builder.parts).slides[0]!.transition,
  };
}

/**
 * Has to come after a transition in a slide, which shows whether a new one is inserted at the
 * right place.
 */
const timing = '<p:timing><p:tnLst/></p:timing>';

test('a transition reads as it was set, whichever version brought its effect', () => {
  const cases: readonly (readonly [TransitionChange['effect'] & object, needs?: string])[] = [
    [{ kind: 'push', options: { dir: 'u' } }],
    [{ kind: 'vortex', options: { dir: 'r' } }, 'p14'],
    [{ kind: 'airplane', options: { invX: '1' } }, 'p15'],
    [{ kind: 'morph', options: { option: 'byObject' } }, 'p159'],
  ];
  // Even push, a plain effect, needs p14, because its exact time is stored as `p14:dur`.
  for (const [effect, needs = 'p14'] of cases) {
    const { text, read } = changed(timing, { effect, durationMs: 1200, advanceAfterMs: 3000 });
    // 1200 ms is above the 750 of “med”, hence “slow”. Advancing on a click was never set and
    // reads as true.
    assert.deepEqual(read, {
      ...effect,
      durationMs: 1200,
      speed: 'slow',
      advanceOnClick: true,
      advanceAfterMs: 3000,
    } satisfies SlideTransition);
    assert.match(text, new RegExp(`Requires="${needs}".*</mc:AlternateContent>${timing}</p:sld>`));
    const fallback = text.slice(text.indexOf('<mc:Fallback>'), text.indexOf('</mc:Fallback>'));
    // Push is known to older programs and keeps its direction; the other three effects become a
    // fade.
    assert.match(fallback, effect.kind === 'push' ? /<p:push dir="u"\/>/ : /<p:fade\/>/);
    // Not even the attribute with the exact time may remain, as its prefix is a newer one too.
    assert.doesNotMatch(fallback, /p1\d/);
  }
});

test('what a change does not name stays, and nothing is left of a transition that says nothing', () => {
  const known =
    '<p:transition advTm="500"><p:wipe dir="d"/><p:extLst><p:ext uri="{1}"/></p:extLst></p:transition>';
  // Neither the stored transition nor the change has anything newer, so no alternate block is put
  // around the result.
  const { text } = changed(known, { effect: { kind: 'fade', options: {} } });
  assert.match(text, /<p:transition advTm="500"><p:fade\/><p:extLst><p:ext uri="\{1\}"\/><\/p:extLst>/);
  const set = { effect: { kind: 'ripple', options: {} }, durationMs: 900, advanceOnClick: false };
  // The null effect takes the ripple, its speed and its time; true removes `advClick`. With no
  // attribute or child left the transition is idle and is dropped.
  const gone = changed(timing, set, { effect: null, advanceOnClick: true });
  assert.match(gone.text, /<\/p:clrMapOvr><p:timing>/);
  assert.equal(gone.read, undefined);
});
