// Keys that had to wait do in their field what the browser would have done, also where somebody types elsewhere by now.

type Keys = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'shiftKey'>;

const moves: Readonly<Record<string, readonly ['backward' | 'forward' | 'left' | 'right', string, string]>> =
  {
    ArrowLeft: ['left', 'character', 'word'],
    ArrowRight: ['right', 'character', 'word'],
    ArrowUp: ['backward', 'line', 'line'],
    ArrowDown: ['forward', 'line', 'line'],
    Home: ['left', 'lineboundary', 'documentboundary'],
    End: ['right', 'lineboundary', 'documentboundary'],
  };

/** In place of what is selected. Undo takes it back alone while the field has the keyboard. */
export function writeLate(area: HTMLTextAreaElement, text: string): void {
  if (document.activeElement === area) document.execCommand('insertText', false, text);
  else replace(area, text, area.selectionStart, area.selectionEnd);
}

/** Moves the caret, or deletes at it. */
export function pressLate(area: HTMLTextAreaElement, event: Keys): void {
  const { key, shiftKey, ctrlKey, metaKey } = event;
  if (document.activeElement !== area) pressUnseen(area, key);
  else if (key === 'Backspace' || key === 'Delete')
    document.execCommand(key === 'Delete' ? 'forwardDelete' : 'delete');
  else if (moves[key]) {
    const [way, by, further] = moves[key];
    getSelection()?.modify(shiftKey ? 'extend' : 'move', way, ctrlKey || metaKey ? further : by);
  }
}

function pressUnseen(area: HTMLTextAreaElement, key: string): void {
  const { selectionStart: from, selectionEnd: to, value } = area;
  const [before, behind] = [Math.max(0, from - 1), to + 1];
  if (key === 'Backspace') replace(area, '', from === to ? before : from, to);
  else if (key === 'Delete') replace(area, '', from, from === to ? behind : to);
  else {
    const at = { ArrowLeft: before, ArrowRight: behind, Home: 0, End: value.length }[key];
    if (at !== undefined) area.setSelectionRange(at, at);
  }
}

function replace(area: HTMLTextAreaElement, text: string, from: number, to: number): void {
  area.setRangeText(text, from, to, 'end');
  area.dispatchEvent(new InputEvent('input'));
}
