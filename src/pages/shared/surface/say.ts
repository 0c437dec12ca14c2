// What people hear who have the window read to them, where nothing that has the keyboard tells it.

let region: HTMLElement | undefined;
let turn = false;

/** Has screen readers say this when they are done with what they say now. */
export function say(text: string): void {
  region ??= newRegion();
  const shown = region;
  // The same text once more is news, too.
  turn = !turn;
  const news = turn ? text : `${text}\u00a0`;
  // It has to be there before its text is.
  requestAnimationFrame(() => (shown.textContent = news));
}

function newRegion(): HTMLElement {
  const element = document.createElement('div');
  element.role = 'status';
  element.className = 'unseen';
  // Dialogs hide all else from screen readers.
  element.dataset.tabsterNeverHide = '';
  document.body.append(element);
  return element;
}
