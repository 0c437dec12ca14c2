// A menu that opens at a point, for what lies under the pointer: commands by their ids, parted by lines.
import type { Command } from '#pages/shared/commands/command.ts';
import { shownShortcut } from '#pages/shared/commands/shortcuts.ts';
import { placePanel, showPanel } from './popup-panel.ts';

/** Ids of commands; an empty text draws a line. Commands that mean nothing now are left out. */
export type PopupEntries = readonly string[];

let closeOpen = () => {};

/** Runs the chosen command with `run`. Colors come from `host`, the element over which the menu opens. */
export function openPopupMenu(
  host: HTMLElement,
  point: { readonly x: number; readonly y: number },
  entries: PopupEntries,
  commands: ReadonlyMap<string, Command>,
  run: (id: string) => void,
): void {
  closeOpen();
  const menu = document.createElement('div');
  menu.className = 'popup-menu';
  menu.role = 'menu';
  const listed = entries.filter(id => id === '' || isThere(commands.get(id)));
  for (const [at, id] of listed.entries()) {
    if (id === '') {
      if (menu.hasChildNodes() && listed[at + 1]) menu.append(document.createElement('hr'));
    } else menu.append(itemOf(commands.get(id)!));
  }
  const before = document.activeElement as HTMLElement | null;
  const close = showPanel(host, menu, () => {
    closeOpen = () => {};
  });
  closeOpen = close;
  const choose = (item: Element | null | undefined) => {
    const { id } = (item as HTMLElement | null)?.dataset ?? {};
    if (!id) return;
    close();
    before?.focus({ preventScroll: true });
    run(id);
  };
  menu.addEventListener('click', event => choose((event.target as Element).closest('button')));
  menu.addEventListener('keydown', event => {
    const items = [...menu.querySelectorAll<HTMLElement>('button:enabled')];
    const at = items.indexOf(document.activeElement as HTMLElement);
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    event.stopPropagation();
    if (step) items[(at + step + items.length) % items.length]?.focus();
    else if (event.key === 'Enter' || event.key === ' ') choose(items[at]);
    else if (event.key.length === 1) {
      // The first letter chooses an item, or goes around those that share it.
      const letter = event.key.toLowerCase();
      const named = items.filter(item => item.textContent?.toLowerCase().startsWith(letter));
      const next = named.find(item => items.indexOf(item) > at) ?? named[0];
      if (named.length === 1) choose(next);
      else next?.focus();
    } else if (event.key === 'Escape' || event.key === 'Tab') {
      close();
      before?.focus({ preventScroll: true });
    } else return;
    event.preventDefault();
  });
  placePanel(menu, point);
  menu.querySelector<HTMLElement>('button:enabled')?.focus({ preventScroll: true });
}

const isThere = (command: Command | undefined) => command !== undefined && !command.absent;

function itemOf({ id, label, shortcut, enabled, checked }: Command): HTMLElement {
  const item = document.createElement('button');
  item.type = 'button';
  item.role = checked === undefined ? 'menuitem' : 'menuitemcheckbox';
  item.disabled = !enabled;
  item.dataset.id = id;
  if (checked !== undefined) item.ariaChecked = String(checked);
  const keys = document.createElement('kbd');
  keys.textContent = shownShortcut(shortcut) ?? '';
  item.append(label, keys);
  return item;
}
