/*
 * Runs the text field in a browser page and checks when it hands over its text. The page has a
 * view with a button and an overlay; pressing the button changes what is selected, and the
 * callback puts the selection and the text into the title, where the test reads both.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ObjectSurface } from '#pages/shared/surface/canvas-surface.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { pageWith } from '#test-support/page-with.ts';

test(
  'a text that is left by a click on something else is still for what was selected',
  {
    skip: !installedChromium(),
  },
  () =>
    pageWith('#pages/shared/objects/place/inner-text.ts', async page => {
      await page.evaluate(() => {
        const { InnerTextField } = window as never as typeof import('./inner-text.ts');
        const [view, cells, overlay] = ['main', 'button', 'div'].map(name => document.createElement(name));
        view!.append(cells!, overlay!);
        document.body.append(view!);
        cells!.textContent = 'Cells';
        overlay!.style.marginTop = '200px';
        let selected = 'chart';
        // This listener runs while the press bubbles, the field's own on the same element while it
        // is captured. If the field waited for the blur instead, the title would begin with
        // 'cell'.
        view!.addEventListener('pointerdown', ({ target }) => {
          if (target === cells) selected = 'cell';
        });
        const surface = { element: overlay, overlay, place: () => undefined } as unknown as ObjectSurface;
        const take = (value: string) => {
          document.title = `${selected}: ${value}`;
        };
        const frame = { x: 0, y: 0, width: 100, height: 20, rotation: 0 };
        new InnerTextField(surface).open({ value: 'Sales', size: 0.1, take }, frame, {
          ...frame,
          height: 100,
        });
      });
      // Opening selected all of 'Sales', so typing replaces it.
      await page.keyboard.type('Costs');
      // A press in the field itself must leave it open.
      await page.getByRole('textbox').click();
      await page.keyboard.type(' of May');
      await page.getByRole('button').click();
      assert.equal(await page.title(), 'chart: Costs of May');
    }),
);
