// What was chosen in the picture of the Start screen before the workbench stood, carried out in its order. The
// script in index.html remembers it.

interface EarlyChoices {
  /** Names of what was clicked, and keys that were pressed. */
  readonly chosen: readonly (string | KeyboardEvent)[];
  /** The mouse button is still down on this. */
  readonly pressed?: string;
}

/** Call it once, when the Start screen has taken the picture's place. Does only what the screen itself offers. */
export function carryOutEarlyChoices(): void {
  const { earlyChoices } = globalThis as { earlyChoices?: () => EarlyChoices };
  if (!earlyChoices) return;
  const { chosen, pressed } = earlyChoices();
  // All are looked up first: the first one may take the Start screen away.
  const actions = chosen.map(choice => {
    if (typeof choice !== 'string') return () => dispatchEvent(new KeyboardEvent('keydown', choice));
    const button = buttonOf(choice);
    return () => button?.click();
  });
  for (const act of actions) act();
  if (pressed !== undefined) finishPress(pressed);
}

const buttonOf = (choice: string): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>('[data-choice]')].find(
    ({ dataset }) => dataset.choice === choice,
  );

/** The browser makes no click of a press and a release on two elements, though a person saw only one. */
function finishPress(choice: string): void {
  const release = ({ target }: PointerEvent) => {
    const button = buttonOf(choice);
    if (target instanceof Node && button?.contains(target)) button.click();
  };
  addEventListener('pointerup', release, { once: true });
}
