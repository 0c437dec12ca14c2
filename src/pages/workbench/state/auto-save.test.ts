/*
 * Runs `AutoSave` against a made-up workbench and a mocked clock, and counts the saves that follow
 * when only the tab's record turns dirty.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { settings } from '#pages/shared/settings/settings.ts';
import { Store } from '#pages/shared/store.ts';
import { AutoSave } from './auto-save.ts';
import type { ReadyTab, TabsState } from './tabs.ts';
import type { Workbench } from './workbench.ts';

test('AutoSave also writes what no editor knows of, such as a new password', async ({ mock }) => {
  mock.timers.enable({ apis: ['setTimeout'] });
  settings.update({ autoSave: true });
  // This view never reports a change and stays at generation 0, so a save can only come from the
  // record in `tabs`.
  const view = { state: () => ({ editGeneration: 0, unsaved: false }), subscribe: () => () => {} };
  const tabWith = (dirty: boolean) =>
    ({
      id: 'a',
      phase: 'ready',
      filePath: '/a.docx',
      bars: [],
      document: { docId: 'a', dirty },
      view,
    }) as unknown as ReadyTab;
  const tabs = new Store<TabsState>({ tabs: [tabWith(false)], front: 'a' });
  const saves: string[] = [];
  const workbench = {
    tabs,
    ready: () => tabs.state().tabs[0],
    setBehind() {},
    async save(docId: string) {
      saves.push(docId);
      tabs.update({ tabs: [tabWith(false)] });
      return 'saved';
    },
  };
  new AutoSave(workbench as unknown as Workbench).start();
  // The second round shows that a saved document is forgotten: the generation is 0 again, and if
  // `seen` still held 0, no timer would start and the count would stay at 1.
  for (const count of [1, 2]) {
    tabs.update({ tabs: [tabWith(true)] });
    mock.timers.tick(60_000);
    // `setImmediate` isn't mocked, so this lets the rest of the save run after its `await`.
    await new Promise(setImmediate);
    assert.equal(saves.length, count);
  }
});
