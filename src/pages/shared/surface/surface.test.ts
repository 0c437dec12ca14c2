/*
 * Runs the canvas surface, its caret, object handles and text input in a real Chromium, and checks
 * what they report and draw. The page's script is a string that gets bundled for each page; it
 * puts its parts on `window`, where the tests reach them by evaluated expressions. Handlers push
 * what they hear onto `told`, and `paint` leaves the visible area and pixel ratio behind. The
 * tests act through mouse, keyboard and devtools, then compare these records. Without an installed
 * Chromium they are skipped.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { build } from 'esbuild';
import { chromium, type Page } from 'playwright-core';
import { installedChromium } from '#test-support/open-page.ts';

/** A document of one long sheet with an object on it, that keeps a list of what it was told. */
const code = `
  import { CanvasSurface } from './canvas-surface.ts';
  import { Caret } from './caret.ts';
  import { ObjectHandles } from './object-handles.ts';
  import { TextInput } from './text-input.ts';
  const told = [];
  const height = Number(location.hash.slice(1));
  const frame = { x: 100, y: 100, width: 200, height: 100, rotation: 0 };
  const surface = new CanvasSurface({
    size: () => ({ width: 900, height }),
    paint(context, visible, pixels) {
      context.fillStyle = '#fff';
      context.fillRect(0, 0, 900, height);
      context.fillStyle = '#f00';
      context.fillRect(0, height - 10, 10, 10);
      Object.assign(window, { pixels, visible });
    },
    zoomAsked: (zoom, around) => surface.setZoom(zoom, around),
  });
  document.body.append(surface.element);
  const input = new TextInput('Document', {
    insert: text => told.push(['insert', text]),
    compose: text => told.push(['compose', text]),
    key: event => event.key === 'Enter' && Boolean(told.push(['key', event.key])),
    clipboard: event => { event.preventDefault(); event.clipboardData.setData('text/plain', 'copied'); },
    focused: has => told.push(['focused', has]),
  });
  const caret = new Caret(surface, input.element);
  caret.show({ x: 40, y: 60, width: 0, height: 20 });
  const handles = new ObjectHandles(surface, {
    change: (changed, how) => changed,
    done: (changed, how) => told.push([how, changed]),
    cancelled: () => told.push(['cancelled']),
  });
  handles.show(frame);
  surface.contentChanged();
  surface.element.addEventListener('pointerdown', event => handles.startMove(event));
  Object.assign(window, { told, surface, input, caret });`;

/**
 * Without the body's margin, a point of the unscrolled sheet has the same coordinates as the
 * mouse, which the drags below rely on.
 */
const style = `html, body { height: 100%; margin: 0 } ${readFileSync(join(import.meta.dirname, 'surface.css'), 'utf8')}`;

/**
 * Gives `work` a fresh browser with a sheet of this height, and closes it even when an assertion
 * throws.
 */
async function withSurface(height: number, work: (page: Page) => Promise<void>): Promise<void> {
  // `resolveDir` has the relative imports inside the string found beside this test.
  const stdin = { contents: code, resolveDir: import.meta.dirname, loader: 'ts' } as const;
  const bundle = await build({ stdin, bundle: true, write: false, format: 'esm' });
  const browser = await chromium.launch({ executablePath: installedChromium(), args: ['--no-sandbox'] });
  try {
    // A view 600 high at scale 2 is 1200 canvas pixels high; the pixel that is read further down
    // counts on both numbers.
    const page = await browser.newPage({ viewport: { width: 800, height: 600 }, deviceScaleFactor: 2 });
    const body = `<!doctype html><style>${style}</style><script type=module>${bundle.outputFiles[0].text}</script>`;
    // The route answers in place of a server, so it has to stand before `goto`. What follows `#`
    // isn't part of a request, so one address serves all heights.
    await page.route('http://surface.test/', route => route.fulfill({ contentType: 'text/html', body }));
    await page.goto(`http://surface.test/#${height}`);
    // `paint` sets `pixels`, so work starts only after the first painting.
    await page.waitForFunction('window.pixels');
    await work(page);
  } finally {
    await browser.close();
  }
}

