// Keyboard shortcuts as commands write them: `Mod+Shift+S`, several parted by a blank. Signs lie elsewhere on keyboards
// of other languages: `tr('Mod+; ¦keys')` gives the keys that are usual there.
import { tr } from '#types/tr.ts';
import type { Command } from './command.ts';
import { commandWith } from './shown-command.ts';

export const isMac = /Mac/.test(globalThis.navigator?.platform ?? '');

/** Keys that mean nothing by themselves. */
export const modifiers: ReadonlySet<string> = new Set([
  'Alt',
  'AltGraph',
  'Control',
  'Meta',
  'Shift',
  'CapsLock',
]);

/** A key press in the order in which shortcuts are written, such as `Mod+Alt+Shift+F5`. */
export function pressedKeys(event: {
  readonly key: string;
  readonly code: string;
  readonly ctrlKey: boolean;
  readonly metaKey: boolean;
  readonly altKey: boolean;
  readonly shiftKey: boolean;
}): string {
  const mod = isMac ? event.metaKey : event.ctrlKey;
  const control = isMac && event.ctrlKey;
  const key = keyName(event);
  return [mod && 'Mod', control && 'Ctrl', event.altKey && 'Alt', event.shiftKey && 'Shift', key]
    .filter(Boolean)
    .join('+');
}

/** Save, Print and Close are for the window, whatever is being typed. */
export const isForWindow = (event: Parameters<typeof pressedKeys>[0]): boolean =>
  /^(?:Mod\+(?:Shift\+)?[SPW]|(?:Mod\+)?(?:Shift\+)?F12)$/.test(pressedKeys(event));

/** With a modifier the key's place counts where its character isn't a Latin letter, as on a Greek keyboard. */
function keyName({ key, code }: { readonly key: string; readonly code: string }): string {
  if (key === ' ') return 'Space';
  if (key === '+') return 'Plus';
  if (key.length > 1) return key;
  if (/[a-z]/i.test(key)) return key.toUpperCase();
  // Shift turns digits into signs that differ by keyboard.
  const digit = /^Digit(\d)$/.exec(code);
  if (digit) return digit[1];
  const letter = /^Key([A-Z])$/.exec(code);
  return letter && key.charCodeAt(0) > 127 ? letter[1] : key;
}

const order = ['Mod', 'Ctrl', 'Alt', 'Shift'];

/** The presses that a command's `shortcut` names, written as `pressedKeys` writes them. */
export function shortcutKeys(shortcut: string): readonly string[] {
  return shortcut.split(' ').map(keys => {
    const parts = keys.split('+');
    const held = order.filter(modifier => parts.includes(modifier));
    return [...held, parts.at(-1)].join('+');
  });
}

const macSigns: Readonly<Record<string, string>> = { Mod: '⌘', Ctrl: '⌃', Alt: '⌥', Shift: '⇧' };
const keySigns: Readonly<Record<string, string>> = {
  ArrowUp: '↑',
  ArrowDown: '↓',
  ArrowLeft: '←',
  ArrowRight: '→',
  Plus: '+',
};
/** As they stand on the keys. */
const keyNames: Readonly<Record<string, string>> = {
  Mod: tr('Ctrl'),
  Ctrl: tr('Ctrl'),
  Shift: tr('Shift ¦key'),
  Space: tr('Space ¦key'),
  Enter: tr('Enter ¦key'),
  Escape: tr('Esc'),
  Delete: tr('Del'),
  Home: tr('Home ¦key'),
  End: tr('End ¦key'),
  PageUp: tr('PgUp'),
  PageDown: tr('PgDn'),
  Click: tr('Click'),
};

/** As menus and tips show it: `Ctrl+Shift+S`, or `⇧⌘S` on macOS. */
export function shownShortcut(shortcut: string | undefined): string | undefined {
  const first = shortcut?.split(' ')[0];
  if (!first) return undefined;
  const parts = first.split('+').map(part => keySigns[part] ?? part);
  if (isMac) return parts.map(part => macSigns[part] ?? keyNames[part] ?? part).join('');
  return parts.map(part => keyNames[part] ?? part).join('+');
}

/** Tips and menus tell only keys that work: where a document has a use for them, the window's commands go without. */
export function withoutKeys(command: Command, taken: ReadonlySet<string>): Command {
  const keys = command.shortcut?.split(' ') ?? [];
  const left = keys.filter(key => !taken.has(key));
  return left.length === keys.length
    ? command
    : commandWith(command, { shortcut: left.join(' ') || undefined });
}
