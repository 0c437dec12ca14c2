// A message with its buttons: from what leaves all as it was to what goes on, as in all dialogs.
import { useEffect, useRef } from 'react';
import type { MessageBox } from '#shared/dialogs.ts';

/**
 * Draws the question and reports the answer as an index into `box.buttons`, whatever the order on
 * screen. A click on a button or Escape anywhere in the window calls `onAnswer`.
 */
export function Message({ box, onAnswer }: { box: MessageBox; onAnswer: (button: number) => void }) {
  const first = useRef<HTMLButtonElement>(null);
  const primary = box.default ?? 0;
  const cancel = box.cancel ?? box.buttons.length - 1;
  const places = box.buttons.map((_, place) => place).toReversed();
  // The cancelling button comes first, the others follow from last to first: three buttons with
  // `cancel` 1 give [1, 2, 0].
  const order = [...places.filter(place => place === cancel), ...places.filter(place => place !== cancel)];
  // A new `onAnswer` swaps the listener, so that Escape doesn't answer through an old one; the
  // focus is set again too.
  useEffect(() => {
    first.current?.focus();
    const dismiss = (event: KeyboardEvent) => event.key === 'Escape' && onAnswer(cancel);
    addEventListener('keydown', dismiss);
    return () => removeEventListener('keydown', dismiss);
  }, [cancel, onAnswer]);
  return (
    <main role="alertdialog" aria-labelledby="message" aria-describedby="detail">
      <h1 id="message">{box.message}</h1>
      {box.detail && <p id="detail">{box.detail}</p>}
      <footer>
        {order.map(place => (
          <button
            key={place}
            type="button"
            ref={place === primary ? first : undefined}
            className={place === primary ? 'primary' : undefined}
            onClick={() => onAnswer(place)}
          >
            {box.buttons[place]}
          </button>
        ))}
      </footer>
    </main>
  );
}
