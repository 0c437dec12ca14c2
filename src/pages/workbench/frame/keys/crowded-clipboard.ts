// The browser gets every copied file ready before a page hears of a paste, and all windows stand still meanwhile: for
// tens of thousands of files that takes minutes. Such a paste is held back, and the person told.
import { kestro } from '#bridge/kestro.ts';
import { pressedKeys } from '#pages/shared/commands/shortcuts.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';

const pasteKeys: ReadonlySet<string> = new Set(['Mod+V', 'Mod+Shift+V', 'Shift+Insert']);

/** Files are copied in another program, so the clipboard is looked at when the window gets the focus again. */
export function holdBackCrowdedPaste(notify: (message: string) => void): void {
  let crowded = false;
  const look = async () => {
    crowded = await kestro()
      .request(IPC.manyFilesCopied, undefined)
      .catch(() => false);
  };
  const press = (event: KeyboardEvent) => {
    if (!crowded) return;
    if (pasteKeys.has(pressedKeys(event))) {
      event.preventDefault();
      event.stopPropagation();
      notify(tr('Too many files are copied to be pasted at once. Copy fewer of them.'));
    }
    look();
  };
  addEventListener('focus', look);
  addEventListener('keydown', press, true);
  for (const type of ['copy', 'cut']) addEventListener(type, () => (crowded = false), true);
  look();
}
