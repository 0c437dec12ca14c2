// A key that was pressed before its place had the keyboard, pressed there.

/** Answers whether nobody used it: the browser's text input would follow. */
export const pressedHere = (event: KeyboardEvent): boolean =>
  (document.activeElement ?? document.body).dispatchEvent(new KeyboardEvent(event.type, event));

/** The whole press, with the text that it types. */
export function pressAgain(event: KeyboardEvent): void {
  if (!pressedHere(event) || event.type !== 'keydown') return;
  const { key, ctrlKey, metaKey, altKey } = event;
  if ((ctrlKey || metaKey) && key === 'a') document.execCommand('selectAll');
  const isBreak = key === 'Enter';
  if (ctrlKey || metaKey || altKey || (key.length > 1 && !isBreak)) return;
  if (isBreak) writeHere('insertLineBreak');
  else writeHere('insertText', key);
}

/** As if the browser had put it in: the editor is asked first, and may leave it to the browser. */
export function writeHere(inputType: 'insertText' | 'insertLineBreak', text?: string): void {
  const input = new InputEvent('beforeinput', {
    inputType,
    data: text ?? null,
    bubbles: true,
    cancelable: true,
  });
  const { activeElement } = document;
  // Where nothing can be written, the browser would write into what had the keyboard before.
  if (activeElement?.dispatchEvent(input) && activeElement.matches(written))
    document.execCommand(inputType, false, text ?? '');
}

const written = 'input, textarea, [contenteditable]';