/**
 * Empties the page's list as it reads it: each comparison sees only what came since the one
 * before.
 */
const told = (page: Page) => page.evaluate<unknown[]>('told.splice(0)');

test('typing, an input method and keys reach a drawn document', { skip: !installedChromium() }, () =>
  withSurface(5000, async page => {
    await page.evaluate('input.focus()');
    await page.keyboard.type('aé');
    await page.keyboard.press('Enter');
    // Backspace leaves no entry below: the page's key handler answers `false` before it pushes
    // anything.
    await page.keyboard.press('Backspace');
    // Playwright's keyboard can't hold a composition open, so the input method is played through
    // the devtools protocol.
    const devtools = await page.context().newCDPSession(page);
    for (const text of ['に', 'にほ'])
      await devtools.send('Input.imeSetComposition', {
        text,
        selectionStart: text.length,
        selectionEnd: text.length,
      });
    // Finishing reports the final text as one more composition. Then the field takes the shown
    // text away with an empty `compose` before it inserts, so that the text never stands there
    // twice.
    await devtools.send('Input.insertText', { text: '日本' });
    assert.deepEqual(await told(page), [
      ['focused', true],
      ['insert', 'a'],
      ['insert', 'é'],
      ['key', 'Enter'],
      ['compose', 'に'],
      ['compose', 'にほ'],
      ['compose', '日本'],
      ['compose', ''],
      ['insert', '日本'],
    ]);

    // A screen reader follows the selection, and typing over it is still the editor's.
    await page.evaluate("input.describe('some words', 10, 5)");
    // Anchor 10 and focus 5 select characters 5 to 10 backwards, which is "words". The field hears
    // of it only when the document is painted, hence the wait.
    await page.waitForFunction("getSelection().toString() === 'words'");
    await page.keyboard.type('x');
    assert.deepEqual(await told(page), [['insert', 'x']]);
    // The typed letter went to the editor alone: the field cancels the browser's own edit, so text
    // and selection stay as described.
    assert.deepEqual(await page.evaluate('[input.element.value, getSelection().toString()]'), [
      'some words',
      'words',
    ]);
  }),
);

test(
  'a field over the document that is written in at the edge of the view has the document scroll with it',
  {
    skip: !installedChromium(),
  },
  () =>
    withSurface(5000, async page => {
      // This function runs in the page and can't use the test's variables; it takes the surface
      // from `window`.
      await page.evaluate(() => {
        const { surface } = window as unknown as { surface: import('./canvas-surface.ts').CanvasSurface };
        const field = document.createElement('textarea');
        surface.overlay.append(field);
        // From 580 to 680 in a view that ends at 600, only the field's top 20 pixels show, and a
        // few line breaks take the writing below the edge.
        surface.place(field, { x: 100, y: 580, width: 200, height: 100 });
        // Focus must not scroll by itself, or the wait below could end without any typing.
        field.focus({ preventScroll: true });
      });
      for (const key of ['a', 'Enter', 'b', 'Enter', 'c']) await page.keyboard.press(key);
      await page.waitForFunction('visible.y > 0');
      // The movement has to come from the document's `visible` area, while the layer's own scroll
      // offset stays at zero.
      assert.equal(await page.evaluate("document.querySelector('.surface-layer').scrollTop"), 0);
    }),
);

