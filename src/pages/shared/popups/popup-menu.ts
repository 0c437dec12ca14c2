// A menu that opens at a point, for what lies under the pointer: commands by their ids, parted by lines.
import type { Command } from '#pages/shared/commands/command.ts';
import { shownShortcut } from '#pages/shared/commands/shortcuts.ts';

/** Ids of commands; an empty text draws a line. Commands that mean nothing now are left out. */
export type PopupEntries = readonly string[];

let closeOpen = () => {};

/** Runs the chosen command with `run`. Colors come from `host`, the element over which the menu opens. */
export function openPopupMenu(
  host: HTMLElement,
  { x, y }: { readonly x: number; readonly y: number },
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
  const events = new AbortController();
  const before = document.activeElement as HTMLElement | null;
  const close = () => {
    events.abort();
    menu.remove();
    closeOpen = () => {};
  };
  closeOpen = close;
  const choose = (item: Element | null | undefined) => {
    const { id } = (item as HTMLElement | null)?.dataset ?? {};
    if (!id) return;
    close();
    before?.focus({ preventScroll: true });
    run(id);
  };
  const options = { signal: events.signal, capture: true };
  addEventListener('pointerdown', event => !menu.contains(event.target as Node) && close(), options);
  // Of the window: fields lose the keyboard to the menu itself.
  addEventListener('blur', event => event.target === window && close(), options);
  // What lies below would take the press for its own, and lose what the menu is about.
  for (const type of ['pointerdown', 'mousedown'])
    menu.addEventListener(type, event => event.stopPropagation());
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
  host.append(menu);
  Object.assign(menu.style, { left: '0', top: '0' });
  // Over a panel that was moved into its place, lengths count from there.
  const { left, top, width, height } = menu.getBoundingClientRect();
  menu.style.left = `${Math.max(Math.min(x, innerWidth - width - 4), 0) - left}px`;
  menu.style.top = `${Math.max(Math.min(y, innerHeight - height - 4), 0) - top}px`;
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
