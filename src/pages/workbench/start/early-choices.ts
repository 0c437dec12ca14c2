// What was done in the picture of the Start screen before the workbench stood, carried out in its order. The script in
// index.html remembers it.
import { flushSync } from 'react-dom';
import { pressAgain } from '#pages/workbench/frame/keys/press-again.ts';

/** Elements are named by their `data-choice`. */
interface EarlyChoices {
  /** What was clicked, and the keys that were pressed. */
  readonly done: readonly (string | KeyboardEvent)[];
  /** The mouse button is still down on this. */
  readonly pressed?: string;
  /** This had the keyboard, and what was typed into it. */
  readonly focused?: string;
  readonly typed?: string;
}

/** Call it once, when the Start screen has taken the picture's place. Does only what the screen itself offers. */
export function carryOutEarlyChoices(): void {
  const { earlyChoices } = globalThis as { earlyChoices?: () => EarlyChoices };
  if (!earlyChoices) return;
  const { done, pressed, focused, typed } = earlyChoices();
  if (done.length === 0 && focused !== undefined) elementOf(focused)?.focus();
  if (done.length === 0 && typed) document.execCommand('insertText', false, typed);
  // All are looked up first: the first one may take the Start screen away.
  const actions = done.map(choice => {
    if (typeof choice !== 'string') return () => pressAgain(choice);
    const button = elementOf(choice);
    return () => button?.click();
  });
  // A key may be meant for what the click before it opened.
  for (const act of actions) flushSync(act);
  if (pressed !== undefined) finishPress(pressed);
}

const elementOf = (choice: string): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>('[data-choice]')].find(
    ({ dataset }) => dataset.choice === choice,
  );

/** The browser makes no click of a press and a release on two elements, though a person saw only one. */
function finishPress(choice: string): void {
  const release = ({ target }: PointerEvent) => {
    const button = elementOf(choice);
    if (target instanceof Node && button?.contains(target)) button.click();
  };
  addEventListener('pointerup', release, { once: true });
}