test('an object follows the pointer, and Escape puts it back', { skip: !installedChromium() }, () =>
  withSurface(5000, async page => {
    // Leaves the button down, so that the caller decides whether a release or Escape ends the
    // drag.
    const pull = async (from: [number, number], to: [number, number]) => {
      await page.mouse.move(...from);
      await page.mouse.down();
      await page.mouse.move(...to, { steps: 3 });
    };
    // The frame's lower right corner is at 100 + 200 and 100 + 100. Pulled by 50 and 60, the size
    // becomes 250 by 160.
    await pull([300, 200], [350, 260]);
    await page.mouse.up();
    // Inside the object the page starts a move instead. After Escape, neither the release nor the
    // plain click that follows may add an entry.
    await pull([150, 150], [170, 150]);
    await page.keyboard.press('Escape');
    await page.mouse.up();
    await page.mouse.click(150, 150);
    const flips = { flippedX: false, flippedY: false };
    assert.deepEqual(await told(page), [
      ['resize', { x: 100, y: 100, width: 250, height: 160, rotation: 0, ...flips }],
      ['cancelled'],
    ]);
  }),
);

test('a document is sharp, and its last line is reached however long it is', {
  skip: !installedChromium(),
}, async () => {
  // Chromium caps an element's height at roughly 33 million pixels, so the second height can't be
  // had by one tall scrolled element.
  for (const height of [5000, 60_000_000])
    await withSurface(height, async page => {
      assert.equal(await page.evaluate('pixels'), 2);
      await page.evaluate(`surface.reveal({ x: 0, y: ${height - 10}, width: 10, height: 10 })`);
      await page.waitForFunction(`visible.y + visible.height === ${height}`);
      // The red square is the sheet's last 10 units. At scale 2 it fills pixel rows 1180 to 1199,
      // and row 1190 lies in its middle.
      const red = await page.evaluate(
        `document.querySelector('canvas').getContext('2d').getImageData(4, 1190, 1, 1).data.join()`,
      );
      assert.equal(red, '255,0,0,255');
      // A dialog that closes gives the keyboard back, and the view stays.
      const scrolled = `[surface.element, ...surface.element.querySelectorAll('*')].map(each => each.scrollTop).join()`;
      const before = await page.evaluate(scrolled);
      // The caret was shown at y 60, far above this view, where a plain focus could scroll to.
      await page.evaluate('input.element.focus()');
      assert.equal(await page.evaluate(scrolled), before);
      await page.mouse.move(400, 300);
      await page.mouse.wheel(0, -200);
      // At an emulated scale, the browser reports half the distance.
      await page.waitForFunction(`[100, 200].includes(${height} - visible.y - visible.height)`);
      const below = await page.evaluate('surface.pointAt({ clientX: 400, clientY: 300 })');
      // The zoom is told to hold the sheet's point under the pointer, so the same client position
      // must give nearly the same y afterwards.
      await page.evaluate(`surface.setZoom(1.5, surface.pointAt({ clientX: 400, clientY: 300 }))`);
      const after = await page.evaluate<{ y: number }>('surface.pointAt({ clientX: 400, clientY: 300 })');
      assert.ok(
        Math.abs(after.y - (below as { y: number }).y) < 1,
        'zooming keeps the point below the pointer',
      );
    });
});

test(
  'a caret blinks by one animation, however far it moves: browsers keep old ones while somebody types',
  {
    skip: !installedChromium(),
  },
  () =>
    withSurface(1000, async page => {
      const blinking = await page.evaluate(async () => {
        const { caret } = window as unknown as { caret: import('./caret.ts').Caret };
        const element = document.querySelector('.caret')!;
        const before = element.getAnimations();
        for (let x = 50; x < 60; x++) {
          caret.show({ x, y: 60, width: 0, height: 20 });
          // A frame between moves lets the browser act on each one; a restarted blink would then
          // be another animation object.
          await new Promise(requestAnimationFrame);
        }
        const now = element.getAnimations();
        // Animations can't be handed out of the page, so their identity is compared inside it.
        return { count: now.length, isSame: now[0] === before[0], state: now[0]?.playState };
      });
      assert.deepEqual(blinking, { count: 1, isSame: true, state: 'running' });
    }),
);
