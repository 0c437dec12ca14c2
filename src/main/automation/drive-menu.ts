// Reads and chooses menu items by their labels, for automated checks: they see and press what a person would.
import { menuLabel } from '#shared/menu.ts';
import type { MenuItem, WindowId } from '#shell/shell.ts';

type Menu = readonly MenuItem[] | undefined;

export interface MenuSnapshot {
  readonly label: string;
  readonly enabled: boolean;
  readonly checked?: boolean;
  readonly submenu?: readonly MenuSnapshot[];
}

const isShown = ({ kind, visible }: MenuItem) => kind !== 'separator' && visible !== false;

/** Access keys, spaces and the way dots are typed make no difference. */
const compared = (label: string) =>
  label
    .replaceAll('&', '')
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/\.{3}$/, '…');

/** The item that the labels lead to, from the menu bar down. */
export function menuItemAt(menu: Menu, path: readonly string[]): MenuItem {
  if (!menu) throw new Error('The app has no application menu.');
  if (path.length === 0) throw new Error('A menu path needs at least one label.');
  const [wanted, ...rest] = path;
  return rest.reduce(
    (item, next, depth) => {
      const above = path.slice(0, depth + 1);
      if (!item.submenu) throw new Error(`Menu item "${above.at(-1)}" has no submenu.`);
      return itemNamed(item.submenu, next, above.join(' ▸ '));
    },
    itemNamed(menu, wanted, 'the menu bar'),
  );
}

function itemNamed(items: readonly MenuItem[], wanted: string, where: string): MenuItem {
  const shown = items.filter(isShown);
  const found = shown.find(({ label }) => compared(label) === compared(wanted));
  if (found) return found;
  const offered = shown.map(({ label }) => menuLabel(label).text).join(', ');
  throw new Error(`No menu item "${wanted}" in ${where} (it has: ${offered}).`);
}

/** Does what a click would, and answers the item's label. */
export async function clickMenuPath(
  menu: Menu,
  path: readonly string[],
  click: (item: MenuItem, window: WindowId | undefined) => unknown,
  window: WindowId | undefined,
): Promise<string> {
  const item = menuItemAt(menu, path);
  const label = menuLabel(item.label).text;
  if (item.submenu) throw new Error(`Menu item "${label}" opens a submenu.`);
  if (item.enabled === false) throw new Error(`Menu item "${label}" is disabled.`);
  await click(item, window);
  return label;
}

export function menuSnapshot(menu: Menu): readonly MenuSnapshot[] {
  return (menu ?? []).filter(isShown).map(item => ({
    label: menuLabel(item.label).text,
    enabled: item.enabled !== false,
    ...((item.kind === 'check' || item.kind === 'radio') && { checked: item.checked === true }),
    ...(item.submenu && { submenu: menuSnapshot(item.submenu) }),
  }));
}
