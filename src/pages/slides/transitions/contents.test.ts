/*
 * Paints transitions between small made-up slides on a real canvas outside the browser and checks
 * the colors of single pixels. slideWith builds a slide, onTheWay paints both as stills and hands
 * them to transitionPainter for one moment, and colorAt reads the result. The painter makes its
 * own canvases through the global OffscreenCanvas, so that has to be in place before a test runs.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import type { ReadySlide } from '#pages/slides/deck/deck-session.ts';
import { AnimatedSlide } from '#pages/slides/show/animations/animated-slide.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { SlideTransition } from '#pptx/deck-model/slide.ts';
import { transitionPainter } from './morph.ts';

/** Stands for the canvas of a page. */
function PageCanvas(width: number, height: number) {
  // A constructor that returns an object makes `new` give that object, so callers of `new
  // OffscreenCanvas` get this canvas. An arrow function couldn't be called with `new`.
  return createCanvas(width, height);
}
Object.assign(globalThis, { OffscreenCanvas: PageCanvas });

const size = { width: 100, height: 60 };
const box = (x: number, y: number, width: number, height: number, fill: string) =>
  ({ kind: 'rect', x, y, width, height, fill }) as const;

/** A red slide whose own shape stands in its middle. */
function slideWith(color: string, animations: readonly AnimationEffect[] = []) {
  const shape = { id: 2, name: 'Box', shapeType: 'AUTO_SHAPE', left: 53, top: 26, width: 27, height: 27 };
  const shapes = [{ shape, primitives: [box(40, 20, 20, 20, color)] }];
  // The background is red on every slide, so a corner stays pure red only while no background
  // moves away from it.
  const drawn = { ...size, background: [box(0, 0, 100, 60, '#ff0000')], shapes, colors: {} };
  const ready = { slide: { shapes: [shape], animations }, drawn, images: new Map() };
  return new AnimatedSlide(ready as unknown as ReadySlide, 1);
}

const appears = { presetClass: 'entr', presetId: 10, presetSubtype: 0, start: 'onClick' } as const;

/** The colors of a corner and of the middle, half-way. */
function halfWay(transition: Pick<SlideTransition, 'kind' | 'options'>, next: AnimatedSlide) {
  const context = onTheWay(transition, slideWith('#0000ff'), next, 0.5);
  return [colorAt(context, 1, 1), colorAt(context, 50, 30)];
}

function onTheWay(
  transition: Pick<SlideTransition, 'kind' | 'options'>,
  old: AnimatedSlide,
  next: AnimatedSlide,
  at: number,
) {
  const whole = (slide: AnimatedSlide) => {
    const canvas = new OffscreenCanvas(size.width, size.height);
    slide.paint(canvas.getContext('2d')!, 0);
    return canvas;
  };
  const paint = transitionPainter(
    { ...transition, advanceOnClick: true },
    { old: whole(old), next: whole(next) },
    { old: { slide: old, done: 0 }, next: { slide: next, done: 0 } },
    1,
  );
  const context = createCanvas(size.width, size.height).getContext('2d');
  paint(context as unknown as OffscreenCanvasRenderingContext2D, at);
  return context;
}

const colorAt = (context: SKRSContext2D, x: number, y: number) =>
  [...context.getImageData(x, y, 1, 1).data].slice(0, 3).join(' ');

test('where only contents travel, the background stays, and nothing comes before its click', () => {
  const next = slideWith('#0000ff');
  for (const kind of ['pan', 'ferris', 'conveyor', 'window', 'flythrough'])
    assert.equal(halfWay({ kind, options: {} }, next)[0], '255 0 0', kind);
  assert.equal(halfWay({ kind: 'prism', options: { isContent: '1' } }, next)[0], '255 0 0');
  // A plain cube turns whole slides, background included. This shows that the corner can lose its
  // red at all, and that isContent makes the difference above.
  assert.notEqual(halfWay({ kind: 'prism', options: {} }, next)[0], '255 0 0');
  const hidden = slideWith('#00ff00', [{ ...appears, shapeId: 2, delayMs: 0, durationMs: 500 }]);
  const [, green] = halfWay({ kind: 'morph', options: {} }, hidden)[1]!.split(' ').map(Number);
  // Half-way, morph gives the coming look an opacity of 2 * 0.5 = 1. A shape that didn't wait for
  // its click would thus cover the middle with full green, 255.
  assert.equal(green, 0);
});

test('the text of a growing shape keeps its proportions', () => {
  const slideOf = (width: number) => {
    const shape = { id: 2, name: 'Box', shapeType: 'AUTO_SHAPE', left: 5, top: 20, width, height: 20 };
    const font = { family: 'Arial', size: 10, color: '#0000ff' };
    const text = { kind: 'text', x: 5, y: 30, text: 'HH', font, layoutWidth: 14.4 } as const;
    // The empty textLines mark the shape as one with text of its own; without them morph would
    // draw the letters as part of the shape and stretch them with it.
    const shapes = [{ shape: { ...shape, textLines: [] }, primitives: [text] }];
    const drawn = { ...size, background: [box(0, 0, 100, 60, '#ffffff')], shapes, colors: {} };
    const ready = { slide: { shapes: [shape], animations: [] }, drawn, images: new Map() };
    return new AnimatedSlide(ready as unknown as ReadySlide, 1);
  };
  // At 0.4 the smoothed progress is 0.16 * 2.2 = 0.352, so the shape is 20 + 70 * 0.352 = 44.64
  // wide. Letters stretched along with the old shape would be about 32 pixels wide instead of
  // 14.4.
  const context = onTheWay({ kind: 'morph', options: {} }, slideOf(20), slideOf(90), 0.4);
  // The columns with any pixel that isn't white, looked for in rows 15 to 34, around the baseline
  // at 30.
  const inked = Array.from({ length: size.width }, (_, x) => x).filter(x =>
    Array.from({ length: 20 }, (_, y) => colorAt(context, x, y + 15)).some(color => color !== '255 255 255'),
  );
  const width = inked.at(-1)! - inked[0]! + 1;
  assert.ok(width >= 12 && width <= 17, `${width} pixels wide`);
});
