// A key that was pressed before its place had the keyboard, pressed there.

/** Answers whether nobody used it: the browser's text input would follow. */
export const pressedHere = (event: KeyboardEvent): boolean =>
  (document.activeElement ?? document.body).dispatchEvent(new KeyboardEvent(event.type, event));

/** The whole press, with the text that it types. */
export function pressAgain(event: KeyboardEvent): void {
  if (!pressedHere(event) || event.type !== 'keydown') return;
  const { key, ctrlKey, metaKey, altKey } = event;
  const isBreak = key === 'Enter';
  if (ctrlKey || metaKey || altKey || (key.length > 1 && !isBreak)) return;
  const inputType = isBreak ? 'insertLineBreak' : 'insertText';
  const data = isBreak ? null : key;
  const input = new InputEvent('beforeinput', { inputType, data, bubbles: true, cancelable: true });
  // Where the editor leaves it to the browser, the browser has to be asked.
  if (document.activeElement?.dispatchEvent(input)) document.execCommand(inputType, false, data ?? '');
}
