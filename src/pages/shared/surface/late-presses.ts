// A press of the pointer on a document that still has to take in what was typed before: the document hears of it behind
// that, with all that the pointer did since. Else it would leave a text whose letters are still on their way.

export interface LateDocument {
  /** Whether something that was done before is still to come. */
  isLate(): boolean;
  /** Does it behind all that was done before. */
  inTurn(work: () => void): void;
  /** Whoever pressed goes on typing there. */
  focus(): void;
}

const following = [
  ...(['pointermove', 'pointerup', 'pointercancel', 'mousedown', 'mousemove', 'mouseup'] as const),
  ...(['click', 'dblclick', 'auxclick', 'contextmenu'] as const),
];

/** Fields and cards over the document have a caret and keys of their own. */
export const fieldsBeside = 'input, select, textarea:not(.text-input), [contenteditable], [data-beside]';

/** Presses on this element wait as long as its document is late. */
export function holdLatePresses(element: HTMLElement, document: LateDocument): void {
  const press = (event: PointerEvent) => {
    const isOwn = event.isTrusted && !(event.target as Element).closest(fieldsBeside);
    if (isOwn && document.isLate()) hold(event, document);
  };
  element.addEventListener('pointerdown', press, { capture: true });
}

function hold(press: PointerEvent, late: LateDocument): void {
  const held: (readonly [MouseEvent, EventTarget])[] = [];
  const events = new AbortController();
  const options = { capture: true, signal: events.signal };
  const keep = (event: MouseEvent) => {
    if (!event.isTrusted) return;
    // No mouse event would follow.
    if (event !== press) event.preventDefault();
    event.stopImmediatePropagation();
    held.push([event, event.target!]);
  };
  for (const type of following) document.addEventListener(type, keep, options);
  // The next press stands for itself.
  document.addEventListener('pointerdown', () => events.abort(), options);
  keep(press);
  late.focus();
  late.inTurn(() => {
    events.abort();
    for (const [event, target] of held) target.dispatchEvent(again(event));
  });
}

const again = (event: MouseEvent): MouseEvent =>
  event instanceof PointerEvent ? new PointerEvent(event.type, event) : new MouseEvent(event.type, event);
