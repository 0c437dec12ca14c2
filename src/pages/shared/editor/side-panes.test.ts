/*
 * Drives the panes with a faked `addEventListener` and real timers, to check that a left pane
 * waits after a press, both when it comes and when it goes, unless it is asked for by `show`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SidePane } from './side-panes.ts';

test('a pane that moves the document comes and goes once no second click can follow', async () => {
  const heard = new Map<string, (event: { readonly timeStamp: number }) => void>();
  Object.assign(globalThis, {
    addEventListener: (name: string, listener: () => void) => heard.set(name, listener),
  });
  // Loaded only now, so that the listeners it registers land in `heard`.
  const { SidePanes } = await import('./side-panes.ts');
  const press = () => heard.get('pointerdown')!({ timeStamp: performance.now() });
  let isSelected = false;
  let changed = () => {};
  const change = () => new Promise<void>(resolve => (changed = resolve));
  const pane = { id: 'text', title: 'Text', side: 'left', suits: () => isSelected } as unknown as SidePane;
  const panes = new SidePanes([pane], () => changed());
  panes.show('text');
  for (const shown of [true, false]) {
    press();
    isSelected = shown;
    assert.equal(panes.shown.length, shown ? 0 : 1);
    // Reading `shown` starts the timer; when that ends, `changed` resolves the promise and the
    // list is read again.
    while (panes.shown.length !== (shown ? 1 : 0)) await change();
  }
  // Whoever asks for it doesn't wait.
  press();
  isSelected = true;
  panes.show('text');
  assert.equal(panes.shown.length, 1);
});
