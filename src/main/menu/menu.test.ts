/*
 * Drives the live menu and the helpers that find, list and press items by label, and compares what
 * a person would see. Tests of the live menu take a new one from `liveMenu`, give it partial
 * states and read the drawn items back through `menuItemAt`. That function throws where a path
 * leads to no item, which is how a missing item is proved.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { clickMenuPath, menuItemAt, menuSnapshot } from '#main/automation/drive-menu.ts';
import { Menu } from '#shell/menu.ts';
import type { MenuItem } from '#shell/shell.ts';
import { helpMenu, type MenuActions } from './application-menu.ts';
import { LiveMenu } from './live-menu.ts';

const done: string[] = [];
/**
 * Whatever name is asked for gives a function that notes that name, so the menu's code can use
 * actions that are not listed here. `has` makes an `in` check succeed as well.
 */
const actions: MenuActions = new Proxy(
  {},
  { get: (_, id: string) => () => void done.push(id), has: () => true },
);

function liveMenu() {
  const menus = new Menu();
  const live = new LiveMenu(menus, actions, 'linux');
  let draws = 0;
  // Listens only after the constructor has drawn once, so the count starts at 0 and tells of later
  // drawings alone.
  menus.changed(() => draws++);
  return { live, menus, draws: () => draws };
}

test('save items follow the page, and the menu is drawn only when something changed', () => {
  const { live, menus, draws } = liveMenu();
  // Looks the item up at each call, since a drawing sets another menu and an item kept from before
  // would be out of date.
  const save = () => menuItemAt(menus.current(), ['File', 'Save']).enabled;
  assert.equal(save(), false);
  live.update({ saveEnabled: true });
  // Merges into an equal state, so `update` returns early and the count stays at 1.
  live.update({ saveEnabled: true });
  assert.deepEqual([save(), draws()], [true, 1]);
});

test('the checks of Grid and Guides are the page’s to report', () => {
  const { live, menus } = liveMenu();
  live.update({ front: 'pptx' });
  const items = () => menuItemAt(menus.current(), ['View', 'Grid and Guides']).submenu ?? [];
  // A separator may have no `checked` at all; the comparison turns that into false.
  const checks = () => items().map(({ enabled, checked }) => [enabled, checked === true]);
  const report = {
    'view.rulers': true,
    'view.gridlines': false,
    'view.guides': true,
    'view.snapToGrid': false,
  };
  assert.equal(live.setGridAndGuidesChecks(report), true);
  const reported = checks();
  assert.deepEqual(reported.slice(0, 4), [
    [true, true],
    [true, false],
    [true, true],
    [true, false],
  ]);
  // Without `view.guides` its value is undefined and not a boolean, so the whole report is refused
  // and the earlier checks stay.
  const { 'view.guides': _, ...three } = report;
  for (const wrong of [three, 'on', undefined]) assert.equal(live.setGridAndGuidesChecks(wrong), false);
  assert.deepEqual(checks(), reported);
  assert.equal(live.setGridAndGuidesChecks(null), true);
  assert.ok(items().every(({ kind, enabled }) => kind === 'separator' || enabled === false));
});

test('workbooks and presentations can always be opened read-only', () => {
  const { live, menus } = liveMenu();
  const path = ['File', 'Always Open as Read-only'];
  assert.throws(() => menuItemAt(menus.current(), path), /No menu item/);
  live.update({ front: 'xlsx', readOnlyRecommended: true });
  assert.equal(menuItemAt(menus.current(), path).checked, true);
  // The flag is still true in the merged state; the item goes because of the kind of document.
  // `forgetFront` then clears the flag, so the next workbook starts without it.
  live.update({ front: 'docx' });
  assert.throws(() => menuItemAt(menus.current(), path), /No menu item/);
  live.forgetFront();
  live.update({ front: 'xlsx' });
  assert.throws(() => menuItemAt(menus.current(), path), /No menu item/, 'until the next one reports');
});

test('Help stands as each platform has it', () => {
  const labels = (platform: NodeJS.Platform) =>
    menuSnapshot([helpMenu(actions, platform)])[0].submenu?.map(({ label }) => label);
  const everywhere = ['kestro Website', 'Contact Support'];
  assert.deepEqual(labels('linux'), [...everywhere, 'About kestro']);
  assert.deepEqual(labels('win32'), [...everywhere, 'Check for Updates…', 'About kestro']);
  assert.deepEqual(labels('darwin'), everywhere);
});

test('items are found and pressed by what a person reads', async () => {
  const item = (label: string, more: Partial<MenuItem> = {}): MenuItem => ({
    id: label,
    kind: 'normal',
    label,
    ...more,
  });
  // A single `&` marks a key and isn't shown, while `&&` reads as one `&`. Separators and
  // invisible items don't appear in the snapshot.
  const menu = [
    item('&File', {
      submenu: [
        item('&Save', { enabled: false }),
        { id: 'line', kind: 'separator', label: '' },
        item('Secret', { visible: false }),
        item('A && B', { kind: 'check', checked: true }),
      ],
    }),
  ];
  assert.deepEqual(menuSnapshot(menu), [
    {
      label: 'File',
      enabled: true,
      submenu: [
        { label: 'Save', enabled: false },
        { label: 'A & B', enabled: true, checked: true },
      ],
    },
  ]);
  const pressed: string[] = [];
  const press = (path: string[]) => clickMenuPath(menu, path, ({ id }) => pressed.push(id), 1);
  assert.equal(await press(['File', 'A & B']), 'A & B');
  assert.deepEqual(pressed, ['A && B']);
  // The order of the checks shows here: with a further label after `Save`, the missing submenu is
  // told and not that the item is disabled.
  for (const [path, problem] of [
    [['File'], 'Menu item "File" opens a submenu.'],
    [['File', 'Save'], 'Menu item "Save" is disabled.'],
    [['File', 'Save', 'x'], 'Menu item "Save" has no submenu.'],
    [['File', 'Secret'], 'No menu item "Secret" in File (it has: Save, A & B).'],
    [['Edit'], 'No menu item "Edit" in the menu bar (it has: File).'],
    [[], 'A menu path needs at least one label.'],
  ] as const)
    await assert.rejects(press([...path]), { message: problem });
  assert.throws(() => menuItemAt(undefined, ['File']), /no application menu/);
  assert.deepEqual(menuSnapshot(undefined), []);
});
