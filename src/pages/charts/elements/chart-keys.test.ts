import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { pageWith } from '#test-support/page-with.ts';

test(
  'arrow keys go round within a chart, and each element is told',
  {
    skip: !installedChromium(),
  },
  () =>
    pageWith('#pages/charts/elements/chart-keys.ts', async page => {
      await page.evaluate(() => {
        const { pressChartKey } = window as never as typeof import('./chart-keys.ts');
        const elements = [
          { name: 'chart', label: 'Chart Area' },
          { name: 'plot', label: 'Plot Area' },
          { name: 'title', label: 'Chart Title', shown: 'Costs' },
        ];
        const editor = {
          facts: { elements },
          element: elements.at(0),
          // The text carries it.
          selected: () => [{ locks: { move: true } }],
          // Has to replace `element` on the editor itself, as the announcement is read from there
          // right after choosing.
          choose(name: string) {
            this.element = elements.find(each => each.name === name);
          },
        };
        addEventListener('keydown', event => {
          document.title = pressChartKey(editor as unknown as ChartEditor, event) ? 'used' : 'left';
        });
      });
      // Without the chart, the ring is plot and title: down from the title wraps to the plot, and
      // up from the plot to the title.
      const keys = [
        ['Enter', 'Plot Area'],
        ['ArrowDown', 'Chart Title, Costs'],
        ['ArrowDown', 'Plot Area'],
        ['ArrowUp', 'Chart Title, Costs'],
        ['Escape', 'Chart Area'],
      ] as const;
      for (const [key, told] of keys) {
        await page.keyboard.press(key);
        await page.getByRole('status').getByText(told, { exact: true }).waitFor();
      }
      // The lock covers moving but not resizing, so the chart doesn't count as fixed and the arrow
      // is refused.
      await page.keyboard.press('ArrowRight');
      assert.equal(await page.title(), 'left', 'from the whole chart, the key leads on through the text');
    }),
);
