// Presses keys in a web page by their names, such as "Enter" or "Control+A".
import type { ForeignPage } from '#shell/shell.ts';
import type { PressEffect } from './page-scripts.ts';

const MODIFIERS: Readonly<Record<string, number>> = {
  alt: 1,
  option: 1,
  ctrl: 2,
  control: 2,
  meta: 4,
  cmd: 4,
  command: 4,
  shift: 8,
};

/** Names that people use, and the key code that pages read. */
const keys: Readonly<Record<string, readonly [key: string, code: number]>> = {
  enter: ['Enter', 13],
  return: ['Enter', 13],
  tab: ['Tab', 9],
  space: [' ', 32],
  escape: ['Escape', 27],
  esc: ['Escape', 27],
  backspace: ['Backspace', 8],
  delete: ['Delete', 46],
  up: ['ArrowUp', 38],
  down: ['ArrowDown', 40],
  left: ['ArrowLeft', 37],
  right: ['ArrowRight', 39],
  arrowup: ['ArrowUp', 38],
  arrowdown: ['ArrowDown', 40],
  arrowleft: ['ArrowLeft', 37],
  arrowright: ['ArrowRight', 39],
  home: ['Home', 36],
  end: ['End', 35],
  pageup: ['PageUp', 33],
  pagedown: ['PageDown', 34],
};

export interface Keystroke {
  readonly key: string;
  readonly code: number;
  readonly modifiers: number;
  /** What it types; nothing for keys that only do something. */
  readonly text: string | undefined;
}

/** Fails on a modifier that there isn't, before anything is pressed. */
export function readKeystroke(combination: string): Keystroke {
  const parts = combination.split('+').map(part => part.trim());
  let name = parts.pop()!;
  if (name === '') {
    name = '+';
    if (parts.at(-1) === '') parts.pop();
  }
  const modifiers = parts.reduce((sum, part) => {
    const modifier = MODIFIERS[part.toLowerCase()];
    if (modifier === undefined) throw new Error(`Unknown modifier "${part}" in "${combination}".`);
    return sum | modifier;
  }, 0);
  const [key, code] = keys[name.toLowerCase()] ?? [name, codeOf(name)];
  const types = key === 'Enter' ? '\r' : key.length === 1 ? key : undefined;
  return {
    key,
    code,
    modifiers,
    text: modifiers & (MODIFIERS.control! | MODIFIERS.meta!) ? undefined : types,
  };
}

/** Of a letter, a digit or a function key. Those of other signs differ by keyboard, and their characters' own are other keys'. */
function codeOf(name: string): number {
  if (/^[a-z\d]$/i.test(name)) return name.toUpperCase().charCodeAt(0);
  const [, number] = /^F(\d\d?)$/i.exec(name) ?? [];
  return number === undefined ? 0 : 111 + Number(number);
}

const moves = /^(?:Tab|Escape|Arrow\w+|Home|End|Page\w+)$/;
const edits = /^(?:Backspace|Delete)$/;

/** In a field most keys type. Elsewhere they press what has the keyboard, or are a command of the site. */
export function effectOfKey({ key, modifiers, text }: Keystroke, inField: boolean): PressEffect | 'type' {
  const plain = (modifiers & ~MODIFIERS.shift!) === 0;
  if (plain && moves.test(key)) return 'focus';
  if (!inField || key === 'Enter' || (modifiers & MODIFIERS.alt!) !== 0) return 'act';
  if (text !== undefined) return 'type';
  return edits.test(key) || /^[acvxz]$/i.test(key) ? 'focus' : 'act';
}

export async function pressKey(page: Pick<ForeignPage, 'input'>, combination: string): Promise<void> {
  const { key, code, modifiers, text } = readKeystroke(combination);
  const event = { kind: 'key', key, windowsVirtualKeyCode: code, modifiers } as const;
  await page.input({ ...event, type: 'rawKeyDown' });
  if (text !== undefined) await page.input({ ...event, type: 'char', text });
  await page.input({ ...event, type: 'keyUp' });
}
