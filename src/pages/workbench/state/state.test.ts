/*
 * Checks the workbench's state and the commands, keys and ribbon rows it works with, without a
 * window or a main process. Where code talks to the main process, a test first hands `useKestro`
 * an object with just the methods that are called, and workbench and tabs are small objects cast
 * to their types. The order of calls is mostly checked by pushing words into an array and
 * comparing it at the end. The bridge set by `useKestro` is shared, so each test that needs one
 * sets its own before the code under test runs.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Kestro, useKestro } from '#bridge/kestro.ts';
import { MalformedXmlError } from '#core/xml/errors.ts';
import { type Command, command } from '#pages/shared/commands/command.ts';
import type { RibbonControl } from '#pages/shared/commands/ribbon.ts';
import { pressedKeys, shortcutKeys, shownShortcut, withoutKeys } from '#pages/shared/commands/shortcuts.ts';
import { ribbonBlocks } from '#pages/workbench/ribbon/group-rows.ts';
import type { HeldSave } from '#shared/channels/documents/documents.ts';
import { IPC } from '#shared/channels.ts';
import { type MenuItem, menuLabel } from '#shared/menu.ts';
import { UserFacingError } from '#types/errors.ts';
import { DocumentEvents } from './document-events.ts';
import { menuLeaves, shownMenu } from './menu-model.ts';
import { Questions } from './questions.ts';
import { replacedWorksheets } from './replaced-worksheets.ts';
import { readSession, writtenSession } from './session.ts';
import { type ReadyTab, type TabsState, withoutTab, withTabMoved } from './tabs.ts';
import { UnsavedWork } from './unsaved-work.ts';
import type { Workbench } from './workbench.ts';

test('the menu shows what the page can do now', () => {
  const undo: Command = {
    id: 'edit.undo',
    label: 'Undo Typing',
    shortcut: 'Mod+Z',
    enabled: true,
    run: () => {},
  };
  const line = (id: string): MenuItem => ({ id, kind: 'separator', label: '' });
  // Covers each case of a separator: first, last, needed, and doubled once the hidden item between
  // `a` and `b` is gone.
  const items: readonly MenuItem[] = [
    line('first'),
    { id: 'edit.undo', kind: 'normal', label: '&Undo', enabled: false },
    line('a'),
    { id: 'hidden', kind: 'normal', label: 'Hidden', visible: false },
    line('b'),
    {
      id: 'more',
      kind: 'normal',
      label: 'R&&D &More',
      submenu: [{ id: 'own', kind: 'check', label: 'Own' }],
    },
    line('last'),
  ];
  const shown = shownMenu(items, new Map([[undo.id, undo]]));
  // Without the hidden item, `first` goes for standing at place 0, `b` for following `a`, and
  // `last` for ending the list. Only `a` stays. Separators have no text, so their kind is compared
  // instead.
  assert.deepEqual(
    shown.map(({ text, kind }) => text || kind),
    ['Undo Typing', 'separator', 'R&D More'],
  );
  // The menu says that Undo is disabled, but the page's command is enabled and wins.
  assert.deepEqual([shown[0].enabled, shown[0].accessKey, shown[2].accessKey], [true, 'u', 'm']);
  // `more` itself isn't listed, as an item with a submenu only leads to others.
  assert.deepEqual(
    menuLeaves(shown).map(({ id }) => id),
    ['edit.undo', 'own'],
  );
  assert.deepEqual(menuLabel('Save && Close'), { text: 'Save & Close' });
});

test('what a document takes over from a worksheet is kept against a crash before the worksheet counts as saved', async () => {
  const steps: string[] = [];
  // The handler is called without a promise to wait for, so the answer to the main process marks
  // the end.
  const done = Promise.withResolvers<void>();
  let save = (_: HeldSave) => {};
  useKestro({
    // `listen` may ask for several channels; only the handler for saved worksheets is kept, to be
    // called by hand below.
    on: (channel: object, hear: typeof save) => {
      if (channel === IPC.heldSaved) save = hear;
    },
    message: () => {
      steps.push('answered');
      done.resolve();
    },
  } as unknown as Kestro);
  const workbench = {
    ready: () => ({ view: { takeBack: async () => void steps.push('taken') } }),
    // Waits a turn before it notes its step. An answer sent without waiting for this promise would
    // come before `kept` and fail the test.
    keepDocument: async () => {
      await Promise.resolve();
      steps.push('kept');
    },
  } as unknown as Workbench;
  new DocumentEvents(workbench).listen();
  save({ requestId: '1', holder: { docId: 'a', object: 'b' }, bytes: new Uint8Array() });
  await done.promise;
  assert.deepEqual(steps, ['taken', 'kept', 'answered']);
});

test('what is still being typed is kept again after a save, which takes the copy before it away', async ({
  mock,
}) => {
  // Only `setTimeout` is under the test's control; `setImmediate` stays real, since `pause` needs
  // it to let pending promises run.
  mock.timers.enable({ apis: ['setTimeout'] });
  const kept: boolean[] = [];
  useKestro({
    request: async () => {},
    keepUnsaved: async ({ isTyping = false }) => {
      kept.push(isTyping);
      return true;
    },
  } as Partial<Kestro> as Kestro);
  let typed: string | undefined = '42';
  const view = {
    // `unsaved` is false throughout, so the typed text is the only reason to keep a copy. It is
    // read on each call, so changing `typed` later takes effect.
    state: () => ({ editGeneration: 1, unsaved: false, typed }),
    subscribe: () => () => {},
    copy: async () => ({}),
  };
  const tab = { view, document: { docId: 'a' } } as unknown as ReadyTab;
  const work = new UnsavedWork(() => {});
  work.follow('a', tab.view, () => tab);
  const pause = async () => {
    mock.timers.tick(60_000);
    await new Promise(setImmediate);
  };
  await pause();
  work.saved('a');
  await pause();
  // One copy before the save and one after it, both marked as typing.
  assert.deepEqual(kept, [true, true]);
  typed = undefined;
  work.saved('a');
  await pause();
  // With nothing being typed, the pause after the save adds no third copy.
  assert.equal(kept.length, 2);
});

test('a worksheet’s tab closes when its document comes to hold another one', async () => {
  const numbers = (value: number) => new Uint8Array([value]);
  const closed: string[] = [];
  const contents = new Map([
    ['same', numbers(1)],
    ['changed', numbers(1)],
    ['gone', numbers(1)],
    ['elsewhere', numbers(1)],
  ]);
  // Serves both requests: without `objects` it names the worksheet open in another window, with
  // them it notes which ones are to be left.
  const request = async (_: unknown, { objects }: { readonly objects?: readonly string[] }) =>
    objects ? closed.push(`elsewhere: ${objects}`) : ['elsewhere'];
  useKestro({ request } as unknown as Kestro);
  // The first three are tabs of this window; `elsewhere` is known only through the request.
  const held = [...contents.keys()].slice(0, 3).map(object => ({
    id: object,
    document: { heldBy: { docId: 'text', object } },
  }));
  const workbench = {
    heldIn: () => held,
    tabs: { state: () => ({ front: 'changed' }) },
    close: async (id: string) => closed.push(id),
    showDocument: (docId: string) => closed.push(`then ${docId}`),
    questions: { notify: () => {} },
  } as unknown as Workbench;
  // `slice` gives a new array each time, so `same` can only count as unchanged if the bytes are
  // compared, not the objects.
  const view = { heldContent: async (object: string) => contents.get(object)?.slice() };
  const holder = { document: { docId: 'text', name: 'text.docx' }, view } as unknown as ReadyTab;
  // The contents are read here for the first time; the changes below must come after it, and the
  // second reading happens in `closeReplaced`.
  const closeReplaced = await replacedWorksheets(workbench, holder);
  contents.set('changed', numbers(2));
  contents.delete('gone');
  contents.delete('elsewhere');
  await closeReplaced();
  // `changed` went from 1 to 2, and `gone` and `elsewhere` can't be found any more. The document
  // is shown since `changed` was in front, after the tabs are closed and before the other windows
  // are told.
  assert.deepEqual(closed, ['changed', 'gone', 'then text', 'elsewhere: changed,gone,elsewhere']);
});

test('keys are found however a keyboard names them', () => {
  const press = { key: 'a', code: 'KeyA', ctrlKey: false, metaKey: false, altKey: false, shiftKey: false };
  // Each event overrides the plain press above. The Greek letter is found by its `code`, and so is
  // the 1 that Shift turns into an exclamation mark; the order of modifiers in a shortcut doesn't
  // matter.
  for (const [event, shortcut] of [
    [{ key: 's', ctrlKey: true }, 'Mod+S'],
    [{ key: 'S', ctrlKey: true, shiftKey: true }, 'Shift+Mod+S'],
    [{ key: 'σ', code: 'KeyS', ctrlKey: true }, 'Mod+S'],
    [{ key: '!', code: 'Digit1', ctrlKey: true, shiftKey: true }, 'Mod+Shift+1'],
    [{ key: '+', ctrlKey: true }, 'Mod+Plus Mod+='],
    [{ key: ' ', ctrlKey: true }, 'Mod+Space'],
    [{ key: 'F4', altKey: true }, 'Alt+F4'],
  ] as const)
    assert.ok(shortcutKeys(shortcut).includes(pressedKeys({ ...press, ...event })), shortcut);
  // Of several shortcuts only the first is shown.
  assert.equal(shownShortcut('Mod+Shift+ArrowUp Mod+U'), 'Ctrl+Shift+↑');
});

test('a command tells no key that a document has taken', () => {
  const zoom = command('view.zoomOut', 'Zoom Out', () => {}, { shortcut: 'Mod+- Mod+Alt+-' });
  assert.equal(withoutKeys(zoom, new Set(['Mod+-'])).shortcut, 'Mod+Alt+-');
  assert.equal(withoutKeys(zoom, new Set(['Mod+-', 'Mod+Alt+-'])).shortcut, undefined);
  // Strict equality: where no key is taken, the very same command comes back, not a copy.
  assert.equal(withoutKeys(zoom, new Set(['Mod+0'])), zoom);
});

test('a session comes back with its tabs, and damage never stops the start', () => {
  const tabs = ['/a/One.docx', '/a/two.txt'].map(path => ({ path, name: '', kind: 'text' as const }));
  // The names written are empty and both kinds are `text`, yet the right ones come back: only the
  // path is read, and name and kind are worked out from it.
  const session = readSession(writtenSession({ tabs, front: '/a/two.txt' }));
  assert.deepEqual(
    session.tabs.map(({ name, kind }) => [name, kind]),
    [
      ['One.docx', 'docx'],
      ['two.txt', 'text'],
    ],
  );
  assert.equal(session.front, '/a/two.txt');
  const damaged =
    '{"scopes":{"documents":{"tabs":[{"path":1},null,{"path":"/a"},{"path":"/a"}],"front":"/b"}}}';
  // The number and the `null` are dropped, and the path that stands there twice gives one tab.
  assert.deepEqual(
    readSession(damaged).tabs.map(({ path }) => path),
    ['/a'],
  );
  // `null` is caught before parsing, the empty text fails in `JSON.parse`, and the other two hold
  // no `documents` to take apart.
  for (const text of [null, '', '[]', '{"scopes":1}']) assert.deepEqual(readSession(text).tabs, []);
});

test('closing a tab shows the one beside it; dragging keeps the one in front', () => {
  const tab = (id: string) => ({ id, phase: 'asleep', name: id, kind: 'text', filePath: id }) as const;
  const state: TabsState = { tabs: ['a', 'b', 'c'].map(tab), front: 'b' };
  // The right neighbour moves up; without one it is the left. Closing a tab that isn't in front
  // leaves the front alone, and closing the only one leaves `null`.
  assert.equal(withoutTab(state, 'b').front, 'c');
  assert.equal(withoutTab({ ...state, front: 'c' }, 'c').front, 'b');
  assert.equal(withoutTab(state, 'a').front, 'b');
  assert.equal(withoutTab({ tabs: [tab('a')], front: 'a' }, 'a').front, null);
  assert.deepEqual(
    withTabMoved(state, 'a', 2).tabs.map(({ id }) => id),
    ['b', 'c', 'a'],
  );
});

test('small ribbon controls stand in two rows of about one length, in their order', () => {
  const small = (command: string): RibbonControl => ({ kind: 'toggle', command });
  const blocks = ribbonBlocks([
    { kind: 'button', command: 'paste', large: true },
    { kind: 'font', command: 'font' },
    { kind: 'size', command: 'size' },
    ...['bold', 'italic', 'underline', 'strike', 'color'].map(small),
  ]);
  assert.equal(blocks[0].kind, 'large');
  const rows = blocks[1].kind === 'rows' ? blocks[1].rows : [];
  // The rows are balanced by length, not by count: two wide controls stand over five small ones.
  assert.deepEqual(
    rows.map(row => row.map(control => ('command' in control ? control.command : ''))),
    [
      ['font', 'size'],
      ['bold', 'italic', 'underline', 'strike', 'color'],
    ],
  );
  // A break with nothing behind it begins no row.
  const [ended] = ribbonBlocks([
    small('bold'),
    { kind: 'break' },
    { kind: 'button', command: 'paste', large: true },
  ]);
  assert.equal(ended?.kind === 'rows' && ended.rows.length, 1);
});

test('what an engine met in a part is never shown to a person', () => {
  const questions = new Questions();
  const raw = '<Relationships> lies in another namespace';
  // Nobody answers the question, so the promise stays open and isn't awaited. The question is
  // there at once, because `showError` runs up to its first `await` within the call.
  void questions.showError(new MalformedXmlError(raw));
  const [shown] = questions.shown.state().questions;
  assert.match(shown!.detail!, /^Nothing was changed\./);
  assert.doesNotMatch(JSON.stringify(shown), /namespace/);
});

test('what was given up on purpose is no error', () => {
  const questions = new Questions();
  void questions.showError(new DOMException('The workbook was closed', 'AbortError'));
  assert.deepEqual(questions.shown.state().questions, []);
});

test('an error that still shows is not told twice, but again after its answer', async () => {
  const questions = new Questions();
  const shown = () => questions.shown.state().questions;
  // The second round shows that an answered message is forgotten and can be told anew.
  for (const _ of ['first', 'again']) {
    // All three calls are made before any answer, so the second `Locked` finds the first one
    // waiting and adds no question.
    const told = ['Locked', 'Locked', 'Full'].map(text => questions.showError(new UserFacingError(text)));
    assert.deepEqual(
      shown().map(({ message }) => message),
      ['Locked', 'Full'],
    );
    // Each answer puts a new list into the store, so the one being walked through here doesn't
    // change.
    for (const { answer } of shown()) answer(0, '');
    // Also waits for the call that was not shown, which ends with the first. After this no message
    // is remembered, as the next round needs.
    await Promise.all(told);
  }
});
