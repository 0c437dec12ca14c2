// The main process's menu as the page draws it: where an item names a command of the page, the command says
// what it is called now, whether it can be used, and what it does.
import type { Command } from '#pages/shared/commands/command.ts';
import { type MenuItem, menuLabel } from '#shared/menu.ts';

export interface ShownItem {
  readonly id: string;
  readonly kind: MenuItem['kind'];
  readonly text: string;
  readonly accessKey?: string;
  readonly shortcut?: string;
  readonly enabled: boolean;
  readonly checked?: boolean;
  readonly icon?: string;
  readonly submenu?: readonly ShownItem[];
}

/** Without hidden items, and without separators that part nothing. */
export function shownMenu(
  items: readonly MenuItem[],
  commands: ReadonlyMap<string, Command>,
): readonly ShownItem[] {
  const shown = items.filter(({ visible = true }) => visible).map(item => shownItem(item, commands));
  return shown.filter(({ kind }, at) => {
    const parts = shown[at - 1]?.kind !== 'separator' && at > 0 && at < shown.length - 1;
    return kind !== 'separator' || parts;
  });
}

/** What the main process does itself, drawn like the page's command for the same. */
const alike: Readonly<Record<string, string>> = {
  'document-save': 'file.save',
  'document-save-as': 'file.saveAs',
};

function shownItem(item: MenuItem, commands: ReadonlyMap<string, Command>): ShownItem {
  const command = commands.get(item.id);
  const icon = commands.get(alike[item.id] ?? item.id)?.icon;
  const { text, key } = menuLabel(item.label);
  const checked = command ? command.checked : item.checked;
  return {
    id: item.id,
    kind: command?.checked === undefined ? item.kind : 'check',
    // Undo and Redo name their step; all others are called as the menu says.
    text: command && /^edit\.(?:un|re)do$/.test(item.id) ? command.label : text,
    ...(key && { accessKey: key }),
    ...((command?.shortcut ?? item.shortcut) && { shortcut: command?.shortcut ?? item.shortcut }),
    enabled: command ? command.enabled : item.enabled !== false,
    ...(checked !== undefined && { checked }),
    ...(icon && { icon }),
    ...(item.submenu && { submenu: shownMenu(item.submenu, commands) }),
  };
}

/** Every item that can be chosen, submenus included. */
export function menuLeaves(items: readonly ShownItem[]): readonly ShownItem[] {
  return items.flatMap(item =>
    item.submenu ? menuLeaves(item.submenu) : item.kind === 'separator' ? [] : [item],
  );
}
